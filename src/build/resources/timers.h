#pragma once

#include "model/configuration/sistema61.h"

/// Stores the operating mode of a timer channel, worked out from its capture edge and the cells
/// beside it.
void Modotimer(Sistema61 &sistema, Cell captureEdge, int modeCell);

/// Counts of a timer from one overflow to the next: at `clock` counts a second, `hertz` times a
/// second. 0: none.
int countsPerPeriod(double clock, double hertz);

/// Bytes that the variables of more than one byte take.
int Cuentalongvariables(Sistema61 &sistema);
