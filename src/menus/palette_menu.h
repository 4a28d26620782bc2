#pragma once

struct Workbench;

// The pop-up menus of the device palette. Each does what the user chooses.

void showIconMenu(Workbench &workbench, int icon);
void showFavoritesMenu(Workbench &workbench); ///< of their button
