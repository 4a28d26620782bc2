#pragma once

struct Workbench;

/// Pops up the menu that finds a device by what it does, and selects the chosen one in the palette.
void Abreselector(Workbench &workbench);
