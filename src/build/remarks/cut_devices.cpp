#include "build/remarks/finders.h"
#include "build/templates/inclusions.h"
#include "build/templates/users_assembly.h"
#include "platform/text.h"

namespace {

bool isCutDevice(const Programa61 &programa, const QString &operand) {
    if (!operand.startsWith(u"[["))
        return false;
    const QString text = deviceLines(programa, operand).value_or(QString()),
                  gap = lineEnd + lineEnd;
    const QStringView lines = text;
    qsizetype end = lines.indexOf(gap);
    while (end >= 0 && !hasCode(lines.first(end)))
        end = lines.indexOf(gap, end + lineEnd.size());
    return end >= 0 && hasCode(lines.sliced(end));
}

} // namespace

QList<BuildRemark> findCutDevice(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (const QString &name : block.operands)
                if (isCutDevice(survey.programa, name))
                    remarks += BuildRemark{
                        u"El Dispositivo %1 Termina en su Primera Línea Vacía: lo que Escribió "
                        "Debajo no Está en el Programa. Quite esa Línea"_s.arg(name),
                        block.row};
    return remarks;
}
