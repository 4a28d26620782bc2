#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/converter_channel.h"
#include "build/resources/own_clock.h"
#include "model/program/rows.h"
#include "platform/text.h"

#include <QMap>

#include <algorithm>
#include <utility>

namespace {

/// A clock whose ticks the flash stands for less than a year.
bool ticksSoon(const ProgramSurvey &survey, const QString &operand) {
    constexpr double erases = 10'000, year = 365 * 24 * 3600;
    const double seconds = CountedClock::in(survey.real(operand), survey.sistema).seconds;
    return seconds > 0 && seconds * erases < year;
}

/// The converter gives it another value again and again, or it is counted by a clock, as hours.
bool changesByItself(const ProgramSurvey &survey, const QString &variable) {
    if (variable.isEmpty())
        return false;
    for (int channel = 0; channel < converterChannelCount; ++channel)
        if (converterChannel(survey.sistema, channel).variable == variable)
            return true;
    for (const auto &sheet : survey.sheets) {
        bool byClock = false; // the line works with its ticks; a counter only lets few of them on
        for (const auto &block : sheet.blocks) {
            byClock = block.operation != u"RT"
                      && ((byClock && levelOf(survey.programa, block.row) > level::first)
                          || std::ranges::any_of(block.operands, [&survey](const QString &operand) {
                                 return ticksSoon(survey, operand);
                             }));
            if (byClock && (block.operation == u"AD" || block.operation == u"SB")
                && survey.writes(block, variable))
                return true;
        }
    }
    return false;
}

/// It works in each turn, or with a clock, and changes the memory each time. `written` says what
/// the blocks before it put into which array: another value there needs an erase.
bool wearsMemory(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                 QMap<QString, QString> &written) {
    const QStringList &operands = block.operands;
    const QString enabler = mid(survey.programa.Main(Programa61::Instruction, block.row), 3, 1);
    if (enabler == u"C"
        || (enabler == u"B" && operands[0] != u"[VERDADERO]" && !ticksSoon(survey, operands[0])))
        return false;
    const int first = enabler == u"B" ? 1 : 0;
    if (block.operation == u"LL")
        return operands[first] == u"[RUTINA_BACKUP]";
    if (block.operation == u"CL") // for whoever writes there
        return true;
    if (block.operation != u"WR")
        return false;
    for (const int place : {first + 2, first + 3}) // a log goes on to the next one
        if (OperandUse::of(survey.programa, block.row, place).isIndirect)
            return false;
    const QString source = operands[first], target = operands[first + 2];
    const QString before = std::exchange(written[target], source);
    return (!before.isEmpty() && before != source) || target == u"[EEPROM_24XX]"
           || changesByItself(survey, source);
}

} // namespace

QList<BuildRemark> findWornFlash(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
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
                remarks += BuildRemark{
                    u"Este Dispositivo Graba o Borra la Memoria una y Otra Vez, y Eso la "
                    "Gasta Pronto. Habilítelo con un Flanco. Lo que Cambia Solo, Guárdelo con "
                    "[RUTINA_BACKUP] y el Pulso de Bajo Voltaje"_s,
                    block.row};
        }
    }
    return remarks;
}
