#include "build/remarks/finders.h"

QList<BuildRemark> findReplacedResult(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            if (sheet.runners != 0 && survey.prepared.replacedResults.contains(block.row))
                remarks += BuildRemark{
                    u"Este Dispositivo No Recibe el Resultado que se Ve Más Arriba: Otro Entre los "
                    "Dos Dejó el Suyo. Guárdelo en una Variable o un Booleano, y Elíjalo Aquí"_s,
                    block.row};
    return remarks;
}
