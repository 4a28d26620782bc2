#include "build/resources/table_bytes.h"

#include "build/resources/byte_text.h"
#include "build/resources/tables.h"

namespace {

/// "\\TOPE\\" for a name that only the assembler knows.
QString valueBytes(const AliasTable &aliases, const QString &value, bool words) {
    const auto startsWithDigit = [](const QString &text) {
        return !text.isEmpty() && text.front() >= u'0' && text.front() <= u'9';
    };
    QString real = value;
    if (!startsWithDigit(value) && !value.startsWith(u',') && !value.startsWith(u'&')) {
        real = Aliastoreal(aliases, value).text;
        if (!startsWithDigit(real))
            return escapedName(real);
    }
    return words ? escapedWord(wholeNumber(real)) : escapedByte(wholeNumber(real));
}

const QString serialEnd = u"\\FF"_s;

/// A byte of a frame: a number, "FF", or a variable, whose own number counts from 128 on.
QString frameByte(const AliasTable &aliases, const QString &entry) {
    constexpr int firstVariable = 128;
    const QString start = left(entry, 2);
    if (isNumber(start))
        return escapedByte(wholeNumber(entry));
    if (start == u"FF")
        return serialEnd;
    const QString label = Aliastoreal(aliases, entry).text; // "DAT1F_"
    return escapedByte(firstVariable + hexadecimalNumber(mid(label, 4, 2)));
}

QString frameBytes(const Sistema61 &sistema, const AliasTable &aliases, int row) {
    QString bytes;
    for (int item = 0; item < listLength && !sistema.Interfaz(item, row).isEmpty(); ++item)
        bytes += frameByte(aliases, sistema.Interfaz(item, row));
    return bytes.contains(serialEnd) ? bytes : bytes + serialEnd;
}

} // namespace

TableBytes tableBytes(const Sistema61 &sistema, const AliasTable &aliases, int tableRow,
                      bool words) {
    TableBytes bytes;
    for (; bytes.count < user_table::valueCount; ++bytes.count) {
        const QString &value = sistema.Interfaz(user_table::firstValue + bytes.count, tableRow);
        if (value.isEmpty())
            break;
        bytes.text += valueBytes(aliases, value, words);
    }
    return bytes;
}

void writeTableBytes(Sistema61 &sistema, const AliasTable &aliases) {
    for (int table = 0; table < user_table::count; ++table) {
        const int row = user_table::rowOf(table);
        const bool isNamed = !sistema.Interfaz(user_table::name, row).isEmpty();
        const bool words = user_table::holdsWords(sistema, row);
        sistema.Interfaz(user_table::bytes, row,
                         isNamed ? tableBytes(sistema, aliases, row, words).text : QString());
    }
    constexpr int frame = 32;
    for (const int row : {row::serialReceive, row::serialTransmit})
        sistema.Interfaz(frame, row, frameBytes(sistema, aliases, row));
}

void completeFlashBuffers(Sistema61 &sistema) {
    for (const int names : {row::flashVectors, row::flashVectors + 2, row::moreFlashVectors,
                            row::moreFlashVectors + 2}) {
        const int buffers = names + 1;
        for (int item = 0; item < listLength; ++item)
            if (!sistema.Interfaz(item, names).isEmpty()
                && sistema.Interfaz(item, buffers).isEmpty())
                sistema.Interfaz(item, buffers, u"16:"_s);
        for (int item = 0; item < listLength; ++item) {
            const QString buffer = sistema.Interfaz(item, buffers);
            if (buffer.isEmpty())
                break;
            if (!buffer.contains(u':'))
                sistema.Interfaz(item, buffers, u':' + buffer);
        }
    }
}
