#include "platform/numbers.h"

#include "platform/text.h"

#include <QLocale>

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

namespace {

bool isDigit(QChar character) {
    return character >= u'0' && character <= u'9';
}

/// Reads the number that a text without blanks begins with.
class NumberReader {
public:
    explicit NumberReader(QStringView text) : m_text(text) {}

    double read() {
        if (startsWith(u"&H"))
            return radix(16);
        if (startsWith(u"&O"))
            return radix(8);
        return decimal(true);
    }

    double decimal(bool withExponent) {
        if (peek() == u'-' || peek() == u'+')
            ++m_position;
        const qsizetype firstDigit = m_position;
        digits();
        qsizetype count = m_position - firstDigit;
        if (peek() == u'.') {
            ++m_position;
            const qsizetype firstDecimal = m_position;
            digits();
            count += m_position - firstDecimal;
        }
        if (count == 0) {
            m_position = 0;
            return 0;
        }
        if (withExponent)
            exponent();
        if (const std::optional<int> whole = shortWholeNumber())
            return *whole;
        const double value = QLocale::c().toDouble(m_text.first(m_position));
        return std::isfinite(value) ? value : 0;
    }

    bool atEnd() const { return m_position == m_text.size(); }
    bool foundNumber() const { return m_position > 0; }

private:
    QChar peek() const { return m_position < m_text.size() ? m_text[m_position] : QChar(); }

    bool startsWith(QStringView prefix) {
        if (!m_text.startsWith(prefix, Qt::CaseInsensitive))
            return false;
        m_position = prefix.size();
        return true;
    }

    void digits() {
        while (isDigit(peek()))
            ++m_position;
    }

    void exponent() {
        const qsizetype before = m_position;
        if (peek() != u'E' && peek() != u'e')
            return;
        ++m_position;
        if (peek() == u'-' || peek() == u'+')
            ++m_position;
        if (isDigit(peek()))
            digits();
        else
            m_position = before;
    }

    /// Nearly all numbers of a program are short and whole; the locale reads ten times slower.
    std::optional<int> shortWholeNumber() const {
        constexpr qsizetype longest = 9;
        if (m_position > longest)
            return std::nullopt;
        int value = 0;
        for (const QChar character : m_text.first(m_position)) {
            if (!isDigit(character))
                return std::nullopt;
            value = value * 10 + (character.unicode() - u'0');
        }
        return value;
    }

    double radix(unsigned base) {
        const qsizetype firstDigit = m_position;
        quint64 value = 0;
        for (; m_position < m_text.size(); ++m_position) {
            const int digit = digitValue(m_text[m_position]);
            if (digit < 0 || unsigned(digit) >= base)
                break;
            const quint64 next = value * base + unsigned(digit);
            if (next > std::numeric_limits<quint32>::max())
                break;
            value = next;
        }
        if (m_position == firstDigit)
            m_position = 0;
        return value <= std::numeric_limits<quint16>::max() ? qint16(value) : qint32(value);
    }

    static int digitValue(QChar character) {
        if (isDigit(character))
            return character.unicode() - u'0';
        const char16_t letter = character.toUpper().unicode();
        return letter >= u'A' && letter <= u'F' ? letter - u'A' + 10 : -1;
    }

    QStringView m_text;
    qsizetype m_position = 0;
};

bool isSkipped(QChar character) {
    return character == u' ' || character == u'\t' || character == u'\n';
}

int limited(double value) {
    if (std::isnan(value))
        return 0;
    return int(std::clamp(value, double(std::numeric_limits<int>::min()),
                          double(std::numeric_limits<int>::max())));
}

} // namespace

double number(QStringView text) {
    if (std::none_of(text.begin(), text.end(), isSkipped))
        return NumberReader(text).read();
    QString dense = text.toString();
    dense.removeIf(isSkipped);
    return NumberReader(dense).read();
}

int wholeNumber(QStringView text) {
    return rounded(number(text));
}

int hexadecimalNumber(QStringView digits) {
    return wholeNumber(u"&H"_s + digits.toString());
}

double tableNumber(QStringView text) {
    while (text.startsWith(u' ') || text.startsWith(u'\t'))
        text = text.sliced(1);
    return NumberReader(text).decimal(false);
}

bool isNumber(QStringView text) {
    const QString trimmed = trim(text);
    NumberReader reader(trimmed);
    reader.read();
    return reader.foundNumber() && reader.atEnd();
}

int rounded(double value) {
    const double below = std::floor(value);
    const double rest = value - below;
    const bool up = rest > 0.5 || (rest == 0.5 && std::fmod(below, 2) != 0);
    return limited(up ? below + 1 : below);
}

int wholePart(double value) {
    return limited(std::floor(value));
}

int remainder(int value, int divisor) {
    return divisor == 0 || divisor == -1 ? 0 : value % divisor;
}

QString decimal(double value) {
    constexpr int significantDigits = 15;
    return QString::number(value == 0 ? 0 : value, 'g', significantDigits).toUpper();
}

QString decimal(int value) {
    return QString::number(value);
}

QString spacedDecimal(double value) {
    const QString text = decimal(value);
    return text.startsWith(u'-') ? text : u' ' + text;
}

QString hexadecimal(int value) {
    return QString::number(quint32(value), 16).toUpper();
}

QString hexadecimal(int value, int digits) {
    return right(hexadecimal(value).rightJustified(digits, u'0'), digits);
}

QString zeroPadded(int value, int digits) {
    return right(decimal(value).rightJustified(digits, u'0'), digits);
}

int twosComplement(int value, int bits) {
    return bits >= 32 ? value : int(quint32(value) & ((quint32(1) << bits) - 1));
}
