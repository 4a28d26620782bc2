#include "build/codegen/nesting.h"
#include "build/remarks/asked_states.h"
#include "build/remarks/finders.h"
#include "build/remarks/output_givers.h"
#include "build/remarks/state_bits.h"
#include "build/remarks/task_blocks.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/wires.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

/// A block that works when its state ends, "RSBB [FINAL_MOTOR], BOMBA". That flag is 1 from the
/// change of state to the end of its turn.
struct Farewell {
    const ProgramSurvey::Sheet *state;
    const ProgramSurvey::Block *block;
    bool isMissed; ///< no change stands above it
    const QString &output() const { return block->operands[1]; }
};

/// A block that changes the state of a sequence: that of its own sheet, or whatever state runs.
struct Change {
    const ProgramSurvey::Sheet *sheet;
    int row;
    int sequence;
    QString next;
    PinOrder order;
    StateQuestions asked; ///< which tell what it interrupts
};

bool asksForEnd(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                const QString &operand) {
    const int sequence = survey.sequencesByFlag.value(operand, -1);
    return state.sequence >= 0 && sequence >= 0
           && operand == stateFlagsOf(survey.sistema, sequence).last()
           && countingSequence(survey.sistema, sequence)
                  == countingSequence(survey.sistema, state.sequence);
}

QList<Farewell> farewellsIn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet) {
    const auto isEnd = [&](const QString &operand) { return asksForEnd(survey, sheet, operand); };
    const QSet<int> inBlock = rowsBehindFlag(survey, sheet, isEnd);
    QList<Farewell> farewells;
    bool mayHaveChanged = false, isAtEnd = false;
    for (const auto &block : sheet.blocks) {
        isAtEnd &= levelOf(survey.programa, block.row) != level::first;
        isAtEnd |= std::ranges::any_of(block.operands, isEnd);
        if (isAtEnd || (mayHaveChanged && inBlock.contains(block.row)))
            farewells.append({&sheet, &block, !mayHaveChanged});
        // What is called may change the state, too.
        mayHaveChanged |= QStringView(u"CE CC LL ME SE PE").contains(block.operation);
    }
    return farewells;
}

/// Those of a state, of a task or of an interrupt.
QList<Change> changesIn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet) {
    const Sistema61 &sistema = survey.sistema;
    const QSet<int> atStart = rowsAtStart(survey, sheet);
    const bool mayInterrupt = isScanTask(sheet.segment) || sheet.runners >= interruptBit(1);
    AskedStates states(survey);
    Nesting nesting;
    QList<Change> changes;
    for (const auto &block : sheet.blocks) {
        nesting.goOn(survey.programa, block.row);
        const StateQuestions asked = states.goOn(block);
        const bool interrupts = mayInterrupt && !atStart.contains(block.row);
        if (block.operation == u"CE" && (sheet.sequence >= 0 || interrupts))
            changes.append(
                {&sheet, block.row,
                 countingSequence(sistema, sequenceNamedIn(sistema, survey.programa, block.row)),
                 targetStateIn(survey.programa, block.row), pinOrderOf(survey, block, nesting),
                 asked});
    }
    return changes;
}

/// No other block of the state may switch the output off.
bool isOnlyStop(const ProgramSurvey &survey, const Farewell &farewell) {
    return std::ranges::count_if(farewell.state->blocks,
                                 [&](const ProgramSurvey::Block &block) {
                                     return block.operation != u"ST"
                                            && survey.writes(block, farewell.output());
                                 })
           == 1;
}

/// The states of the sequence run between that row and the change, in the same sheet.
bool runsBetween(const ProgramSurvey &survey, int row, const Change &change) {
    if (change.sheet->segment >= segment::routines) // rows tell no order there
        return false;
    const int changed = sequenceNamedIn(survey.sistema, survey.programa, change.row);
    Nesting nesting;
    return std::ranges::any_of(change.sheet->blocks, [&](const ProgramSurvey::Block &block) {
        nesting.goOn(survey.programa, block.row);
        return block.operation == u"SE" && nesting.branches.isEmpty() && row < block.row
               && block.row < change.row
               && sequenceNamedIn(survey.sistema, survey.programa, block.row) == changed;
    });
}

/// The state switches its output on again before the edge that has switched it off changes it.
bool runsAfterStop(const ProgramSurvey &survey, const OutputGiver &giver, const Change &change) {
    return !giver.stop.edge.isEmpty() && giver.stop.edge == change.order.edge
           && runsBetween(survey, giver.row, change);
}

/// Whenever a bit is so, the state ends above its farewell: the change may join it with others.
bool endsBy(const ProgramSurvey &survey, const Farewell &farewell, const BitState &order) {
    const Programa61 &programa = survey.programa;
    QList<BitState> following{order};
    Nesting nesting;
    for (const auto &block : farewell.state->blocks) {
        nesting.goOn(programa, block.row);
        const auto bitOf = [&](int operand) {
            return BitState{block.operands[operand], !isNegated(programa, block.row, operand)};
        };
        const bool isFirst = following.contains(bitOf(0)), works = nesting.branches.isEmpty();
        const QString next = targetStateIn(programa, block.row);
        if (block.row < farewell.block->row && works && isFirst && !next.isEmpty()
            && sequenceNamedIn(survey.sistema, programa, block.row) == farewell.state->sequence)
            return next != farewell.state->state;
        const bool isJoined =
            works
            && ((block.operation == u"MB" && isFirst)
                || (block.operation == u"OR" && (isFirst || following.contains(bitOf(1)))));
        following.removeIf([&](const BitState &state) {
            return isWire(state.bit) || survey.writes(block, state.bit);
        });
        if (isJoined)
            following += bitOf(outputOfJoint(block));
    }
    return false;
}

/// The state has already ended by the same input.
bool comesAfterEnd(const ProgramSurvey &survey, const Change &change, const Farewell &farewell) {
    const Programa61 &programa = survey.programa;
    return !change.order.pin.isEmpty()
           && runsBetween(survey, change.sheet->blocks.first().row - 1, change)
           && endsBy(survey, farewell,
                     {programa.Main(Programa61::OperandValue, change.row),
                      !isNegated(programa, change.row, 0)});
}

/// When the state ends by that change, nobody else gives its output another value.
bool leavesOn(const ProgramSurvey &survey, const Change &change, const Farewell &farewell,
              const OutputGivers &givers) {
    if (farewell.isMissed || farewell.block->operation != u"RS"
        || change.sequence != countingSequence(survey.sistema, farewell.state->sequence)
        || change.next == farewell.state->state || change.next.startsWith(u'['))
        return false;
    const QString &output = farewell.output();
    const bool isHeld =
        isOnlyStop(survey, farewell) && switchesAlways(survey, *farewell.state, u"ST", output);
    return std::ranges::none_of(givers.of(output), [&](const OutputGiver &giver) {
        const QString &pin = giver.stop.pin, &changing = change.order.pin;
        const bool hasOtherReason = !pin.isEmpty() && !changing.isEmpty() && pin != changing;
        return !hasOtherReason && (giver.sequence != change.sequence || giver.state == change.next)
               && !(isHeld && runsAfterStop(survey, giver, change));
    });
}

/// What to do about it; empty: the state comes to its end, or does not need it.
QString remarkOn(const ProgramSurvey &survey, const Change &change, const Farewell &farewell,
                 const OutputGivers &givers, const StateBits &bits) {
    const QString &leaving = change.sheet->state, &state = farewell.state->state;
    const bool comesTooLate =
        leaving == state && farewell.block->row < change.row && isOnlyStop(survey, farewell);
    const bool mayInterrupt = leaving.isEmpty() && mayWorkIn(change.sequence, state, change.asked);
    if ((!comesTooLate && !mayInterrupt) || comesAfterEnd(survey, change, farewell)
        || !leavesOn(survey, change, farewell, givers)
        || (leaving.isEmpty() && bits.restsIn(*farewell.state, change.row)))
        return {};
    return (comesTooLate
                ? u"Si %1 Termina por Este Cambio, %2 Queda Activo: el Dispositivo que lo "
                  "Desactiva al Final Está Más Arriba. Póngalo Debajo, o Déle a %2 su Valor en %3"_s
                : u"Si Este Cambio Interrumpe a %1, %2 Queda Activo: el Estado no Llega a su "
                  "Final, Donde lo Desactiva. Desactívelo También en %3"_s)
        .arg(state, farewell.output(), change.next);
}

} // namespace

QList<BuildRemark> findMissedStateEnd(const ProgramSurvey &survey) {
    QList<Farewell> farewells;
    QList<Change> changes;
    for (const auto &sheet : survey.sheets)
        if (sheet.runners != 0) {
            farewells += farewellsIn(survey, sheet);
            changes += changesIn(survey, sheet);
        }

    QList<BuildRemark> remarks;
    for (const Farewell &farewell : farewells)
        if (farewell.isMissed)
            remarks += BuildRemark{
                u"Este Dispositivo Nunca Ve el Final de %1: su Bandera Solo Vale 1 en los que "
                "Están Debajo de un Cambio de Estado, en la Misma Planilla"_s.arg(
                    farewell.state->state),
                farewell.block->row};
    const OutputGivers givers(survey);
    const StateBits bits(survey, givers);
    for (const Change &change : changes)
        for (const Farewell &farewell : farewells)
            if (const QString remark = remarkOn(survey, change, farewell, givers, bits);
                !remark.isEmpty())
                remarks += BuildRemark{remark, change.row};
    return remarks;
}
