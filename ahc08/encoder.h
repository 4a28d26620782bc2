#pragma once

#include "ahc08/expression.h"
#include "ahc08/source.h"

#include <cstdint>
#include <vector>

namespace ahc08 {

using Code = std::vector<std::uint8_t>;

/// How much room an instruction needs where that depends on what it refers to. It is kept from one
/// reading of the source to the next and only grows, so that the addresses come to rest.
struct Length {
    bool isLong = false;      ///< 16-bit operand in place of 8 bits, or a jump in place of a branch
    bool isStretched = false; ///< longer than whoever counts bytes would expect
};

/// The machine code of a line that holds an instruction. `reach` is how far a branch to a label may
/// go before it becomes a jump, 127 at most.
Code encode(const Line &line, Surroundings &surroundings, Length &length, int reach);

/// A value for 8 or 16 bits, signed or not.
std::uint8_t byteOf(const Value &value, Surroundings &surroundings);
void appendWord(Code &code, const Value &value, Surroundings &surroundings);

} // namespace ahc08
