#pragma once

#include "platform/numbers.h"

/// What the user wrote is a whole number, and cannot be meant otherwise: "1.000" would be 1 here,
/// but a thousand to many, and "2,5" is read up to its comma.
inline bool isWholeFigure(const QString &figure) {
    constexpr qsizetype digitsOfThousands = 3;
    return isNumber(figure) && number(figure) == wholePart(number(figure))
           && figure.section(u'.', 1).size() != digitsOfThousands;
}
