#pragma once

#include "build/codegen/code_writer.h"

/// Writes what ends the interrupt routine of a timer: it clears the flag, and sets the timer for
/// the next time. `task` is the interrupt's fast task; other interrupts need nothing.
void writeInterruptEnding(const Sistema61 &sistema, int task, CodeWriter &writer);
