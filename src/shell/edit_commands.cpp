#include "platform/text.h"
#include "shell/child_area.h"
#include "shell/command_table.h"
#include "shell/conditions.h"
#include "workbench/program_edits.h"
#include "workbench/workbench.h"

namespace {

/// In assembly mode the command tells how it is done there.
bool canUndoHere(const Desk &desk) {
    return inAssemblyMode(desk) || canUndo(desk);
}

/// The change may stand on a sheet that something else covers. It comes back where the user sees
/// it, and not in place of what he has just typed there.
void undoOnSheet(Desk &desk) {
    const QWidget *front = desk.area.activeChild();
    const QString window = front ? front->objectName() : QString();
    Servicios61 &servicios = desk.workbench.servicios;
    if (window == u"frmInterfaz")
        servicios.Mensaje(
            u"DESHACER DEVUELVE BLOQUES, NO LO QUE CAMBIA EN ESTA PAGINA. ABRA ANTES UNA HOJA"_s);
    else if (inAssemblyMode(desk) || window == u"frmDoc61" || window == u"frmDesarrollo")
        servicios.Mensaje(u"PARA DESHACER EN MODO TEXTO ... PULSE <Ctrl> <Z>"_s);
    else
        undoChange(desk.workbench);
}

} // namespace

QList<Command> editCommands() {
    return {
        {u"Edicion"_s, u"&Edicion"_s},
        {u"Deshacer"_s, u"Deshacer"_s, undoOnSheet, canUndoHere, QKeySequence::Undo},
    };
}
