#pragma once

#include "build/resources/build_context.h"

/// Who asks a port for a transfer often chooses the other end by an output: a converter's select
/// pin, the direction of a transceiver. That pin changes when its scan group writes the ports.
/// `spiAwaited` and `nrzAwaited` tell the template which group a transfer has to wait for: its row,
/// or 0.
void markAwaitedOutputs(BuildContext &context);
