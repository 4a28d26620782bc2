#include "build/remarks/brief_bits.h"
#include "build/remarks/finders.h"
#include "model/program/pin_options.h"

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
            isWireBrief = makesEdge(survey.programa, block, bits);
        }
    }
    return {};
}
