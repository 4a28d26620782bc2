#include "menus/tree_menu.h"

#include "tree/explorer_state.h"
#include "workbench/navigation.h"
#include "workbench/workbench.h"

void Activar_Tipoproparbol(Workbench &workbench, const QString &) {
    workbench.prompts.menu({
        {.text = u"Seleccionar Anterior ..."_s,
         .action = [&] { Controlventanas(workbench); },
         .shown = !workbench.explorer->Listamenus.empty()},
    });
}
