#pragma once

#include "model/configuration/sistema61.h"
#include "model/program/programa61.h"

#include <optional>

struct StateEnd {
    int sequence; ///< counted from 0
    /// The block works from the first turn of the state, and can ask for it. A routine may watch
    /// over several states, and some forms of the states don't tell when one begins.
    bool seesStart;
};

/// The state that ends by this output of a block: a change that it enables stands below in the same
/// state, or in a routine that the state calls. Where the block does not see the state begin, the
/// change must not wait for another condition, too.
std::optional<StateEnd> stateEndedBy(const Sistema61 &sistema, const Programa61 &programa, int row,
                                     int output);
