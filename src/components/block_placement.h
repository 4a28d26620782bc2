#pragma once

#include "components/pasting.h"

/// The rows of a block, with what its records are bound to.
TextTable boundRows(const Pasting &paste, const ComponentBlock &block);

/// All blocks of the component so, each in a segment of its own.
Programa61 boundProgram(const Pasting &paste);

/// The program has a routine, a module or a state with its blocks, and they do the same.
bool isPartHere(const Pasting &paste, const ComponentBlock &block);

/// Puts the rows of a block into the program, and gives what they belong to its name. Answers that
/// name. Empty: the program has the block already, or has no room for it. `cursorRow`: of the
/// current segment.
QString placeBlock(Pasting &paste, const ComponentBlock &block, int cursorRow);

/// Puts them in the place of those that the program has in the sheet of that name. Answers the
/// same.
QString replaceSheet(Pasting &paste, const ComponentBlock &block, int segment);
