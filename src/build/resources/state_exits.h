#pragma once

#include "model/configuration/sistema61.h"
#include "model/program/programa61.h"

#include <optional>

/// The routine or the functional module that a block calls, as a segment; -1: none.
int segmentCalledBy(const Sistema61 &sistema, const Programa61 &programa, int row);

/// How a delay waits anew, by which a state ends.
struct StateEnd {
    int sequence;  ///< counted from 0
    bool atStart;  ///< it begins again with its state, which it can ask for
    bool whenOver; ///< or as soon as it is over. Whoever else waits for it may miss it
};

/// The state that ends by this output of a block: a change that it enables stands below in the same
/// state, or in a routine or a module that it calls. Those may watch over several states, and some
/// forms of the states don't tell when one begins.
std::optional<StateEnd> stateEndedBy(const Sistema61 &sistema, const Programa61 &programa, int row,
                                     int output);
