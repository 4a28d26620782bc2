#include "build/templates/data_table.h"

#include "build/templates/expression_operands.h"
#include "build/templates/template_text.h"
#include "platform/codepage.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

constexpr int longestText = 1024;   ///< elements of a table without a count
constexpr int mostElements = 65536; ///< no chip has more memory

/// Whether a table holds bytes or words is marked twice: in its directive and in its text.
enum class Width { Byte, Word };

bool isHexadecimalDigit(QChar capital) {
    return (capital >= u'0' && capital <= u'9') || (capital >= u'A' && capital <= u'F');
}

/// The text of a table, taken element by element.
class TableText {
public:
    explicit TableText(const QString &text) : m_rest(text) {}

    bool atEnd() const { return m_rest.isEmpty(); }

    /// The next element, and into how many of the four places of a line it goes.
    struct Element {
        QString text;
        int places = 1;
    };
    Element take(Width width) {
        constexpr QStringView quote = u"\\\\";
        if (m_rest.startsWith(quote))
            if (const qsizetype end = m_rest.indexOf(quote, quote.size() + 1); end > 0) {
                const QString name = m_rest.sliced(quote.size(), end - quote.size()).toString();
                m_rest = m_rest.sliced(end + quote.size());
                return {name, 2};
            }
        if (m_rest.startsWith(u'{'))
            if (const qsizetype length = m_rest.indexOf(u'}') + 1; length > 0) {
                constexpr int charactersPerPlace = 3;
                const QString expression = m_rest.first(length).toString();
                m_rest = m_rest.sliced(length);
                return {expression, 1 + int(length) / charactersPerPlace};
            }
        QString digits = u'$' + takeByte();
        if (width == Width::Word)
            digits += takeByte();
        return {digits};
    }

private:
    /// Two hexadecimal digits; behind the text stand bytes of erased memory.
    QString takeByte() {
        constexpr int digits = 2, escaped = 1 + digits;
        if (atEnd())
            return u"FF"_s;
        if (m_rest.front() == u'\\' && m_rest.size() >= escaped) {
            const QString code = upper(m_rest.sliced(1, digits));
            if (std::all_of(code.begin(), code.end(), isHexadecimalDigit)) {
                m_rest = m_rest.sliced(escaped);
                return code;
            }
        }
        const int code = quint8(byteOf(m_rest.front()));
        m_rest = m_rest.sliced(1);
        return hexadecimal(code, digits);
    }

    QStringView m_rest;
};

/// The elements, four places on a line.
QString elements(TableText text, int count, Width width) {
    constexpr int placesPerLine = 4;
    const QString directive = width == Width::Byte ? u"DC.B\t"_s : u"DC.W\t"_s;
    const bool counted = count != 0;
    if (!counted && text.atEnd())
        return {};
    QString result = directive;
    int place = 1;
    for (int left = counted ? count : longestText; left > 0; --left) {
        const TableText::Element element = text.take(width);
        result += element.text;
        if (left == 1 || (!counted && text.atEnd()))
            break;
        place += element.places;
        if (place <= placesPerLine) {
            result += u',';
        } else {
            result += lineEnd + u"\t\t"_s + directive;
            place = 1;
        }
    }
    return result;
}

/// A part of the directive, its expression in brackets replaced by the value.
QString evaluated(BuildContext &context, const QString &part) {
    const qsizetype opening = part.indexOf(u'['), closing = part.indexOf(u']');
    if (opening < 0 || closing < opening)
        return part;
    return part.first(opening)
           + Evaluacion(context, part.sliced(opening + 1, closing - opening - 1)).text()
           + part.sliced(closing + 1);
}

/// A cell is "count:text" for bytes and "count::text" for words. The count may be missing.
struct TableCell {
    QString text;
    bool ofWords = false;
    bool isAddress = false; ///< "(00A0):" is no table

    explicit TableCell(const QString &cell) : text(cell) {
        if (const qsizetype countEnd = text.indexOf(u':'); countEnd >= 0) {
            isAddress = text.first(countEnd).endsWith(u')');
            text = text.sliced(countEnd + 1);
            ofWords = text.startsWith(u':');
            text = text.sliced(ofWords);
        }
    }
};

} // namespace

int bytesOfTable(const QString &cellText) {
    const TableCell table(cellText);
    const Width width = table.ofWords ? Width::Word : Width::Byte;
    int count = std::clamp(wholeNumber(cellText), 0, mostElements);
    if (count == 0)
        for (TableText text(table.text); !text.atEnd() && count < longestText; ++count)
            text.take(width);
    return table.ofWords ? 2 * count : count;
}

QString dataTable(BuildContext &context, const QString &line) {
    constexpr qsizetype kind = dataTableDirective.size() + 1, firstPart = kind + 2, cell = 2;
    const QStringList parts = mid(line, firstPart).split(u';');
    const QString label = evaluated(context, parts.value(0));
    const int count = std::clamp(wholeNumber(evaluated(context, parts.value(1))), 0, mostElements);
    const TableCell table(context.sistema[cellAt(parts.value(2), cell)]);
    if (label.isEmpty() || table.isAddress)
        return {};
    const Width width = mid(line, kind, 1) == u"G" && !table.ofWords ? Width::Byte : Width::Word;
    return label + u"_:\t"_s + elements(TableText(table.text), count, width) + lineEnd;
}
