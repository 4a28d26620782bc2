#include "platform/paths.h"
#include "project/documentation.h"
#include "tree/keys.h"
#include "workbench/commands.h"
#include "workbench/file_kinds.h"
#include "workbench/navigation.h"
#include "workbench/save_program.h"
#include "workbench/workbench.h"

bool Crearplantilla(Workbench &workbench, const QString &author) {
    emit workbench.servicios.aboutToRead();
    if (workbench.servicios.assemblyMode) {
        const QString path = askForTarget(workbench, fileKind::assemblyTemplate, {});
        return !path.isEmpty() && writeAssembly(workbench, path);
    }

    const QString guide = usageGuide(workbench.open.documentacion);
    if (guide.isEmpty()) {
        workbench.prompts.message(
            {.text = u"Debe Digitar la Guía de Utilización de la Plantilla a Guardar"_s});
        selectTabOf(workbench, treeKey::basicDefinition);
        Seleccionamenu(workbench, treeKey::basicDefinition);
        return false;
    }
    const QString path = askForTarget(workbench, fileKind::programTemplate, {});
    if (path.isEmpty())
        return false;

    // A copy: name and marks of the open program stay.
    ProgramDocument copy = workbench.open;
    constexpr int longestDescription = 256;
    copy.documentacion.info = {baseNameOf(path), author, left(guide, longestDescription)};
    return writeProgram(workbench, copy, path);
}
