#pragma once

#include "build/codegen/generator_state.h"

/// Fills in the keys of a block's routine. Blocks that differ only in the kinds of their operands
/// may share a routine. `firstOperand` is the type code of the block's first operand.
void fillKeys(Argumentos &arguments, const QString &instruction, QStringView firstOperand);
