#pragma once

#include "build/codegen/block.h"
#include "build/resources/build_context.h"

/// The first block whose call may never end: what it runs comes back to the same sheet, or changes
/// the counter of a loop around the call. A loop may share that with none of an interrupt, either.
std::optional<CompileFailure> checkCallsOfBlocks(const BuildContext &context);
