#pragma once

#include "platform/numbers.h"

/// "1.000" is 1 here, but a thousand to many.
inline bool mayMeanThousands(const QString &figure) {
    constexpr qsizetype digitsOfThousands = 3;
    return figure.section(u'.', 1).size() == digitsOfThousands;
}

/// What the user wrote is a whole number, and cannot be meant otherwise, as "1.000" can; "2,5" is
/// read up to its comma.
inline bool isWholeFigure(const QString &figure) {
    return isNumber(figure) && number(figure) == wholePart(number(figure))
           && !mayMeanThousands(figure);
}
