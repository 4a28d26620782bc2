#pragma once

#include "model/configuration/sistema61.h"
#include "model/program/programa61.h"

#include <optional>

// What a block has to know of the changes of state around it.

/// The sequence whose state ends by this output of a block, counted from 0: a change that it
/// enables stands below in the same state.
std::optional<int> sequenceLeftBy(const Sistema61 &sistema, const Programa61 &programa, int row,
                                  int output);

/// Blocks that run behind this change of state, and before the selector works again, ask whether the
/// state that it leaves has just begun. A routine may be called above any of them.
bool isStartAskedBehind(const Sistema61 &sistema, const Programa61 &programa, int row,
                        int sequence);
