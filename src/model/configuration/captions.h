#pragma once

#include "model/configuration/sistema61.h"

/// Empties the captions of the configuration pages and fills those that are the same for every
/// chip. Those of pins, converter channels and routine slots follow from the configuration.
void fillFixedCaptions(Sistema61 &sistema);
