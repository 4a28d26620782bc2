#pragma once

#include "build/resources/build_context.h"

/// A program that reads or writes all outputs of a port at once, as a row of lights, means its own:
/// those that the services drive there stay as they are, and the byte does not have them.
/// `keptPinsA` ... tell the template which; 0 in a port that nothing uses as a whole.
void markKeptPins(BuildContext &context);
