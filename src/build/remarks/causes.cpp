#include "build/remarks/causes.h"

#include "build/codegen/operand_use.h"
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
    for (int operand = 0; operand < block.block.operands.size(); ++operand)
        if (const OperandUse use = OperandUse::of(programa, row, operand);
            QStringView(u"BFW").contains(use.kind) && !use.isClock && !use.writes
            && operand != memoryOperand(programa, row))
            addInput(block, operand);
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
    for (const TaskBlock *writer : writers)
        addInputs(*writer);
}
