#pragma once

#include "ahc08/assembler.h"

#include <string>

namespace ahc08 {

/// The image of a sound program: S1 records in the order of their addresses, then S9.
std::string records(const Program &program);

/// Each line of the source with its address and its code, then the names by alphabet with their
/// addresses. With problems the last line is one by which its readers know that there is no
/// program.
std::string listing(const Program &program);

/// Two lines a problem: "Línea 12: " and what is wrong, then the line itself. Empty without
/// problems.
std::string problemReport(const Program &program);

} // namespace ahc08
