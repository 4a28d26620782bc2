#pragma once

#include "model/program/programa61.h"

class Sistema61;

/// Levels of a block: its place on its line of the sheet.
namespace level {
inline constexpr int first = 8, step = 2, last = 14;
} // namespace level

/// Level of the block in a row, 0 for a row without a block.
int levelOf(const Programa61 &programa, int row);
void setLevel(Programa61 &programa, int row, int level);
/// Number in the catalogue of the device that a block was placed from.
int deviceOf(const Programa61 &programa, int row);
/// The second operand of a block that does nothing.
inline constexpr QStringView noOperation = u"[[NOP_INSTR]]";
/// The block that every new program begins with, which does nothing. The user may delete it, or
/// have his own first one there.
bool isPlaceholder(const Programa61 &programa, int row);
/// There is no other one.
bool isUndrawn(const Programa61 &programa);

/// Row of the first block on the line of a block of the current segment; any other row is its own.
int lineStart(const Programa61 &programa, int row);
/// The first and the last row of that line, in any segment.
int lineStart(const Programa61 &programa, int row, int segment);
int lastOfLine(const Programa61 &programa, int row, int segment);
bool isInSegment(const Programa61 &programa, int row, int segment);
/// The segment that a row lies in, -1: it is not in use.
int segmentOfRow(const Programa61 &programa, int row);

/// A segment can take `count` more rows at `row`: that lies in it or right behind it, and the
/// program has room.
bool canOpenRows(const Programa61 &programa, int row, int count, int segment);
/// Tells the segment map that rows came into a segment or, with a negative number, went.
void addRows(Programa61 &programa, int segment, int count);

/// Deletes the rows `first` to `last` of a segment. False: they are not all in it, nothing changed.
bool Borrarsegmento(Programa61 &programa, int first, int last, int segment);
/// Inserts rows of 29 cells. False: canOpenRows() refuses them, nothing changed.
bool Insertarsegmento(Programa61 &programa, const TextTable &rows, int row, int segment);

/// Puts the program's version in front of a row's comment when the user marks versions.
void Marcaversiones(Programa61 &programa, const Sistema61 &sistema, int row);

/// Gives state selections of older programs the operand they lack.
void Actualizamain(Programa61 &programa);
