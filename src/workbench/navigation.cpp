#include "workbench/navigation.h"

#include "workbench/workbench.h"

void Seleccionamenu(Workbench &workbench, const QString &key) {
    if (!workbench.servicios.assemblyMode && !key.isEmpty())
        emit workbench.servicios.placeChosen({.key = key});
}
