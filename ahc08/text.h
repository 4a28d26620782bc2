#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace ahc08 {

// Sources and all that is written are in code page 1252: one byte a character.

bool isBlank(char character);
bool isDigit(char character);
/// What names are made of; letters such as Ñ belong to it.
bool isNameCharacter(char character);

std::string_view trimmed(std::string_view text); ///< without blanks and TABs around it
std::string upper(std::string_view text);        ///< A to Z only

std::string hexadecimal(std::int64_t value, int digits); ///< the last `digits` digits

/// A text of this program's own as it is written to a file.
std::string inCodePage(std::string_view utf8);

} // namespace ahc08
