#pragma once

#include "platform/numbers.h"
#include "platform/text.h"

#include <QList>

#include <cstdlib>

// Lists of bits or of other single digits, "4,5,6,7": any character may stand between them, and
// blanks beside a comma.

/// One character between two digits.
inline QString evenList(const QString &list) {
    return list.simplified().replace(u", "_s, u","_s).replace(u" ,"_s, u","_s);
}

inline QList<int> listedDigits(const QString &list) {
    const QString text = evenList(list);
    QList<int> digits;
    for (qsizetype i = 0; i < text.size(); i += 2)
        digits += wholeNumber(QStringView(text).sliced(i, 1));
    return digits;
}

/// Empty unless they are bits of a byte, each at most once. "4-7" is none: four bits are meant.
inline QList<int> distinctBits(const QString &list) {
    const QString text = evenList(list);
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
