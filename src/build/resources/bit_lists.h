#pragma once

#include "platform/numbers.h"
#include "platform/text.h"

#include <QList>

#include <cstdlib>

// Lists of bits or of other single digits, "4,5,6,7": any character may stand between them.

inline QList<int> listedDigits(const QString &list) {
    QList<int> digits;
    for (qsizetype i = 0; i < list.size(); i += 2)
        digits += wholeNumber(QStringView(list).sliced(i, 1));
    return digits;
}

/// Empty unless they are bits of a byte, each at most once. "4-7" is none: four bits are meant.
inline QList<int> distinctBits(const QString &list) {
    const QString text = trim(list);
    const QList<int> bits = listedDigits(text);
    if (bits.size() == 2 && text[1] == u'-' && std::abs(bits[0] - bits[1]) > 1)
        return {};
    for (qsizetype i = 0; i < text.size(); ++i)
        if (text[i].isDigit() != (i % 2 == 0) || bits[i / 2] > 7 || bits.count(bits[i / 2]) > 1)
            return {};
    return bits;
}

inline int bitMask(const QList<int> &bits) {
    int mask = 0;
    for (const int bit : bits)
        mask |= 1 << bit;
    return mask;
}
