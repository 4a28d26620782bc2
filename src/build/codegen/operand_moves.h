#pragma once

#include <span>

/// How a byte, or what is in H:X, gets from one place to another. A place has the letter of its
/// placeholder, R for the work cell, "m" for any other operand in memory.
struct OperandMove {
    const char *way;  ///< "AX": from A to X
    const char *code; ///< as the table of operand_code.cpp has it
    const char *result;
};

std::span<const OperandMove> operandMoves();
