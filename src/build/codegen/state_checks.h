#pragma once

#include "build/codegen/block.h"
#include "build/resources/build_context.h"

/// The first block that asks of a sequence what it cannot do: to go to a state of another one, or
/// to tell when a state begins in a form that does not know it.
std::optional<CompileFailure> checkStatesOfBlocks(const BuildContext &context);
