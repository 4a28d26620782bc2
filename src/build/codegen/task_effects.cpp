#include "build/codegen/task_effects.h"

#include "build/codegen/operand_use.h"
#include "build/templates/alias_names.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/wires.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

/// What has no label, as a pin, goes by its name.
QString labelIn(const AliasTable &names, const QString &name) {
    const QString *label = names.find(name);
    return label ? *label : name;
}

QSet<QString> bitsOf(const QString &label) {
    constexpr int bitsInByte = 8;
    if (label.indexOf(u',') == 1)
        return {label};
    QSet<QString> bits;
    for (int bit = 0; bit < bitsInByte; ++bit)
        bits += decimal(bit) + u',' + label;
    return bits;
}

} // namespace

TaskEffects::TaskEffects(const Sistema61 &sistema, const Programa61 &programa)
    : m_sistema(sistema), m_programa(programa) {
    for (const auto add :
         {addVariableNames, addFlagNames, addRamVectorNames, addConstantNames, addSequenceNames,
          addSequenceRegisterNames, addStateNames, addRoutineNames, addModuleNames})
        add(sistema, m_names);
    m_calls = callsOf(sistema, programa, m_names);
    m_called = calledSegments(m_calls);
}

bool TaskEffects::areLinked(const QList<int> &rows, const QList<int> &others) const {
    const Effects one = effectsOf(rows), other = effectsOf(others);
    return one.isAnywhere || other.isAnywhere || one.changed.intersects(other.changed)
           || one.changed.intersects(other.used) || one.used.intersects(other.changed);
}

TaskEffects::Effects TaskEffects::effectsOf(const QList<int> &rows) const {
    Segments called;
    for (const SegmentCall &call : m_calls)
        if (rows.contains(call.row))
            called.set(std::size_t(call.to));
    called = reachedFrom(called, m_called);
    QList<int> all = rows;
    for (int segment = 0; segment < segment::count; ++segment)
        if (called[std::size_t(segment)])
            all += blocksIn(m_programa, segment);
    Effects effects;
    for (const int row : std::as_const(all))
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            noteOperand(row, operand, effects);
    return effects;
}

void TaskEffects::noteOperand(int row, int index, Effects &effects) const {
    const QString operand = m_programa.Main(Programa61::OperandValue + index, row);
    const OperandUse use = OperandUse::of(m_programa, row, index);
    const bool isRegister = operand.startsWith(u"[_"); // for the next block only
    if (isWire(operand) || isRegister || use.kind == u'A')
        return;
    if (use.kind == u'M' || use.kind == u'X')
        return noteCalled(row, operand, effects);
    effects.isAnywhere |= use.isIndirect || isUnmeasured(m_programa, row, index);
    const bool isChanged =
        changesOperand(m_programa, row, index) || memoryOperand(m_programa, row) == index;
    (isChanged ? effects.changed : effects.used) += bitsUsed(row, index, operand);
}

/// To run a sequence is to change its state. Routines and modules are known by their blocks.
void TaskEffects::noteCalled(int row, const QString &operand, Effects &effects) const {
    const QString label = labelIn(m_names, operand);
    if (label.indexOf(u',') == 1)
        effects.changed += bitsOf(u"ESTD%1_"_s.arg(label.front()));
    else if (label == operand && m_programa.Main(Programa61::Instruction, row).startsWith(u"LL"))
        effects.isAnywhere = true;
}

/// Blocks may go on from a variable into those behind it.
QSet<QString> TaskEffects::bitsUsed(int row, int index, const QString &operand) const {
    const OperandPart part = OperandPart::of(operand);
    QSet<QString> bits = bitsOf(labelIn(m_names, part.name));
    const auto first = findSymbol(m_sistema, SymbolArea::Variables, part.name);
    int bytes = first ? part.first + bytesUsed(m_programa, m_names, row, index) : 0;
    for (int entry = first.value_or(0); bytes > 0; ++entry) {
        const QString variable = symbolAt(m_sistema, SymbolArea::Variables, entry).name;
        bits += bitsOf(labelIn(m_names, Longvariables::presenta(variable)));
        bytes -= std::max(1, wholeNumber(variable));
    }
    return bits;
}
