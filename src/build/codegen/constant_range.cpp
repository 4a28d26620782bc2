#include "build/codegen/constant_range.h"

#include "platform/numbers.h"
#include "platform/text.h"

QString checkRange(const QString &constant, QChar kind) {
    static constexpr struct {
        QStringView kinds;
        QStringView name;
        int largest;
    } sizes[] = {{u"KÑ", u"BYTE", 0xFF}, {u"D", u"ENTERO", 0xFFFF}};
    if (!isNumber(constant))
        return {};
    // What a negative number or an inverted mask loses are ones, and says nothing.
    const double value = number(constant);
    for (const auto &[kinds, name, largest] : sizes)
        if (kinds.contains(kind) && (value > largest || value < -largest - 1))
            return u"LA CONSTANTE %1 NO CABE EN UN %2: EL MAXIMO ES %3"_s.arg(constant, name,
                                                                              decimal(largest));
    return {};
}
