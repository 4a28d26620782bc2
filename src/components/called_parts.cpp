#include "components/called_parts.h"

#include "components/segment_copy.h"
#include "components/task_places.h"
#include "model/configuration/repeated_names.h"
#include "model/program/renaming.h"
#include "names/sequences.h"
#include "project/program_document.h"
#include "tasks/sequences.h"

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

/// The sequence that the operand is, or whose states it asks for.
std::optional<int> sequenceIn(const Sistema61 &sistema, const QString &operand) {
    for (int sequence = 0; sequence < sequencesIn(sistema); ++sequence)
        if (operandsOfSequence(sistema, nameOfSequence(sistema, sequence)).contains(operand))
            return sequence;
    return {};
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
    QList<int> parts;
    for (const int row : copiedRows(source, segment)) {
        const QString instruction = source.programa.Main(Programa61::Instruction, row);
        for (int operand = 0; operand < Programa61::operandCount; ++operand) {
            if (const std::optional<int> sequence = sequenceIn(
                    sistema, source.programa.Main(Programa61::OperandValue + operand, row)))
                parts += segment::firstState(*sequence);
            const bool isModule = mid(instruction, kindsAt + operand, 1) == u"X";
            if (!isModule && (operand != 1 || !instruction.startsWith(u"LL")))
                continue;
            const QString called = source.programa.Main(Programa61::OperandValue + operand, row);
            if (const std::optional<int> routine = routineNamed(sistema, called))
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
