#pragma once

#include "build/resources/build_context.h"

inline constexpr QStringView flashIsReadOnly =
    u"ESTE DISPOSITIVO NO PUEDE ESCRIBIR EN LA FLASH: ELIJA UNA VARIABLE DE LA RAM";

/// The first operand of a block that is not what the block needs, or that the block would go
/// beyond; empty: they all fit.
QString checkOperands(const BuildContext &context, int row);
