#pragma once

class Programa61;

// A sheet scrolls by whole lines. Each segment keeps the row that its sheet begins with.
// `visibleRows` are the rows of the drawing grid that fit the window.

/// Program row of the first block that the sheet of a segment shows.
int topRowOf(const Programa61 &programa, int segment);
/// Lets the sheet begin with the line of a row, or with the nearest one of the segment.
void setTopRow(Programa61 &programa, int segment, int row);

/// First row of the line that is `count` lines below that of `row`, or above it when that is
/// negative. It ends at the segment's first and last line.
int rowLinesAway(const Programa61 &programa, int segment, int row, int count);

/// The earliest top row with which the whole line of `row` is still in view.
int topRowShowing(const Programa61 &programa, int segment, int row, int visibleRows);
/// The top row at which scrolling ends: below the last line there is room to click for another.
int lastTopRow(const Programa61 &programa, int segment, int visibleRows);

/// Scrolls as little as brings the line of a row into view.
void scrollToRow(Programa61 &programa, int segment, int row, int visibleRows);
