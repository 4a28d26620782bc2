#include "build/codegen/nesting.h"
#include "build/remarks/finders.h"
#include "model/program/pin_options.h"
#include "names/pins.h"

#include <algorithm>

namespace {

/// It is 0 when the chip starts.
bool isOffAtStart(const ProgramSurvey &survey, const QString &bit) {
    bool isWritten = false;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            if (survey.writes(block, bit)) {
                if (!isScanTask(sheet.segment))
                    return false; // perhaps at the start
                isWritten = true;
            }
    return isWritten;
}

} // namespace

std::optional<BuildRemark> findEdgeAtStart(const ProgramSurvey &survey) {
    constexpr int edgeOutput = 2;
    const QStringList pins = Listasalidas(survey.sistema);
    for (const auto &sheet : survey.sheets) {
        if (!isScanTask(sheet.segment) || sheet.runners == 0)
            continue;
        Nesting nesting;
        QString ended, edge; // the last edge of this kind
        for (const auto &block : sheet.blocks) {
            const auto &[row, operation, operands] = block;
            nesting.goOn(survey.programa, row);
            if (operation == u"ST" && !edge.isEmpty() && operands.first() == edge
                && pins.contains(operands.value(1)))
                return BuildRemark{
                    u"Al Encender, %1 Vale 0, y el FLANCO lo Toma por su Final: %2 se Activa Sin "
                    "que Nadie lo Pida. Únalo con una Bandera que Diga que %1 ya Estuvo Activa"_s
                        .arg(ended, operands[1]),
                    row};
            if (operation == u"FL" && nesting.branches.isEmpty()
                && isNegated(survey.programa, row, 0)
                && !isNegated(survey.programa, row, edgeOutput)
                && isOffAtStart(survey, operands.first())) {
                ended = operands.first();
                edge = operands[edgeOutput];
            } else if (survey.writes(block, edge)) {
                edge.clear();
            }
        }
    }
    return {};
}
