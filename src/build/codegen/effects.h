#pragma once

#include "build/codegen/assembly_line.h"

/// Where one instruction leaves something for a later one: a bit for each of the places below.
using Registers = unsigned;

namespace reg {
inline constexpr Registers a = 1, x = 2, h = 4, carry = 8, halfCarry = 16;
inline constexpr Registers flags = 32; ///< zero, negative and overflow, which are set together
inline constexpr Registers resultBit = 64, overflowBit = 128; ///< in FLAG0_ and FLAG1_
/// Memory in which functional modules may have arguments. It is told of whole blocks only.
inline constexpr Registers cell1 = 256, cell3 = 512, cells = cell1 | cell3;

inline constexpr Registers index = h | x;
inline constexpr Registers ofProcessor = a | index | carry | halfCarry | flags;
inline constexpr Registers all = ofProcessor | resultBit | overflowBit;
} // namespace reg

/// What an instruction does to the registers and to the way of the program. One whose operand lies
/// beyond the direct page does what the instructions do that will stand for it.
struct Effects {
    enum class Flow { Onward, Branch, Jump, Call };
    enum class Stack { Untouched, Push, Pull, Used };

    Registers reads = 0;
    Registers sets = 0;    ///< what they held before is gone
    Registers changes = 0; ///< those, and the ones that it may spoil
    bool lasting = false;  ///< it does more than that: to memory, to the stack, to a peripheral
    Flow flow = Flow::Onward;
    Stack stack = Stack::Untouched;
};

/// Of an instruction that is not known the worst is assumed.
Effects effectsOf(const AssemblyLine &line);

/// What is no longer the same behind these lines. A register that they keep on the stack is.
Registers changedBy(QStringView code);

/// The variable of a place that is no register, "1" or "3"; empty for the others.
QString cellOfPlace(QChar place);
/// By the name of the variable; none for any other.
Registers cellNamed(QStringView variable);
/// Where a byte or a word stands, by the letter of its placeholder; none for one in memory.
Registers registersOfData(QChar place);
/// What tells whether a condition holds, by its letter.
Registers registersOfCondition(QChar condition);
/// Where a functional module has an argument, by the letter that the user chose.
Registers registersOfPlace(QChar place);
