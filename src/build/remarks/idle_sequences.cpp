#include "build/remarks/finders.h"
#include "build/resources/state_machines.h"
#include "tasks/sequences.h"

#include <QSet>

QList<BuildRemark> findIdleSequence(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const Sistema61 &sistema = survey.sistema;
    const Programa61 &programa = survey.programa;
    QSet<int> selected; // also by a block that is switched off: somebody wants that
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        if (const std::optional<int> sequence = sequenceCalledIn(sistema, programa, row))
            selected += countingSequence(sistema, *sequence);
    for (const auto &sheet : survey.sheets)
        if (sheet.sequence >= 0 && sheet.runners == 0
            && !selected.contains(countingSequence(sistema, sheet.sequence))) {
            selected += countingSequence(sistema, sheet.sequence); // its other states say the same
            remarks +=
                BuildRemark{u"Nada Ejecuta los Estados de %1. Ponga en una Tarea su SELECTOR de "
                            "Estados"_s.arg(sistema[sequenceNameCell(sheet.sequence)]),
                            sheet.blocks.first().row};
        }
    return remarks;
}
