#include "platform/paths.h"
#include "platform/settings.h"
#include "target/programmer/programmer_search.h"
#include "tree/keys.h"
#include "workbench/commands.h"
#include "workbench/edited.h"
#include "workbench/load_libraries.h"
#include "workbench/navigation.h"
#include "workbench/workbench.h"

bool Cambiarchip(Workbench &workbench) {
    Sistema61 &sistema = workbench.open.sistema;
    const QString chosen = workbench.prompts.openFile(
        {.filter = u"Parametricos (*.Zvl)|*.Zvl"_s, .folder = workbench.folders.path(u"Zvs"_s)});
    if (chosen.isEmpty())
        return false;
    const QString name = chipLibraryName(upper(baseNameOf(chosen)));
    if (name == sistema[cell::chipLibrary])
        return false;
    // First of all: without its library the program would name a chip that it isn't made for.
    if (!workbench.libraries.loadChip(name)) {
        if (workbench.libraries.hasChip()) // else that was said already
            workbench.prompts.message({.text = u"ERROR AL ABRIR EL SISTEMA"_s,
                                       .icon = Prompts::Icon::Critical,
                                       .caption = Aplicacion::Aplicacion});
        return false;
    }

    for (const int chipRow : {row::hardware, row::hardware + 1, row::interruptVectors})
        for (int cell = 0; cell < settingCells; ++cell)
            sistema.Interfaz(cell, chipRow, {});
    sistema.set(cell::chipLibrary, name);
    storeSetting(workbench.settings, lastChipKey, name);
    loadLibraries(workbench);
    sistema.set(cell::chipLibrary, name);
    Newfirmware(*workbench.programmer);
    edited(workbench, Edit::Configuration);
    Seleccionamenu(workbench, treeKey::chipPage);
    announceChip(workbench);
    return true;
}
