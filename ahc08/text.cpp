#include "ahc08/text.h"

#include <algorithm>

namespace ahc08 {

bool isBlank(char character) {
    return character == ' ' || character == '\t';
}

bool isDigit(char character) {
    return character >= '0' && character <= '9';
}

bool isNameCharacter(char character) {
    const char letter = char(character | 0x20);
    return isDigit(character) || (letter >= 'a' && letter <= 'z') || character == '_'
           || character == '.' || (character & 0x80);
}

std::string_view trimmed(std::string_view text) {
    while (!text.empty() && isBlank(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && isBlank(text.back()))
        text.remove_suffix(1);
    return text;
}

std::string upper(std::string_view text) {
    std::string result(text);
    std::ranges::transform(result, result.begin(), [](char character) {
        return character >= 'a' && character <= 'z' ? char(character - 'a' + 'A') : character;
    });
    return result;
}

std::string hexadecimal(std::int64_t value, int digits) {
    std::string result(std::size_t(digits), '0');
    for (auto digit = result.rbegin(); digit != result.rend(); ++digit, value >>= 4)
        *digit = "0123456789ABCDEF"[value & 0xF];
    return result;
}

std::string inCodePage(std::string_view utf8) {
    // The accented letters of Spanish follow the bytes C2 and C3, 64 places apart.
    std::string result;
    char lead = 0;
    for (const char byte : utf8) {
        if (byte == '\xC2' || byte == '\xC3') {
            lead = byte;
        } else {
            result += lead == '\xC3' ? char(byte + 0x40) : byte;
            lead = 0;
        }
    }
    return result;
}

} // namespace ahc08
