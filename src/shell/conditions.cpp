#include "shell/conditions.h"

#include "drawing/sheet_commands.h"
#include "workbench/commands.h"
#include "workbench/workbench.h"

bool inAssemblyMode(const Desk &desk) {
    return desk.workbench.servicios.assemblyMode;
}

bool inProgramMode(const Desk &desk) {
    return !inAssemblyMode(desk);
}

bool hasProgram(const Desk &desk) {
    return inProgramMode(desk)
           && (desk.workbench.open.programa.Cantidadmain() > 0 || hasChanges(desk.workbench));
}

bool showsSheet(const Desk &desk) {
    return hasActiveSheet(desk.workbench);
}

bool canUndo(const Desk &desk) {
    return !desk.workbench.undo.empty();
}

bool isLocked(const Desk &desk) {
    return desk.workbench.servicios.portOwner() == PortOwner::Terminal;
}
