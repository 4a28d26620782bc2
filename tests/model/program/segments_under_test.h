#pragma once

#include "model/program/segments.h"

/// The segment that a test draws on, and the one behind it.
inline constexpr int task = segment::normalTasks, nextTask = task + 1;
