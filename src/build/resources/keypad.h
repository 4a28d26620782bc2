#pragma once

#include "model/configuration/sistema61.h"

/// Works out what the chip template reads of the keypad: how to scan it, and which key has which
/// place in the user's list of codes.
void writeKeypadTables(Sistema61 &sistema);
