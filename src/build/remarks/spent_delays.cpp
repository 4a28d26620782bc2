#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"

namespace {

/// It begins anew when its input falls, which this one never does.
bool isDelayWithoutEnd(const ProgramSurvey::Block &block) {
    return (block.operation == u"ND" || block.operation == u"NL")
           && block.operands.first() == u"[VERDADERO]";
}

bool isWritten(const ProgramSurvey &survey, const QString &count) {
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (int operand = 0; operand < block.operands.size(); ++operand)
                if (block.operands[operand] == count
                    && OperandUse::of(survey.programa, block.row, operand).writes)
                    return true;
    return false;
}

} // namespace

std::optional<BuildRemark> findSpentDelay(const ProgramSurvey &survey) {
    for (const auto &sheet : survey.sheets) {
        if (segment::sequenceOf(sheet.segment) < 0 || sheet.runners == 0)
            continue;
        for (const auto &block : sheet.blocks)
            if (isDelayWithoutEnd(block)
                && !isWritten(survey,
                              block.operands.value(memoryOperand(survey.programa, block.row))))
                return BuildRemark{
                    u"Este RETARDO Solo Espera la Primera Vez: Cuando la Secuencia Vuelve a Este "
                    "Estado, su Cuenta ya Está Completa. Use el TEMPORIZADOR de Estados"_s,
                    block.row};
    }
    return {};
}
