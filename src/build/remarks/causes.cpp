#include "build/remarks/causes.h"

#include "build/codegen/operand_use.h"
#include "build/remarks/packed_digits.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/wires.h"
#include "platform/numbers.h"

#include <algorithm>

void Causes::add(const QStringList &names) {
    for (const QString &name : names)
        add(name);
}

void Causes::addInput(const TaskBlock &reader, int operand) {
    if (const QString &name = reader.block.operands[operand]; !isWire(name))
        add(name);
    else if (&reader != &m_tasks.blocks.first())
        addInputs(*(&reader - 1));
}

void Causes::addInputs(const TaskBlock &block) {
    add(block.conditions);
    const Programa61 &programa = m_tasks.survey.programa;
    const int row = block.block.row;
    addLimitsBefore(row);
    for (const int branch : block.branches)
        addLimitsBefore(branch);
    for (int operand = 0; operand < block.block.operands.size(); ++operand)
        if (const OperandUse use = OperandUse::of(programa, row, operand);
            QStringView(u"BFW").contains(use.kind) && !use.isClock && !use.writes
            && operand != memoryOperand(programa, row))
            addInput(block, operand);
}

/// Those on the line that ends there.
void Causes::addLimitsBefore(int row) {
    const Programa61 &programa = m_tasks.survey.programa;
    const int start = lineStart(programa, row, segmentOfRow(programa, row));
    for (const TaskBlock &block : m_tasks.blocks)
        if (block.block.row >= start && block.block.row <= row)
            addLimit(block.block);
}

void Causes::addLimit(const ProgramSurvey::Block &block) {
    const std::optional<int> constant = constantIn(m_tasks.survey, block);
    if (constant && isComparison(block.operation))
        m_limits +=
            {block.operation, block.operands[firstOperand(m_tasks.survey, block)], *constant};
}

bool Causes::Limit::includes(const Limit &other) const {
    if (name != other.name)
        return false;
    return constant == other.constant
           || (operation == other.operation
               && (operation == u"GT" ? constant < other.constant
                                      : operation == u"LT" && constant > other.constant));
}

bool Causes::includeRootsOf(const Causes &other) const {
    return other.haveRoots() && m_names.contains(other.m_roots)
           && std::ranges::all_of(other.m_limits, [this](const Limit &limit) {
                  return std::ranges::any_of(
                      m_limits, [&limit](const Limit &own) { return own.includes(limit); });
              });
}

void Causes::add(const QString &name) {
    const ProgramSurvey &survey = m_tasks.survey;
    const QString pin = survey.inputPin(name), cause = pin.isEmpty() ? name : pin;
    if (isWire(name) || name == u"[VERDADERO]" || isNumber(survey.real(name))
        || m_names.contains(cause))
        return;
    m_names += cause;
    const QList<const TaskBlock *> writers = m_tasks.writers.value(name);
    if (!pin.isEmpty() || writers.isEmpty())
        m_roots += cause;
    if (!pin.isEmpty())
        return;
    m_areKnown = m_areKnown && !writers.isEmpty()
                 && std::ranges::none_of(survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
                        return sheet.sequence >= 0
                               && std::ranges::any_of(sheet.blocks, [&](const auto &block) {
                                      return survey.writes(block, name);
                                  });
                    });
    const QString byte = survey.real(name).section(u',', 1); // with all flags
    for (const TaskBlock *writer : writers + m_tasks.writersOfLabel.value(byte))
        addInputs(*writer);
}
