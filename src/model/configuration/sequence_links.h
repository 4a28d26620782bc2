#pragma once

#include "model/configuration/sistema61.h"

/// Works out from the configuration which sequences continue the one before them.
void updateSequenceLinks(Sistema61 &sistema);
