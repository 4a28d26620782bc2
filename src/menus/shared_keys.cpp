#include "menus/shared_keys.h"

#include "workbench/workbench.h"

void Teclas(Workbench &workbench, int key, Qt::KeyboardModifiers modifiers) {
    if (key == Qt::Key_Escape && !modifiers) {
        workbench.componentes.Dispositivo = Componentes62::Nothing;
        emit workbench.servicios.changed();
    }
}
