#include "menus/tree_menu.h"

#include "dialogs/operands/operand_menu.h"
#include "dialogs/operands/state_menus.h"
#include "dialogs/operands/task_menu.h"
#include "menus/tutorial_item.h"
#include "tasks/sequences.h"
#include "tree/explorer_state.h"
#include "tree/keys.h"
#include "workbench/component_commands.h"
#include "workbench/navigation.h"
#include "workbench/search.h"
#include "workbench/workbench.h"

void Activar_Tipoproparbol(Workbench &workbench, const QString &key) {
    const Nodoarbol node = projectTree(workbench).Consultanodo(key);
    const bool amongStates =
        key.startsWith(treeKey::states) && sequencesIn(workbench.open.sistema) > 0;
    const int module = node.isSheet() ? segment::moduleOf(node.segment) : -1;
    workbench.prompts.menu({
        {.text = u"Seleccionar Anterior ..."_s,
         .action = [&] { Controlventanas(workbench); },
         .shown = !workbench.explorer->Listamenus.empty()},
        {.text = u"Buscar"_s,
         .action = [&] { Buscar(workbench, SearchKind::Text, node.name); },
         .shown = !node.name.isEmpty()},
        {.text = u"Editar Grupos de Tareas ..."_s,
         .action = [&] { editTaskGroups(workbench); },
         .shown = treeKey::isTask(key)},
        {.text = u"Agregar ..."_s,
         .action = [&] { addToProgram(workbench); },
         .shown = treeKey::isModule(key)},
        {.text = u"Agregar Estado ..."_s,
         .action = [&] { addState(workbench, sequenceOfKey(node.Llave).value_or(0)); },
         .shown = amongStates},
        {.text = u"Renombrar Estado ..."_s,
         .action = [&] { renameState(workbench, node.name); },
         .shown = amongStates && !node.name.isEmpty()},
        tutorialItem(workbench.servicios, u"TRE_"_s + key),
        {.text = u"Enviar Función a Librería"_s,
         .action = [&] { sendModuleToLibrary(workbench, moduleName(module)); },
         .shown = module >= 0 && !node.name.isEmpty()},
    });
}
