#pragma once

#include "platform/numbers.h"
#include "platform/text.h"

#include <QList>

// Lists of bits or of other single digits, "4,5,6,7": any character may stand between them.

inline QList<int> listedDigits(const QString &list) {
    QList<int> digits;
    for (qsizetype i = 0; i < list.size(); i += 2)
        digits += wholeNumber(QStringView(list).sliced(i, 1));
    return digits;
}

inline int bitMask(const QList<int> &bits) {
    int mask = 0;
    for (const int bit : bits)
        mask |= 1 << bit;
    return mask;
}
