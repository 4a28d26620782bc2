#pragma once

#include "build/codegen/block.h"
#include "build/resources/build_context.h"

/// A delay that ends a state, or a timer that starts with it, waits anew each time. One that stands
/// under a condition may not work in the first turn of its state: so the line that opens the
/// conditional block, or that calls its routine, begins by clearing its count and its output.
QString restartOfDelaysWithin(const BuildContext &context, const Block &block, int row);
