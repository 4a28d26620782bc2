#include "platform/codepage.h"
#include "platform/rich_text.h"
#include "platform/rtf_lexer.h"

#include <QHash>

#include <algorithm>
#include <functional>
#include <string_view>
#include <unordered_map>
#include <utility>

namespace {

using Alignment = RichText::Paragraph::Alignment;

/// Where the characters of a group go.
enum class Target { Text, Nowhere, Fonts, Colors, Info, Title, Author, Comment };

/// A character's look as the document says it, by numbers in its tables.
struct Look {
    static constexpr int notGiven = -1;
    int font = notGiven, halfPoints = 0, color = notGiven, background = notGiven;
    bool bold = false, italic = false, underline = false, strike = false;
    bool operator==(const Look &) const = default;
};

/// What a group changes and its end takes back.
struct State {
    Look look;
    RichText::Paragraph paragraph;
    Target target = Target::Text;
    int fallbackLength = 1;
    bool operator==(const State &) const = default;
};

class RtfReader {
public:
    explicit RtfReader(const QByteArray &rtf) : m_lexer(rtf) {}
    std::optional<RichText> read();

    // What the control words work on.
    State state;
    int defaultFont = Look::notGiven;
    void character(QChar character);
    void unicode(int code);
    void endLine(bool endsParagraph);
    void font(int number);
    void colorPart(int shift, int value);

private:
    void word(const RtfLexer::Token &token);
    void startGroup();
    bool endGroup();
    void append(QChar character);
    RichText result();
    RichText::Paragraph paragraph() const;
    RichText::Style style(const Look &look) const;

    /// Groups that started in the same state count as one entry, so that braces alone cost nothing.
    struct Outer {
        State state;
        qsizetype groups = 1;
    };
    struct Run {
        qsizetype end = 0;
        Look look;
    };

    RtfLexer m_lexer;
    QList<Outer> m_outer;
    int m_fallbackLeft = 0;

    QString m_text;
    QList<Run> m_runs;
    QList<RichText::Paragraph> m_paragraphs;
    qsizetype m_paragraphEnd = -1; ///< position after the last \par
    bool m_continuesParagraph = false;

    QHash<int, QString> m_fonts;
    QList<std::optional<quint32>> m_colors;
    std::optional<quint32> m_color;
    RichText::Info m_info;
};

// The control words, by what they do.

using Number = std::optional<int>;
using Action = std::function<void(RtfReader &, Number)>;

Action insertCharacter(QChar character) {
    return [character](RtfReader &reader, Number) { reader.character(character); };
}

Action endLine(bool endsParagraph) {
    return [endsParagraph](RtfReader &reader, Number) { reader.endLine(endsParagraph); };
}

Action turn(bool Look::*property) {
    return [property](RtfReader &reader, Number number) {
        reader.state.look.*property = number.value_or(1) != 0;
    };
}

Action set(int Look::*property) {
    return [property](RtfReader &reader, Number number) {
        reader.state.look.*property = number.value_or(0);
    };
}

Action align(Alignment alignment) {
    return [alignment](RtfReader &reader, Number) { reader.state.paragraph.alignment = alignment; };
}

Action indent(int RichText::Paragraph::*property) {
    return [property](RtfReader &reader, Number number) {
        reader.state.paragraph.*property = number.value_or(0);
    };
}

Action colorPart(int shift) {
    return
        [shift](RtfReader &reader, Number number) { reader.colorPart(shift, number.value_or(0)); };
}

Action send(Target from, Target to) {
    return [from, to](RtfReader &reader, Number) {
        if (reader.state.target == from)
            reader.state.target = to;
    };
}

const Action skip = send(Target::Text, Target::Nowhere);

const std::unordered_map<std::string_view, Action> actions{
    {"par", endLine(true)},
    {"\r", endLine(true)},
    {"\n", endLine(true)},
    {"sect", endLine(true)},
    {"row", endLine(true)},
    {"line", endLine(false)},
    {"page", endLine(false)},

    {"tab", insertCharacter(u'\t')},
    {"\t", insertCharacter(u'\t')},
    {"cell", insertCharacter(u'\t')},
    {"~", insertCharacter(QChar::Nbsp)},
    {"-", insertCharacter(QChar::SoftHyphen)},
    {"_", insertCharacter(u'\u2011')},
    {"endash", insertCharacter(u'–')},
    {"emdash", insertCharacter(u'—')},
    {"lquote", insertCharacter(u'‘')},
    {"rquote", insertCharacter(u'’')},
    {"ldblquote", insertCharacter(u'“')},
    {"rdblquote", insertCharacter(u'”')},
    {"bullet", insertCharacter(u'•')},
    {"enspace", insertCharacter(u'\u2002')},
    {"emspace", insertCharacter(u'\u2003')},
    {"u", [](RtfReader &reader, Number code) { reader.unicode(code.value_or(0)); }},
    {"uc",
     [](RtfReader &reader, Number length) { reader.state.fallbackLength = length.value_or(1); }},

    {"plain", [](RtfReader &reader, Number) { reader.state.look = {}; }},
    {"f", [](RtfReader &reader, Number number) { reader.font(number.value_or(0)); }},
    {"fs", set(&Look::halfPoints)},
    {"cf", set(&Look::color)},
    {"cb", set(&Look::background)},
    {"highlight", set(&Look::background)},
    {"chcbpat", set(&Look::background)},
    {"b", turn(&Look::bold)},
    {"i", turn(&Look::italic)},
    {"strike", turn(&Look::strike)},
    {"striked", turn(&Look::strike)},
    {"ul", turn(&Look::underline)},
    {"uld", turn(&Look::underline)},
    {"uldash", turn(&Look::underline)},
    {"uldb", turn(&Look::underline)},
    {"ulth", turn(&Look::underline)},
    {"ulw", turn(&Look::underline)},
    {"ulwave", turn(&Look::underline)},
    {"ulnone", [](RtfReader &reader, Number) { reader.state.look.underline = false; }},

    {"pard", [](RtfReader &reader, Number) { reader.state.paragraph = {}; }},
    {"ql", align(Alignment::Left)},
    {"qr", align(Alignment::Right)},
    {"qc", align(Alignment::Center)},
    {"qj", align(Alignment::Justified)},
    {"li", indent(&RichText::Paragraph::leftIndent)},
    {"ri", indent(&RichText::Paragraph::rightIndent)},
    {"fi", indent(&RichText::Paragraph::firstIndent)},

    {"deff", [](RtfReader &reader, Number number) { reader.defaultFont = number.value_or(0); }},
    {"fonttbl", send(Target::Text, Target::Fonts)},
    {"colortbl", send(Target::Text, Target::Colors)},
    {"red", colorPart(16)},
    {"green", colorPart(8)},
    {"blue", colorPart(0)},
    {"info", send(Target::Text, Target::Info)},
    {"title", send(Target::Info, Target::Title)},
    {"author", send(Target::Info, Target::Author)},
    {"doccomm", send(Target::Info, Target::Comment)},

    {"*", [](RtfReader &reader, Number) { reader.state.target = Target::Nowhere; }},
    {"stylesheet", skip},
    {"pict", skip},
    {"objdata", skip},
    {"fldinst", skip},
    {"header", skip},
    {"headerf", skip},
    {"headerl", skip},
    {"headerr", skip},
    {"footer", skip},
    {"footerf", skip},
    {"footerl", skip},
    {"footerr", skip},
    {"footnote", skip},
    {"ftnsep", skip},
    {"ftnsepc", skip},
    {"ftncn", skip},
    {"aftnsep", skip},
    {"aftnsepc", skip},
    {"aftncn", skip},
    {"tc", skip},
    {"xe", skip},
};

std::optional<RichText> RtfReader::read() {
    using Token = RtfLexer::Token;
    if (m_lexer.next().kind != Token::GroupStart || m_lexer.next().word != "rtf")
        return std::nullopt;
    for (Token token = m_lexer.next(); token.kind != Token::End; token = m_lexer.next()) {
        if (token.kind == Token::GroupStart) {
            startGroup();
        } else if (token.kind == Token::GroupEnd) {
            if (!endGroup())
                break;
        } else if (m_fallbackLeft > 0) {
            --m_fallbackLeft;
        } else if (token.kind == Token::Character) {
            character(characterOf(token.byte));
        } else {
            word(token);
        }
    }
    return result();
}

void RtfReader::word(const RtfLexer::Token &token) {
    const auto found = actions.find({token.word.data(), std::size_t(token.word.size())});
    if (found != actions.end())
        found->second(*this, token.number);
}

void RtfReader::startGroup() {
    m_fallbackLeft = 0;
    if (!m_outer.isEmpty() && m_outer.last().state == state)
        ++m_outer.last().groups;
    else
        m_outer.append({state});
}

/// False at the end of the document.
bool RtfReader::endGroup() {
    m_fallbackLeft = 0;
    if (m_outer.isEmpty())
        return false;
    state = m_outer.last().state;
    if (--m_outer.last().groups == 0)
        m_outer.removeLast();
    return true;
}

void RtfReader::character(QChar character) {
    switch (state.target) {
    case Target::Text:
        if (RichText::endsLine(character))
            endLine(true);
        else
            append(character);
        break;
    case Target::Fonts:
        if (state.look.font != Look::notGiven)
            if (QString &name = m_fonts[state.look.font];
                name.size() < RichText::Style::longestFont)
                name.append(character);
        break;
    case Target::Colors:
        if (character == u';')
            m_colors.append(std::exchange(m_color, std::nullopt));
        break;
    case Target::Title:
        m_info.title.append(character);
        break;
    case Target::Author:
        m_info.author.append(character);
        break;
    case Target::Comment:
        m_info.comment.append(character);
        break;
    case Target::Info:
    case Target::Nowhere:
        break;
    }
}

/// Many documents give the numbers above 32767 as negative ones of 16 bits.
void RtfReader::unicode(int code) {
    if (code < 0)
        code += 0x10000;
    const bool exists = code >= 0 && code <= int(QChar::LastValidCodePoint);
    for (const QChar unit : QChar::fromUcs4(char32_t(exists ? code : QChar::ReplacementCharacter)))
        character(unit);
    m_fallbackLeft = state.fallbackLength;
}

/// The line after \line belongs to the same paragraph: it keeps all but the first line's indent.
void RtfReader::endLine(bool endsParagraph) {
    if (state.target != Target::Text) {
        character(u'\r');
        character(u'\n');
        return;
    }
    append(u'\r');
    append(u'\n');
    m_paragraphs.append(paragraph());
    m_continuesParagraph = !endsParagraph;
    if (endsParagraph)
        m_paragraphEnd = m_text.size();
}

void RtfReader::font(int number) {
    state.look.font = number;
    if (state.target == Target::Fonts)
        m_fonts.remove(number);
}

void RtfReader::colorPart(int shift, int value) {
    m_color = m_color.value_or(0) | quint32(std::clamp(value, 0, 255)) << shift;
}

void RtfReader::append(QChar character) {
    m_text.append(character);
    if (m_runs.isEmpty() || m_runs.last().look != state.look)
        m_runs.append({0, state.look});
    m_runs.last().end = m_text.size();
}

/// The last \par closes the last paragraph and opens no further one: word processors end every
/// paragraph with it.
RichText RtfReader::result() {
    constexpr qsizetype lineEnd = 2;
    if (m_text.size() == m_paragraphEnd)
        m_text.chop(lineEnd);
    else
        m_paragraphs.append(paragraph());

    RichText text(m_text);
    text.info = m_info;
    qsizetype start = 0;
    for (const Run &run : std::as_const(m_runs)) {
        text.setStyle(start, run.end - start, style(run.look));
        start = run.end;
    }
    for (qsizetype i = 0; i < m_paragraphs.size(); ++i)
        text.setParagraph(i, m_paragraphs[i]);
    return text;
}

RichText::Paragraph RtfReader::paragraph() const {
    RichText::Paragraph paragraph = state.paragraph;
    if (m_continuesParagraph)
        paragraph.firstIndent = 0;
    return paragraph;
}

RichText::Style RtfReader::style(const Look &look) const {
    RichText::Style style;
    style.font = m_fonts.value(look.font == Look::notGiven ? defaultFont : look.font);
    style.halfPoints = look.halfPoints;
    style.bold = look.bold;
    style.italic = look.italic;
    style.underline = look.underline;
    style.strike = look.strike;
    style.color = m_colors.value(look.color);
    if (look.background != 0) // no background, whatever stands first in the table
        style.background = m_colors.value(look.background);
    return style;
}

} // namespace

std::optional<RichText> RichText::fromRtf(const QByteArray &rtf) {
    return RtfReader(rtf).read();
}
