#include "build/remarks/finders.h"
#include "names/memory.h"

namespace {

/// An array that begins as a text and stays so: whoever writes bytes as "\00" knows them.
bool isUnended(const ProgramSurvey &survey, const QString &name) {
    const QString text = readFlashEntry(survey.sistema, name).content;
    return !text.isEmpty() && !text.startsWith(u':') && !text.contains(u'\\')
           && !survey.hasBlock([&name](const ProgramSurvey::Block &block) {
                  return block.operation == u"WR" && block.operands.contains(name);
              });
}

} // namespace

QList<BuildRemark> findUnendedText(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (const QString &name : block.operands)
                if (QStringView(u"ES EC").contains(block.operation) && isUnended(survey, name))
                    remarks += BuildRemark{
                        u"%1 No Termina en un Byte 0, y Este Dispositivo También Compara lo que "
                        "Hay Detrás. Escriba \\00 al Final de sus Datos"_s.arg(name),
                        block.row};
    return remarks;
}
