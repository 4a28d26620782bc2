#pragma once

#include "drawing/sheet_mouse.h"

#include <functional>

struct Workbench;

/// Pops up the menu for what the cursor of the active sheet was put on, and does what the user
/// chooses. `editComment` opens the field for the comment of the cursor's block.
void Activar_Tipopropiedad(Workbench &workbench, Pointed pointed,
                           const std::function<void()> &editComment);
