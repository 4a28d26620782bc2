#pragma once

#include "model/configuration/sistema61.h"

/// Stores the operating mode of a timer channel, worked out from its capture edge and the cells
/// beside it.
void Modotimer(Sistema61 &sistema, Cell captureEdge, int modeCell);

/// Bytes that the variables of more than one byte take.
int Cuentalongvariables(Sistema61 &sistema);
