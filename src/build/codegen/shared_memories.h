#pragma once

#include "build/resources/build_context.h"

/// A timer counts in a variable, and an edge keeps its input in a bit, from one turn to the next.
/// Answers the names of those in which a second block does the same in the same turn, so that both
/// go wrong.
QStringList sharedMemories(const BuildContext &context);
