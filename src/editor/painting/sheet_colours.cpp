#include "editor/painting/sheet_colours.h"

#include "widgets/dark_theme.h"

#include <QPalette>

namespace {

struct Twins {
    QRgb light, dark;
};
constexpr struct {
    Twins fill, ink;
} hues[] = {
    {{0x3B424B, 0x39414B}, {0x1B1F23, 0xE8EBEF}}, // bits, text
    {{0x2F4B7C, 0x3A5890}, {0x1F3A68, 0x9DB7E8}}, // bit logic
    {{0x2F6B3A, 0x2B5C35}, {0x1E6B2E, 0x7BD88F}}, // system items, cursor
    {{0x1F6F78, 0x1F6570}, {0x0F5C66, 0x6FD0DA}}, // timing
    {{0xA8443A, 0x8F3B33}, {0x8A2B1F, 0xFFA08F}}, // comparison
    {{0x6B4C8F, 0x5E4480}, {0x5B3C80, 0xC9A7F0}}, // peripherals
    {{0x7A6A1E, 0x65581A}, {0x6B5A00, 0xD9C770}},
    {{0xD9DEE4, 0x454C56}, {0x737B85, 0x7F8894}}, // results without a name
    {{0xD9DEE4, 0x454C56}, {0x5F6873, 0x9AA3AE}}, // structure, movement, outlines
    {{0x3F6FB5, 0x355E9E}, {0x1F5FBF, 0x7AB0FF}}, // bytes and integers, assembler errors
    {{0xCFE8C4, 0x2F5A33}, {0x2A7A38, 0x8FE39B}}, // arithmetic
    {{0xBFE3EC, 0x275766}, {0x005F78, 0x7FDCF2}}, // signs on grey
    {{0xB8403C, 0x93373A}, {0xC62828, 0xFF8078}}, // constants, compile errors
    {{0x8F3A7C, 0x7A3369}, {0xA3218E, 0xF08BE0}},
    {{0xF6E7A8, 0x5E5426}, {0xFFE27A, 0xFFE27A}}, // signs on dark fills
    {{0xFFFFFF, 0x2A2F36}, {0xFFFFFF, 0xFFFFFF}}, // signs on dark fills
};

const auto &hueOf(int digit) {
    return hues[std::size_t(digit) % std::size(hues)];
}

} // namespace

SheetColours::SheetColours(const QPalette &theme)
    : m_ground(theme.color(QPalette::Base)), m_dark(isDark(theme)) {}

QColor SheetColours::fill(int hue) const {
    return m_dark ? hueOf(hue).fill.dark : hueOf(hue).fill.light;
}

QColor SheetColours::ink(int hue) const {
    return m_dark ? hueOf(hue).ink.dark : hueOf(hue).ink.light;
}
