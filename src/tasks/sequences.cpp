#include "tasks/sequences.h"

#include "build/codegen/operand_use.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/sequence_links.h"
#include "model/program/name_uses.h"
#include "model/program/pin_options.h"
#include "model/program/programa61.h"
#include "model/program/renaming.h"
#include "model/program/state_owner.h"
#include "names/sequences.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace {

/// The sequences that are listed as one.
QList<int> linkedWith(const Sistema61 &sistema, int sequence) {
    Sistema61 current = sistema; // names may have been typed since the links were worked out
    updateSequenceLinks(current);
    if (current.Enlace(sequence))
        return {sequence, sequence + 1};
    if (current.Enlace(sequence - 1))
        return {sequence - 1, sequence};
    return {sequence};
}

/// Value of an operand, counted from the first one behind the block's enabler.
QString operandBehindEnabler(const Programa61 &programa, int row, int operand) {
    return programa.Main(Programa61::OperandValue + operand + (hasEnabler(programa, row) ? 1 : 0),
                         row);
}

std::optional<int> sequenceWithOperand(const Sistema61 &sistema, const QString &operand) {
    for (int sequence = 0; sequence < sequencesIn(sistema); ++sequence)
        if (sequenceOperand(sistema, sequence) == operand)
            return sequence;
    return {};
}

} // namespace

QString nameOfSequence(const Sistema61 &sistema, int sequence) {
    return sistema[sequenceNameCell(sequence)];
}

int sequencesIn(const Sistema61 &sistema) {
    return int(Listamaquinas(sistema).size());
}

std::optional<int> sequenceOfKey(QStringView key) {
    const int sequence = key.size() >= 2 && key[0] == u'S' ? key[1].unicode() - u'A' : -1;
    return sequence >= 0 && sequence < segment::sequenceCount ? std::optional(sequence)
                                                              : std::nullopt;
}

QString sequenceOperand(const Sistema61 &sistema, int sequence) {
    return u'[' + nameOfSequence(sistema, sequence) + u']';
}

void appendSequence(Sistema61 &sistema, const QString &name) {
    constexpr QChar noTable = u'N', indexedTable = u'I';
    const int sequence = sequencesIn(sistema);
    Q_ASSERT(sequence < segment::sequenceCount);
    sistema.set(sequenceNameCell(sequence), name);

    QString forms = sistema[cell::stateForms]; // a comma behind each letter
    if (const int form = 2 * sequence; form < forms.size() && forms[form] == noTable)
        forms[form] = indexedTable;
    sistema.set(cell::stateForms, forms);
    updateSequenceLinks(sistema);
}

SequenceRemoval removeSequence(Sistema61 &sistema, int sequence) {
    if (!Listaestados(sistema, sequence).isEmpty())
        return SequenceRemoval::HasStates;
    if (sequence != sequencesIn(sistema) - 1)
        return SequenceRemoval::NotTheLast;
    sistema.set(sequenceNameCell(sequence), {});
    updateSequenceLinks(sistema);
    return SequenceRemoval::Removed;
}

bool hasRoomForState(const Sistema61 &sistema, int sequence) {
    return Listaestados(sistema, sequence).size() < segment::statesPerSequence;
}

bool appendState(Sistema61 &sistema, int sequence, const QString &name) {
    if (!hasRoomForState(sistema, sequence))
        return false;
    sistema.Interface(int(Listaestados(sistema, sequence).size()), sequence, name);
    return true;
}

QString renamedState(const QString &state, const QString &typed) {
    const QString name = upper(trim(typed));
    if (name.isEmpty() || isNumber(name))
        return {};
    const QString suffix = upper(right(state, sequenceSuffix(0).size()));
    return suffix.startsWith(u"_SEC_") && !name.endsWith(suffix) ? name + suffix : name;
}

void renameState(Programa61 &programa, Sistema61 &sistema, const QString &state,
                 const QString &newName) {
    Reemplazaetiqueta(programa, state, newName);
    Reemplazaconfigura(sistema, state, newName);
    Reemplazainterface(sistema, state, newName);
}

bool callsStates(const Sistema61 &sistema, int sequence) {
    return number(sistema[stateCallsOf(sequence)]) > 0;
}

void setCallsStates(Sistema61 &sistema, int sequence, bool calls) {
    sistema.set(stateCallsOf(sequence), calls ? u"1"_s : u"0"_s);
}

QStringList linkedStates(const Sistema61 &sistema, int sequence) {
    QStringList states;
    for (const int linked : linkedWith(sistema, sequence))
        states += Listaestados(sistema, linked);
    return states;
}

QStringList stateOperands(const Sistema61 &sistema, int sequence) {
    QStringList operands = linkedStates(sistema, sequence);
    if (const int first = linkedWith(sistema, sequence).first(); callsStates(sistema, first))
        operands += u"[<ESTD_ANTERIOR_%1>]"_s.arg(first + 1);
    return operands;
}

std::optional<int> sequenceCalledIn(const Sistema61 &sistema, const Programa61 &programa, int row) {
    if (programa.Main(Programa61::Instruction, row) != u"SEMANNNN_")
        return {};
    return sequenceWithOperand(sistema, programa.Main(Programa61::OperandValue, row));
}

int sequenceNamedIn(const Sistema61 &sistema, const Programa61 &programa, int row, int otherwise) {
    return sequenceNamedBy(sistema, operandBehindEnabler(programa, row, 0)).value_or(otherwise);
}

QString targetStateIn(const Programa61 &programa, int row) {
    const QString operation = operationOf(programa, row);
    const bool changesState = operation == u"CC" || operation == u"CE";
    return changesState ? operandBehindEnabler(programa, row, 1) : QString();
}
