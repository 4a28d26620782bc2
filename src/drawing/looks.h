#pragma once

#include <QString>

class Componentes62;

// How operands and devices show, as far as that is decided without a screen.

/// The sixteen colours of the sheet have a hexadecimal digit each. These are used by name.
namespace hue {
inline constexpr int text = 0, system = 2, comparison = 4, pale = 7, structure = 8, data = 9,
                     constant = 0xC;
} // namespace hue

/// Of a wire on the sheet, and of a pin in the palette.
struct WireLook {
    int hue;
    bool heavy; ///< it carries more than a byte
};
WireLook wireLook(QStringView typeCode);

/// The glyphs of a device with a mark for each of its pins, and for an enabler that it could have.
QString iconGlyphs(const Componentes62 &componentes, int device);

/// A device's name without the marks of one that has several forms.
QString deviceName(const Componentes62 &componentes, int device);
