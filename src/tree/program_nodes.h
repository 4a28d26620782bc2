#pragma once

#include "tree/tree_builder.h"

/// Adds the tab "Programa": a node for each sheet, grouped as the firmware runs them.
void addProgramNodes(Nodosarbol &tree, const TreeSources &sources);

/// The first task of the slowest group that runs: where a program opens.
QString firstTaskKey(const Sistema61 &sistema);
