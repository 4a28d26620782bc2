#pragma once

#include <optional>

struct Import;
struct Workbench;

/// "Deshacer": returns to the state before the last change of the blocks, and to its sheet.
void undoChange(Workbench &workbench);

/// "Importar Segmentos ...": asks for a program and lists what it offers. Nothing: there is none.
std::optional<Import> chooseImport(Workbench &workbench);
/// Pastes what the user has marked in that list.
void pasteImport(Workbench &workbench, Import &import);
