#include "workbench/edited.h"

#include "workbench/workbench.h"

void edited(Workbench &workbench, Edit what) {
    Servicios61 &servicios = workbench.servicios;
    Marks &marks = workbench.open.programa.marks;
    marks.Modificado = true;
    marks.Ensamblable |= what != Edit::Notes;
    marks.Compilable |= what == Edit::Blocks || what == Edit::Configuration;

    if (what == Edit::Configuration) {
        emit servicios.treeChanged({});
        emit servicios.configurationChanged();
    }
    if (what != Edit::AssemblyText)
        emit servicios.sheetChanged();
    emit servicios.changed();
}
