#include "components/called_parts.h"

#include "build/resources/tables.h"
#include "components/expression_names.h"
#include "components/segment_copy.h"
#include "components/task_places.h"
#include "model/configuration/repeated_names.h"
#include "model/program/editable_devices.h"
#include "model/program/renaming.h"
#include "names/sequences.h"
#include "platform/numbers.h"
#include "project/program_document.h"
#include "tasks/sequences.h"

#include <QHash>
#include <QRegularExpression>

#include <algorithm>

namespace {

QList<int> partsCalledBy(const ProgramDocument &source, int part) {
    const int sequence = segment::sequenceOf(part);
    const qsizetype segments = sequence < 0 ? 1 : Listaestados(source.sistema, sequence).size();
    QList<int> called;
    for (int segment = part; segment < part + segments; ++segment)
        called += partsCalledIn(source, segment);
    return called;
}

/// The part itself, all that it calls, and all that they call.
QList<int> reachedFrom(const ProgramDocument &source, int part) {
    QList<int> reached{part};
    for (qsizetype next = 0; next < reached.size(); ++next)
        for (const int called : partsCalledBy(source, reached[next]))
            if (!reached.contains(called))
                reached += called;
    return reached;
}

/// By each operand that is a sequence, a state of it, or named after it.
QHash<QString, int> sequencesByOperand(const Sistema61 &sistema) {
    QHash<QString, int> sequences;
    for (int sequence = sequencesIn(sistema) - 1; sequence >= 0; --sequence)
        for (const QString &operand : operandsOfSequence(sistema, nameOfSequence(sistema, sequence))
                                          + Listaestados(sistema, sequence))
            sequences[operand] = sequence;
    return sequences;
}

/// In the user's tables that an operand reads. They may hold others.
QStringList namesInTables(const Sistema61 &sistema, const QString &operand) {
    QStringList names = namesIn(operand);
    const qsizetype own = names.size();
    for (qsizetype next = 0; next < names.size(); ++next)
        if (const std::optional<int> table = user_table::rowNamed(sistema, names[next]))
            for (const QString &value : Datostabla(sistema, *table).split(u','))
                if (!isNumber(value) && !names.contains(value))
                    names += value;
    return names.sliced(own);
}

void addInOrder(const ProgramDocument &source, int part, QList<int> &visited, QList<int> &parts) {
    if (visited.contains(part))
        return;
    visited += part;
    for (const int called : partsCalledBy(source, part))
        addInOrder(source, called, visited, parts);
    parts += part;
}

} // namespace

Cell nameCellOf(int routine) {
    const int module = segment::moduleOf(routine);
    return module >= 0 ? moduleName(module) : routineName(routine - segment::routines);
}

std::optional<int> routineNamed(const Sistema61 &sistema, const QString &name) {
    const std::optional<NamePlace> found = findName(sistema, name);
    return found && !found->isState && name != u"I2CDEVICE" ? segmentNamedIn(found->place)
                                                            : std::nullopt;
}

QList<int> partsCalledIn(const ProgramDocument &source, int segment) {
    constexpr int kindsAt = 3; // in the instruction code
    static const QRegularExpression runsStates(u"^(SEMA|(PE|CE|CC)[BC]?MM)"_s);
    const Sistema61 &sistema = source.sistema;
    const QHash<QString, int> sequences = sequencesByOperand(sistema);
    QList<int> parts;
    for (const int row : copiedRows(source, segment)) {
        const QString instruction = source.programa.Main(Programa61::Instruction, row);
        for (int operand = 0; operand < Programa61::operandCount; ++operand) {
            const QString value = source.programa.Main(Programa61::OperandValue + operand, row);
            QStringList called = namesInTables(sistema, value);
            if (value.startsWith(u"[["))
                called += namesInDevices(findDevice(source.programa.Devices, value));
            for (const QString &name : QStringList{value} + called)
                if (sequences.contains(name))
                    parts += segment::firstState(sequences[name]);
            const bool isModule = mid(instruction, kindsAt + operand, 1) == u"X";
            if (isModule || (operand == 1 && instruction.startsWith(u"LL")))
                called += value;
            for (const QString &name : std::as_const(called))
                if (const auto routine =
                        sequences.contains(name) ? std::nullopt : routineNamed(sistema, name))
                    parts += *routine;
        }
        if (runsStates.match(instruction).hasMatch())
            parts += segment::firstState(sequenceNamedIn(sistema, source.programa, row));
    }
    return parts;
}

QList<int> partsInOrder(const ProgramDocument &source, int part) {
    QList<int> visited, parts;
    addInOrder(source, part, visited, parts);
    return parts;
}

QList<int> partsBoundTo(const ProgramDocument &source, int part) {
    QList<int> bound = reachedFrom(source, part);
    bound.removeIf([&](int other) { return !reachedFrom(source, other).contains(part); });
    return bound;
}
