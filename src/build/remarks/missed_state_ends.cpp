#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/asked_states.h"
#include "build/remarks/farewells.h"
#include "build/remarks/finders.h"
#include "build/remarks/guards.h"
#include "build/remarks/output_givers.h"
#include "build/remarks/packed_digits.h"
#include "build/remarks/state_bits.h"
#include "build/remarks/state_turn.h"
#include "build/resources/state_machines.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

/// A block that changes the state of a sequence: that of its own sheet, or whatever state runs.
struct Change {
    const ProgramSurvey::Sheet *sheet;
    int row;
    int sequence;
    QString next;
    PinOrder order;
    StateQuestions asked; ///< which tell what it interrupts
    int place = row;      ///< in the sheet: of the block, or of the one that calls its routine
};

struct Target {
    int sequence;
    QString state;
};

/// What a block changes to, be it by writing the number of that state.
std::optional<Target> targetIn(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    const Sistema61 &sistema = survey.sistema;
    if (block.operation == u"CE")
        return Target{
            countingSequence(sistema, sequenceNamedIn(sistema, survey.programa, block.row)),
            targetStateIn(survey.programa, block.row)};
    for (int sequence = 0; block.operation == u"MK" && sequence < sequencesIn(sistema); ++sequence)
        if (survey.writes(block, stateRegisterOf(sistema, sequence))) {
            const QStringList states = linkedStates(sistema, sequence);
            const QString &named = block.operands[firstOperand(survey, block)];
            const std::optional<int> number = constantIn(survey, block);
            return Target{countingSequence(sistema, sequence),
                          number ? states.value(*number, states.value(0)) : named};
        }
    return {};
}

QList<Change> changesCalledIn(const ProgramSurvey &survey, int row, const AskedStates &states);

/// Those of a state, of a task with the routines that it calls, or of an interrupt.
QList<Change> changesIn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
                        AskedStates states, bool isCalled = false) {
    const Programa61 &programa = survey.programa;
    const QSet<int> atStart = rowsAtStart(survey, sheet);
    const bool isTask = isScanTask(sheet.segment);
    const bool mayInterrupt = isTask || isCalled || someAreInterrupts(sheet.runners);
    Nesting nesting;
    QList<Change> changes;
    for (const auto &block : sheet.blocks) {
        const int row = block.row;
        nesting.goOn(programa, row);
        const StateQuestions asked = states.goOn(block);
        const PinOrder order = pinOrderOf(survey, block, nesting);
        const bool interrupts = mayInterrupt && !atStart.contains(row);
        if (const auto target = targetIn(survey, block);
            target && (sheet.sequence >= 0 || interrupts))
            changes.append({&sheet, row, target->sequence, target->state, order, asked});
        if (!isTask || !interrupts)
            continue;
        for (Change change : changesCalledIn(survey, row, states)) {
            change.sheet = &sheet;
            change.place = row;
            change.asked += asked;
            if (!order.pin.isEmpty())
                change.order = order;
            changes += change;
        }
    }
    return changes;
}

/// Those of a routine that a task calls. An interrupt that also runs it has them by itself, and one
/// that runs states has its own order.
QList<Change> changesCalledIn(const ProgramSurvey &survey, int row, const AskedStates &states) {
    const auto runsStates = [](const ProgramSurvey::Block &block) {
        return block.operation == u"SE";
    };
    QList<Change> changes;
    for (const SegmentCall &call : survey.calls)
        for (const auto &called : survey.sheets)
            if (call.row == row && call.to == called.segment && called.sequence < 0
                && !someAreInterrupts(called.runners)
                && std::ranges::none_of(called.blocks, runsStates))
                changes += changesIn(survey, called, states, true);
    return changes;
}

/// Whether a change leaves on what a state switches off in its farewell.
class LeftOutputs {
public:
    explicit LeftOutputs(const ProgramSurvey &survey)
        : m_survey(survey), m_givers(survey), m_bits(survey, m_givers) {}

    /// What to do about it; empty: the state comes to its end, or does not need it.
    QString remarkOn(const Change &change, const Farewell &farewell) const {
        if (!leaves(change, *farewell.state))
            return {};
        const bool isTooLate = comesTooLate(change, farewell);
        if ((!isTooLate && !interrupts(change, farewell)) || isGivenValue(change, farewell))
            return {};
        return (isTooLate
                    ? u"Si %1 Termina por Este Cambio, %2 Queda Activo: el Dispositivo que lo "
                      "Desactiva al Final Está Más Arriba. Póngalo Debajo, o Déle a %2 su Valor en %3"_s
                    : u"Si Este Cambio Interrumpe a %1, %2 Queda Activo: el Estado no Llega a su "
                      "Final, Donde lo Desactiva. Desactívelo También en %3"_s)
            .arg(farewell.state->state, farewell.output(), change.next);
    }

private:
    bool leaves(const Change &change, const ProgramSurvey::Sheet &state) const {
        const bool isKnown = !change.next.startsWith(u'['); // and not the previous state
        return change.sequence == countingSequence(m_survey.sistema, state.sequence)
               && change.next != state.state && isKnown;
    }

    /// The state itself changes, below its farewell.
    bool comesTooLate(const Change &change, const Farewell &farewell) const {
        return change.sheet == farewell.state && farewell.block->row < change.row
               && isOnlyStop(m_survey, farewell);
    }

    /// A task, an interrupt or a guard changes the state while it runs.
    bool interrupts(const Change &change, const Farewell &farewell) const {
        const ProgramSurvey::Sheet &state = *farewell.state;
        return (change.sheet->sequence < 0 || isByGuard(m_survey, change.row, *change.sheet, state))
               && mayWorkIn(change.sequence, state.state, change.asked)
               && !comesAfterEnd(change, farewell) && !m_bits.restsIn(state, change.place)
               && !m_bits.restsIn(state, change.row);
    }

    /// The state has already ended by the same bits.
    bool comesAfterEnd(const Change &change, const Farewell &farewell) const {
        return runsBetween(change.sheet->blocks.first().row, change)
               && std::ranges::all_of(m_bits.waysTo({change.row, change.place}), [&](auto way) {
                      way.removeIf([&](const BitState &bit) { return !wasSo(bit, change); });
                      return endsAbove(m_survey, *farewell.state, farewell.block->row, way);
                  });
    }

    /// A bit that the change finds so was it when the state ran: it is an input, or nobody has
    /// given it a value since.
    bool wasSo(const BitState &bit, const Change &change) const {
        const int first = change.sheet->blocks.first().row;
        const QList<OutputGiver> givers = m_givers.of(bit.bit);
        const auto isBefore = [&](const OutputGiver &giver) {
            const bool switchesOff = operationOf(m_survey.programa, giver.row) == u"RS";
            return (switchesOff && bit.isOn)
                   || (giver.row >= first && runsBetween(giver.row, change));
        };
        return !pinOf(m_survey, bit.bit).pin.isEmpty()
               || (!givers.isEmpty() && std::ranges::all_of(givers, isBefore));
    }

    /// The states of the sequence run from that row on, and before the change, in the same sheet.
    bool runsBetween(int first, const Change &change) const {
        if (change.sheet->segment >= segment::routines) // rows tell no order there
            return false;
        const auto runsIt = [&](int row) {
            const Sistema61 &sistema = m_survey.sistema;
            return countingSequence(sistema, sequenceNamedIn(sistema, m_survey.programa, row))
                   == change.sequence;
        };
        Nesting nesting;
        return std::ranges::any_of(change.sheet->blocks, [&](const ProgramSurvey::Block &block) {
            nesting.goOn(m_survey.programa, block.row);
            return block.operation == u"SE" && nesting.branches.isEmpty() && first <= block.row
                   && block.row < change.place && runsIt(block.row);
        });
    }

    /// Somebody else gives the output another value when the state ends by that change.
    bool isGivenValue(const Change &change, const Farewell &farewell) const {
        const QString &output = farewell.output();
        const bool isHeldOn = isOnlyStop(m_survey, farewell)
                              && switchesAlways(m_survey, *farewell.state, u"ST", output);
        return std::ranges::any_of(m_givers.of(output), [&](const OutputGiver &giver) {
            const bool isOfOtherState =
                giver.sequence == change.sequence && giver.state != change.next;
            return !isOfOtherState && !hasOtherReason(giver, change)
                   && !(isHeldOn && isUndone(giver, change));
        });
    }

    static bool hasOtherReason(const OutputGiver &giver, const Change &change) {
        return !giver.stop.pin.isEmpty() && !change.order.pin.isEmpty()
               && giver.stop.pin != change.order.pin;
    }

    /// The state switches its output on again before the edge that has switched it off changes it.
    bool isUndone(const OutputGiver &giver, const Change &change) const {
        return !giver.stop.edge.isEmpty() && giver.stop.edge == change.order.edge
               && runsBetween(giver.row, change);
    }

    const ProgramSurvey &m_survey;
    const OutputGivers m_givers;
    const StateBits m_bits;
};

} // namespace

QList<BuildRemark> findMissedStateEnd(const ProgramSurvey &survey) {
    QList<Farewell> farewells;
    QList<Change> changes;
    for (const auto &sheet : survey.sheets)
        if (sheet.runners != 0) {
            farewells += farewellsIn(survey, sheet);
            changes += changesIn(survey, sheet, AskedStates(survey));
        }

    QList<BuildRemark> remarks;
    for (const Farewell &farewell : farewells)
        if (farewell.isMissed)
            remarks += BuildRemark{
                u"Este Dispositivo Nunca Ve el Final de %1: su Bandera Solo Vale 1 en los que "
                "Están Debajo de un Cambio de Estado, en la Misma Planilla"_s.arg(
                    farewell.state->state),
                farewell.block->row};

    const LeftOutputs leftOutputs(survey);
    for (const Change &change : changes)
        for (const Farewell &farewell : farewells) {
            if (farewell.isMissed || farewell.block->operation != u"RS")
                continue;
            if (const QString remark = leftOutputs.remarkOn(change, farewell); !remark.isEmpty())
                remarks += BuildRemark{remark, change.row};
        }
    return remarks;
}
