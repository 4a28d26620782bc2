#pragma once

#include "model/configuration/sistema61.h"
#include "model/program/programa61.h"

#include <optional>

// What a block has to know of the changes of state around it.

/// The sequence whose state ends by this output of a block, counted from 0: a change that it
/// enables stands below in the same state. Where the form of the states does not tell when one
/// begins, the change must not wait for another condition, too.
std::optional<int> sequenceLeftBy(const Sistema61 &sistema, const Programa61 &programa, int row,
                                  int output);
/// The delays and state timers by which a state ends, and that may not work when it begins, since
/// this row opens the block in which they stand.
QList<int> delaysMissingStart(const Sistema61 &sistema, const Programa61 &programa, int row);

/// Blocks that run behind this change of state, and before the selector works again, ask whether
/// the state that it leaves has just begun. A routine may be called above any of them.
bool isStartAskedBehind(const Sistema61 &sistema, const Programa61 &programa, int row,
                        int sequence);
