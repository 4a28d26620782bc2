#include "dialogs/framework/value_limits.h"

#include "platform/numbers.h"
#include "platform/text.h"

#include <algorithm>
#include <limits>

ValueLimits ValueLimits::oneOf(const QList<int> &values) {
    ValueLimits limits;
    limits.m_values = values;
    return limits;
}

int ValueLimits::up(int value) const {
    if (m_values.isEmpty())
        return value >= m_highest ? m_highest : validated(value + 1);
    const qsizetype at = m_values.indexOf(value);
    return at < 0 ? m_values.last() : m_values[(at + 1) % m_values.size()];
}

int ValueLimits::down(int value) const {
    if (m_values.isEmpty())
        return value <= m_lowest ? m_lowest : validated(value - 1);
    const qsizetype at = m_values.indexOf(value);
    return at < 0 ? m_values.first() : m_values.value(at - 1, m_values.last());
}

int ValueLimits::validated(int value) const {
    if (m_values.isEmpty())
        return std::clamp(value, m_lowest, m_highest);
    return m_values.contains(value) ? value : m_values.first();
}

int typedValue(const QString &text, ValueBase base) {
    QString typed = upper(trim(text));
    if (typed.startsWith(u'$'))
        typed.remove(0, 1);
    else if (base == ValueBase::Dec)
        return wholeNumber(text);
    // Not hexadecimalNumber(), for which FFFF is -1.
    constexpr QStringView digits = u"0123456789ABCDEF";
    double value = 0;
    for (const QChar digit : typed) {
        if (!digits.contains(digit))
            break;
        value = value * 16 + double(digits.indexOf(digit));
    }
    return rounded(value);
}

QString shownValue(int value, ValueBase base) {
    return base == ValueBase::Hex ? hexadecimal(value) : decimal(value);
}
