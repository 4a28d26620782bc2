#pragma once

#include "build/codegen/generator_state.h"

/// Replaces the operand tokens of a routine's line, "<.2.>", by what they stand for.
void replaceOperandTokens(QString &line, GeneratorState &state);
