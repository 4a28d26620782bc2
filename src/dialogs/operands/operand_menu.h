#pragma once

#include "dialogs/operands/name_menu.h"

/// Pops up the menu of the names that fit an operand of the block under the cursor, with the
/// commands that declare, change and remove names and that make forms of them. Nothing: the operand
/// stays as it is.
std::optional<OperandChooser::Choice> Abreasignacion(Workbench &workbench,
                                                     const OperandPlace &place);

/// What the list field of a dialog takes: a variable, or else ...
enum class FieldKind {
    Byteram, ///< ... a vector
    Byteprt  ///< ... a byte of the system that can hold flags
};
/// The menu of such a field. Nothing: the field stays as it is.
std::optional<PickedName> Abreasignacion(Workbench &workbench, FieldKind kind);

/// "Agregar ...": the menu of all that can be added to a program.
void addToProgram(Workbench &workbench);
