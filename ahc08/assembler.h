#pragma once

#include "ahc08/encoder.h"
#include "ahc08/names.h"
#include "ahc08/source.h"

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace ahc08 {

/// What the assembler made of one line.
struct Placed {
    std::int64_t address = 0;
    std::int64_t size = 0; ///< of memory, whether anything is put into it or not
    Code code;
};

struct Problem {
    std::size_t line; ///< from 0
    std::string text;
};

struct Program {
    std::vector<Line> lines;
    std::vector<Placed> placed; ///< one a line
    Names names;
    std::vector<Problem> problems;   ///< by line; the program can be used when there are none
    std::size_t furtherProblems = 0; ///< counted, but not told one by one

    /// The lines that put something into memory, in the order of their addresses.
    std::vector<std::size_t> linesByAddress() const;
};

/// Memory from `first` to before `end`.
struct Area {
    std::int64_t first, end;
};
/// What a program takes of the memory, in ascending order; neighbours are one.
std::vector<Area> areasOf(const Program &program);

/// The program refers to the text of the source, which must outlive it.
Program assemble(std::string_view source);

} // namespace ahc08
