#include "build/remarks/finders.h"
#include "build/resources/state_machines.h"
#include "tasks/sequences.h"

#include <QMap>
#include <QSet>

QList<BuildRemark> findUnsavedState(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const Sistema61 &sistema = survey.sistema;
    const Programa61 &programa = survey.programa;
    QSet<QString> saved; // the labels of the previous states
    QMap<int, QString> returns;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks) {
            const QString label = survey.real(targetStateIn(programa, block.row));
            if (label.startsWith(u"BCKP")) {
                if (sheet.runners != 0)
                    returns[block.row] = label;
            } else if (block.operation == u"CC") // also when the chip starts
                saved += u"BCKP%1_"_s.arg(
                    countingSequence(sistema, sequenceNamedIn(sistema, programa, block.row)));
        }
    for (const auto &[row, label] : returns.asKeyValueRange())
        if (!saved.contains(label) && !survey.isInAssembly(label))
            remarks +=
                BuildRemark{u"Este Dispositivo Vuelve al Estado Anterior, que Ninguno Guarda. "
                            "Lo Guarda el LLAMADO a Estado: Elija el CAMBIO en la Caja, Pulse 1 "
                            "y Úselo para Pasar al Estado que Vuelve"_s,
                            row};
    return remarks;
}
