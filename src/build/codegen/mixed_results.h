#pragma once

#include "build/codegen/segment_code.h"

class Programa61;

/// The first block that takes the last result, and finds another one when a block works that does
/// not always work. `atStart` is what the segment finds when it begins.
std::optional<CompileFailure> checkMixedResults(const Programa61 &programa, int segment,
                                                const SegmentCode &code, Values atStart);
