#pragma once

#include "ahc08/names.h"

#include <cstdint>
#include <set>
#include <string>
#include <string_view>

namespace ahc08 {

/// The line that is being assembled, as its operands see it.
struct Surroundings {
    const Names &names;
    const std::set<std::int64_t> &stretched; ///< addresses of lines longer than they were written
    std::int64_t address = 0;
    std::int64_t moved =
        0; ///< how far behind its place in the reading before; what follows comes along
    std::string problem = {}; ///< the first thing wrong with the line; empty while it is sound

    /// `spanish` says what is wrong, `subject` is the part of the source it is about.
    void complain(std::string_view spanish, std::string_view subject = {});
};

/// Works out an expression: + - * / % & | ^ << >> with the precedence they have in C, LOW and HIGH,
/// and brackets, round or curly. Where an operand is expected, * and $ are the address of the line.
/// What is wrong or undefined counts as 0, so that the line keeps its length.
Value evaluate(std::string_view text, Surroundings &line);

} // namespace ahc08
