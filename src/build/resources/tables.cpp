#include "build/resources/tables.h"

#include "build/resources/alias_table.h"
#include "build/resources/byte_text.h"
#include "platform/codepage.h"

#include <limits>

namespace {

constexpr int byteValues = 256, wordValues = 65536;
constexpr int erased = 0xFF; ///< stands in the place of a byte that is missing

/// A text of values, read byte by byte.
class ByteText {
public:
    explicit ByteText(QStringView text) : m_text(text) {}

    qsizetype position() const { return m_position; }
    bool atEnd() const { return m_position >= m_text.size(); }

    bool skip(QStringView mark) {
        const bool found = m_text.sliced(m_position).startsWith(mark);
        if (found)
            m_position += mark.size();
        return found;
    }

    int take() {
        constexpr int digits = 2;
        if (atEnd())
            return erased;
        const QChar character = m_text[m_position++];
        if (character != u'\\')
            return quint8(byteOf(character));
        const QString code = left(m_text.sliced(m_position), digits);
        m_position += code.size();
        return hexadecimalNumber(code);
    }

private:
    QStringView m_text;
    qsizetype m_position = 0;
};

/// A program that was stored with such a text has been read only so far, and keeps its values
/// behind that.
enum class TextRead { Whole, AsManyCharactersAsBytes };

void applyText(Sistema61 &sistema, int row, TextRead read) {
    const QString entry = sistema.Interfaz(user_table::name, row);
    const qsizetype colon = entry.indexOf(u':');
    if (colon < 0)
        return;
    const bool words = user_table::holdsWords(sistema, row);
    const qsizetype bytes = user_table::valueCount * (words ? 2 : 1),
                    end = read == TextRead::Whole ? entry.size() : bytes;
    ByteText text(QStringView(entry).sliced(colon + 1));
    for (int value = 0; value < user_table::valueCount && !text.atEnd() && text.position() < end;
         ++value) {
        if (text.skip(words ? u"@@" : u"@"))
            continue;
        const int first = text.take();
        sistema.Interfaz(user_table::firstValue + value, row,
                         decimal(words ? first * byteValues + text.take() : first));
    }
}

// On the grid a table is a column.
constexpr int tableNameRow = 0, widthRow = 1, firstValueRow = 2;
constexpr int lastValueRow = firstValueRow + user_table::valueCount - 1;
constexpr int tablesPerPage = 8;

/// From `row` down. A value that begins with the byte 255 leaves its cell as it is.
void putBytes(GridPage &page, int row, int column, const QList<int> &bytes, bool words) {
    const int step = words ? 2 : 1;
    for (qsizetype i = 0; i < bytes.size() && row <= lastValueRow; i += step, ++row) {
        const int first = bytes[i];
        if (first != erased)
            page.set(row, column,
                     decimal(words ? first * byteValues + bytes.value(i + 1, erased) : first));
    }
}

const QString hexadecimalMark = u"&H"_s;

/// "%101"
QString binaryValue(QStringView digits) {
    double value = 0;
    for (const QChar digit : digits)
        value = 2 * value + number(QStringView(&digit, 1));
    return decimal(value);
}

/// Nothing for a word that stands for no value.
std::optional<QString> importedValue(const QString &word) {
    const QString rest = word.sliced(1);
    if (rest.isEmpty() && !word.front().isLetterOrNumber())
        return {}; // "10 %", "$ 10"
    if (isMiswrittenNumber(word))
        return word; // for the user to correct
    switch (word.front().unicode()) {
    case u'&':
        if (!word.startsWith(hexadecimalMark))
            return {};
        return decimal(number(word));
    case u'$':
        return decimal(number(hexadecimalMark + rest));
    case u'%':
        return binaryValue(rest);
    case u'!':
        return rest;
    default:
        return word;
    }
}

QStringList importedValues(const QString &clipboard) {
    constexpr int most = 1024;
    const auto belongsToWord = [](QChar character) {
        return character > u'/' || u"!$%&"_s.contains(character);
    };
    QStringList values;
    for (qsizetype start = 0; start < clipboard.size() && values.size() < most;) {
        // "-" directly behind a word only parts it from the next one, and is passed below.
        const bool isNegative = clipboard[start] == u'-' && start + 1 < clipboard.size()
                                && clipboard[start + 1].isDigit();
        qsizetype end = start + (isNegative ? 1 : 0);
        while (end < clipboard.size() && belongsToWord(clipboard[end]))
            ++end;
        if (end > start)
            if (const auto value = importedValue(clipboard.sliced(start, end - start)))
                values += *value;
        start = end + 1;
    }
    return values;
}

bool fitsWholeNumber(const QString &value) {
    using Limits = std::numeric_limits<int>;
    return number(value) >= Limits::min() && number(value) <= Limits::max();
}

/// "11:Hola amigos"
QString textAsFlashData(QString text) {
    while (text.endsWith(u'\n') || text.endsWith(u'\r'))
        text.chop(1);
    QString data;
    for (const QChar character : text)
        data += character.isPrint() && !u"\\{}"_s.contains(character)
                    ? QString(character)
                    : escapedByte(quint8(byteOf(character)));
    return decimal(int(text.size())) + u':' + data;
}

} // namespace

std::optional<int> user_table::freeRow(const Sistema61 &sistema) {
    for (int position = 0; position < count; ++position)
        if (sistema.Interfaz(name, rowInOrder(position)).isEmpty())
            return rowInOrder(position);
    return {};
}

std::optional<int> user_table::rowNamed(const Sistema61 &sistema, const QString &name) {
    for (int table = 0; !name.isEmpty() && table < count; ++table)
        if (const QString &entry = sistema.Interfaz(user_table::name, rowOf(table));
            entry.left(entry.indexOf(u':')) == name)
            return rowOf(table);
    return {};
}

void Conformatablas(Sistema61 &sistema) {
    for (int table = 0; table < user_table::count; ++table)
        applyText(sistema, user_table::rowOf(table), TextRead::AsManyCharactersAsBytes);
}

void Conformatablas(Sistema61 &sistema, int row) {
    applyText(sistema, row, TextRead::Whole);
    const QString entry = sistema.Interfaz(user_table::name, row);
    if (const qsizetype colon = entry.indexOf(u':'); colon > 0)
        sistema.Interfaz(user_table::name, row, entry.first(colon));
}

void Conformatablas(GridPage &page) {
    const QString wordWidth = u"16 Bits"_s;
    for (int column = 1; column <= tablesPerPage; ++column)
        if (page.text(widthRow, column) != wordWidth)
            page.set(widthRow, column, u"8 Bits"_s);

    const int column = page.Columna;
    const QString entry = page.text(tableNameRow, column);
    const qsizetype colon = entry.indexOf(u':');
    if (colon <= 0)
        return;
    page.set(tableNameRow, column, entry.first(colon));

    // Only the tables of the second page take their texts word by word.
    const bool words = page.key == u"F2" && page.text(widthRow, column) == wordWidth;
    QList<int> bytes;
    for (ByteText text(QStringView(entry).sliced(colon + 1)); !text.atEnd();)
        bytes += text.skip(u"@") ? erased : text.take();
    putBytes(page, firstValueRow, column, bytes, words);
}

void Conformatablas(GridPage &page, const QString &text, bool words) {
    const QString name = page.text(tableNameRow, page.Columna);
    if (const qsizetype colon = name.indexOf(u':'); colon > 0)
        page.set(tableNameRow, page.Columna, name.first(colon));
    QList<int> bytes;
    for (ByteText rest(text); !rest.atEnd();)
        bytes += rest.take();
    putBytes(page, page.Fila, page.Columna, bytes, words);
}

QString unfitFigure(const QString &clipboard, bool words) {
    static const QRegularExpression cellEnds(uR"([\t\r\n]+)"_s), point(uR"(\d+\.\d+)"_s),
        anyMark(uR"(\d+[.,]\d+)"_s);
    const QStringList cells = clipboard.split(cellEnds, Qt::SkipEmptyParts);
    // Commas part the values of a list; in the column of a spreadsheet they stand before decimals.
    const bool isColumn = cells.size() > 1 && std::ranges::all_of(cells, [](const QString &cell) {
                              return cell.count(u',') < 2;
                          });
    if (const auto marked = (isColumn ? anyMark : point).match(clipboard); marked.hasMatch())
        return marked.captured();
    const double values = words ? wordValues : byteValues;
    for (const QString &value : importedValues(clipboard))
        if (isNumber(value) && (number(value) >= values || number(value) < -values / 2))
            return value;
    return {};
}

QString textAmongFigures(const QString &clipboard) {
    const QStringList values = importedValues(clipboard);
    const auto text = std::ranges::find_if_not(values, isNumber);
    return text != values.end() && std::ranges::any_of(values, isNumber) ? *text : QString();
}

int Importatablas(GridPage &page, const QString &clipboard, bool words) {
    int row = page.Fila;
    const QStringList values = importedValues(clipboard);
    for (const QString &value : values) {
        if (row > lastValueRow)
            break;
        if (!isNumber(value))
            page.set(row, page.Columna, value);
        else if (fitsWholeNumber(value))
            page.set(row, page.Columna,
                     decimal(remainder(wholeNumber(value), words ? wordValues : byteValues)));
        ++row;
    }
    return int(values.size()) - (row - page.Fila);
}

void importFlashData(GridPage &page, const QString &clipboard, bool words) {
    int count = 0;
    QString data;
    const QStringList values = importedValues(clipboard);
    if (!words && !values.isEmpty() && std::ranges::none_of(values, isNumber))
        return page.set(page.Fila, page.Columna, textAsFlashData(clipboard));
    for (const QString &value : values) {
        if (!isNumber(value))
            data += escapedName(u'"' + value + u'"');
        else if (fitsWholeNumber(value))
            data += words ? escapedWord(wholeNumber(value)) : escapedByte(wholeNumber(value));
        else
            continue;
        ++count;
    }
    page.set(page.Fila, page.Columna, decimal(count) + (words ? u"::"_s : u":"_s) + data);
}
