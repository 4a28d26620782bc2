#include "build/remarks/finders.h"
#include "model/program/structure_check.h"
#include "names/pins.h"

#include <algorithm>

std::optional<BuildRemark> findFrozenOutput(const ProgramSurvey &survey) {
    for (const QString &output : Listasalidas(survey.sistema)) {
        const ProgramSurvey::Sheet *state = nullptr;
        const ProgramSurvey::Block *follower = nullptr;
        bool isOnlyHere = !survey.isInAssembly(survey.real(output));
        for (const auto &sheet : survey.sheets)
            for (const auto &block : sheet.blocks) {
                if (!survey.writes(block, output))
                    continue;
                isOnlyHere &= sheet.sequence >= 0 && (!state || state == &sheet)
                              && !QStringView(u"ST RS").contains(block.operation);
                state = &sheet;
                follower = &block;
            }
        const bool isLeft =
            isOnlyHere && state && std::ranges::any_of(state->blocks, [&](const auto &block) {
                return !targetStateIn(survey.programa, block.row).isEmpty();
            });
        if (isLeft)
            return BuildRemark{
                u"%1 Queda Como Esté Cuando %2 Termina, Porque Solo Este Dispositivo le da su "
                "Valor. Desactívelo en el Estado que Sigue"_s.arg(output, state->state),
                follower->row};
    }
    return {};
}
