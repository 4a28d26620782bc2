#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/converter_channel.h"
#include "build/resources/scan_groups.h"
#include "platform/numbers.h"

/// The block calculates with this operand, and leaves the result in its place.
static bool isCorrected(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                        int operand) {
    const bool isRead = !OperandUse::of(survey.programa, block.row, operand).writes;
    const bool shifts = QStringView(u"VL VR ML MR").contains(block.operation),
               calculates = QStringView(u"AD SB MU DI DV FA FS FM FQ").contains(block.operation);
    return (shifts || (isRead && calculates)) && survey.writes(block, block.operands[operand])
           && !mayBeDisabled(survey.programa, block.row);
}

QList<BuildRemark> findCorrectedMeasure(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    if (!someGroupServes(survey.sistema, group::converter))
        return remarks;
    QMap<QString, int> turns; // that each measure takes by itself
    for (int number = 0; number < converterChannelCount; ++number)
        if (const ConverterChannel channel = converterChannel(survey.sistema, number);
            !channel.variable.isEmpty())
            turns[channel.variable] = wholeNumber(channel.integrations);
    int converterGroup = 0;
    while (survey.sistema.Interfaz(group::converter, scanGroups[converterGroup]).isEmpty())
        ++converterGroup;
    for (const auto &sheet : survey.sheets) {
        Nesting nesting;
        for (const auto &block : sheet.blocks) {
            nesting.goOn(survey.programa, block.row);
            // A slower task finds a new one each time. A condition may let it work just once, and
            // so may who calls it.
            if (!isScanTask(sheet.segment) || areSlowerThan(converterGroup, sheet.runners)
                || !nesting.branches.isEmpty())
                continue;
            for (int index = 0; index < block.operands.size(); ++index) {
                const QString &name = block.operands[index];
                if (isCorrected(survey, block, index) && turns.contains(name) && sheet.runners != 0
                    && (turns.size() > 1 || turns[name] > 1
                        || (sheet.runners & (groupBit(converterGroup) - 1)) != 0))
                    remarks += BuildRemark{
                        u"%1 es una Medida, que Solo se Renueva Cada Varias Vueltas: Este "
                        "Dispositivo la Corrige Otra Vez en Cada Una. Deje el Resultado en Otra "
                        "Variable"_s.arg(name),
                        block.row};
            }
        }
    }
    return remarks;
}
