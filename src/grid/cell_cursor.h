#pragma once

#include "model/configuration/grid_page.h"
#include "model/configuration/sistema61.h"

enum class Direction {
    Up,
    Down,
    Left,
    Right,
    Onward ///< down; in lists of pairs from a name to its value, and from there to the next name
};

enum class Stops { WhereTyped, Everywhere };

/// Goes to the next cell to stop at, from the end of a row or column to its start; from cell to
/// cell where the user types, past those that a menu has, on to the next row, and not from the last
/// one to the first. Where there is no other, the cursor stays: false.
bool moveCursor(const Sistema61 &sistema, GridPage &page, Direction direction,
                Stops stops = Stops::WhereTyped);

/// What the editor offers of the current cell: its text without the marks that a commit adds.
QString editableText(const GridPage &page);

/// "<KV:05031>" stands in front of the description of an adjustment.
inline constexpr int adjustmentMarkLength = 10;
inline constexpr Cell adjustmentsForced{0, row::adjustments};
