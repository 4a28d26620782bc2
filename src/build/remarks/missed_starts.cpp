#include "build/codegen/clock_readers.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/remarks/sequence_course.h"
#include "build/resources/scan_tasks.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "tasks/sequences.h"

namespace {

/// A sequence begins in its first state, unless somebody else changes it. In the first turn of the
/// normal group the fast one may already come to another.
bool isLaterState(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet) {
    const int counting = countingSequence(survey.sistema, sheet.sequence);
    return sheet.segment != segment::firstState(counting) && !(sheet.runners & groupBit(0))
           && !isChangedFromOutside(survey, sheet.sequence);
}

/// Its timer ends the first period later than that.
bool isLaterInterrupt(const ProgramSurvey &survey, Runners runners) {
    const Sistema61 &sistema = survey.sistema;
    const bool isNormal = isRunning(sistema, row::normalGroup);
    const double calls = callsInSecond(sistema, runners),
                 turns = turnsInSecond(sistema, isNormal ? row::normalGroup : row::fastGroup);
    return !someAreGroups(runners) && calls > 0 && isSlower(calls, turns);
}

} // namespace

QList<BuildRemark> findMissedStart(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets) {
        if (sheet.runners == 0
            || !(sheet.sequence < 0 ? isLaterInterrupt(survey, sheet.runners)
                                    : isLaterState(survey, sheet)))
            continue;
        for (const auto &[row, operation, operands] : sheet.blocks)
            if (operands.first() == survey.chipStarts && mayBeDisabled(survey.programa, row)
                && !isNegated(survey.programa, row, 0))
                remarks += BuildRemark{
                    u"Este Dispositivo Nunca Trabaja: %1 Vale 1 Solo en la Primera Vuelta, en la "
                    "que Aún No Corre Esta Hoja. Páselo a una Tarea"_s.arg(survey.chipStarts),
                    row};
    }
    return remarks;
}
