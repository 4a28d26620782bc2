#include "build/remarks/finders.h"
#include "build/templates/inclusions.h"

QList<BuildRemark> findCutDevice(const ProgramSurvey &survey) {
    const auto isCut = [&](const QString &operand) {
        const auto lines = deviceLines(survey.programa, operand);
        return lines && survey.prepared.cutDevices.contains(*lines);
    };
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (const QString &name : block.operands)
                if (name.startsWith(u"[[") && isCut(name))
                    remarks += BuildRemark{
                        u"El Dispositivo %1 Termina en su Primera Línea Vacía: lo que Escribió "
                        "Debajo no Está en el Programa. Quite esa Línea"_s.arg(name),
                        block.row};
    return remarks;
}
