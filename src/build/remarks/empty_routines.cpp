#include "build/remarks/finders.h"
#include "model/configuration/name_marks.h"

QList<BuildRemark> findEmptyRoutine(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    for (const SegmentCall &call : survey.calls) {
        const std::optional<Cell> name = nameOfCalled(call.to);
        if (name && survey.flow[std::size_t(call.from)] != 0
            && survey.programa.Mapa(Programa61::RowCount, call.to) == 0)
            remarks +=
                BuildRemark{u"%1 no Tiene Bloques, y Llamarla no Hace Nada. Dibújelos, o Tráigalos "
                            "del Programa de Donde Vino el Llamado"_s.arg(
                                Propfunciones::presenta(survey.sistema[*name])),
                            call.row};
    }
    return remarks;
}
