#pragma once

#include <cstdint>
#include <string_view>

namespace ahc08 {

/// What stands behind a mnemonic, and how its code is made from it.
enum class Shape {
    Inherent,        ///< nothing
    Load,            ///< a value or any memory operand
    Store,           ///< any memory operand
    Jump,            ///< any memory operand but those on the stack
    Modify,          ///< a memory operand that is changed where it stands
    LoadIndex,       ///< a 16-bit value or two bytes of the direct page
    StoreIndex,      ///< two bytes of the direct page
    Add,             ///< a signed value, for H:X or the stack pointer
    Move,            ///< from, to
    Bit,             ///< bit number, byte
    BitBranch,       ///< bit number, byte, target
    Branch,          ///< target; the opposite branch has the neighbouring opcode
    Loop,            ///< target, counting in a register
    LoopMemory,      ///< a memory operand, target
    CompareRegister, ///< a value, target
    CompareMemory,   ///< a memory operand, X then moving on, target

    Origin,
    Equate,
    Reserve,
    Bytes,
    Words
};

struct Operation {
    std::string_view name;
    Shape shape;
    std::uint8_t opcode; ///< with several addressing modes, its last digit, which they share
};

/// The instruction or directive of this name, in capitals or not; null when there is none.
const Operation *findOperation(std::string_view name);

} // namespace ahc08
