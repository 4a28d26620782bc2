#include "build/codegen/task_effects.h"

#include "build/codegen/operand_use.h"
#include "build/resources/whole_ports.h"
#include "build/templates/alias_names.h"
#include "build/templates/alias_peripherals.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/rows.h"
#include "model/program/wires.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <algorithm>

namespace {

/// What has no label, as a field of the display, goes by its name.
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
         {addPortNames, addInputRegisterNames, addSequenceRegisterNames, addFlashVectorNames,
          addPinNames, addTimerNames, addVariableNames, addRamVectorNames, addFlagNames,
          addSequenceNames, addStateNames, addRoutineNames, addModuleNames, addConstantNames})
        add(sistema, m_names);
    m_calls = callsOf(sistema, programa, m_names);
    m_called = calledSegments(m_calls);
}

bool TaskEffects::Effects::areLinked(const Effects &other) const {
    return isAnywhere || other.isAnywhere || changed.intersects(other.changed)
           || changed.intersects(other.used) || used.intersects(other.changed);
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
    const bool isUsersDevice = use.kind == u'X' && isWire(operand) && operand != noOperation;
    effects.isAnywhere |= isUsersDevice && !operand.isEmpty();
    if (isWire(operand) || isRegister || use.kind == u'A')
        return;
    if (QStringView(u"MX").contains(use.kind) && noteCalled(row, operand, effects))
        return;
    effects.isAnywhere |= use.isIndirect || isUnmeasured(m_programa, row, index);
    const bool isChanged =
        changesOperand(m_programa, row, index) || memoryOperand(m_programa, row) == index;
    (isChanged ? effects.changed : effects.used) += bitsUsed(row, index, operand);
}

/// To run a sequence is to change its state. Routines and modules are known by their blocks. False:
/// it is none of these, but an array in flash or a field of the display.
bool TaskEffects::noteCalled(int row, const QString &operand, Effects &effects) const {
    const QString label = labelIn(m_names, operand);
    const QString operation = left(m_programa.Main(Programa61::Instruction, row), 2);
    const bool isSequence = label.indexOf(u',') == 1,
               isCall = operation == u"LL" || operation == u"ME";
    if (isSequence)
        effects.changed += bitsOf(u"ESTD%1_"_s.arg(label.front()));
    effects.isAnywhere |= isCall && label == operand;
    return isSequence || isCall || operand == u"[STACK]";
}

/// Blocks may go on from a variable into those behind it, and so from port to port.
QSet<QString> TaskEffects::bitsUsed(int row, int index, const QString &operand) const {
    const OperandPart part = OperandPart::of(operand);
    QSet<QString> bits = bitsOf(labelIn(m_names, part.name));
    if (OperandUse::of(m_programa, row, index).kind == u'O') // formats take turns on the display
        bits += u"DISPLAY"_s;
    int bytes = part.first + bytesUsed(m_programa, m_names, row, index);
    if (const std::optional<PortByte> port = findPortByte(m_sistema, part.name))
        return bits + bitsOfPorts(*port, bytes);
    const std::optional<int> first = findSymbol(m_sistema, SymbolArea::Variables, part.name);
    if (!first)
        return bits;
    for (int entry = *first; bytes > 0; ++entry) {
        const QString variable = symbolAt(m_sistema, SymbolArea::Variables, entry).name;
        bits += bitsOf(labelIn(m_names, Longvariables::presenta(variable)));
        bytes -= std::max(1, wholeNumber(variable));
    }
    return bits;
}

QSet<QString> TaskEffects::bitsOfPorts(const PortByte &first, int bytes) const {
    QSet<QString> bits;
    for (const Port &port : portsOf(m_sistema).mid(first.port.number, bytes))
        for (const PortImage &image : imagesOf(m_sistema, port))
            if (const bool isOfOutputs = image.label.startsWith(u"SALE");
                !first.names || isOfOutputs == (first.names == row::outputs))
                bits += bitsOf(image.label);
    return bits;
}
