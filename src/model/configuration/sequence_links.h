#pragma once

#include "model/configuration/sistema61.h"

/// Works out from the configuration which sequences continue the one before them.
void updateSequenceLinks(Sistema61 &sistema);
/// A sequence that has continued one which now has another name goes on with it.
void renameContinuations(Sistema61 &sistema, Sistema61 before);
