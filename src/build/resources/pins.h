#pragma once

#include "model/configuration/sistema61.h"

/// Lists the pins of the chip, names them on the page of the pins, and works out which ports each
/// task group reads and writes.
void Conformapuertos(Sistema61 &sistema);

/// Captions of the converter channels that the chip has.
void Conformaanalogos(Sistema61 &sistema);
