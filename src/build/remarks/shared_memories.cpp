#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/remarks/finders.h"
#include "build/resources/state_machines.h"
#include "names/flags.h"

#include <QHash>
#include <QMap>
#include <QSet>

#include <algorithm>

namespace {

/// The block reads or writes the same place by another of its operands.
bool usesTwice(const BuildContext &context, int row, const QString &real) {
    int uses = 0;
    for (int operand = 0; operand < Programa61::operandCount; ++operand)
        uses += Aliastoreal(context.prepared.aliases,
                            context.programa.Main(Programa61::OperandValue + operand, row))
                    .text
                == real;
    return uses > 1;
}

/// Where a block stands.
struct Place {
    int segment = 0;
    int sequence = -1;       ///< whose state that is; -1: of none
    bool runsAlways = false; ///< its task does, or the selector of its sequence
    Nesting nesting = {};

    /// Under a condition of its own it may run in one round of the loop.
    bool isRepeated() const {
        return !nesting.loops.isEmpty()
               && nesting.loops.last().branchCount == nesting.branches.size();
    }
};

/// Whenever the program comes to the second place, it comes to the first one too. The states of one
/// sequence, and blocks under conditions of their own, may take turns with one memory.
bool runsWith(const Place &place, const Place &other) {
    const QList<int> &around = place.nesting.branches, &aroundOther = other.nesting.branches;
    if (place.segment == other.segment)
        return aroundOther.first(std::min(around.size(), aroundOther.size())) == around;
    const bool areOfTwoSequences =
        place.sequence >= 0 && other.sequence >= 0 && place.sequence != other.sequence;
    return around.isEmpty() && place.runsAlways && (place.sequence < 0 || areOfTwoSequences);
}

/// The places that have come to something so far.
class Visitors {
public:
    /// False: another one comes there in the same turn.
    bool add(const Place &place) {
        const bool isAlone = std::ranges::none_of(m_places, [&place](const Place &other) {
            return runsWith(place, other) || runsWith(other, place);
        });
        m_places.append(place);
        return isAlone;
    }

private:
    QList<Place> m_places;
};

/// The blocks that run, with their places.
QMap<int, Place> placesOf(const BuildContext &context) {
    const ProgramFlow flow = flowOf(context.sistema, context.programa, context.prepared.aliases);
    QMap<int, Place> places;
    for (int segment = 0; segment < segment::count; ++segment) {
        if (flow[std::size_t(segment)] == 0) // nobody runs it
            continue;
        const int sequence = segment::sequenceOf(segment);
        Place place{segment, sequence < 0 ? -1 : countingSequence(context.sistema, sequence),
                    isScanTask(segment)};
        for (const int row : blocksIn(context.programa, segment)) {
            place.nesting.goOn(context.programa, row);
            places[row] = place;
        }
    }
    // Of two sequences, such as one for each mode of a machine, only one may run.
    QSet<int> running;
    for (const SegmentCall &call :
         callsOf(context.sistema, context.programa, context.prepared.aliases))
        if (const Place from = places.value(call.row);
            from.runsAlways && from.nesting.branches.isEmpty() && segment::sequenceOf(call.to) >= 0)
            running += countingSequence(context.sistema, segment::sequenceOf(call.to));
    for (Place &place : places)
        place.runsAlways |= running.contains(place.sequence);
    return places;
}

/// A routine may work for several blocks, when what it remembers is copied there and back.
QSet<QString> exchangedMemories(const BuildContext &context, const QMap<int, Place> &places) {
    const Programa61 &programa = context.programa;
    QSet<QString> exchanged;
    for (const int row : places.keys()) {
        const QString operation = left(programa.Main(Programa61::Instruction, row), 2);
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            if ((operation == u"MV" || operation == u"MB")
                && OperandUse::of(programa, row, operand).writes)
                exchanged += Aliastoreal(context.prepared.aliases,
                                         programa.Main(Programa61::OperandValue + operand, row))
                                 .text;
    }
    return exchanged;
}

/// The routines, modules and states that run more than once in a turn.
QSet<int> repeatedSegments(const BuildContext &context, const QMap<int, Place> &places) {
    QHash<std::pair<int, bool>, Visitors> callers;
    QSet<int> repeated;
    for (const auto &[from, to, row] :
         callsOf(context.sistema, context.programa, context.prepared.aliases)) {
        if (!places.contains(row))
            continue;
        Place place = places[row];
        if (hasEnabler(context.programa, row))
            place.nesting.branches.append(row);
        // While a state runs another one of its sequence, the selector of both does not.
        const int sequence = segment::sequenceOf(to);
        const bool takesTurns =
            sequence >= 0 && place.sequence == countingSequence(context.sistema, sequence);
        if (place.isRepeated() || !callers[{to, takesTurns}].add(place))
            repeated.insert(to);
    }
    return repeated;
}

} // namespace

QStringList sharedMemories(const BuildContext &context) {
    const Programa61 &programa = context.programa;
    const QMap<int, Place> places = placesOf(context);
    const QSet<int> repeated = repeatedSegments(context, places);
    const QSet<QString> exchanged = exchangedMemories(context, places);
    const QStringList ofFlags = flagBytes(context.sistema); // who changes a flag changes the count
    QHash<QString, Visitors> users;
    QStringList shared;
    for (const auto &[row, place] : places.asKeyValueRange()) {
        const int operand = memoryOperand(programa, row);
        if (operand < 0 || OperandUse::of(programa, row, operand).isIndirect)
            continue;
        const QString memory = programa.Main(Programa61::OperandValue + operand, row);
        const OperandPart part = OperandPart::of(memory);
        if (part.isIndexed)
            continue;
        const QString real = Aliastoreal(context.prepared.aliases, memory).text;
        if (exchanged.contains(real))
            continue;
        const bool isAlone = users[real].add(place) && !place.isRepeated()
                             && !repeated.contains(place.segment) && !usesTwice(context, row, real)
                             && !ofFlags.contains(part.name);
        if (!isAlone && !shared.contains(part.name))
            shared.append(part.name);
    }
    return shared;
}
