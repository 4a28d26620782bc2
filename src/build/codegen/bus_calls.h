#pragma once

#include "build/resources/build_context.h"

/// The end of an I2C transfer has to be seen by all who wait for it, in whatever order they work:
/// its flag lasts a whole turn of the blocks that transfer. `i2cWriteCalls` and `i2cReadCalls` tell
/// the template how often they call the bus meanwhile, or a faster group does; `i2cCalls`, how
/// often in two turns of the slowest one that transfers. They count `i2cUnit` calls as one.
///
/// It also finds out of which transfer the flag speaks: see markTransferEnds().
void markBusCalls(BuildContext &context);
