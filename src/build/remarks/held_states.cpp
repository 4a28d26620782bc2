#include "build/remarks/finders.h"
#include "build/remarks/output_givers.h"
#include "build/remarks/sequence_course.h"
#include "build/remarks/state_turn.h"
#include "build/remarks/task_blocks.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/wires.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

/// What the state would end by, if it did not begin anew in each turn: a change of its own, or that
/// of a task which waits for its timer.
bool hasExit(const Tasks &tasks, const ProgramSurvey::Sheet &state) {
    const ProgramSurvey &survey = tasks.survey;
    const auto waitsFor = [&](const ProgramSurvey::Block &timer) {
        return beginsWithState(survey, state, timer)
               && std::ranges::any_of(tasks.blocks, [&](const TaskBlock &task) {
                      return leavesState(survey, task.block, state)
                             && task.known.contains(BitState{timer.operands[timerOutput], true});
                  });
    };
    return std::ranges::any_of(state.blocks, [&](const ProgramSurvey::Block &block) {
        return leavesState(survey, block, state) || waitsFor(block);
    });
}

bool onlySwitchesOn(const Programa61 &programa, int row) {
    return programa.Main(Programa61::Instruction, row).startsWith(u"ST")
           && !isNegated(programa, row, 1);
}

/// Nobody switches the bit off while the sequence is in this state: who does is another one of its
/// states.
bool staysIn(const ProgramSurvey &survey, const OutputGivers &givers, const QString &bit,
             const ProgramSurvey::Sheet &state) {
    const int sequence = countingSequence(survey.sistema, state.sequence);
    const QList<OutputGiver> all = givers.of(bit);
    const bool isBit = survey.real(bit).contains(u','); // and no item of a selector
    return isBit && !all.isEmpty() && !survey.isInAssembly(u':' + bit)
           && std::ranges::all_of(all, [&](const OutputGiver &giver) {
                  return (giver.sequence == sequence && giver.state != state.state)
                         || onlySwitchesOn(survey.programa, giver.row);
              });
}

/// The bit alone decides over the change.
bool worksBy(const TaskBlock &change, const BitState &bit) {
    return bit.isOn && std::ranges::all_of(change.conditions, [&](const QString &condition) {
               return condition == bit.bit || isWire(condition) || condition == u"[VERDADERO]"
                      || change.block.operands.indexOf(condition) > 0; // its sequence and state
           });
}

} // namespace

QList<BuildRemark> findHeldState(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const Tasks tasks(survey);
    const OutputGivers givers(survey);
    for (const TaskBlock &change : tasks.blocks) {
        const int row = change.block.row, task = segmentOfRow(survey.programa, row);
        if (change.block.operation != u"CE" || !isScanTask(task))
            continue;
        const QString next = targetStateIn(survey.programa, row);
        for (const auto &state : survey.sheets)
            for (const BitState &bit : change.known)
                if (state.sequence >= 0 && state.state == next
                    && state.runners == survey.flow[std::size_t(task)] && worksBy(change, bit)
                    && staysIn(survey, givers, bit.bit, state) && hasExit(tasks, state))
                    remarks += BuildRemark{
                        u"%1 Sigue Activo en %2, y Este Dispositivo Hace Empezar Ese Estado de "
                        "Nuevo en Cada Vuelta: no Avanza. Desactive %1 en %2"_s.arg(bit.bit, next),
                        row};
    }
    return remarks;
}
