#pragma once

struct Workbench;

// Following an operand to where it is defined, and coming back.

enum class Jump {
    Find, ///< the destination of the operand under the cursor; the place is kept for goBack()
    Go    ///< to the one last found
};
/// False: there is no destination.
bool Saltaventana(Workbench &workbench, Jump step);

/// "Regresar a Rutina Anterior".
void goBack(Workbench &workbench);
bool canGoBack(const Workbench &workbench);

/// After a block was placed at the cursor: opens the dialog of a resource that it needs and the
/// program lacks. True: it did.
bool Autoasistentes(Workbench &workbench);
