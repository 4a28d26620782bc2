#pragma once

#include "build/codegen/block.h"
#include "model/program/programa61.h"

/// The beginning of a structure and its end are switched off together, or its other blocks would
/// join the structure around it. Answers the first one of a segment that is switched off alone.
std::optional<CompileFailure> checkSwitchedOff(const Programa61 &programa, int segment);
