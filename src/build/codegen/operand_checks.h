#pragma once

#include "build/resources/build_context.h"

inline constexpr QStringView flashIsReadOnly =
    u"ESTE DISPOSITIVO NO PUEDE ESCRIBIR EN LA FLASH: ELIJA UNA VARIABLE DE LA RAM";
/// The block, or what it calls, and the variable.
inline constexpr QStringView counterIsChanged =
    u"%1 CAMBIA %2, QUE CUENTA EL BLOQUE DE REPETICION EN EL QUE ESTA. ELIJA OTRA VARIABLE PARA "
    "CONTARLO";

/// The first operand of a block that is not what the block needs, or that the block would go
/// beyond; empty: they all fit.
QString checkOperands(const BuildContext &context, int row);

/// A block may use a variable with those behind it, but not with what the program keeps behind the
/// last one. Only the assembler knows whether something lies there: a line for it, or nothing.
QString checkBehindVariables(const BuildContext &context, int row);

/// Also as a part of what the block leaves, such as the lower byte of a word.
bool changesVariable(const BuildContext &context, int row, const QString &variable);
