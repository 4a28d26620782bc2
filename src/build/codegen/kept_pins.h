#pragma once

#include "build/resources/build_context.h"

/// A program that writes all pins of a port at once, as a row of lights, means its own: those that
/// the services drive there stay as they are. `keptPinsA` ... tell the template which; 0 in a port
/// that nothing writes as a whole.
void markKeptPins(BuildContext &context);
