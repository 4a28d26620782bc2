#include "build/resources/display.h"

#include "build/resources/bit_lists.h"
#include "build/resources/byte_text.h"
#include "build/resources/scan_groups.h"
#include "platform/codepage.h"

#include <algorithm>

namespace {

constexpr int charactersPerByte = 3; // "\1F"

/// Parts that the text falls into in the display's memory.
int partsOf(const Display &display) {
    return !display.isLcd() ? 1 : int(display.type) > 2 ? 4 : 2;
}

void writePortMasks(Sistema61 &sistema) {
    const QString dataBits = sistema[cell::displayDataBits];
    sistema.set(cell::displayHalfPort, dataBits.startsWith(u'0') ? u"0F"_s : u"F0"_s);
    sistema.set(cell::displayDataMask, hexadecimal(bitMask(listedDigits(dataBits)), 2));

    const QList<int> scanBits = listedDigits(sistema[cell::displayScanBits]);
    QString patterns;
    for (const int bit : scanBits)
        patterns += escapedByte(1 << bit);
    if (!patterns.isEmpty())
        patterns += escapedByte(0);
    sistema.set(cell::displayScanPatterns, patterns);
    sistema.set(cell::displayScanMask, decimal(bitMask(scanBits)));
}

/// A field takes a digit of its value for each "#", "0", "@" or "&"; the first two count their
/// place from the right, the others from the left.
struct Digit {
    QChar mark;
    int code;
    bool fromLeft;
};
constexpr Digit digits[] = {
    {u'#', 0xC0, false}, {u'0', 0x80, false}, {u'@', 0x88, true}, {u'&', 0xC8, true}};

/// Turns a format, "T=(##.#)", into what the firmware shows: characters, and codes of digits.
class FormatWriter {
public:
    FormatWriter(int length, int blank) : m_left(length), m_blank(blank) {}

    void write(const QString &format) {
        for (qsizetype i = 0; i < format.size() && m_left > 0; ++i) {
            const QChar character = format[i];
            if (character == u'(')
                openField(QStringView(format).sliced(i + 1));
            else if (character == u')')
                closeField();
            else if (m_places > 0)
                writeInField(character);
            else
                put(character == u' ' ? m_blank : quint8(byteOf(character)));
        }
        while (m_left > 0)
            put(m_blank);
    }

    const QString &bytes() const { return m_bytes; }
    int fields() const { return m_fields; }

private:
    void put(int byte) {
        m_bytes += escapedByte(byte);
        --m_left;
    }

    void openField(QStringView rest) {
        constexpr qsizetype mostPlaces = 4;
        const qsizetype length = rest.indexOf(u')');
        if (length <= 0)
            return;
        const bool hasPoint = rest.first(length - 1).contains(u'.');
        m_places = int(std::min(length - (hasPoint ? 1 : 0), mostPlaces));
        m_place = 0;
    }

    void closeField() {
        if (m_places > 0)
            ++m_fields;
        m_places = 0;
    }

    void writeInField(QChar character) {
        if (fieldPunctuation.contains(character)) {
            put(quint8(byteOf(character)));
            return;
        }
        constexpr int placeStep = 16;
        for (const Digit &digit : digits)
            if (digit.mark == character)
                put(digit.code + m_fields
                    + placeStep * (digit.fromLeft ? m_place : m_places - 1 - m_place));
        if (++m_place == m_places)
            closeField();
    }

    QString m_bytes;
    int m_left, m_blank;
    int m_fields = 0; ///< that are complete
    int m_places = 0; ///< digits of the open field; 0: none is open
    int m_place = 0;  ///< the next one
};

/// Answers the largest number of fields in a format.
int writeFormats(Sistema61 &sistema, const Display &display) {
    constexpr int rows = 2, formatsPerRow = 32;
    const int blank = wholeNumber(sistema[cell::displayBlank]);
    int fields = 0;
    bool countsFromLeft = false;
    for (int row = 0; row < rows; ++row)
        for (int item = 0; item < formatsPerRow; ++item) {
            const QString &format = sistema.Interfaz(item, row::displayFormats + row);
            FormatWriter writer(display.length, blank);
            if (!format.isEmpty())
                writer.write(format);
            fields = std::max(fields, writer.fields());
            countsFromLeft = countsFromLeft || format.contains(u'@');
            sistema.Interfaz(item, row::displayWork + row, writer.bytes());
        }
    sistema.set(cell::fieldsFromLeft, countsFromLeft ? u"1"_s : u"0"_s);
    return fields;
}

/// The places of the display's memory in the order in which they are sent, between commands.
QString characterTable(const Sistema61 &sistema, const Display &display) {
    constexpr int firstPlace = 0x80, placeCount = 128;
    const QString start = u"\\08\\09\\0C\\0E"_s, home = u"\\0B"_s;
    const QString nextLine = u"\\0A"_s, end = u"\\0D"_s;

    QString places;
    for (int i = 0; i < std::min(display.length, placeCount); ++i)
        places += escapedByte(firstPlace + i);
    if (partsOf(display) == 1 || upper(sistema[cell::displayEnablePort]) == u"U")
        return places + end;

    // The third line goes on where the first one ends, the fourth where the second one does.
    const int part = display.length / partsOf(display) * charactersPerByte;
    const QString text = partsOf(display) == 2
                             ? places.left(part) + nextLine + places.mid(part)
                             : places.left(part) + places.mid(2 * part, part) + nextLine
                                   + places.mid(part, part) + places.mid(3 * part);
    return (sistema[cell::displayRefresh] == u"1" ? start : QString()) + home + text + end;
}

void writeVectors(Sistema61 &sistema, int fields) {
    const auto label = [](int vector) { return u"PVIS"_s + decimal(vector) + u'_'; };
    const int shown = std::min(fields, visualizerCount);
    QString labels;
    for (int vector = 0; vector < shown; ++vector)
        labels += escapedName(label(vector));
    sistema.set(cell::displayVectorLabels, labels);

    const QString list = sistema[cell::displayVectors];
    QList<int> listed = listedDigits(list);
    if (!list.isEmpty() && list.size() % 2 == 0) // a last separator stands for vector 0, too
        listed += 0;
    QString listedLabels = u"FFFFF_"_s, marks;
    for (const int vector : listed)
        if (vector < visualizerCount)
            listedLabels += label(vector);
    if (!list.isEmpty())
        for (int vector = 0; vector < shown; ++vector)
            marks += escapedByte(listed.contains(vector) ? 0xFF : 0);
    sistema.set(cell::displayVectorList, listedLabels);
    sistema.set(cell::displayVectorMarks, marks);
}

} // namespace

int formatOfOperand(const QString &operand) {
    return wholeNumber(mid(operand, 2, 2));
}

Display Display::of(const Sistema61 &sistema) {
    constexpr int longest = 255;
    for (int number = int(DisplayType::Lcd1); number <= int(DisplayType::Routine); ++number) {
        const auto type = DisplayType(number);
        const int length = wholeNumber(sistema[lengthCell(type)]);
        if (length > 0 && lengthCell(type) != cell::displayVariable)
            return {type, std::min(length, longest)};
    }
    return {};
}

Cell Display::lengthCell(DisplayType type) {
    return inPairs(cell::displayLengths, int(type) - 1);
}

void Armaplantillas(Sistema61 &sistema) {
    const Display display = Display::of(sistema);
    sistema.set(cell::displayType, decimal(int(display.type)));
    writePortMasks(sistema);
    const int fields = writeFormats(sistema, display);
    sistema.set(cell::numericFields, decimal(fields));
    sistema.set(cell::characterTable, characterTable(sistema, display));
    writeVectors(sistema, fields);
}
