#pragma once

#include <QList>
#include <QString>

/// The values that a value row admits: a range, or those of a list, which its arrows go round.
class ValueLimits {
public:
    ValueLimits(int lowest = 0, int highest = 0) : m_lowest(lowest), m_highest(highest) {}
    static ValueLimits oneOf(const QList<int> &values);
    /// Of a byte or a word, in which -1 is the highest value.
    static ValueLimits ofNumber(int highest);

    int up(int value) const;
    int down(int value) const;
    int validated(int value) const;

private:
    int m_lowest, m_highest;
    bool m_wraps = false; ///< below 0
    QList<int> m_values;
};

enum class ValueBase { Dec, Hex };

/// The number that a field's text begins with. Hexadecimal digits have no sign; in a decimal field
/// "$" stands before them.
int typedValue(const QString &text, ValueBase base);
/// That number is all that the text says: not so with "2,5", "20 ms" and "0x1F".
bool isTypedWhole(const QString &text, ValueBase base);
QString shownValue(int value, ValueBase base);
