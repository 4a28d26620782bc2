#pragma once

#include "build/resources/build_context.h"

/// What is wrong with a routine that is to serve an interrupt. Empty: nothing.
QString checkServiceRoutines(const BuildContext &context);
