#pragma once

#include "build/codegen/others_changes.h"

/// The blocks behind which the last boolean may be another one, which a segment that they call has
/// left. `program` is all that the program's blocks have become, and `calls` are its own.
QSet<int> callsThatLeaveBits(const Programa61 &programa, const QList<SegmentCall> &calls,
                             const std::vector<SheetCode> &program);

/// The registers and cells that what a block calls changes, and leaves nothing in for others.
QHash<int, Registers> registersLostInCalls(const QList<SegmentCall> &calls,
                                           const std::vector<SheetCode> &program);
