#pragma once

#include <QByteArrayView>

#include <optional>

/// Cuts an RTF document into its tokens. Line ends between them say nothing and are left out, and
/// so are the bytes of embedded binary data.
class RtfLexer {
public:
    struct Token {
        enum Kind { End, GroupStart, GroupEnd, Character, Word } kind = End;
        char byte = 0;               ///< of a Character, in the document's code page
        QByteArrayView word{};       ///< a control word, or the one character of a control symbol
        std::optional<int> number{}; ///< that the control word ends with
    };

    explicit RtfLexer(QByteArrayView rtf) : m_rtf(rtf) {}
    Token next();

private:
    Token control();
    Token hexadecimal();
    std::optional<int> number();
    char peek() const { return m_position < m_rtf.size() ? m_rtf[m_position] : '\0'; }

    QByteArrayView m_rtf;
    qsizetype m_position = 0;
};
