#pragma once

#include "build/resources/build_context.h"

/// A pulse as long as its period, or longer, needs the flag of the channel's maximum: without it
/// the pin is on for every second period, and a motor has half of its power. `fullPulses` tells the
/// template to see to that: 1, or 0 when the program works on such a flag itself.
void markFullPulses(BuildContext &context);
