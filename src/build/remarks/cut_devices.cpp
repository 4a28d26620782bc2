#include "build/remarks/finders.h"
#include "build/templates/inclusions.h"
#include "platform/text.h"

#include <algorithm>

namespace {

bool hasCode(QStringView lines) {
    return std::ranges::any_of(lines.split(lineEnd), [](QStringView line) {
        return !line.trimmed().isEmpty() && !line.trimmed().startsWith(u';');
    });
}

bool isCutDevice(const Programa61 &programa, const QString &operand) {
    if (!operand.startsWith(u"[["))
        return false;
    const QString lines = deviceLines(programa, operand).value_or(QString());
    const qsizetype end = lines.indexOf(lineEnd + lineEnd);
    return end >= 0 && hasCode(QStringView(lines).sliced(end));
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
