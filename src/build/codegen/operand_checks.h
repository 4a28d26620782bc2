#pragma once

#include "build/resources/build_context.h"

inline constexpr QStringView flashIsReadOnly =
    u"ESTE DISPOSITIVO NO PUEDE ESCRIBIR EN LA FLASH: ELIJA UNA VARIABLE DE LA RAM";

/// The first operand of a block that is not what the block needs, or that the block would go
/// beyond; empty: they all fit.
QString checkOperands(const BuildContext &context, int row);

/// A block may use a variable with those behind it, but not with what the program keeps behind the
/// last one. Only the assembler knows whether something lies there: a line for it, or nothing.
QString checkBehindVariables(const BuildContext &context, int row);
