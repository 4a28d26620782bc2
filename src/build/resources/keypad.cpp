#include "build/resources/keypad.h"

#include "build/resources/bit_lists.h"
#include "build/resources/byte_text.h"
#include "build/resources/scan_groups.h"
#include "model/configuration/repeated_names.h"

#include <algorithm>

namespace {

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

QStringList keyCodeEntries(const Sistema61 &sistema) {
    const QString &array = sistema[cell::keyCodes];
    QStringList entries = (array.isEmpty() ? plainKeyCodes : array).split(u',');
    for (QString &entry : entries)
        entry = trim(entry);
    return entries;
}

QList<int> codesOfKeys(const Sistema61 &sistema) {
    constexpr int plainCount = 16;
    const QStringList array = keyCodeEntries(sistema);
    const bool many = listedDigits(sistema[cell::keyScanBits]).size() * keysInRow > plainCount;
    QList<int> codes(many ? 2 * plainCount : plainCount, noKeyCode);
    // Behind the answers of a calibration the numbers of the plain array may be left: the first
    // place of a key counts.
    for (int code = 0; code < array.size() && code < noKeyCode; ++code)
        if (const int key = isNumber(array[code]) ? wholeNumber(array[code]) : -1;
            key >= 0 && key < codes.size() && codes[key] == noKeyCode)
            codes[key] = code;
    // The plain array ends with key 15, and calibration needs the numbers of the others too.
    for (int key = plainCount; key < codes.size(); ++key)
        if (codes[key] == noKeyCode && array.value(key).isEmpty())
            codes[key] = key;
    return codes;
}

QStringList keyCodesOfOtherMeaning(const Sistema61 &sistema, const Sistema61 &other) {
    const QList<int> own = codesOfKeys(sistema), theirs = codesOfKeys(other);
    const qsizetype keys = std::min(own.size(), theirs.size());
    const bool haveOtherKeys = own.first(keys) != theirs.first(keys);
    const auto codeIn = [](const Sistema61 &program, Cell code) {
        return someGroupServes(program, group::keypad) ? program[code] : QString();
    };
    QStringList names;
    for (Cell code = cell::keyStates; code.cell <= cell::keyCodeFalling.cell; ++code.cell)
        if (const QString here = codeIn(sistema, code), there = codeIn(other, code);
            haveOtherKeys || here != there)
            names += {here, there};
    names.removeIf([&](const QString &name) {
        return name.isEmpty() || !findName(sistema, name) || !findName(other, name);
    });
    return names;
}

void writeKeypadTables(Sistema61 &sistema) {
    QString translation;
    if (!sistema[cell::keyCodes].isEmpty())
        for (const int code : codesOfKeys(sistema))
            translation += escapedByte(code);
    sistema.set(cell::keyTranslation, translation);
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
