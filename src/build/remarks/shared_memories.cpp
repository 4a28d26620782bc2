#include "build/codegen/linked_conditions.h"
#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/remarks/joint_blocks.h"
#include "build/remarks/output_givers.h"
#include "build/resources/state_machines.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"
#include "names/flags.h"
#include "names/pins.h"
#include "names/values.h"
#include "platform/numbers.h"

#include <QHash>
#include <QMap>
#include <QSet>

#include <algorithm>
#include <utility>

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
/// sequence, and blocks under conditions of their own, may take turns with one memory, if nothing
/// speaks against it: see mayWorkTogether.
bool runsWith(const Place &place, const Place &other) {
    if (place.segment == other.segment)
        return place.nesting.encloses(other.nesting);
    const bool areOfTwoSequences =
        place.sequence >= 0 && other.sequence >= 0 && place.sequence != other.sequence;
    return place.nesting.branches.isEmpty() && place.runsAlways
           && (place.sequence < 0 || areOfTwoSequences);
}

/// The places that have come to something so far.
class Visitors {
public:
    /// One of them comes there in the same turns.
    bool meet(const Place &place) const {
        return std::ranges::any_of(m_places, [&place](const Place &other) {
            return runsWith(place, other) || runsWith(other, place);
        });
    }
    /// False: another one comes there in the same turn.
    bool add(const Place &place) {
        const bool isAlone = !meet(place);
        m_places.append(place);
        return isAlone;
    }

private:
    QList<Place> m_places;
};

/// "Repeat 1 time" repeats nothing.
bool hasOneRound(const Programa61 &programa, const Nesting::Loop &loop) {
    return programa.Main(Programa61::Instruction, loop.row).startsWith(u"WHK")
           && programa.Main(Programa61::OperandValue, loop.row) == u"1";
}

/// Two branches of a sheet under the same condition, which nothing changes between them, run
/// together like one. So do their other sides.
class SameBranches {
public:
    explicit SameBranches(const ProgramSurvey &survey) : m_survey(survey) {}

    /// The next block, and what was open around it.
    void goOn(const ProgramSurvey::Block &block, const Nesting &before) {
        m_branches.removeIf([&](QHash<Condition, int>::iterator branch) {
            return m_survey.writes(block, branch.key().second);
        });
        const Structure structure = structureOf(m_survey.programa, block.row);
        Condition condition;
        if (structure == Structure::Alternative && !before.branches.isEmpty())
            condition = {u"LE"_s, decimal(first(before.branches.last()))};
        else if (structure == Structure::Condition && block.operation == u"JP"
                 && !isWire(block.operands.value(0)) && !isLinked(m_survey.programa, block.row))
            condition = {m_survey.programa.Main(Programa61::Instruction, block.row),
                         block.operands.value(0)};
        else
            return;
        if (!m_branches.contains(condition))
            m_branches.insert(condition, block.row);
        m_first.insert(block.row, m_branches.value(condition));
    }
    int first(int row) const { return m_first.value(row, row); }

private:
    /// The block's code and what it asks for; of another side, the first row of its branch.
    using Condition = std::pair<QString, QString>;

    const ProgramSurvey &m_survey;
    QHash<Condition, int> m_branches; ///< the first row of each
    QHash<int, int> m_first;          ///< the same by the rows of all branches
};

/// The blocks that run, with their places.
QMap<int, Place> placesOf(const ProgramSurvey &survey) {
    QMap<int, Place> places;
    for (const auto &sheet : survey.sheets) {
        if (sheet.runners == 0)
            continue;
        Place place{sheet.segment,
                    sheet.sequence < 0 ? -1 : countingSequence(survey.sistema, sheet.sequence),
                    isScanTask(sheet.segment)};
        SameBranches same(survey);
        for (const auto &block : sheet.blocks) {
            same.goOn(block, place.nesting);
            place.nesting.goOn(survey.programa, block.row);
            Place &own = places[block.row] = place;
            for (int &branch : own.nesting.branches)
                branch = same.first(branch);
            own.nesting.loops.removeIf([&survey](const Nesting::Loop &loop) {
                return hasOneRound(survey.programa, loop);
            });
        }
    }
    // Of two sequences, such as one for each mode of a machine, only one may run. So may a routine.
    QSet<int> running;
    const auto number = [&survey](int segment) { // one for all states of a sequence
        const int sequence = segment::sequenceOf(segment);
        return sequence < 0 ? segment : -1 - countingSequence(survey.sistema, sequence);
    };
    for (qsizetype before = -1; before != running.size();) {
        before = running.size();
        for (const SegmentCall &call : survey.calls)
            if (const Place from = places.value(call.row);
                from.nesting.branches.isEmpty() && !mayBeDisabled(survey.programa, call.row)
                && (from.runsAlways || (from.sequence < 0 && running.contains(from.segment))))
                running += number(call.to);
    }
    for (Place &place : places)
        place.runsAlways |= running.contains(number(place.segment));
    return places;
}

/// The bits by which pins and other blocks go. An edge also finds its own there.
QSet<QString> orders(const ProgramSurvey &survey) {
    QSet<QString> bits;
    for (const QString &pin : Listasalidas(survey.sistema))
        bits += survey.real(pin);
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (int operand = 0; operand < block.operands.size(); ++operand)
                if (const QString &name = block.operands[operand];
                    OperandUse::of(survey.programa, block.row, operand).kind == u'B'
                    && operand != memoryOperand(survey.programa, block.row)
                    && !survey.writes(block, name))
                    bits += survey.real(name);
    return bits;
}

/// What the block leaves there has to stay: a count, or a bit that others go by. Or its task leaves
/// a number in each turn, whatever is there. Who adds to the count of a delay may want it longer.
bool leavesOwn(const ProgramSurvey &survey, const ProgramSurvey::Block &block, int operand,
               const Place &place, const QSet<QString> &ordering) {
    const QString &name = block.operands[operand];
    if (!QStringView(u"AD SB").contains(block.operation) && survey.counts(block, operand))
        return true;
    const OperandUse use = OperandUse::of(survey.programa, block.row, operand);
    if (!use.writes || block.operation == u"RS" || block.operation == u"MK")
        return false;
    if (use.kind == u'B')
        return ordering.contains(survey.real(name));
    return place.runsAlways && place.sequence < 0 && place.nesting.branches.isEmpty()
           && !mayBeDisabled(survey.programa, block.row) && !survey.reads(block, name);
}

/// What blocks change that remember nothing there themselves.
struct Changes {
    QSet<QString> exchanged; ///< copied there and back, as for a routine that works for several
    QHash<QString, Visitors> results;
    QHash<QString, Visitors> own; ///< see leavesOwn
};

Changes changesIn(const ProgramSurvey &survey, const QMap<int, Place> &places) {
    Changes changes;
    QSet<std::pair<QString, QString>> copies;
    const QSet<QString> ordering = orders(survey);
    for (const auto &sheet : survey.sheets) {
        const QSet<int> atStart = rowsAtStart(survey, sheet); // when nothing counts yet
        for (const auto &block : sheet.blocks)
            for (int operand = 0; operand < block.operands.size(); ++operand) {
                const auto &[row, operation, operands] = block;
                if (!places.contains(row) || runsOnce(sheet.segment) || atStart.contains(row))
                    continue;
                const QString real = survey.real(operands[operand]);
                if (leavesOwn(survey, block, operand, places[row], ordering))
                    changes.own[real].add(places[row]);
                // A constant sets a count or an edge back.
                if (QStringView(u"MK ST RS").contains(operation)
                    || !OperandUse::of(survey.programa, row, operand).writes)
                    continue;
                changes.results[real].add(places[row]);
                if (operand > 0 && QStringView(u"MV MX MB").contains(operation))
                    copies += std::pair(survey.real(operands[operand - 1]), real);
            }
    }
    for (const auto &[from, to] : std::as_const(copies))
        if (copies.contains({to, from}))
            changes.exchanged += to;
    return changes;
}

/// The routines, modules and states that run more than once in a turn.
QSet<int> repeatedSegments(const ProgramSurvey &survey, const QMap<int, Place> &places) {
    QHash<std::pair<int, bool>, Visitors> callers;
    QSet<int> repeated;
    for (const auto &[from, to, row] : survey.calls) {
        if (!places.contains(row))
            continue;
        Place place = places[row];
        if (mayBeDisabled(survey.programa, row))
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

/// The block in that row may work in the same turn as another one of a conditional block.
bool addsJointUser(const Tasks &tasks, QList<const TaskBlock *> &users, int row) {
    const TaskBlock *user = tasks.blockIn(row);
    if (!user)
        return false;
    const bool isJoint = std::ranges::any_of(
        users, [&](const TaskBlock *other) { return mayWorkTogether(tasks, *user, *other); });
    users += user;
    return isJoint;
}

} // namespace

QStringList sharedMemories(const ProgramSurvey &survey) {
    const Programa61 &programa = survey.programa;
    const QMap<int, Place> places = placesOf(survey);
    const QSet<int> repeated = repeatedSegments(survey, places);
    const Changes changes = changesIn(survey, places);
    const QStringList ofFlags = flagBytes(survey.sistema); // who changes a flag changes the count
    const QStringList temporary =
        Listavarimplicitas(survey.sistema) + Listabolimplicitos(survey.sistema);
    const Tasks tasks(survey);
    QHash<QString, Visitors> users;
    QHash<QString, QList<const TaskBlock *>> taskUsers;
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
        if (changes.exchanged.contains(real))
            continue;
        const bool isSpoiled =
            (part.first == 0 && ofFlags.contains(part.name)) || changes.own.value(real).meet(place)
            || (temporary.contains(part.name) && changes.results.value(real).meet(place));
        const bool isAlone = users[real].add(place) && !place.isRepeated()
                             && !addsJointUser(tasks, taskUsers[real], row)
                             && !repeated.contains(place.segment) && !usesTwice(survey, row, real);
        if ((isSpoiled || !isAlone) && !shared.contains(part.name))
            shared.append(part.name);
    }
    return shared;
}

QList<BuildRemark> findSharedMemory(const ProgramSurvey &survey) {
    const QStringList shared = sharedMemories(survey);
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            if (const int operand = memoryOperand(survey.programa, block.row);
                operand >= 0 && sheet.runners != 0
                && shared.contains(OperandPart::of(block.operands[operand]).name))
                return {
                    {u"Los Temporizadores o Flancos que Usan %1 Trabajarán Mal, Porque Allí se "
                     "Escribe más de una Vez en Cada Vuelta. Déle a Cada Uno su Propia Variable o "
                     "Bit, y Llame una Sola Vez la Rutina o el Proceso que los Tenga"_s.arg(
                         shared.join(u", "_s)),
                     block.row}};
    return {};
}
