#include "build/templates/expression_operands.h"

#include "build/resources/scan_groups.h"
#include "model/program/rows.h"
#include "platform/codepage.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>

namespace {

/// A place in a text of fixed form.
struct OperandField {
    qsizetype start, count;
    QStringView in(QStringView text) const { return text.mid(start - 1, count); }
    QString of(QStringView text) const { return in(text).toString(); }
};

/// Fields of an operand item: "<$1245>" reads cell 12 of row 45, "<ARG2>" the second argument.
namespace item {
constexpr OperandField segment{3, 3}, index{5, 1};
constexpr qsizetype cell = 3;
} // namespace item

/// Fields of a pin descriptor, "3,0000,0004,000E": the bit, then the addresses of its port.
namespace pin {
constexpr OperandField bit{1, 1}, bitAndComma{1, 2};
constexpr OperandField data{3, 4}, direction{8, 4}, pullUp{13, 4};
} // namespace pin

/// A cell of a port: its own in a row of six, its neighbours' beside it.
Cell ofPort(Cell first, int port) {
    return {first.cell + port, first.row};
}

/// The letters of the ports; a blank for a port without one.
QString Letraspuertos(const Sistema61 &sistema) {
    QString letters;
    for (int port = 0; port < portCount; ++port) {
        const QString &suffix = sistema[inPairs(cell::portSuffixes, port)];
        letters += suffix.isEmpty() ? QChar(u' ') : suffix.front();
    }
    return letters;
}

/// Turns "3,A", "3,0" and "A3" into "A3", "3" into bit 3 of the first port, "A" into its bit 0.
/// A pin that the user has named comes as a bit of its port's image, "3,SALEA_".
QString portAndBit(const QString &text, const QString &letters) {
    QString result = text;
    if (text.contains(u',')) {
        const qsizetype labelEnd = text.indexOf(u'_', text.indexOf(u','));
        const QChar last = labelEnd < 0 ? text.back() : text[labelEnd - 1];
        const bool isPortNumber = last >= u'0' && last <= u'9';
        result = (isPortNumber ? QChar(last.unicode() - u'0' + u'A') : last) + text.first(1);
    }
    if (isNumber(result))
        return letters.front() + result;
    return trim(result).size() == 1 ? result + u'0' : result;
}

/// Bit and register addresses of a port pin.
QString Direccionpin(const Sistema61 &sistema, const QString &text) {
    const QString letters = Letraspuertos(sistema);
    const QString name = portAndBit(text, letters);
    const int port = std::max(0, int(letters.indexOf(name.left(1))));
    QString descriptor = name.right(1);
    for (const Cell first : {cell::portAddress, cell::directionAddress, cell::pullUpAddress})
        descriptor += u',' + right(u"0000"_s + trim(sistema[ofPort(first, port)]), pin::data.count);
    return descriptor;
}

/// Rows of the fast tasks that run in the slots behind the first.
int Cuentatareas(const Programa61 &programa, int firstSlot, int slotsInUse) {
    constexpr int slotCount = segment::fastTaskCount / 2;
    int rows = 0;
    for (int slot = 1; slot < std::min(slotsInUse, slotCount); ++slot)
        rows += programa.Mapa(Programa61::RowCount, segment::fastTask(firstSlot + slot));
    return rows;
}

/// Rows that a segment of the program has. A program that is initialized by nothing but an empty
/// instruction counts as one without initialization, and the first slot of the fast tasks speaks
/// for all of them.
int segmentRows(const BuildContext &context, int segment) {
    constexpr int firstLateSlot = segment::fastTaskCount / 2;
    const Programa61 &programa = context.programa;
    const int rows = programa.Mapa(Programa61::RowCount, segment);
    if (segment == segment::initialization)
        return rows == 1 && isPlaceholder(programa, 1) ? 0 : rows;
    if (rows > 0)
        return rows;
    if (segment == segment::fastTask(0))
        return Cuentatareas(programa, 0, wholeNumber(context.sistema[cell::fastTaskSlots]));
    if (segment == segment::fastTask(firstLateSlot))
        return Cuentatareas(programa, firstLateSlot,
                            wholeNumber(context.sistema[cell::lateFastTaskSlots]));
    return 0;
}

/// Reads one item that begins with "<".
class Token {
public:
    Token(BuildContext &context, QStringView item) : m_context(context), m_item(item) {}

    ExpressionValue value() const {
        switch (m_item.size() > 1 ? m_item[1].unicode() : u'\0') {
        case u'$':
        case u'.':
            return cellText();
        case u'#':
            return number(cellText());
        case u'H':
            return double(hexadecimalNumber(cellText()));
        case u'*':
            return cellText().isEmpty() ? -1 : number(cellText());
        case u'@':
            return operand(cellText());
        case u'%':
            return isNumber(cellText()) ? operand(cellText()) : real(u'[' + cellText() + u']');
        case u':':
            return real(m_item.sliced(2).chopped(m_item.size() > 2 ? 1 : 0).toString());
        case u'!':
            return figure();
        case u'"':
            return characterCode();
        case u'+':
            return number(cellText().left(1)) + 1;
        case u'-':
            return number(cellText().left(1)) - 1;
        case u'^':
        case u'{':
            return pin::data.of(pinOf(cellText()));
        case u'/':
            return pin::direction.of(pinOf(cellText()));
        case u'&':
            return pin::pullUp.of(pinOf(cellText()));
        case u',':
            return pin::bit.of(pinOf(cellText()));
        case u'[':
            return std::exp2(number(pin::bit.of(pinOf(cellText()))));
        case u'I':
            return bitIn(pin::data, cellText().left(2));
        case u'i':
            return bitIn(pin::direction, cellText().left(2));
        case u'd':
            return bitIn(pin::direction, cellText().right(2));
        case u'D':
            return m_item.startsWith(u"<DDR") ? bitIn(pin::direction, argument())
                                              : bitIn(pin::data, cellText().right(2));
        case u'=':
            return segmentRows(m_context, wholeNumber(item::segment.in(m_item)));
        case u'P':
            return m_item.startsWith(u"<PRT") ? bitIn(pin::data, argument()) : ExpressionValue();
        case u'A':
            if (m_item.startsWith(u"<ARG"))
                return argument();
            break;
        case u'T':
            if (m_item.startsWith(u"<TIP"))
                return operandKind();
            break;
        case u'L':
            if (m_item.startsWith(u"<LBL"))
                return localLabel();
            break;
        default:
            break;
        }
        return number(m_item);
    }

private:
    QString cellText() const { return m_context.sistema[cellAt(m_item, item::cell)]; }

    QString real(const QString &name) const {
        const RealOperand operand = Aliastoreal(m_context.prepared.aliases, name);
        if (operand.constantMissing)
            m_context.prepared.fail(u"%1 NO TIENE VALOR: %2"_s.arg(name, operand.culprit));
        return operand.text;
    }

    QString operand(const QString &text) const {
        return isNumber(text) ? u'$' + text.left(2) : real(text);
    }

    /// "<!name>": what a service has worked out.
    ExpressionValue figure() const {
        const QString name = mid(m_item, 3, m_item.size() - 3);
        const auto found = m_context.prepared.figures.constFind(name);
        if (found == m_context.prepared.figures.cend()) {
            m_context.prepared.fail(u"LA PLANTILLA DEL SISTEMA PIDE UN VALOR QUE NO EXISTE: "_s
                                    + name);
            return {};
        }
        return isNumber(*found) ? ExpressionValue(number(*found)) : *found;
    }

    double characterCode() const {
        constexpr double ofNothing = 127;
        const QString &text = cellText();
        return text.isEmpty() ? ofNothing : quint8(byteOf(text.front()));
    }

    QString pinOf(const QString &text) const { return Direccionpin(m_context.sistema, text); }

    /// The operand of a bit instruction. From $A on, the assembler has to be told the base.
    QString bitIn(OperandField address, const QString &text) const {
        constexpr int lastDigit = 9;
        const QString descriptor = pinOf(text), digits = address.of(descriptor);
        return pin::bitAndComma.of(descriptor)
               + (hexadecimalNumber(digits) > lastDigit ? u'$' + digits : digits);
    }

    int index() const { return wholeNumber(item::index.in(m_item)); }

    QString argument() const { return m_context.prepared.Argumentosmacro.at(std::size_t(index())); }

    /// The letter of an operand in the macro's instruction code, "MExyNNNN".
    QString operandKind() const {
        constexpr int firstKind = 3;
        return mid(m_context.prepared.Argumentosmacro[macro_argument::codeWithoutDevice],
                   firstKind + index(), 1);
    }

    QString localLabel() const {
        constexpr int labelsPerRow = 10, digits = 4;
        return u"LI"_s + zeroPadded(m_context.prepared.Label / labelsPerRow, digits)
               + item::index.of(m_item) + u'_';
    }

    BuildContext &m_context;
    QStringView m_item;
};

ExpressionValue plainValue(QStringView item) {
    if (!item.startsWith(u'"'))
        return number(item);
    return item.startsWith(u"\"\"") ? QString() : mid(item, 2, item.size() - 2);
}

/// An operand that is no place in memory but a register or a condition, "[[C]]", must not pass for
/// one.
ExpressionValue marked(const ExpressionValue &value) {
    constexpr QStringView opening = u"[[";
    if (!value.isText())
        return value;
    const QString text = value.text();
    return text.startsWith(opening) ? u"[[ARGUMENTO_INVALIDO="_s + text.sliced(opening.size())
                                    : value;
}

} // namespace

bool isOperand(QStringView text) {
    static const QRegularExpression item(
        uR"(^<([$.#H*@%"+^{/&,[IidD-]\d{4}|!\w+|=\d{3}=|(ARG|TIP|LBL|PRT|DDR)\d)>$)"_s);
    if (text.startsWith(u'"'))
        return text.indexOf(u'"', 1) == text.size() - 1 && text.size() > 1;
    return isNumber(text) || namedItemLength(text) == text.size() || text.contains(item);
}

qsizetype namedItemLength(QStringView text) {
    constexpr qsizetype nameAt = 2;
    if (!text.startsWith(u"<:") || text.size() <= nameAt)
        return 0;
    const QChar opening = text[nameAt];
    const QStringView closing = opening == u'('   ? u")>"
                                : opening == u'[' ? u"]>"
                                : opening == u'<' ? u">>"
                                                  : u">";
    const qsizetype end = text.indexOf(closing, nameAt);
    return end < 0 ? 0 : end + closing.size();
}

PinRegisters pinRegisters(const Sistema61 &sistema, const QString &name) {
    const QString descriptor = Direccionpin(sistema, name);
    return {wholeNumber(pin::bit.in(descriptor)), hexadecimalNumber(pin::data.in(descriptor)),
            hexadecimalNumber(pin::direction.in(descriptor))};
}

Cell cellAt(QStringView text, qsizetype position) {
    constexpr qsizetype digits = 2;
    return {wholeNumber(text.mid(position - 1, digits)),
            wholeNumber(text.mid(position - 1 + digits, digits))};
}

QStringView withoutOuterBlanks(QStringView text) {
    while (text.startsWith(u' '))
        text = text.sliced(1);
    while (text.endsWith(u' '))
        text.chop(1);
    return text;
}

ExpressionValue Valoroperando(BuildContext &context, QStringView operand) {
    const QStringView item = withoutOuterBlanks(operand);
    return marked(item.startsWith(u'<') ? Token(context, item).value() : plainValue(item));
}
