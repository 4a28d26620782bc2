#include "build/remarks/guards.h"

#include "build/codegen/operand_use.h"
#include "build/remarks/output_givers.h"
#include "build/remarks/sequence_course.h"
#include "build/resources/state_machines.h"
#include "model/program/state_owner.h"
#include "model/program/wires.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

/// The inputs that a sequence reads, and what it gives a value.
QSet<QString> namesOf(const ProgramSurvey &survey, const ProgramSurvey::Sheet &guard) {
    QSet<QString> names;
    for (const auto &sheet : survey.sheets) {
        if (!areOfOneSequence(survey, sheet, guard))
            continue;
        for (const auto &block : sheet.blocks) {
            const bool gives = targetStateIn(survey.programa, block.row).isEmpty();
            for (const QString &operand : block.operands) {
                const QString pin = survey.inputPin(operand);
                if (!pin.isEmpty() || (gives && !isWire(operand) && survey.writes(block, operand)))
                    names += pin.isEmpty() ? operand : pin;
            }
        }
    }
    return names;
}

/// The machine's state, or a task, looks at the guard or at the same things, so the state may end
/// by itself. Or the guard only works in some of the machine's states.
bool isKnown(const ProgramSurvey &survey, const ProgramSurvey::Sheet &guard,
             const ProgramSurvey::Sheet &state) {
    const QSet<QString> names = namesOf(survey, guard);
    const auto isOfGuard = [&](const QString &operand) {
        return names.contains(operand) || names.contains(survey.inputPin(operand))
               || sequenceNamedBy(survey.sistema, operand) == guard.sequence
               || survey.sequencesByFlag.value(operand, -1) == guard.sequence;
    };
    return std::ranges::any_of(survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
        const bool isOther = sheet.segment != state.segment;
        return !areOfOneSequence(survey, sheet, guard)
               && std::ranges::any_of(sheet.blocks, [&](const ProgramSurvey::Block &block) {
                      const bool runsStates = block.operation == u"SE";
                      return !(isOther && runsStates == (sheet.sequence < 0))
                             && std::ranges::any_of(block.operands, isOfGuard);
                  });
    });
}

} // namespace

bool isByGuard(const ProgramSurvey &survey, int row, const ProgramSurvey::Sheet &guard,
               const ProgramSurvey::Sheet &state) {
    const Sistema61 &sistema = survey.sistema;
    const Programa61 &programa = survey.programa;
    if (areOfOneSequence(survey, guard, state) || isKnown(survey, guard, state))
        return false;
    const QString begin = stateFlagsOf(sistema, guard.sequence).value(0);
    const int machine = sequenceNamedIn(sistema, programa, row);
    const QString safeState = targetStateIn(programa, row);
    const auto fits = [&](const ProgramSurvey::Block &block, const Nesting &nesting) {
        const QString next = targetStateIn(programa, block.row);
        const bool isOfMachine = changesSequence(survey, block, machine);
        const bool isAtOnce =
            nesting.branches.isEmpty()
            && (!mayBeDisabled(programa, block.row) || block.operands.first() == begin);
        return next.isEmpty()
               || ((!isOfMachine || next == safeState)
                   && ((isOfMachine && isAtOnce)
                       || !pinOrderOf(survey, block, nesting).pin.isEmpty()));
    };
    for (const auto &sheet : survey.sheets) {
        Nesting nesting;
        if (areOfOneSequence(survey, sheet, guard))
            for (const auto &block : sheet.blocks) {
                nesting.goOn(programa, block.row);
                if (!fits(block, nesting))
                    return false;
            }
    }
    return true;
}
