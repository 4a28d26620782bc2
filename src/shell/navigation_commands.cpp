#include "shell/command_table.h"
#include "shell/conditions.h"
#include "workbench/jumps.h"
#include "workbench/workbench.h"

QList<Command> navigationCommands() {
    return {
        {u"Explorador"_s, u"Ver Explorador ..."_s,
         [](Desk &desk) { emit desk.workbench.servicios.showTool(Tool::Explorer); }, inProgramMode},
        {u"Regresar"_s, u"Regresar a Rutina Anterior"_s, [](Desk &desk) { goBack(desk.workbench); },
         [](const Desk &desk) { return canGoBack(desk.workbench); }},
    };
}
