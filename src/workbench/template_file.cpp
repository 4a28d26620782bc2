#include "files/text_file.h"
#include "platform/paths.h"
#include "project/document_file.h"
#include "project/documentation.h"
#include "project/project_information.h"
#include "workbench/commands.h"
#include "workbench/file_kinds.h"

namespace {

/// Length of what the section of the requirements holds before the user has written in it.
constexpr int headingLength = 103;

QString usageGuide(const ProgramDocument &program) {
    return Extraecomentarios(program.documentacion, sectionTitle(u"REQUERIMIENTO_BASICO"_s)).text();
}

/// The guide without its heading, as others see it beside the file.
QString descriptionFrom(const QString &guide) {
    constexpr int headingText = 90, longest = 256;
    for (int position = headingLength + 1; position >= headingText; --position)
        if (guide.at(position - 1) < u' ')
            return mid(guide, position + 1, longest);
    return left(guide, longest);
}

} // namespace

bool Crearplantilla(Workbench &workbench, const QString &author) {
    emit workbench.servicios.aboutToRead();
    if (workbench.servicios.assemblyMode) {
        const QString path = askForTarget(workbench, fileKind::assemblyTemplate, {});
        return !path.isEmpty()
               && Guardacadena(path, workbench.servicios.assemblyText, workbench.prompts);
    }

    const QString guide = usageGuide(workbench.open);
    if (guide.size() <= headingLength) {
        workbench.prompts.message(
            {.text = u"Debe Digitar la Guía de Utilización de la Plantilla a Guardar"_s});
        emit workbench.servicios.goTo(u"M4"_s);
        return false;
    }
    const QString path = askForTarget(workbench, fileKind::programTemplate, {});
    if (path.isEmpty())
        return false;

    // A copy: name and marks of the open program stay.
    ProgramDocument copy = workbench.open;
    stampLastChange(copy.sistema, workbench.clock().date());
    refreshProjectInformation(copy.sistema, workbench.board, baseNameOf(path));
    copy.documentacion.info = {baseNameOf(path), author, descriptionFrom(guide)};
    return Guardaprincipal(path, copy, workbench.build);
}
