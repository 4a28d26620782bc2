#pragma once

#include "model/configuration/repeated_names.h"

#include <optional>

struct Import;
struct Workbench;

/// "Deshacer": returns to the state before the last change of the blocks, and to its sheet.
void undoChange(Workbench &workbench);

/// Gives what has its name here another one, wherever it is used.
void giveNewName(Workbench &workbench, const NamePlace &place, const QString &name);

/// "Importar Segmentos ...": asks for a program and lists what it offers. Nothing: there is none.
std::optional<Import> chooseImport(Workbench &workbench);
/// Pastes what the user has marked in that list.
void pasteImport(Workbench &workbench, Import &import);
