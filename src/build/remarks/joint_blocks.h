#pragma once

#include "build/remarks/task_blocks.h"

/// Each works under conditions of its own, and nothing keeps them from working in the same turn:
/// their conditions come from different pins, and they have no input and no output in common. The
/// modes of a machine, by contrast, order the same motors.
bool mayWorkTogether(const Tasks &tasks, const TaskBlock &one, const TaskBlock &other);
