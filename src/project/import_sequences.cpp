#include "project/import_sequences.h"

#include "model/configuration/name_marks.h"
#include "model/program/name_uses.h"
#include "model/program/renaming.h"
#include "model/program/segment_lists.h"
#include "project/block_meaning.h"

#include <QSet>

#include <algorithm>

namespace {

bool comesWithStates(const Import &import, int sequence) {
    return std::ranges::any_of(import.rows, [&](const ImportRow &row) {
        return row.kind == ImportRow::Kind::State && row.mode != ImportMode::None
               && segment::sequenceOf(row.first) == sequence;
    });
}

/// The place of a sequence, or a free one for it. -1: neither.
int placeFor(const QString &name, const QStringList &present, const QList<int> &taken,
             bool mayBeNew) {
    const auto find = [&](auto &&isWanted) {
        for (int place = 0; place < present.size(); ++place)
            if (!taken.contains(place) && isWanted(present[place]))
                return place;
        return -1;
    };
    int place = find([&](const QString &own) { return own == name; });
    if (place < 0)
        place =
            find([&](const QString &own) { return Quitasecuencia(own) == Quitasecuencia(name); });
    return place < 0 && mayBeNew ? find([](const QString &own) { return own.isEmpty(); }) : place;
}

QString withSuffixOf(int place, const QString &name) {
    const QString bare = Quitasecuencia(name);
    return bare == name ? name : bare + sequenceSuffix(place);
}

/// The state that the sequence has under this name, whatever its suffix, or a new one.
QString stateHere(const QStringList &present, int place, const QString &state) {
    const auto own = std::ranges::find(present, Quitasecuencia(state), Quitasecuencia);
    return own == present.end() ? withSuffixOf(place, state) : *own;
}

QStringList operandsOf(const Sistema61 &sistema, int sequence, const QString &name) {
    return operandsOfSequence(sistema, name)
           + QStringList{u"[<ESTD_ANTERIOR_%1>]"_s.arg(sequence + 1)};
}

QSet<QString> bareStates(const Sistema61 &sistema, int sequence) {
    QSet<QString> states;
    for (const QString &state : namesOf(sistema, {SheetKind::State, sequence}))
        states += Quitasecuencia(state);
    return states;
}

} // namespace

QString ImportedSequences::operandHere(const QString &theirs) const {
    for (const auto &[name, own] : operands)
        if (usesName(theirs, name))
            return withOtherName(theirs, name, own);
    return theirs;
}

ImportedSequences placeSequences(const Import &import, const Sistema61 &sistema) {
    const Sistema61 &other = import.other.sistema;
    QStringList present;
    for (int place = 0; place < segment::sequenceCount; ++place)
        present += sistema[sequenceNameCell(place)];

    ImportedSequences imported;
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence) {
        const QString name = other[sequenceNameCell(sequence)];
        const int place = name.isEmpty() ? -1
                                         : placeFor(name, present, imported.places.values(),
                                                    comesWithStates(import, sequence));
        if (place < 0)
            continue;
        imported.places[sequence] = place;
        const QString own = present[place].isEmpty() ? withSuffixOf(place, name) : present[place];
        imported.sequences[sequence] = own;

        const QStringList theirs = operandsOf(other, sequence, name),
                          ours = operandsOf(sistema, place, own);
        for (qsizetype operand = 0; operand < theirs.size(); ++operand)
            imported.operands.append({theirs[operand], ours[operand]});
        const QStringList states = namesOf(sistema, {SheetKind::State, place});
        for (const QString &state : namesOf(other, {SheetKind::State, sequence}))
            imported.operands.append({state, stateHere(states, place, state)});
    }
    return imported;
}

bool areDifferentSequences(const Sistema61 &sistema, int own, const Sistema61 &other, int theirs) {
    const QSet<QString> present = bareStates(sistema, own), states = bareStates(other, theirs);
    return !present.contains(states) && !states.contains(present);
}

std::optional<QString> keptBeginning(const ProgramDocument &target, int sequence,
                                     const QString &first) {
    const QString present = namesOf(target.sistema, {SheetKind::State, sequence}).value(0);
    const bool goesThere =
        std::ranges::any_of(meaningOf(target.programa, segment::initialization),
                            [&](const QStringList &block) { return block.contains(first); });
    if (goesThere || Quitasecuencia(present) == Quitasecuencia(first))
        return {};
    return u"%1: en %2, y no en %3"_s.arg(target.sistema[sequenceNameCell(sequence)], present,
                                          first);
}
