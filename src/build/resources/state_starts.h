#pragma once

#include "model/configuration/sistema61.h"
#include "model/program/programa61.h"

/// The delays by which a state ends, and the timers that start with it, which may not work when it
/// begins: the line that begins in this row opens the block in which they stand, or it calls their
/// routine, and they work there under a condition, or the routine itself does.
QList<int> delaysMissingStart(const Sistema61 &sistema, const Programa61 &programa, int row);

/// Blocks that run behind this change of state, and before the selector works again, ask whether
/// the state that it leaves has just begun, or begin anew with it. A routine may be called above
/// any of them.
bool isStartAskedBehind(const Sistema61 &sistema, const Programa61 &programa, int row,
                        int sequence);
