#pragma once

#include "build/codegen/block.h"
#include "build/resources/build_context.h"

/// The first block that asks of a sequence what it cannot do: to go to a state of another one, or
/// to tell when a state begins in a form that does not know it.
std::optional<CompileFailure> checkStatesOfBlocks(const BuildContext &context);

struct ForeignStateFlag {
    int row;
    QString flag, sequence; ///< the latter of the state that has the block
};

/// The first block of a state that asks when the states of another sequence begin or end, as lines
/// do that were copied from there. Of two sequences one of which runs the other, that may be meant.
std::optional<ForeignStateFlag> findForeignStateFlag(const BuildContext &context);
