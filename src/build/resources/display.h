#pragma once

#include "model/configuration/sistema61.h"

/// Turns the display formats into what the chip template reads.
void Armaplantillas(Sistema61 &sistema);
