#pragma once

#include "platform/numbers.h"
#include "platform/text.h"

/// "1.000" is 1 here, but a thousand to many.
inline bool mayMeanThousands(const QString &figure) {
    constexpr qsizetype digitsOfThousands = 3;
    return figure.section(u'.', 1).size() == digitsOfThousands;
}

/// "100" or "100 Hz". "2.000" and "1 kHz" would be 2 and 1 here.
inline bool isFrequency(QString text) {
    for (const QString &unit : {u"hertz"_s, u"hz"_s})
        text.remove(unit, Qt::CaseInsensitive);
    text = text.trimmed();
    return isNumber(text) && number(text) > 0 && !mayMeanThousands(text);
}

/// What the user wrote is a whole number, and cannot be meant otherwise, as "1.000" can; "2,5" is
/// read up to its comma.
inline bool isWholeFigure(const QString &figure) {
    return isNumber(figure) && number(figure) == wholePart(number(figure))
           && !mayMeanThousands(figure);
}
