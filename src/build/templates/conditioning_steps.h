#pragma once

#include "build/resources/build_context.h"

// What conditionConfiguration() does, in this order. Values that cannot stand are replaced without
// a word, and what follows from the settings is worked out again.

void settleChip(BuildContext &context);
void settleEnvironment(BuildContext &context);
/// Bus clock and time base, which the communication ports count on. False: the user gives no
/// oscillator.
bool settleClocks(BuildContext &context);
/// Lets the scan groups use the flash only as the chip allows.
void settleFlash(Sistema61 &sistema);
void settleVectors(BuildContext &context);
/// Gives each communication port to one scan group, and works out its rate.
void settleCommunication(BuildContext &context);
void settleSequences(Sistema61 &sistema);
/// Lays the slots of the scan groups out.
void settleTasks(BuildContext &context);
void settleDisplayAndKeypad(Sistema61 &sistema);
