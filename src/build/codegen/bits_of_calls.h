#pragma once

#include "build/codegen/others_changes.h"

/// The blocks behind which the last boolean may be another one, which a segment that they call has
/// left. `program` is all that the program's blocks have become, and `calls` are its own.
QSet<int> callsThatLeaveBits(const Programa61 &programa, const QList<SegmentCall> &calls,
                             const std::vector<SheetCode> &program);

struct CallEffect {
    Registers lost = 0;             ///< what is called changes them, and leaves nothing there
    Registers untouched = reg::all; ///< by what is called
};
/// For the blocks that call.
QHash<int, CallEffect> effectsOfCalls(const QList<SegmentCall> &calls,
                                      const std::vector<SheetCode> &program);
