#pragma once

#include "build/codegen/code_writer.h"

/// Writes a block of the scheduler. `directive` is what stands behind ";INCLUDE BLOCK_", the
/// template line behind it included.
void writeSchedulerBlock(const QString &directive, BuildContext &context, GeneratorState &state,
                         CodeWriter &writer);
