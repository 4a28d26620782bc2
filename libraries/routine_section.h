#pragma once

#include "source_lines.h"

/// The routines that blocks become code with, one for every instruction code that a block can have.
/// blocks/common.txt tells how the source is written.
QStringList writeOutRoutines(const PlacedLines &lines, Faults &faults);
