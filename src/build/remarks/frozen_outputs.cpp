#include "build/remarks/finders.h"
#include "model/program/pin_options.h"
#include "names/pins.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

/// Its output comes on after a time, and then stays.
bool staysOn(const ProgramSurvey &survey, const ProgramSurvey::Block &timer) {
    return (timer.operation == u"SD" || isDelay(timer.operation))
           && !isNegated(survey.programa, timer.row, timerOutput);
}

/// The output alone, or all of its port.
bool writesOutput(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                  const QString &output) {
    const QString port = survey.real(output).section(u',', 1); // "2,PTB_"
    return survey.writes(block, output)
           || std::ranges::any_of(block.operands, [&](const QString &name) {
                  return !name.isEmpty() && survey.real(name) == port && survey.writes(block, name);
              });
}

bool isLeft(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state) {
    return std::ranges::any_of(state.blocks, [&](const ProgramSurvey::Block &block) {
        return !targetStateIn(survey.programa, block.row).isEmpty();
    });
}

} // namespace

std::optional<BuildRemark> findFrozenOutput(const ProgramSurvey &survey) {
    for (const QString &output : Listasalidas(survey.sistema)) {
        if (output.isEmpty())
            continue;
        const ProgramSurvey::Sheet *state = nullptr;
        int timer = 0;
        bool isOnlyHere = !survey.isInAssembly(survey.real(output));
        for (const auto &sheet : survey.sheets)
            for (const auto &block : sheet.blocks) {
                if (!writesOutput(survey, block, output))
                    continue;
                isOnlyHere &=
                    sheet.sequence >= 0 && (!state || state == &sheet) && staysOn(survey, block);
                state = &sheet;
                timer = block.row;
            }
        if (isOnlyHere && state && isLeft(survey, *state))
            return BuildRemark{
                u"%1 Queda Como Esté Cuando %2 Termina, Porque Solo Este Temporizador le da su "
                "Valor. Desactívelo en el Estado que Sigue"_s.arg(output, state->state),
                timer};
    }
    return {};
}
