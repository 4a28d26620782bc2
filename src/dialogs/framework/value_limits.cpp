#include "dialogs/framework/value_limits.h"

#include "build/resources/whole_figures.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <algorithm>
#include <limits>
#include <optional>

namespace {

constexpr QStringView hexadecimalDigits = u"0123456789ABCDEF";

/// Nothing: the number is decimal.
std::optional<QString> typedDigits(const QString &text, ValueBase base) {
    const QString typed = upper(text).remove(u' ');
    if (typed.startsWith(u'$'))
        return typed.sliced(1);
    return base == ValueBase::Hex ? std::optional(typed) : std::nullopt;
}

} // namespace

ValueLimits ValueLimits::oneOf(const QList<int> &values) {
    ValueLimits limits;
    limits.m_values = values;
    return limits;
}

ValueLimits ValueLimits::ofNumber(int highest) {
    constexpr int byte = 0xFF, word = 0xFFFF;
    ValueLimits limits(0, highest);
    limits.m_wraps = highest == byte || highest == word;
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
    if (m_wraps && value < 0 && value >= -(m_highest + 1) / 2)
        return value & m_highest;
    if (m_values.isEmpty())
        return std::clamp(value, m_lowest, m_highest);
    return m_values.contains(value) ? value : m_values.first();
}

int typedValue(const QString &text, ValueBase base) {
    const std::optional<QString> digits = typedDigits(text, base);
    if (!digits)
        return wholeNumber(text);
    // Not hexadecimalNumber(), for which FFFF is -1.
    double value = 0;
    for (const QChar digit : *digits) {
        if (!hexadecimalDigits.contains(digit))
            break;
        value = value * 16 + double(hexadecimalDigits.indexOf(digit));
    }
    return rounded(value);
}

bool isTypedWhole(const QString &text, ValueBase base) {
    if (const std::optional<QString> digits = typedDigits(text, base))
        return std::ranges::all_of(*digits,
                                   [](QChar digit) { return hexadecimalDigits.contains(digit); });
    const QString dense = QString(text).remove(u' ');
    return dense.isEmpty() || isWholeFigure(dense);
}

QString shownValue(int value, ValueBase base) {
    return base == ValueBase::Hex ? hexadecimal(value) : decimal(value);
}
