#include "build/remarks/finders.h"
#include "model/configuration/name_marks.h"
#include "model/program/segment_lists.h"

QList<BuildRemark> findEmptyRoutine(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    for (const SheetKind kind : {SheetKind::Routine, SheetKind::Module})
        for (const SegmentList &list : segmentLists(kind))
            for (const SegmentCall &call : survey.calls)
                for (int entry = 0; entry < list.size(); ++entry)
                    if (call.to == list.segment(entry) && survey.flow[std::size_t(call.from)] != 0
                        && !hasBlocks(survey.programa, list, entry))
                        remarks += BuildRemark{
                            u"%1 no Tiene Bloques, y Llamarla no Hace Nada. Dibújelos, o Tráigalos "
                            "del Programa de Donde Vino el Llamado"_s.arg(
                                Propfunciones::presenta(textAt(survey.sistema, list.name(entry)))),
                            call.row};
    return remarks;
}
