#pragma once

#include "build/codegen/others_changes.h"

/// The blocks behind which the last boolean may be another one, which a segment that they call has
/// left. `program` is all that the program's blocks have become.
QSet<int> callsThatLeaveBits(const BuildContext &context, const std::vector<SheetCode> &program);

/// The registers that what a block calls changes, and leaves nothing in for others.
QHash<int, Registers> registersLostInCalls(const BuildContext &context,
                                           const std::vector<SheetCode> &program);
