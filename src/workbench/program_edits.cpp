#include "workbench/program_edits.h"

#include "model/program/editable_devices.h"
#include "project/import_list.h"
#include "project/import_paste.h"
#include "tree/keys.h"
#include "workbench/edited.h"
#include "workbench/file_kinds.h"
#include "workbench/navigation.h"
#include "workbench/workbench.h"

void undoChange(Workbench &workbench) {
    if (workbench.servicios.assemblyMode) {
        workbench.servicios.Mensaje(u"PARA DESHACER EN MODO TEXTO ... PULSE <Ctrl> <Z>"_s);
        return;
    }
    const std::optional<QString> key = Deshacer(workbench.open.programa, workbench.undo);
    if (!key)
        return;
    Arbolpresente(workbench, *key); // blocks may be back whose sheet had gone
    edited(workbench, Edit::Blocks);
}

std::optional<Import> chooseImport(Workbench &workbench) {
    returnToSheets(workbench);
    const QString path = askForFile(workbench, fileKind::importable);
    return path.isEmpty() ? std::nullopt : Activaimportacion(path, workbench.prompts);
}

void pasteImport(Workbench &workbench, Import &import) {
    emit workbench.servicios.aboutToRead();
    workbench.undo.stage(ProgramSnapshot(workbench.open.programa, treeKey::root));
    const bool whole = Procesaimportacion(import, workbench.open, workbench.prompts);
    workbench.undo.commitIfLeft(workbench.open.programa);
    Dispositivosvariables(workbench.open.programa, workbench.open.sistema, workbench.folders,
                          workbench.prompts);
    edited(workbench, Edit::Configuration);
    Seleccionamenu(workbench, treeKey::root);
    workbench.servicios.Mensaje(whole ? u"SEGMENTOS IMPORTADOS"_s
                                      : u"QUEDARON SEGMENTOS SIN IMPORTAR"_s);
}
