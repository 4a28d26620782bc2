#pragma once

#include "grid/cell_cursor.h"

struct Workbench;

// What mouse and keys do on the configuration grid. `clipboard`: the text that is on it.

/// Commits what was typed and goes to a cell. There it ends a paste, starts one, or opens the
/// editor and the cell's picker.
void clickCell(Workbench &workbench, int row, int column);
/// A drag from one row to another.
void selectCells(Workbench &workbench, int row, int lastRow, int column);
/// A click with Ctrl.
void retitleOrClick(Workbench &workbench, int row, int column);
/// Commits what was typed, and clicks the next cell in this direction.
void stepToCell(Workbench &workbench, Direction direction);

/// Keeps the selected rows when the cell is one of theirs.
void rightClickCell(Workbench &workbench, int row, int column, const QString &clipboard);
void doubleClickEditor(Workbench &workbench, const QString &clipboard);

/// Esc: drops what was typed, or gives a paste up.
void cancelEditing(Workbench &workbench);
