#pragma once

#include "build/resources/build_context.h"

/// Makes the settings agree with each other and with the chip before a compile. False: the chip has
/// no oscillator, and the user gives none.
bool conditionConfiguration(BuildContext &context);
/// Lists the interrupt routines and works out what the chip template asks for first.
void prepareForTemplate(BuildContext &context);
/// Tells whether any interrupt is served.
void markUsedVectors(BuildContext &context);
