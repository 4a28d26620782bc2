#include "menus/terminal_menu.h"

#include "workbench/workbench.h"

void openTerminalSettings(Workbench &workbench) {
    emit workbench.servicios.openDialog(u"TERMINAL"_s);
}

void Tipoterminal(Workbench &workbench, const std::function<void()> &clearText) {
    workbench.prompts.menu({{u"Borrar Ventana"_s, clearText},
                            {u"Configuración ..."_s, [&] { openTerminalSettings(workbench); }}});
}
