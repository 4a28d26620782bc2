#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/codegen/transfer_ends.h"
#include "build/remarks/brief_bits.h"
#include "build/remarks/finders.h"
#include "model/program/pin_options.h"

#include <algorithm>

namespace {

/// The end of the transfer that the chip asks for when it starts comes only once.
bool comesOnce(const ProgramSurvey &survey, const QString &end) {
    return std::ranges::any_of(survey.prepared.ownEnds.asKeyValueRange(), [&](const auto &marked) {
        const int row = marked.first.first;
        return marked.second.startsWith(end) && usesI2cBus(survey.programa, row)
               && survey.programa.Main(Programa61::OperandValue, row) == survey.chipStarts;
    });
}

/// The branch works in the turn in which a transfer ends, and what the block in it waits for comes
/// later. Who clears the flag there wants the block to work once.
bool isTooShort(const ProgramSurvey &survey, const BriefBits &brief, int branch,
                const ProgramSurvey::Sheet &sheet, const ProgramSurvey::Block &block) {
    const QString end = survey.prepared.ownEnds.value({branch, 0});
    if (endStays(end) || branch == block.row || kindInCode(survey.programa, branch, 0) != u"B")
        return false;
    const QString &flag = survey.programa.Main(Programa61::OperandValue, branch);
    const auto comesLater = [&](const QString &name) {
        return !survey.writes(block, name)
               && (brief.contains(name)
                   || (survey.isMeasured(name) && isComparison(block.operation)
                       && comesOnce(survey, end)));
    };
    return std::ranges::any_of(block.operands, comesLater)
           && std::ranges::none_of(sheet.blocks, [&](const ProgramSurvey::Block &other) {
                  return survey.writes(other, flag);
              });
}

} // namespace

QList<BuildRemark> findShortBranch(const ProgramSurvey &survey) {
    const BriefBits brief = briefBits(survey, Pulses::AndRepeated);
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets)
        for (Nesting nesting; const auto &block : sheet.blocks) {
            nesting.goOn(survey.programa, block.row);
            for (const int branch : std::as_const(nesting.branches))
                if (isTooShort(survey, brief, branch, sheet, block))
                    remarks += BuildRemark{
                        u"Este Dispositivo Solo Trabaja en la Vuelta en que Llega %1, y Espera "
                        "Algo que Viene Después. Póngalo Fuera, con un Booleano que %1 Pone en "
                        "1, Como Dice la Ayuda del Bus I2C"_s.arg(
                            survey.programa.Main(Programa61::OperandValue, branch)),
                        block.row};
        }
    return remarks;
}
