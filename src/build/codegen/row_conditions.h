#pragma once

#include "build/codegen/generator_state.h"
#include "build/resources/build_context.h"

/// Tells whether the conditions of a routine hold for the block in `row`: terms such as
/// "EQU(1,2)", joined by "&&" and "||" and worked out strictly from left to right, or an
/// expression.
bool Evaluacondicion(BuildContext &context, const Argumentos &arguments, int row,
                     const QString &condition);
