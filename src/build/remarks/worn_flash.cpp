#include "build/codegen/nesting.h"
#include "build/remarks/finders.h"
#include "build/resources/converter_channel.h"
#include "model/program/rows.h"

namespace {

/// The converter gives it another value again and again.
bool isMeasured(const Sistema61 &sistema, const QString &variable) {
    for (int channel = 0; channel < converterChannelCount; ++channel)
        if (!variable.isEmpty() && converterChannel(sistema, channel).variable == variable)
            return true;
    return false;
}

/// It always works, and each time the flash has to be erased.
bool wearsFlash(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    const QString code = survey.programa.Main(Programa61::Instruction, block.row);
    if (code.startsWith(u"LLB"))
        return block.operands[0] == u"[VERDADERO]" && block.operands[1] == u"[RUTINA_BACKUP]";
    return code.startsWith(u"WRF") && isMeasured(survey.sistema, block.operands[0]);
}

} // namespace

std::optional<BuildRemark> findWornFlash(const ProgramSurvey &survey) {
    const Programa61 &programa = survey.programa;
    for (const auto &sheet : survey.sheets) {
        if (!isScanTask(sheet.segment) || sheet.runners == 0)
            continue;
        Nesting nesting;
        for (const auto &block : sheet.blocks) {
            nesting.goOn(programa, block.row);
            if (levelOf(programa, block.row) == level::first && nesting.branches.isEmpty()
                && wearsFlash(survey, block))
                return BuildRemark{
                    u"Este Dispositivo Graba la Flash en Cada Vuelta, y Eso la Gasta "
                    "en Minutos. Habilítelo con un Bit que Valga 1 una Sola Vuelta, "
                    "Como un Flanco o el Pulso de Bajo Voltaje"_s,
                    block.row};
        }
    }
    return {};
}
