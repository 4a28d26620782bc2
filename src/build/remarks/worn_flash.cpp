#include "build/codegen/nesting.h"
#include "build/remarks/finders.h"
#include "build/resources/converter_channel.h"
#include "model/program/rows.h"
#include "platform/text.h"

#include <QMap>

#include <utility>

namespace {

/// The converter gives it another value again and again.
bool isMeasured(const Sistema61 &sistema, const QString &variable) {
    for (int channel = 0; channel < converterChannelCount; ++channel)
        if (!variable.isEmpty() && converterChannel(sistema, channel).variable == variable)
            return true;
    return false;
}

/// It works in each turn and changes the memory each time. `written` says what the blocks before it
/// put into which array: another value there needs an erase.
bool wearsMemory(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                 QMap<QString, QString> &written) {
    const QStringList &operands = block.operands;
    const QString enabler = mid(survey.programa.Main(Programa61::Instruction, block.row), 3, 1);
    if (enabler == u"C" || (enabler == u"B" && operands[0] != u"[VERDADERO]"))
        return false;
    const int first = enabler == u"B" ? 1 : 0;
    if (block.operation == u"LL")
        return operands[first] == u"[RUTINA_BACKUP]";
    if (block.operation == u"CL") // for whoever writes there
        return true;
    if (block.operation != u"WR")
        return false;
    const QString source = operands[first], target = operands[first + 2];
    const QString before = std::exchange(written[target], source);
    return (!before.isEmpty() && before != source) || target == u"[EEPROM_24XX]"
           || isMeasured(survey.sistema, source);
}

} // namespace

std::optional<BuildRemark> findWornFlash(const ProgramSurvey &survey) {
    const Programa61 &programa = survey.programa;
    QMap<QString, QString> written;
    for (const auto &sheet : survey.sheets) {
        if (!isScanTask(sheet.segment) || sheet.runners == 0)
            continue;
        Nesting nesting;
        for (const auto &block : sheet.blocks) {
            nesting.goOn(programa, block.row);
            if (levelOf(programa, block.row) == level::first && nesting.branches.isEmpty()
                && wearsMemory(survey, block, written))
                return BuildRemark{
                    u"Este Dispositivo Graba o Borra la Memoria en Cada Vuelta, y Eso la "
                    "Gasta Pronto. Habilítelo con un Bit que Valga 1 una Sola Vuelta, "
                    "Como un Flanco o el Pulso de Bajo Voltaje"_s,
                    block.row};
        }
    }
    return {};
}
