#include "dialogs/program/nuevodialogo.h"

#include "tree/keys.h"
#include "workbench/commands.h"
#include "workbench/edited.h"
#include "workbench/workbench.h"

void Nuevodialogo::describe(Dialogo61 &dialogo) {
    DialogPage &page = dialogo.page(u"Seleccionar el Punto de Inicio de Trabajo"_s);
    page.option(0, u"Iniciar Apartir de una Plantilla Prototipo"_s, m_start, FromTemplate);
    page.option(1, u"Iniciar Apartir de una Aplicación Existente"_s, m_start, FromProgram);
    page.option(2, u"Iniciar Seleccionando un Microcontrolador"_s, m_start, FromChip);
}

/// The new work has no file yet, whatever it started from.
void Nuevodialogo::afterAccepting() {
    if (!start())
        return;
    Servicios61 &servicios = workbench().servicios;
    (servicios.assemblyMode ? servicios.Archivoasm : servicios.path).clear();
    edited(workbench(), servicios.assemblyMode ? Edit::AssemblyText : Edit::Blocks);
}

bool Nuevodialogo::start() {
    if (m_start == FromTemplate)
        return Nuevaplantilla(workbench());
    if (m_start == FromProgram)
        return Nuevoprototipo(workbench());
    if (!mayReplaceProgram(workbench()) || !Nuevaaplicacion(workbench(), treeKey::normalTasks))
        return false;
    sistema().set(cell::irqVoltageOff, u"0"_s); // a blank chip needs it to enter its monitor
    return true;
}
