#include "build/resources/display.h"

#include "build/resources/bit_lists.h"
#include "build/resources/byte_text.h"
#include "build/resources/scan_groups.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/program/renaming.h"
#include "platform/codepage.h"
#include "platform/text.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

constexpr int charactersPerByte = 3; // "\1F"

/// Parts that the text falls into in the display's memory.
int partsOf(const ChosenDisplay &display) {
    return !display.isLcd() ? 1 : int(display.type) > 2 ? 4 : 2;
}

void writePortMasks(Sistema61 &sistema) {
    const QString dataBits = evenList(sistema[cell::displayDataBits]);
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

const Digit *digitOf(QChar mark) {
    const auto found = std::ranges::find(digits, mark, &Digit::mark);
    return found == std::end(digits) ? nullptr : found;
}

class FormatWriter {
public:
    FormatWriter(int length, int blank) : m_length(length), m_blank(blank) {}

    FormatBytes write(const QString &format) {
        qsizetype i = 0;
        for (; i < format.size() && m_result.bytes.size() < m_length; ++i) {
            const QChar character = format[i];
            if (character == u'(')
                openField(QStringView(format).sliced(i + 1));
            else if (character == u')')
                m_places = 0;
            else if (const Digit *digit = digitOf(character); digit && m_place < m_places)
                putPlace(*digit);
            else {
                m_result.hasLongField |= digit && m_places > 0;
                putCharacter(character);
            }
        }
        while (m_result.bytes.size() < m_length)
            putCharacter(u' ');
        m_result.isWhole = m_place >= m_places && !hasField(QStringView(format).sliced(i));
        return m_result;
    }

private:
    void putCharacter(QChar character) {
        constexpr int firstPlaceCode = 0x80;
        const int code = character == u' ' ? m_blank : quint8(byteOf(character));
        m_result.bytes += code;
        m_result.canBeShown &= code >= 0 && code < firstPlaceCode && inCodePage(character);
    }

    /// `rest` begins behind the parenthesis.
    static int placesOfField(QStringView rest) {
        const QStringView field = rest.first(std::max<qsizetype>(0, rest.indexOf(u')')));
        return std::min(int(std::ranges::count_if(field, digitOf)), mostPlacesInField);
    }
    static bool hasField(QStringView rest) {
        for (qsizetype at = 0; at < rest.size(); ++at)
            if (rest[at] == u'(' && placesOfField(rest.sliced(at + 1)) > 0)
                return true;
        return false;
    }

    void openField(QStringView rest) {
        const qsizetype next = rest.indexOf(u'(');
        m_places = placesOfField(rest);
        m_result.hasOpenField |= next >= 0 && next < rest.indexOf(u')')
                                 && std::ranges::any_of(rest.first(next), digitOf);
        m_place = 0;
    }

    void putPlace(const Digit &digit) {
        constexpr int placeStep = 16;
        if (m_place == 0)
            ++m_result.fields;
        m_result.bytes += digit.code + m_result.fields - 1
                          + placeStep * (digit.fromLeft ? m_place : m_places - 1 - m_place);
        m_result.marks += digit.mark;
        ++m_place;
    }

    FormatBytes m_result;
    int m_length, m_blank;
    int m_places = 0; ///< digits of the open field; 0: none is open
    int m_place = 0;  ///< the next one
};

/// Answers the largest number of fields in a format that can be shown.
int writeFormats(Sistema61 &sistema) {
    int fields = 0;
    bool countsFromLeft = false;
    for (int number = 0; number < formatCount; ++number) {
        const QString text = sistema[formatCell(number)];
        const FormatBytes format = text.isEmpty() ? FormatBytes() : layOutFormat(sistema, text);
        fields = std::max(fields, std::min(format.fields, visualizerCount));
        countsFromLeft =
            countsFromLeft || format.marks.contains(u'@') || format.marks.contains(u'&');
        QString bytes;
        for (const int byte : format.bytes)
            bytes += escapedByte(byte);
        sistema.set(inRows({0, row::displayWork}, number), bytes);
    }
    sistema.set(cell::fieldsFromLeft, countsFromLeft ? u"1"_s : u"0"_s);
    return fields;
}

/// The places of the display's memory in the order in which they are sent, between commands.
QString characterTable(const Sistema61 &sistema, const ChosenDisplay &display) {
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

QList<int> extendedVisualizers(const Sistema61 &sistema) {
    const QString list = evenList(sistema[cell::displayVectors]);
    QList<int> listed = listedDigits(list);
    if (!list.isEmpty() && list.size() % 2 == 0) // a last separator stands for vector 0, too
        listed += 0;
    return listed;
}

void writeVectors(Sistema61 &sistema, int fields) {
    const auto label = [](int vector) { return u"PVIS"_s + decimal(vector) + u'_'; };
    QString labels;
    for (int vector = 0; vector < fields; ++vector)
        labels += escapedName(label(vector));
    sistema.set(cell::displayVectorLabels, labels);

    const QString list = sistema[cell::displayVectors];
    const QList<int> listed = extendedVisualizers(sistema);
    QString listedLabels = u"FFFFF_"_s, marks;
    for (const int vector : listed)
        if (vector < visualizerCount)
            listedLabels += label(vector);
    if (!list.isEmpty())
        for (int vector = 0; vector < fields; ++vector)
            marks += escapedByte(listed.contains(vector) ? 0xFF : 0);
    sistema.set(cell::displayVectorList, listedLabels);
    sistema.set(cell::displayVectorMarks, marks);
}

} // namespace

bool isDigitMark(QChar character) {
    return digitOf(character) != nullptr;
}

FormatBytes layOutFormat(const Sistema61 &sistema, const QString &format) {
    const auto display = ChosenDisplay::of(sistema);
    const bool onlyCapitals = display.hasDigits() && sistema[cell::segmentTable].isEmpty();
    return FormatWriter(display.length, wholeNumber(sistema[cell::displayBlank]))
        .write(onlyCapitals ? upper(format) : format);
}

QString faultOfFormat(const Sistema61 &sistema, int format) {
    const FormatBytes bytes =
        layOutFormat(sistema, hasFormat(sistema, format) ? sistema[formatCell(format)] : QString());
    const QString fault =
        bytes.fields > visualizerCount ? u"MAS DE 8 VALORES"_s
        : bytes.hasOpenField           ? u"UN VALOR AL QUE LE FALTA SU \")\""_s
        : bytes.hasLongField           ? u"UN VALOR DE MAS DE 4 CIFRAS. REPARTALO EN DOS"_s
        : !bytes.isWhole    ? u"UN VALOR QUE NO CABE EN EL DISPLAY. CORRIJALO Y PULSE \"APLICAR\""_s
        : !bytes.canBeShown ? u"UN CARACTER QUE NO SE PUEDE MOSTRAR. USE EL COMODIN"_s
                            : QString();
    return fault.isEmpty() ? QString()
                           : u"EL FORMATO %1 TIENE %2"_s.arg(zeroPadded(format, 2), fault);
}

bool hasFormat(const Sistema61 &sistema, int format) {
    const QString text =
        format >= 0 && format < formatCount ? sistema[formatCell(format)] : QString();
    return !text.isEmpty() && trimEnd(text) != freedFormat;
}

bool isExtendedVisualizer(const Sistema61 &sistema, int visualizer) {
    return extendedVisualizers(sistema).contains(visualizer);
}

QString reachCheck(const QString &variable) {
    return u"\t\tDS.B\t{0 - ((%1 - DATOS_) & $FFC0)}\t; El visualizador solo llega a los primeros "
           "64 bytes de las variables: márquelo como extendido en los Recursos del Display"_s.arg(
               variable)
           + lineEnd;
}

int formatOfOperand(const QString &operand) {
    const QString number = mid(operand, 2, 2);
    return isNumber(number) ? wholeNumber(number) : -1;
}

QString operandOfFormat(int format, const QString &text) {
    return u'[' + zeroPadded(format, 2) + u"] "_s + text;
}

bool callsFormat(const QString &instruction, const QString &operand) {
    return instruction.startsWith(u"VS") && operand.startsWith(u'[') && mid(operand, 4, 1) == u"]";
}

/// New blocks call a format by its number alone.
static QString textInOperand(const QString &operand) {
    constexpr int textAt = 6;
    return mid(operand, textAt);
}

QString withFormatText(const Sistema61 &sistema, const QString &instruction,
                       const QString &operand) {
    const int format = formatOfOperand(operand);
    return callsFormat(instruction, operand) && hasFormat(sistema, format)
                   && !textInOperand(operand).isEmpty()
               ? operandOfFormat(format, sistema[formatCell(format)])
               : operand;
}

QString withFormatTables(const QString &text,
                         const std::function<std::optional<int>(int)> &numberOf) {
    static const QRegularExpression table(uR"(\[FORMATO_(\d+)\]|\bPLANT(\d\d)_\b)"_s);
    QString changed;
    qsizetype done = 0;
    for (const QRegularExpressionMatch &match : table.globalMatch(text)) {
        const bool isLabel = match.hasCaptured(2);
        const std::optional<int> number = numberOf(wholeNumber(match.captured(isLabel ? 2 : 1)));
        changed += text.sliced(done, match.capturedStart() - done);
        changed += !number   ? u"[FORMATO_XX]"_s
                   : isLabel ? u"PLANT%1_"_s.arg(zeroPadded(*number, 2))
                             : u"[FORMATO_%1]"_s.arg(*number);
        done = match.capturedEnd();
    }
    return changed + text.sliced(done);
}

/// The number that the format with this text has, which has another one in another program.
static std::optional<int> ownNumber(Sistema61 &sistema, int theirs, const QString &text) {
    const bool isSame = hasFormat(sistema, theirs) && sistema[formatCell(theirs)] == text;
    return isSame ? theirs : placeFormat(sistema, text);
}

QString withOwnFormat(Sistema61 &sistema, const Sistema61 &theirs, const QString &instruction,
                      const QString &operand) {
    const auto textOf = [&](int format) {
        return hasFormat(theirs, format) ? theirs[formatCell(format)] : QString();
    };
    if (!callsFormat(instruction, operand))
        return withFormatTables(operand, [&](int number) {
            const bool isName = findName(theirs, Quitamarca(operand, u'(')).has_value();
            const QString text = isName ? QString() : textOf(number);
            return text.isEmpty() ? number : ownNumber(sistema, number, text);
        });
    const int number = formatOfOperand(operand);
    const QString known = textOf(number), text = known.isEmpty() ? textInOperand(operand) : known;
    if (text.isEmpty())
        return operand;
    const std::optional<int> own = ownNumber(sistema, number, text);
    return own == number ? withFormatText(sistema, instruction, operand)
           : own         ? operandOfFormat(*own, text)
                         : u"[XX] "_s + text;
}

/// The lines of a format. Parentheses take no place; one that opens goes with what follows it.
static QStringList linesOfFormat(const QString &format, int length) {
    QStringList lines(1);
    int shown = 0;
    for (const QChar character : format) {
        if (character != u')' && shown == length) {
            lines += QString();
            shown = 0;
        }
        lines.last() += character;
        shown += character != u'(' && character != u')';
    }
    return lines;
}

std::optional<QString> onOtherLines(const QString &format, int formerLength, int lines,
                                    int length) {
    QStringList moved = linesOfFormat(format, formerLength);
    if (moved.size() > lines)
        return {};
    for (QString &line : moved) {
        line = trimEnd(line);
        const auto marks = line.count(u'(') + line.count(u')');
        if (line.size() - marks > length || line.count(u'(') != line.count(u')'))
            return {};
        line = line.leftJustified(length + marks);
    }
    return trimEnd(moved.join(QString()));
}

Sistema61 withLinesOfHere(const Sistema61 &sistema, Sistema61 theirs) {
    const auto lengthIn = [](const Sistema61 &program) {
        const auto display = ChosenDisplay::of(program);
        return display.type == DisplayType::None ? 0 : display.length / display.linesIn(program);
    };
    const int length = lengthIn(sistema), former = lengthIn(theirs);
    if (length == 0 || former == 0 || length == former)
        return theirs;
    const int lines = ChosenDisplay::of(sistema).linesIn(sistema);
    for (int format = 0; format < formatCount; ++format) {
        const QString text = theirs[formatCell(format)];
        if (const auto moved = onOtherLines(text, former, lines, length);
            moved && *moved != trimEnd(text))
            theirs.set(formatCell(format), *moved);
    }
    return theirs;
}

void followNewFormats(const Sistema61 &before, Programa61 &programa, Sistema61 &sistema,
                      UndoRing &undo) {
    for (int format = 0; format < formatCount; ++format) {
        const QString was = before[formatCell(format)], is = sistema[formatCell(format)];
        if (was != is && hasFormat(before, format) && hasFormat(sistema, format))
            carryName(programa, sistema, undo, operandOfFormat(format, was),
                      operandOfFormat(format, is));
    }
}

void followNewDisplay(const Sistema61 &before, Programa61 &programa, Sistema61 &sistema,
                      UndoRing &undo) {
    const Sistema61 moved = withLinesOfHere(sistema, before);
    for (int format = 0; format < formatCount; ++format)
        if (const Cell place = formatCell(format); sistema[place] == before[place])
            sistema.set(place, moved[place]);
    followNewFormats(before, programa, sistema, undo);
}

std::optional<int> placeFormat(Sistema61 &sistema, const QString &text) {
    for (int format = 0; format < formatCount; ++format) {
        const QString present = sistema[formatCell(format)];
        if (!present.isEmpty() && present != text)
            continue;
        sistema.set(formatCell(format), text);
        return format;
    }
    return {};
}

bool ChosenDisplay::isOnSerialPort(const Sistema61 &sistema) {
    return !ofAllGroups(sistema, group::display).isEmpty() && of(sistema).type == DisplayType::Sci;
}

ChosenDisplay ChosenDisplay::of(const Sistema61 &sistema) {
    constexpr int longest = 255;
    for (int number = int(DisplayType::Lcd1); number <= int(DisplayType::Routine); ++number) {
        const auto type = DisplayType(number);
        const int length = wholeNumber(sistema[lengthCell(type)]);
        if (length > 0 && lengthCell(type) != cell::displayVariable)
            return {type, std::min(length, longest)};
    }
    return {};
}

int ChosenDisplay::linesIn(const Sistema61 &sistema) const {
    constexpr int mostLines = 4;
    return isLcd() ? int(type) : std::clamp(wholeNumber(sistema[cell::displayLines]), 1, mostLines);
}

Cell ChosenDisplay::lengthCell(DisplayType type) {
    return inPairs(cell::displayLengths, int(type) - 1);
}

void Armaplantillas(Sistema61 &sistema) {
    const ChosenDisplay display = ChosenDisplay::of(sistema);
    sistema.set(cell::displayType, decimal(int(display.type)));
    writePortMasks(sistema);
    const int fields = writeFormats(sistema);
    sistema.set(cell::numericFields, decimal(fields));
    sistema.set(cell::characterTable, characterTable(sistema, display));
    writeVectors(sistema, fields);
}
