#include "build/codegen/operand_use.h"
#include "build/remarks/brief_bits.h"
#include "build/remarks/finders.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"

#include <algorithm>

namespace {

/// What only works when the timer is over.
bool waitsFor(const ProgramSurvey &survey, const ProgramSurvey::Block &timer,
              const ProgramSurvey::Block &block) {
    const QString &output = timer.operands.value(timerOutput);
    const int segment = segmentOfRow(survey.programa, timer.row);
    return (!output.isEmpty() && block.operands.first() == output)
           || (block.row > timer.row && isInSegment(survey.programa, block.row, segment)
               && lineStart(survey.programa, block.row, segment)
                      == lineStart(survey.programa, timer.row, segment));
}

/// A timer of states begins anew in each turn in which its input is on: here nothing but its own
/// end would switch that off.
bool holdsItself(const ProgramSurvey &survey, const ProgramSurvey::Block &timer) {
    const QString &input = timer.operands.first();
    if (timer.operation != u"SD" || input.startsWith(u'[')
        || isNegated(survey.programa, timer.row, 0))
        return false;
    bool isEnded = false;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks) {
            if (!survey.writes(block, input) || block.operation == u"ST")
                continue;
            if (block.operation != u"RS" || !waitsFor(survey, timer, block))
                return false;
            isEnded = true;
        }
    return isEnded;
}

} // namespace

std::optional<BuildRemark> findEndlessDelay(const ProgramSurvey &survey) {
    const BriefBits bits = briefBits(survey);
    for (const auto &sheet : survey.sheets) {
        bool isWireBrief = false;
        for (const auto &block : sheet.blocks) {
            const QString &input = block.operands.first();
            const bool isWire = input == u"[[ BIT ]]";
            if (sheet.runners != 0 && isDelay(block.operation)
                && !isNegated(survey.programa, block.row, 0)
                && (isWire ? isWireBrief : bits.contains(input)))
                return BuildRemark{
                    u"Este RETARDO Nunca Termina: %1 Solo Vale 1 Durante una Vuelta. Use el Nivel "
                    "de la Entrada o una Bandera, y en un Estado el TEMPORIZADOR de Estados"_s.arg(
                        isWire ? u"su Entrada"_s : input),
                    block.row};
            if (sheet.runners != 0 && !bits.contains(input) && holdsItself(survey, block))
                return BuildRemark{
                    u"Este TEMPORIZADOR Nunca Termina: Empieza de Nuevo en Cada Vuelta Mientras %1 "
                    "Vale 1, y Solo Él la Apaga. Use un RETARDO"_s.arg(input),
                    block.row};
            isWireBrief = makesEdge(survey.programa, block, bits);
        }
    }
    return {};
}
