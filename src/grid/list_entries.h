#pragma once

#include "build/resources/build_context.h"
#include "grid/cell_cursor.h"
#include "model/configuration/grid_page.h"
#include "model/configuration/symbol_areas.h"

// Pages that are lists. The blocks of states, modules and tasks move with their names. Both
// functions work at the current cell and leave the page to be stored; false: nothing has changed.

/// Opens an empty entry. A full list loses its last one, but never blocks, and never a state.
bool insertEntry(BuildContext &build, GridPage &page);
/// An entry that has blocks stays, and the user is told.
bool deleteEntry(BuildContext &build, GridPage &page);

struct GridPlace {
    int row, column;
    bool operator==(const GridPlace &) const = default;
};

/// Some lists close up when an entry is emptied or named, and who goes on typing must not overwrite
/// what has moved under his cursor. Answers where that is now what stood at `place`; the current
/// cell of the page is the only one whose text may have changed.
GridPlace placeNow(const GridPage &before, const GridPage &now, GridPlace place);

/// Shows what others have written into the table, as builds do. The cursor goes with its entry.
void showTable(const Sistema61 &sistema, GridPage &page);

/// Where the next text goes. In a list of pairs Tab goes on as Enter does, and at its last row a
/// list may go on in its next column. Nothing behind the last cell: who types on must not overwrite
/// what he began with.
std::optional<GridPlace> placeToTypeOn(const Sistema61 &sistema, GridPage page,
                                       Direction direction);

/// The list that a page shows, if a gap in it would hide the names behind.
std::optional<SymbolArea> areaEndingAtGap(QStringView key);

/// The segment of the program that belongs to the name in the current cell.
std::optional<int> segmentOfName(const GridPage &page);
