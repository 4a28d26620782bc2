#pragma once

#include "libraries/random/machine.h"

#include <functional>

namespace meaning {

/// What the blocks mean that are no part of a structure, by the two letters of their operation.
const QMap<QString, std::function<void(Operands &)>> &operations();

} // namespace meaning
