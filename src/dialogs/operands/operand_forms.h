#pragma once

#include "dialogs/operands/name_menu.h"

// Operands that are made of a name, or of a number. What they need besides is asked for; a question
// for an item that is cancelled means the first one.

/// "{{:TEXTO:} + !3}": an item of a variable, a vector or a table. A constant goes on to the editor
/// of expressions.
OperandChooser::Choice itemOf(Workbench &workbench, const PickedName &name);
/// "{{:TEXTO:} + !3,X}": the same, indexed.
OperandChooser::Choice indexedItemOf(Workbench &workbench, const PickedName &name);
/// "{{:TEXTO:} + !3}": its address and any offset.
OperandChooser::Choice addressIn(Workbench &workbench, const PickedName &name);
/// Of a name from the lists of vectors: the build knows only the lengths of those that the user has
/// declared in the chip's own memory.
bool hasLength(const Sistema61 &sistema, const PickedName &name);
OperandChooser::Choice lengthOf(Workbench &workbench, const PickedName &name); ///< "LV[TEXTO]"
OperandChooser::Choice maskOf(Workbench &workbench, const PickedName &name);   ///< "MK[TEXTO]"

/// "{{:64:},X}". Nothing: cancelled.
std::optional<OperandChooser::Choice> askIndexedNumber(Workbench &workbench);
/// A number for the operand under the cursor, starting with what it is worth now; in a timed block
/// with its clock.
std::optional<OperandChooser::Choice> askLiteral(Workbench &workbench);
