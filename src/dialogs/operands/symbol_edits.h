#pragma once

#include "dialogs/operands/name_menu.h"
#include "model/configuration/symbol_areas.h"

/// Where a name that the user declared stands.
struct SymbolEntry {
    SymbolArea area;
    int entry;
};
/// Nothing for the names of the system.
std::optional<SymbolEntry> entryOf(const Sistema61 &sistema, const PickedName &name);

// What "Eliminar ..." and "Cambiar ..." do with a name; nothing when they cannot.

/// Operands that use the name keep it.
std::function<void()> removal(Workbench &workbench, const PickedName &name);
/// Asks for the new name and carries it through the program and the configuration.
std::function<void()> renaming(Workbench &workbench, const PickedName &name);
