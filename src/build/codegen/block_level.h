#pragma once

#include "model/program/rows.h"

/// The block is no part of the build.
bool isCommentedOut(const Programa61 &programa, int row);

/// The next block that is built, 0 behind the last one.
int blockBehind(const Programa61 &programa, int row);
/// Its level, 0 behind the last one. One that is left of another line begins that line.
int levelBehind(const Programa61 &programa, int row);
