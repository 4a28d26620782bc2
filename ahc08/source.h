#pragma once

#include "ahc08/operations.h"

#include <string_view>
#include <vector>

namespace ahc08 {

/// One line of a source, taken apart. Its texts are parts of the source.
struct Line {
    std::string_view text;  ///< all of it, without the line end
    std::string_view label; ///< without its colon
    std::string_view mnemonic;
    const Operation *operation = nullptr;   ///< null for an empty or unknown mnemonic
    std::vector<std::string_view> operands; ///< between the commas, without blanks around them
};

std::vector<Line> linesOf(std::string_view source);

} // namespace ahc08
