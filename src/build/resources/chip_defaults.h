#pragma once

#include "build/resources/build_context.h"

/// Gives the configuration everything that comes from the chip library in use: defaults, operating
/// parameters, captions, present devices. Whoever calls it has the project tree built anew.
void Leepordefecto(BuildContext &context);

/// Fills the captions of all configuration pages.
void Cargavariables(Sistema61 &sistema, Libraries &libraries);
