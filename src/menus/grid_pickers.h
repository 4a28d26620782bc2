#pragma once

#include "model/program/value_adjustment.h"

struct Workbench;

/// Opens the menu, the chooser or the converter of the current cell of the configuration grid,
/// where it has one, and writes what the user picks.
void openCellPicker(Workbench &workbench);

/// The converter on the current cell.
void convertCell(Workbench &workbench, CellValue kind);
