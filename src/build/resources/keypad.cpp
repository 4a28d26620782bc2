#include "build/resources/keypad.h"

#include "build/resources/bit_lists.h"
#include "build/resources/byte_text.h"
#include "build/resources/scan_groups.h"
#include "model/configuration/flag_cells.h"
#include "model/configuration/repeated_names.h"

#include <QHash>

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

/// A register of the keypad, by its cell, and the bit that a flag is in it.
struct KeyRegister {
    int cell, bit = -1;
    bool operator==(const KeyRegister &) const = default;
};

/// What the names of the registers tell, and those of the flags in them: each flag is one key.
QHash<QString, QList<KeyRegister>> keyNames(const Sistema61 &sistema) {
    QHash<QString, QList<KeyRegister>> names;
    if (!someGroupServes(sistema, group::keypad))
        return names;
    for (Cell place = cell::keyStates; place.cell <= cell::keyCodeFalling.cell; ++place.cell)
        names[sistema[place]].append(KeyRegister{place.cell});
    names.remove({});
    for (int byte = 0; byte < flagByteCount; ++byte)
        for (const KeyRegister &whole : names.value(sistema[flagByteCell(byte)]))
            for (int bit = 0; bit < flagsInByte; ++bit)
                if (const QString &flag = sistema[flagCell(byte, bit)]; !flag.isEmpty())
                    names[flag].append(KeyRegister{whole.cell, bit});
    return names;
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

QStringList flagsOfKeyEdges(const Sistema61 &sistema) {
    QStringList registers, flags;
    for (int cell = cell::keyPresses.cell; cell < cell::keyCode.cell; ++cell)
        registers += sistema.Interfaz(cell, row::keypad);
    registers.removeAll({});
    for (int byte = 0; byte < flagByteCount; ++byte)
        for (int bit = 0; bit < flagsInByte && registers.contains(sistema[flagByteCell(byte)]);
             ++bit)
            flags += sistema[flagCell(byte, bit)];
    flags.removeAll({});
    return flags;
}

QStringList keyNamesOfOtherMeaning(const Sistema61 &sistema, const Sistema61 &other) {
    const QList<int> own = codesOfKeys(sistema), theirs = codesOfKeys(other);
    const qsizetype keys = std::min(own.size(), theirs.size());
    const bool haveOtherCodes = own.first(keys) != theirs.first(keys);
    const QHash<QString, QList<KeyRegister>> here = keyNames(sistema), there = keyNames(other);
    const auto isCode = [](const KeyRegister &place) { return place.cell >= cell::keyCode.cell; };
    QStringList names = here.keys() + there.keys();
    names.removeIf([&](const QString &name) {
        const QList<KeyRegister> registers = here.value(name);
        const bool isOther = registers != there.value(name)
                             || (haveOtherCodes && std::ranges::any_of(registers, isCode));
        return !isOther || !findName(sistema, name) || !findName(other, name);
    });
    names.removeDuplicates();
    names.sort();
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
