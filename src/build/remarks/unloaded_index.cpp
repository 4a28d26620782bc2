#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/scan_tasks.h"

#include <algorithm>

QList<BuildRemark> findUnloadedIndex(const ProgramSurvey &survey) {
    const QString index = u"[[X]]"_s, withHigh = u"[[D]]"_s; // an integer has both bytes
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets) {
        // A routine or a module may get it from who calls it, and one that is called may load it.
        const auto mayLoad = [&](const ProgramSurvey::Block &block) {
            for (int place = 0; place < block.operands.size(); ++place)
                if ((block.operands[place].startsWith(index)
                     || block.operands[place].startsWith(withHigh))
                    && OperandUse::of(survey.programa, block.row, place).writes)
                    return true;
            return block.operation == u"LL" || block.operation == u"ME";
        };
        if ((sheet.sequence < 0 && !isScanTask(sheet.segment))
            || std::ranges::any_of(sheet.blocks, mayLoad))
            continue;
        for (const auto &block : sheet.blocks)
            if (std::ranges::any_of(block.operands, [&](const QString &operand) {
                    return operand.startsWith(index) || OperandPart::of(operand).isIndexed;
                }))
                remarks +=
                    BuildRemark{u"Este Dispositivo Cuenta con el Registro X, que Aquí Ninguno "
                                "Carga: Usa un Lugar Cualquiera. Copie Antes el Número en [[X]]"_s,
                                block.row};
    }
    return remarks;
}
