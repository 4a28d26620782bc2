#pragma once

#include "build/resources/build_context.h"

// Routines that interrupts call end in another way than those that the program calls.

/// What is wrong with calling a routine from the program. Empty: nothing.
QString checkCalledRoutine(const BuildContext &context, const QString &routine);

/// The same for the routines that the configuration gives to interrupts and to services.
QString checkServiceRoutines(const BuildContext &context);
