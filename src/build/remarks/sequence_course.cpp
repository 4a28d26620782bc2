#include "build/remarks/sequence_course.h"

#include "build/remarks/output_givers.h"
#include "build/remarks/task_blocks.h"
#include "build/resources/state_machines.h"
#include "model/program/wires.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

/// Those that a sheet changes this state's sequence to.
QSet<QString> statesBehind(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
                           const ProgramSurvey::Sheet &state) {
    QSet<QString> states;
    for (const auto &block : sheet.blocks)
        if (changesSequence(survey, block, state.sequence))
            states += targetStateIn(survey.programa, block.row);
    return states;
}

} // namespace

bool areOfOneSequence(const ProgramSurvey &survey, const ProgramSurvey::Sheet &one,
                      const ProgramSurvey::Sheet &other) {
    return one.sequence >= 0
           && countingSequence(survey.sistema, one.sequence)
                  == countingSequence(survey.sistema, other.sequence);
}

bool changesSequence(const ProgramSurvey &survey, const ProgramSurvey::Block &block, int sequence) {
    const int named = sequenceNamedIn(survey.sistema, survey.programa, block.row);
    return !targetStateIn(survey.programa, block.row).isEmpty() && named >= 0
           && countingSequence(survey.sistema, named) == countingSequence(survey.sistema, sequence);
}

bool leavesState(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                 const ProgramSurvey::Sheet &state) {
    return changesSequence(survey, block, state.sequence)
           && targetStateIn(survey.programa, block.row) != state.state;
}

bool isChangedFromOutside(const ProgramSurvey &survey, int sequence) {
    const int own = countingSequence(survey.sistema, sequence);
    return std::ranges::any_of(survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
        const bool isOwn =
            sheet.sequence >= 0 && countingSequence(survey.sistema, sheet.sequence) == own;
        return !isOwn && std::ranges::any_of(sheet.blocks, [&](const ProgramSurvey::Block &block) {
            return changesSequence(survey, block, sequence);
        });
    });
}

bool writesFlag(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                const QString &name) {
    const QString byte = survey.real(name).section(u',', 1);
    return survey.writes(block, name)
           || (!byte.isEmpty() && std::ranges::any_of(block.operands, [&](const QString &operand) {
                  return !isWire(operand) && survey.real(operand) == byte
                         && survey.writes(block, operand);
              }));
}

bool isWrittenIn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
                 const QString &name) {
    return !runsOnce(sheet.segment)
           && std::ranges::any_of(sheet.blocks, [&](const ProgramSurvey::Block &block) {
                  return writesFlag(survey, block, name)
                         && !rowsAtStart(survey, sheet).contains(block.row);
              });
}

bool isWrittenBeside(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                     const QString &name) {
    return std::ranges::any_of(survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
        return !areOfOneSequence(survey, sheet, state) && isWrittenIn(survey, sheet, name);
    });
}

bool comesTo(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state, QSet<QString> reached,
             const LeadsOn &leadsOn) {
    for (qsizetype before = -1; before != reached.size();) {
        before = reached.size();
        for (const auto &sheet : survey.sheets)
            if (sheet.runners != 0 && leadsOn(sheet, reached))
                reached += statesBehind(survey, sheet, state);
    }
    const auto isPrevious = [](const QString &next) { return next.startsWith(u'['); };
    return reached.contains(state.state) || std::ranges::any_of(reached, isPrevious);
}

bool isRepeated(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state) {
    return comesTo(survey, state, {}, [&](const auto &sheet, const QSet<QString> &reached) {
        return !areOfOneSequence(survey, sheet, state) || sheet.state == state.state
               || reached.contains(sheet.state);
    });
}
