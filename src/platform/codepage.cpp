#include "platform/codepage.h"

#include <algorithm>
#include <array>
#include <optional>

namespace {

/// The characters of bytes 80 to 9F; all other bytes are the character of the same number.
constexpr std::array<char16_t, 32> upperControls{
    0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x008D, 0x017D, 0x008F, 0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};
constexpr int firstControl = 0x80;
constexpr int firstAfterControls = firstControl + int(upperControls.size());

std::optional<char> findByte(QChar character) {
    const char16_t code = character.unicode();
    if (code < firstControl || (code >= firstAfterControls && code <= 0xFF))
        return char(code);
    const auto found = std::find(upperControls.begin(), upperControls.end(), code);
    if (found == upperControls.end())
        return std::nullopt;
    return char(firstControl + (found - upperControls.begin()));
}

} // namespace

QChar characterOf(char byte) {
    const auto code = static_cast<unsigned char>(byte);
    if (code < firstControl || code >= firstAfterControls)
        return QChar(char16_t(code));
    return QChar(upperControls[std::size_t(code - firstControl)]);
}

char byteOf(QChar character) {
    return findByte(character).value_or('?');
}

bool inCodePage(QChar character) {
    return findByte(character).has_value();
}

QString fromCodePage(QByteArrayView bytes) {
    QString text(bytes.size(), Qt::Uninitialized);
    std::transform(bytes.begin(), bytes.end(), text.begin(), characterOf);
    return text;
}

QByteArray toCodePage(QStringView text) {
    QByteArray bytes(text.size(), Qt::Uninitialized);
    std::transform(text.begin(), text.end(), bytes.begin(), byteOf);
    return bytes;
}
