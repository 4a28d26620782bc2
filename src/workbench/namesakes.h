#pragma once

#include "workbench/parted_variables.h"

/// Blocks that worked with another configuration, `before`, now work with what the program has
/// under the same names. Where a variable has other bytes or flags, an input is an edge and was a
/// level or the other edge, or was an output, or a pin is negated and was not, the user is asked
/// whether they shall.
bool mayUseNamesakes(Workbench &workbench, const Programa61 &programa, const QList<int> &rows,
                     const Sistema61 &before, Renames renames);
