#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "names/pins.h"

QList<BuildRemark> findOrderedInput(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const QStringList inputs = namesWithoutOutput(survey.sistema);
    for (const auto &sheet : survey.sheets)
        for (const auto &[row, operation, operands] : sheet.blocks)
            for (int index = 0; index < operands.size(); ++index)
                if (operation != u"RS" // the press of a button can be cleared
                    && inputs.contains(operands[index])
                    && OperandUse::of(survey.programa, row, index).writes)
                    remarks += BuildRemark{
                        u"%1 es una Entrada: lo que Este Dispositivo le Da no Sale por Ningún Pin. "
                        "Elija una Salida, o Pase %1 a las Salidas"_s.arg(operands[index]),
                        row};
    return remarks;
}
