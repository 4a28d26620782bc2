#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/state_machines.h"
#include "names/flags.h"

#include <QHash>
#include <QMap>
#include <QSet>

#include <algorithm>

namespace {

/// The block reads or writes the same place by another of its operands.
bool usesTwice(const ProgramSurvey &survey, int row, const QString &real) {
    int uses = 0;
    for (int operand = 0; operand < Programa61::operandCount; ++operand)
        uses += survey.real(survey.programa.Main(Programa61::OperandValue + operand, row)) == real;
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
QMap<int, Place> placesOf(const ProgramSurvey &survey) {
    QMap<int, Place> places;
    for (const auto &[segment, runners, blocks] : survey.sheets) {
        if (runners == 0)
            continue;
        const int sequence = segment::sequenceOf(segment);
        Place place{segment, sequence < 0 ? -1 : countingSequence(survey.sistema, sequence),
                    isScanTask(segment)};
        for (const auto &block : blocks) {
            place.nesting.goOn(survey.programa, block.row);
            places[block.row] = place;
        }
    }
    // Of two sequences, such as one for each mode of a machine, only one may run.
    QSet<int> running;
    for (const SegmentCall &call : survey.calls)
        if (const Place from = places.value(call.row);
            from.runsAlways && from.nesting.branches.isEmpty() && segment::sequenceOf(call.to) >= 0)
            running += countingSequence(survey.sistema, segment::sequenceOf(call.to));
    for (Place &place : places)
        place.runsAlways |= running.contains(place.sequence);
    return places;
}

/// A routine may work for several blocks, when what it remembers is copied there and back.
QSet<QString> exchangedMemories(const ProgramSurvey &survey) {
    QSet<QString> exchanged;
    for (const auto &sheet : survey.sheets)
        for (const auto &[row, operation, operands] : sheet.blocks)
            for (int operand = 0; operand < operands.size(); ++operand)
                if (sheet.runners != 0 && (operation == u"MV" || operation == u"MB")
                    && OperandUse::of(survey.programa, row, operand).writes)
                    exchanged += survey.real(operands[operand]);
    return exchanged;
}

/// The routines, modules and states that run more than once in a turn.
QSet<int> repeatedSegments(const ProgramSurvey &survey, const QMap<int, Place> &places) {
    QHash<std::pair<int, bool>, Visitors> callers;
    QSet<int> repeated;
    for (const auto &[from, to, row] : survey.calls) {
        if (!places.contains(row))
            continue;
        Place place = places[row];
        if (hasEnabler(survey.programa, row))
            place.nesting.branches.append(row);
        // While a state runs another one of its sequence, the selector of both does not.
        const int sequence = segment::sequenceOf(to);
        const bool takesTurns =
            sequence >= 0 && place.sequence == countingSequence(survey.sistema, sequence);
        if (place.isRepeated() || !callers[{to, takesTurns}].add(place))
            repeated.insert(to);
    }
    return repeated;
}

} // namespace

QStringList sharedMemories(const ProgramSurvey &survey) {
    const Programa61 &programa = survey.programa;
    const QMap<int, Place> places = placesOf(survey);
    const QSet<int> repeated = repeatedSegments(survey, places);
    const QSet<QString> exchanged = exchangedMemories(survey);
    const QStringList ofFlags = flagBytes(survey.sistema); // who changes a flag changes the count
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
        const QString real = survey.real(memory);
        if (exchanged.contains(real))
            continue;
        const bool isAlone = users[real].add(place) && !place.isRepeated()
                             && !repeated.contains(place.segment) && !usesTwice(survey, row, real)
                             && !ofFlags.contains(part.name);
        if (!isAlone && !shared.contains(part.name))
            shared.append(part.name);
    }
    return shared;
}

std::optional<BuildRemark> findSharedMemory(const ProgramSurvey &survey) {
    const QStringList shared = sharedMemories(survey);
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            if (const int operand = memoryOperand(survey.programa, block.row);
                operand >= 0 && sheet.runners != 0
                && shared.contains(OperandPart::of(block.operands[operand]).name))
                return BuildRemark{
                    u"Los Temporizadores o Flancos que Usan %1 Trabajarán Mal, Porque lo Cambian "
                    "más de una Vez en Cada Vuelta. Déle a Cada Uno su Propia Variable o Bit, y "
                    "Llame una Sola Vez la Rutina o el Proceso que los Tenga"_s.arg(
                        shared.join(u", "_s)),
                    block.row};
    return {};
}
