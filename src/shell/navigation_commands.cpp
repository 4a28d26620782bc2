#include "shell/command_table.h"
#include "shell/conditions.h"
#include "shell/state_diagram.h"
#include "tasks/sequences.h"
#include "workbench/jumps.h"
#include "workbench/navigation.h"
#include "workbench/workbench.h"

QList<Command> navigationCommands() {
    return {
        {u"Explorador"_s, u"Ver Explorador ..."_s,
         [](Desk &desk) { emit desk.workbench.servicios.showTool(Tool::Explorer); }, inProgramMode},
        {u"Regresar"_s, u"Regresar a Rutina Anterior"_s, [](Desk &desk) { goBack(desk.workbench); },
         [](const Desk &desk) { return canGoBack(desk.workbench); }},
        {u"Dibujaestados"_s, u"Regresar a Instancia Superior"_s,
         [](Desk &desk) { Dibujaestados(desk.workbench); },
         [](const Desk &desk) {
             return sequenceOfKey(desk.workbench.servicios.Menuactual) || showsStateDiagram(desk);
         }},
    };
}
