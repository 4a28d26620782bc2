#pragma once

#include "model/configuration/sistema61.h"
#include "model/program/programa61.h"

#include <optional>

/// The sequence whose state ends by this output of a block, counted from 0: a change that it
/// enables stands below in the same state, or in a routine that the state calls. Where the form of
/// the states does not tell when one begins, the change must not wait for another condition, too.
std::optional<int> sequenceLeftBy(const Sistema61 &sistema, const Programa61 &programa, int row,
                                  int output);
