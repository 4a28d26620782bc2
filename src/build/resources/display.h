#pragma once

#include "model/configuration/sistema61.h"

inline constexpr int formatCount = 64;
inline constexpr int visualizerCount = 8; ///< values that a format can show, one in each field
inline constexpr int mostPlacesInField = 4;
/// What may stand between the digits of a field.
inline constexpr QStringView fieldPunctuation = u".,:;+-*/=";

constexpr Cell formatCell(int format) {
    return inRows(cell::firstDisplayFormat, format);
}
/// The number in "[03] TEMP (###)".
int formatOfOperand(const QString &operand);

/// The number of an LCD's type is that of its lines.
enum class DisplayType {
    None,
    Lcd1,
    Lcd4 = 4,
    Spi,
    Sci,
    Variable,
    Segments = 9,
    Decoder,
    SerialSegments,
    DoubleSerialSegments,
    Routine
};

/// The type of the display follows from the cell that holds its length.
struct Display {
    static constexpr int mostDigits = 8;

    DisplayType type = DisplayType::None;
    int length = 8;

    static Display of(const Sistema61 &sistema);
    static Cell lengthCell(DisplayType type);

    bool isLcd() const { return type >= DisplayType::Lcd1 && type <= DisplayType::Lcd4; }
    bool hasDigits() const { return type >= DisplayType::Segments && type < DisplayType::Routine; }
};

/// Turns the display formats into what the chip template reads.
void Armaplantillas(Sistema61 &sistema);
