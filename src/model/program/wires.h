#pragma once

#include "platform/text.h"

/// What a block calls the last result, a bit or a number.
inline const QString lastBitName = u"[[ BIT ]]"_s, lastDataName = u"[[ DATO ]]"_s;

/// The operand is no place with a name, but what the blocks before have left: the last result,
/// "[[ BIT ]]", a register or a condition of the processor, "[[A]].[_ACUMULADOR_]".
inline bool isWire(const QString &operand) {
    return operand.isEmpty() || operand.startsWith(u"[[");
}
