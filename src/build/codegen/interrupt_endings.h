#pragma once

#include "build/codegen/code_writer.h"

/// Writes what ends the interrupt routine of a timer: it clears the flag, and sets the timer for
/// the next time. Other interrupts need nothing.
void writeInterruptEnding(const Sistema61 &sistema, int vector, CodeWriter &writer);
