#include "build/remarks/state_bits.h"

#include "build/codegen/operand_use.h"
#include "build/remarks/sequence_course.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"
#include "tasks/sequences.h"

#include <algorithm>

bool switchesAlways(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                    QStringView operation, const QString &output) {
    Nesting nesting;
    return std::ranges::any_of(state.blocks, [&](const ProgramSurvey::Block &block) {
        nesting.goOn(survey.programa, block.row);
        return nesting.branches.isEmpty() && block.operation == operation
               && block.operands.first() == u"[VERDADERO]" && block.operands[1] == output;
    });
}

bool StateBits::restsIn(const ProgramSurvey::Sheet &state, int row) const {
    const TaskBlock *block = m_tasks.blockIn(row);
    return block && std::ranges::any_of(block->branches, [&](int branch) {
               const TaskBlock *condition = m_tasks.blockIn(branch);
               return condition && structureOf(m_survey.programa, branch) != Structure::Alternative
                      && isOff(*condition, 0, state);
           });
}

namespace {

/// Both are so. What is left out where there are many ways is just not known.
StateBits::Ways bothOf(StateBits::Ways one, StateBits::Ways other) {
    if (one.size() == 1)
        std::swap(one, other);
    for (auto &way : one)
        way += other.size() == 1 ? other.first() : QList<BitState>();
    return one;
}

} // namespace

StateBits::Ways StateBits::waysTo(const QList<int> &rows) const {
    Ways ways{{}};
    for (const int row : rows)
        if (const TaskBlock *block = m_tasks.blockIn(row)) {
            ways = bothOf(ways, {block->known});
            for (const int branch : block->branches)
                if (structureOf(m_survey.programa, branch) != Structure::Alternative)
                    ways = bothOf(ways, waysToResult(branch));
        }
    return ways;
}

/// A block hands on what it was enabled by, if nothing else.
StateBits::Ways StateBits::waysToResult(int row) const {
    const QString operation = operationOf(m_survey.programa, row);
    if (operation == u"AN" || operation == u"LA")
        return bothOf(waysToInput(row, 0), waysToInput(row, 1));
    if (operation == u"OR" || operation == u"LO")
        return waysToInput(row, 0) + waysToInput(row, 1);
    const bool handsOn =
        operation == u"MB" || operation == u"JP" || mayBeDisabled(m_survey.programa, row);
    return handsOn ? waysToInput(row, 0) : Ways{{}};
}

StateBits::Ways StateBits::waysToInput(int row, int operand) const {
    const BitState input = stateOf(m_survey.programa, row, operand);
    if (!isWire(input.bit))
        return {{input}};
    const TaskBlock *maker = m_tasks.blockIn(row - 1);
    const bool isPlain =
        maker && input.isOn
        && !isNegated(m_survey.programa, maker->block.row, outputOfJoint(maker->block));
    return isPlain ? waysToResult(row - 1) : Ways{{}};
}

bool StateBits::isOff(const TaskBlock &reader, int operand,
                      const ProgramSurvey::Sheet &state) const {
    const auto &[bit, isPlain] = reader.states[operand];
    if (!isPlain)
        return false;
    if (bit == lastBitName)
        return &reader != &m_tasks.blocks.first() && resultIsOff(*(&reader - 1), state);
    const int sequence = countingSequence(m_survey.sistema, state.sequence);
    const bool isSwitchedOff = switchesAlways(m_survey, state, u"RS", bit);
    const QList<OutputGiver> givers = m_givers.of(bit);
    return !givers.isEmpty() && std::ranges::all_of(givers, [&](const OutputGiver &giver) {
        if (m_survey.programa.Main(Programa61::Instruction, giver.row).startsWith(u"RS"))
            return true;
        if (giver.sequence == sequence)
            return giver.state != state.state && (isSwitchedOff || endsWithState(bit, giver));
        const TaskBlock *maker = m_tasks.blockIn(giver.row);
        return maker && giver.row < reader.block.row && maker->branches.isEmpty()
               && resultIsOff(*maker, state);
    });
}

bool StateBits::resultIsOff(const TaskBlock &maker, const ProgramSurvey::Sheet &state) const {
    const bool isAnd = maker.block.operation == u"AN", waits = isDelay(maker.block.operation);
    if (!isAnd && !waits && maker.block.operation != u"MB")
        return false;
    return maker.states[waits ? timerOutput : outputOfJoint(maker.block)].isOn
           && (isOff(maker, 0, state) || (isAnd && isOff(maker, 1, state)));
}

bool StateBits::endsWithState(const QString &bit, const OutputGiver &giver) const {
    const Sistema61 &sistema = m_survey.sistema;
    const auto isOfSequence = [&](const ProgramSurvey::Sheet &sheet) {
        return sheet.sequence >= 0 && countingSequence(sistema, sheet.sequence) == giver.sequence;
    };
    const auto isSwitchedIn = [&](const QString &state) {
        return std::ranges::any_of(m_survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
            return sheet.state == state && isOfSequence(sheet)
                   && (switchesAlways(m_survey, sheet, u"RS", bit)
                       || switchesAlways(m_survey, sheet, u"ST", bit));
        });
    };
    const auto maySurvive = [&](const ProgramSurvey::Sheet &sheet,
                                const ProgramSurvey::Block &change) {
        return changesSequence(m_survey, change, giver.sequence)
               && !(isOfSequence(sheet) && switchesOffAtEnd(sheet, bit))
               && !isSwitchedIn(targetStateIn(m_survey.programa, change.row));
    };
    return std::ranges::none_of(m_survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
        const bool isOtherState = isOfSequence(sheet) && sheet.state != giver.state;
        return !isOtherState
               && std::ranges::any_of(sheet.blocks, [&](const ProgramSurvey::Block &block) {
                      return maySurvive(sheet, block);
                  });
    });
}

bool StateBits::switchesOffAtEnd(const ProgramSurvey::Sheet &state, const QString &bit) const {
    const QString end = stateFlagsOf(m_survey.sistema, state.sequence).value(1);
    return std::ranges::any_of(state.blocks, [&](const ProgramSurvey::Block &block) {
        return block.operation == u"RS" && block.operands.first() == end
               && block.operands[1] == bit;
    });
}
