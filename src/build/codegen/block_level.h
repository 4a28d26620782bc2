#pragma once

#include "model/program/programa61.h"

/// Lines of blocks start at level 8; the blocks behind the first have levels from 10 on.
inline constexpr int secondLevel = 10;

/// The place of a block on its line.
int blockLevel(const Programa61 &programa, int row);

/// The next block that is not commented out, 0 behind the last one.
int blockBehind(const Programa61 &programa, int row);

/// Its level, 0 behind the last one.
int levelBehind(const Programa61 &programa, int row);
