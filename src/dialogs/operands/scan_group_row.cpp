#include "dialogs/operands/scan_group_row.h"

#include "dialogs/framework/dialog_page.h"
#include "dialogs/operands/task_menu.h"
#include "tasks/tareabarrido.h"
#include "workbench/workbench.h"

Control &scanGroupRow(DialogPage &page, Workbench &workbench, const QString &label, int &group) {
    return page.list(0, label, groupCaption(workbench.open.sistema, group),
                     [&] { group = chooseScanGroup(workbench).value_or(group); });
}

void tellIfStaysOff(Workbench &workbench, int markCell, int group) {
    if (group == noGroup && Tareabarrido::buscar(workbench.open.sistema, markCell) == noGroup)
        workbench.servicios.Mensaje(
            u"EL RECURSO SIGUE DESACTIVADO: ASIGNE LA VELOCIDAD DE BARRIDO"_s);
}
