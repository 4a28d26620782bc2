#include "build/remarks/timer_rest.h"

#include "build/codegen/operand_use.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "tasks/sequences.h"

#include <algorithm>
#include <ranges>

bool TimerRest::followsMode(const ProgramSurvey::Block &block) const {
    const QStringList deciding = operandsDeciding(m_survey.programa, block.row);
    const auto isDeciding = [&deciding](const QString &operand) {
        return !isWire(operand) && deciding.contains(operand);
    };
    const auto isMode = [this](const QString &operand) {
        return !isWire(operand) && m_timer.conditions.contains(operand);
    };
    return std::ranges::any_of(deciding, isMode)
           || std::ranges::any_of(m_all, [&](const TaskBlock &changer) {
                  const QStringList &operands = changer.block.operands;
                  return isDeciding(operands.first())
                         && std::ranges::any_of(operands, [&](const QString &operand) {
                                return isMode(operand) && m_survey.writes(changer.block, operand);
                            });
              });
}

bool TimerRest::causesInput() const {
    const Programa61 &programa = m_survey.programa;
    const int last = m_timer.block.row;
    for (int row = lineStart(programa, last, segmentOfRow(programa, last)); row <= last; ++row)
        for (int operand = 0; operand < Programa61::operandCount; ++operand) {
            const QString &name = programa.Main(Programa61::OperandValue + operand, row);
            if (!OperandUse::of(programa, row, operand).writes
                && (isNegated(programa, row, operand)
                    || (!isWire(name) && !m_timer.conditions.contains(name)
                        && isSwitched(name, u"RS"))))
                return true;
        }
    return false;
}

bool TimerRest::beginsWithInputOff() const {
    const QString &input = m_timer.block.operands.first();
    const auto isEdgeOfInput = [&](const QString &name) {
        return m_edges.value(name).input == input;
    };
    const auto followsInput = [&](const TaskBlock &changer) {
        return changer.conditions.contains(input)
               || (changer.block.operation == u"TG" // between two edges the input is off once
                   && std::ranges::any_of(changer.conditions, isEdgeOfInput));
    };
    return !isWire(input) && std::ranges::any_of(m_timer.conditions, [&](const QString &mode) {
        bool isChanged = false, isFree = false;
        for (const TaskBlock &other : m_all)
            if (m_survey.writes(other.block, mode)) {
                isChanged = true;
                isFree |= !followsInput(other);
            }
        return isChanged && !isFree;
    });
}

bool TimerRest::isOnAgain(const TaskBlock &reader, int operand) const {
    const auto &[row, reading, inputs] = reader.block;
    const QString &bit = inputs[operand];
    const bool isInverted = isNegated(m_survey.programa, row, operand);
    if (m_edges.contains(bit))
        return isInverted;
    if (!isWire(bit) && m_timer.conditions.contains(bit))
        return true; // without it the timer does not work
    const QStringView on = isInverted ? u"RS" : u"ST", off = isInverted ? u"ST" : u"RS";
    for (const TaskBlock &other : m_all | std::views::reverse)
        if (const QString &operation = other.block.operation;
            operation != off && makes(other, bit, row)) {
            if (isEnabledAgain(other))
                return true;
            if (operation != on)
                return isInverted;
        }
    return !isSwitched(bit, off) && !isSwitchedByState(bit, off);
}

bool TimerRest::isSwitched(const QString &bit, QStringView latch) const {
    return std::ranges::any_of(m_all, [&](const TaskBlock &other) {
        const auto &[row, operation, operands] = other.block;
        const bool isLatch = operation == u"ST" || operation == u"RS",
                   waitsForOrder = isLatch && hasEnabler(m_survey.programa, row);
        return m_survey.writes(other.block, bit) && (!isLatch || operation == latch)
               && ((!waitsForOrder && partingOf(m_survey.programa, m_timer, other) != Parting::None)
                   || followsMode(other.block));
    });
}

bool TimerRest::isSwitchedByState(const QString &bit, QStringView latch) const {
    const auto switches = [&](const ProgramSurvey::Block &block) {
        return block.operation == latch && m_survey.writes(block, bit);
    };
    return std::ranges::any_of(m_survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
        return sheet.sequence >= 0 && std::ranges::any_of(sheet.blocks, switches)
               && m_survey.hasBlock([&](const ProgramSurvey::Block &change) {
                      return targetStateIn(m_survey.programa, change.row) == sheet.state
                             && followsMode(change);
                  });
    });
}

bool TimerRest::makes(const TaskBlock &block, const QString &bit, int row) const {
    const auto &[own, operation, operands] = block.block;
    const qsizetype around = block.branches.size() - hasEnabler(m_survey.programa, own);
    return (isWire(bit) ? own == row - 1 : own < row && m_survey.writes(block.block, bit))
           && around <= m_timer.branches.size()
           && std::equal(block.branches.begin(), block.branches.begin() + around,
                         m_timer.branches.begin());
}

bool TimerRest::isEnabledAgain(const TaskBlock &block) const {
    const auto &[row, operation, operands] = block.block;
    if (!QStringView(u"ST RS MB AN OR").contains(operation))
        return !makesEdge(m_survey.programa, block.block, m_edges);
    if (const auto known = m_enabled.constFind(row); known != m_enabled.cend())
        return *known;
    const bool needsAll = operation == u"AN";
    bool isEnabled = needsAll;
    for (int operand = 0; operand < operands.size() && isEnabled == needsAll; ++operand)
        if (!operands[operand].isEmpty() && !OperandUse::of(m_survey.programa, row, operand).writes)
            isEnabled = isOnAgain(block, operand);
    m_enabled.insert(row, isEnabled);
    return isEnabled;
}
