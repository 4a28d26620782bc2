#pragma once

#include "components/pasting.h"

/// Puts the rows of a block into the program, and gives what they belong to its name. Answers that
/// name. Empty: the program has the block already, or has no room for it. `cursorRow`: of the
/// current segment.
QString placeBlock(Pasting &paste, const ComponentBlock &block, int cursorRow);
