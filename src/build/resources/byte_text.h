#pragma once

#include "platform/numbers.h"
#include "platform/text.h"

// Data as the chip template takes it: "\1F" is a byte, "\\TOPE\\" what the assembler knows by this
// name.

inline QString escapedByte(int value) {
    return u'\\' + hexadecimal(value, 2);
}

/// High byte first.
inline QString escapedWord(int value) {
    return escapedByte(value >> 8) + escapedByte(value);
}

inline QString escapedName(const QString &name) {
    return u"\\\\"_s + name + u"\\\\"_s;
}

/// Both bytes of an address that the assembler works out, high byte first.
inline QString escapedAddress(const QString &address) {
    return u'{' + address + u" / !256}{"_s + address + u" % !256}"_s;
}
