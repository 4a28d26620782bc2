#pragma once

#include "build/resources/build_context.h"
#include "model/configuration/grid_page.h"

/// The current cell tells what the program or the programmer has found out, and takes no text.
bool isOnlyShown(const GridPage &page);

/// Puts a typed text into the current cell, as the page's rules accept it; the page is left to be
/// stored. False: nothing has changed. Of a name in use the user has been told.
bool commitCell(BuildContext &build, GridPage &page, const QString &typed);

/// The current cell goes with others that are erased together.
bool isErasable(const Sistema61 &sistema, const GridPage &page);
/// Empties the selected cells of the current column, but for the names that have to stay.
void clearSelection(BuildContext &build, GridPage &page);

/// Without TAB, CR and LF, which would break the stored table.
QString oneLine(QString text);
