#include "build/codegen/constant_range.h"

#include "build/resources/alias_table.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace {

constexpr struct {
    QStringView kinds;
    QStringView name;
    int largest;
} constantSizes[] = {{u"KÑ", u"BYTE", 0xFF}, {u"D", u"ENTERO", 0xFFFF}};

} // namespace

QString missingConstant(const RealOperand &operand) {
    QString name = operand.culprit.isEmpty() ? operand.text : operand.culprit;
    if (name.startsWith(u'(') && name.endsWith(u')'))
        name = name.sliced(1).chopped(1);
    return u"CONSTANTE NO EXISTENTE. AGREGUELA POR FAVOR: "_s + name;
}

QString checkRange(const QString &constant, QChar kind) {
    if (!isNumber(constant))
        return {};
    // What a negative number or an inverted mask loses are ones, and says nothing.
    const double value = number(constant);
    for (const auto &[kinds, name, largest] : constantSizes) {
        if (!kinds.contains(kind))
            continue;
        if (value > largest || value < -largest - 1)
            return u"LA CONSTANTE %1 NO CABE EN UN %2: EL MAXIMO ES %3"_s.arg(constant, name,
                                                                              decimal(largest));
        if (value != wholePart(value))
            return u"LA CONSTANTE %1 DEBE SER UN NUMERO ENTERO"_s.arg(constant);
    }
    return {};
}

QString withoutSign(const QString &constant, QChar kind) {
    for (const auto &size : constantSizes)
        if (size.kinds.contains(kind) && isNumber(constant))
            return decimal(wholeNumber(constant) & size.largest);
    return constant;
}
