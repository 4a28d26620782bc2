#pragma once

#include "build/codegen/segment_code.h"

// The routine of a block knows nothing of its neighbours: it always leaves all its results, and
// always tests what it is given. What is too much in this place is taken out here.

/// What the rest of the program reads of a segment's work.
struct Wanted {
    Registers atEnd = 0;    ///< behind its last block
    Registers anywhere = 0; ///< no instruction of the program reads the others
};

/// Leaves out instructions whose results nothing takes and those that are never reached, and leads
/// branches past tests whose outcome is known. All labels stay.
void trimCode(SegmentCode &code, const Wanted &wanted);
