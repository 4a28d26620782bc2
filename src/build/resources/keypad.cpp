#include "build/resources/keypad.h"

#include "build/resources/bit_lists.h"
#include "build/resources/byte_text.h"

#include <array>

namespace {

/// For each key code its place in the list "05,03": here "\FF\FF\FF\01\FF\00" ...
QString keyPlaces(const QString &codes) {
    constexpr int keyCount = 16, noPlace = 0xFF;
    constexpr int codeLength = 2, step = codeLength + 1;
    if (codes.isEmpty())
        return {};
    std::array<int, keyCount> places;
    places.fill(noPlace);
    for (int i = 0; i < codes.size(); i += step) {
        const int code = wholeNumber(mid(codes, i + 1, codeLength));
        if (code >= 0 && code < keyCount)
            places[std::size_t(code)] = i / step;
    }
    QString bytes;
    for (const int place : places)
        bytes += escapedByte(place);
    return bytes;
}

/// The bits that the keys are not read from.
QString returnMask(const QString &bits) {
    return bits.isEmpty() ? u"F0"_s : hexadecimal(~bitMask(listedDigits(bits)), 2);
}

/// One byte for each line that is scanned, between one for none and the end mark.
QString scanTable(const QList<int> &lines, bool activeLow) {
    const int all = bitMask(lines);
    QString bytes = escapedByte(activeLow ? all : ~all);
    for (const int line : lines)
        bytes += escapedByte(activeLow ? ~(1 << line) : 1 << line);
    return bytes + escapedByte(activeLow ? 0xFF : 0);
}

} // namespace

void writeKeypadTables(Sistema61 &sistema) {
    sistema.set(cell::keyTranslation, keyPlaces(sistema[cell::keyCodes]));
    sistema.set(cell::keyReturnMask, returnMask(sistema[cell::keyReturnBits]));

    if (!sistema[cell::keySerialPins].isEmpty() && sistema[cell::keyScanBits].isEmpty())
        sistema.set(cell::keyScanBits, u"0,1,2,3"_s);
    const QList<int> lines = listedDigits(sistema[cell::keyScanBits]);
    if (lines.isEmpty()) {
        sistema.set(cell::keyScanTable, {});
        sistema.set(cell::keyScanMask, {});
        return;
    }
    sistema.set(cell::keyScanTable, scanTable(lines, sistema[cell::keyScanLogic] == u"0"));
    sistema.set(cell::keyScanMask, hexadecimal(bitMask(lines), 2));
    sistema.set(cell::keyScanLines, decimal(int(lines.size())));
}
