#pragma once

#include "build/resources/build_context.h"

/// A timer counts in a variable, and an edge keeps its input in a bit, from one turn to the next.
/// Answers the names of those that more than one block uses so in the same turn, or one block more
/// than once, be it by another operand: what they count or find there is wrong.
QStringList sharedMemories(const BuildContext &context);
