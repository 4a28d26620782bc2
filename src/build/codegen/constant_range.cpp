#include "build/codegen/constant_range.h"

#include "build/resources/alias_table.h"
#include "build/resources/whole_figures.h"
#include "platform/text.h"

namespace {

constexpr struct {
    QStringView kinds;
    QStringView name;
    int largest;
} constantSizes[] = {{u"KÑ", u"BYTE", 0xFF}, {u"D", u"ENTERO", 0xFFFF}};

} // namespace

QString checkConstant(const RealOperand &operand, const QString &written) {
    if (operand.isCut)
        return u"EL CALCULO DE %1 NO CABE EN UN ENTERO: EL MAXIMO ES 65535"_s.arg(written);
    if (!operand.constantMissing)
        return {};
    QString name = operand.culprit.isEmpty() ? operand.text : operand.culprit;
    if (name.startsWith(u'(') && name.endsWith(u')'))
        name = name.sliced(1).chopped(1);
    return u"CONSTANTE NO EXISTENTE. AGREGUELA POR FAVOR: "_s + name;
}

QString checkRange(const QString &constant, QChar kind) {
    if (!isNumber(QString(constant).replace(u',', u'.')))
        return {};
    // What a negative number or an inverted mask loses are ones, and says nothing.
    const double value = number(constant);
    for (const auto &[kinds, name, largest] : constantSizes) {
        if (!kinds.contains(kind))
            continue;
        if (value > largest || value < -largest - 1)
            return u"LA CONSTANTE %1 NO CABE EN UN %2: EL MAXIMO ES %3"_s.arg(constant, name,
                                                                              decimal(largest));
        if (!isWholeFigure(constant))
            return u"LA CONSTANTE %1 DEBE SER UN NUMERO ENTERO, SIN PUNTO NI COMA"_s.arg(constant);
    }
    return {};
}

QString withoutSign(const QString &constant, QChar kind) {
    for (const auto &size : constantSizes)
        if (size.kinds.contains(kind) && isNumber(constant))
            return decimal(wholeNumber(constant) & size.largest);
    return constant;
}
