#include "platform/codepage.h"
#include "platform/rich_text.h"

#include <QHash>

namespace {

class RtfWriter {
public:
    explicit RtfWriter(const RichText &text) : m_text(text) {}
    QByteArray write();

private:
    void fontTable();
    void colorTable();
    void info();
    void body();
    void paragraph(const RichText::Paragraph &paragraph);
    void style(const RichText::Style &style);
    void word(const char *name, int number);
    void characters(const QString &text);
    void character(QChar character);

    const RichText &m_text;
    QByteArray m_rtf;
    QHash<QString, int> m_fonts; ///< with their numbers in the font table
    QHash<quint32, int> m_colors;
};

QByteArray RtfWriter::write() {
    constexpr qsizetype usualBytesPerCharacter = 2;
    m_rtf.reserve(m_text.length() * usualBytesPerCharacter);
    m_rtf += "{\\rtf1\\ansi\\ansicpg1252\\uc1\r\n";
    fontTable();
    colorTable();
    info();
    body();
    m_rtf += '}';
    return m_rtf;
}

void RtfWriter::fontTable() {
    for (const RichText::Run &run : m_text.runs()) {
        const QString &font = run.style.font;
        if (font.isEmpty() || m_fonts.contains(font))
            continue;
        const int number = int(m_fonts.size());
        m_fonts.insert(font, number);
        m_rtf += number == 0 ? "{\\fonttbl{" : "{";
        word("\\f", number);
        m_rtf += "\\fnil ";
        characters(font);
        m_rtf += ";}";
    }
    if (!m_fonts.isEmpty())
        m_rtf += "}\r\n";
}

/// Number 0 is the colour of the window.
void RtfWriter::colorTable() {
    for (const RichText::Run &run : m_text.runs()) {
        for (const std::optional<quint32> &color : {run.style.color, run.style.background}) {
            if (!color || m_colors.contains(*color))
                continue;
            m_colors.insert(*color, int(m_colors.size()) + 1);
            m_rtf += m_colors.size() == 1 ? "{\\colortbl;" : "";
            word("\\red", *color >> 16 & 0xFF);
            word("\\green", *color >> 8 & 0xFF);
            word("\\blue", *color & 0xFF);
            m_rtf += ';';
        }
    }
    if (!m_colors.isEmpty())
        m_rtf += "}\r\n";
}

void RtfWriter::info() {
    if (m_text.info == RichText::Info())
        return;
    m_rtf += "{\\info{\\title ";
    characters(m_text.info.title);
    m_rtf += "}{\\author ";
    characters(m_text.info.author);
    m_rtf += "}{\\doccomm ";
    characters(m_text.info.comment);
    m_rtf += "}}\r\n";
}

/// Every paragraph ends with \par, the last one too.
void RtfWriter::body() {
    const QString &text = m_text.text();
    auto next = m_text.paragraphs().begin();
    RichText::Paragraph current;
    const auto startParagraph = [&] {
        if (*next != current)
            paragraph(*next);
        current = *next++;
    };

    startParagraph();
    qsizetype position = 0;
    for (const RichText::Run &run : m_text.runs()) {
        if (position > 0 || run.style != RichText::Style())
            style(run.style);
        for (; position < run.end; ++position) {
            if (text[position] != u'\r') {
                character(text[position]);
                continue;
            }
            m_rtf += "\\par\r\n";
            ++position;
            startParagraph();
        }
    }
    m_rtf += "\\par\r\n";
}

void RtfWriter::paragraph(const RichText::Paragraph &paragraph) {
    using Alignment = RichText::Paragraph::Alignment;
    m_rtf += "\\pard";
    switch (paragraph.alignment) {
    case Alignment::Left:
        break;
    case Alignment::Right:
        m_rtf += "\\qr";
        break;
    case Alignment::Center:
        m_rtf += "\\qc";
        break;
    case Alignment::Justified:
        m_rtf += "\\qj";
        break;
    }
    if (paragraph.leftIndent != 0)
        word("\\li", paragraph.leftIndent);
    if (paragraph.rightIndent != 0)
        word("\\ri", paragraph.rightIndent);
    if (paragraph.firstIndent != 0)
        word("\\fi", paragraph.firstIndent);
    m_rtf += ' ';
}

void RtfWriter::style(const RichText::Style &style) {
    m_rtf += "\\plain";
    if (!style.font.isEmpty())
        word("\\f", m_fonts.value(style.font));
    if (style.halfPoints != 0)
        word("\\fs", style.halfPoints);
    if (style.color)
        word("\\cf", m_colors.value(*style.color));
    if (style.background)
        word("\\highlight", m_colors.value(*style.background));
    m_rtf += style.bold ? "\\b" : "";
    m_rtf += style.italic ? "\\i" : "";
    m_rtf += style.underline ? "\\ul" : "";
    m_rtf += style.strike ? "\\strike" : "";
    m_rtf += ' ';
}

void RtfWriter::word(const char *name, int number) {
    m_rtf += name;
    m_rtf += QByteArray::number(number);
}

void RtfWriter::characters(const QString &text) {
    for (const QChar one : text)
        character(one);
}

void RtfWriter::character(QChar character) {
    const char16_t code = character.unicode();
    if (code == u'\t') {
        m_rtf += "\\tab ";
    } else if (code == u'\\' || code == u'{' || code == u'}') {
        m_rtf += '\\';
        m_rtf += char(code);
    } else if (code >= u' ' && code <= u'~') {
        m_rtf += char(code);
    } else if (inCodePage(character)) {
        m_rtf += "\\'";
        m_rtf += QByteArray(1, byteOf(character)).toHex();
    } else {
        word("\\u", qint16(code));
        m_rtf += '?';
    }
}

} // namespace

QByteArray RichText::toRtf() const {
    return RtfWriter(*this).write();
}
