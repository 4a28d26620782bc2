#include "platform/rtf_lexer.h"

#include <algorithm>
#include <limits>

namespace {

bool isLetter(char byte) {
    return (byte >= 'a' && byte <= 'z') || (byte >= 'A' && byte <= 'Z');
}

bool isDigit(char byte) {
    return byte >= '0' && byte <= '9';
}

} // namespace

RtfLexer::Token RtfLexer::next() {
    while (m_position < m_rtf.size()) {
        const char byte = m_rtf[m_position++];
        switch (byte) {
        case '{':
            return {Token::GroupStart};
        case '}':
            return {Token::GroupEnd};
        case '\\':
            return control();
        case '\r':
        case '\n':
        case '\0':
            break;
        default:
            return {Token::Character, byte};
        }
    }
    return {};
}

RtfLexer::Token RtfLexer::control() {
    const qsizetype start = m_position;
    while (isLetter(peek()))
        ++m_position;
    if (m_position == start) {
        const char symbol = peek();
        m_position = std::min(m_position + 1, m_rtf.size());
        if (symbol == '\'')
            return hexadecimal();
        if (symbol == '\\' || symbol == '{' || symbol == '}')
            return {Token::Character, symbol};
        return {Token::Word, 0, m_rtf.sliced(start, m_position - start)};
    }

    Token token{Token::Word, 0, m_rtf.sliced(start, m_position - start), number()};
    if (peek() == ' ')
        ++m_position;
    if (token.word == "bin")
        m_position += std::clamp<qsizetype>(token.number.value_or(0), 0, m_rtf.size() - m_position);
    return token;
}

RtfLexer::Token RtfLexer::hexadecimal() {
    constexpr qsizetype digits = 2;
    bool valid = false;
    const QByteArrayView code =
        m_rtf.sliced(m_position).first(std::min(digits, m_rtf.size() - m_position));
    const uint byte = code.toUInt(&valid, 16);
    if (!valid)
        return {Token::Word, 0, "'"};
    m_position += code.size();
    return {Token::Character, char(byte)};
}

/// Digits beyond the range of a number make it the largest or smallest one.
std::optional<int> RtfLexer::number() {
    const qsizetype start = m_position;
    const bool negative = peek() == '-';
    if (negative)
        ++m_position;
    if (!isDigit(peek())) {
        m_position = start;
        return std::nullopt;
    }
    constexpr qint64 largest = std::numeric_limits<int>::max();
    qint64 value = 0;
    for (; isDigit(peek()); ++m_position)
        value = std::min(value * 10 + (peek() - '0'), largest);
    return int(negative ? -value : value);
}
