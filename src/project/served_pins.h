#pragma once

#include "model/configuration/sistema61.h"

#include <QStringList>

/// Inputs, as blocks have them, and outputs that lose pulses or count bounces here, and not in the
/// other program: a slower group writes them, or their port has another filter.
QStringList pinsServedOtherwise(const Sistema61 &sistema, const Sistema61 &other);
