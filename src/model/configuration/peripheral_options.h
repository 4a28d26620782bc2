#pragma once

#include "model/configuration/cells.h"

/// What the user chooses for a peripheral and stands behind the settings of its rows. Whoever takes
/// those along takes it, too.
inline constexpr Cell peripheralOptions[] = {cell::serialPinShared, cell::scalingFlag,
                                             cell::displayLines, cell::serialPortsExchanged,
                                             cell::serial2PinShared};
