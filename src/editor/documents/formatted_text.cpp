#include "editor/documents/formatted_text.h"

#include "platform/numbers.h"
#include "platform/text.h"
#include "widgets/twips.h"

#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>
#include <QTextList>

namespace {

using Alignment = RichText::Paragraph::Alignment;

constexpr std::pair<Alignment, Qt::AlignmentFlag> alignments[]{
    {Alignment::Left, Qt::AlignLeft},
    {Alignment::Right, Qt::AlignRight},
    {Alignment::Center, Qt::AlignHCenter},
    {Alignment::Justified, Qt::AlignJustify},
};

// --- To Qt

QTextCharFormat formatOf(const RichText::Style &style) {
    QTextCharFormat format;
    if (!style.font.isEmpty())
        format.setFontFamilies({style.font});
    if (style.halfPoints > 0)
        format.setFontPointSize(style.halfPoints / 2.0);
    format.setFontWeight(style.bold ? QFont::Bold : QFont::Normal);
    format.setFontItalic(style.italic);
    format.setFontUnderline(style.underline);
    format.setFontStrikeOut(style.strike);
    if (style.color)
        format.setForeground(QColor(*style.color));
    if (style.background)
        format.setBackground(QColor(*style.background));
    return format;
}

QTextBlockFormat formatOf(const RichText::Paragraph &paragraph) {
    QTextBlockFormat format;
    for (const auto &[ours, theirs] : alignments)
        if (ours == paragraph.alignment)
            format.setAlignment(theirs);
    format.setLeftMargin(qreal(paragraph.leftIndent) / twipsPerPixel);
    format.setRightMargin(qreal(paragraph.rightIndent) / twipsPerPixel);
    format.setTextIndent(qreal(paragraph.firstIndent) / twipsPerPixel);
    return format;
}

// --- From Qt

std::optional<quint32> colorOf(const QBrush &brush) {
    if (brush.style() == Qt::NoBrush || brush.color().alpha() == 0)
        return {};
    return brush.color().rgb() & RGB_MASK;
}

RichText::Style styleOf(const QTextCharFormat &format) {
    constexpr qreal pointsPerPixel = 0.75; // web pages give their sizes in pixels
    const qreal points = format.fontPointSize() > 0
                             ? format.fontPointSize()
                             : format.intProperty(QTextFormat::FontPixelSize) * pointsPerPixel;
    return {.font = format.fontFamilies().toStringList().value(0),
            .halfPoints = rounded(2 * points),
            .bold = format.fontWeight() > QFont::Medium,
            .italic = format.fontItalic(),
            .underline = format.fontUnderline(),
            .strike = format.fontStrikeOut(),
            .color = colorOf(format.foreground()),
            .background = colorOf(format.background())};
}

RichText::Paragraph paragraphOf(const QTextBlockFormat &format) {
    RichText::Paragraph paragraph{.leftIndent = rounded(format.leftMargin() * twipsPerPixel),
                                  .rightIndent = rounded(format.rightMargin() * twipsPerPixel),
                                  .firstIndent = rounded(format.textIndent() * twipsPerPixel)};
    for (const auto &[ours, theirs] : alignments)
        if (format.alignment().testFlag(theirs))
            paragraph.alignment = ours;
    return paragraph;
}

void appendStyled(RichText &text, QString part, const QTextCharFormat &format) {
    const qsizetype start = text.length();
    text.insert(start, part.remove(QChar::ObjectReplacementCharacter));
    text.setStyle(start, text.length() - start, styleOf(format));
}

void appendBlock(RichText &text, const QTextBlock &block) {
    text.setParagraph(text.paragraphs().size() - 1, paragraphOf(block.blockFormat()));
    if (const QTextList *list = block.textList()) {
        const bool numbered = list->format().style() <= QTextListFormat::ListDecimal;
        appendStyled(text, (numbered ? list->itemText(block) : u"•"_s) + u'\t', block.charFormat());
    }
    for (auto part = block.begin(); !part.atEnd(); ++part)
        appendStyled(text, part.fragment().text(), part.fragment().charFormat());
}

} // namespace

void insertFormatted(QTextCursor cursor, const RichText &text) {
    cursor.beginEditBlock();
    cursor.removeSelectedText();
    auto paragraph = text.paragraphs().begin();
    if (cursor.block().text().isEmpty()) // one that holds text keeps its own look
        cursor.setBlockFormat(formatOf(*paragraph));
    qsizetype start = 0;
    for (const RichText::Run &run : text.runs()) {
        const QTextCharFormat format = formatOf(run.style);
        const QStringList lines = text.text().sliced(start, run.end - start).split(lineEnd);
        cursor.insertText(lines.first(), format);
        for (const QString &line : lines.sliced(1)) {
            cursor.insertBlock(formatOf(*++paragraph), format);
            cursor.insertText(line, format);
        }
        start = run.end;
    }
    cursor.endEditBlock();
}

RichText formattedText(const QTextDocument &document) {
    RichText text;
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next()) {
        if (block != document.begin()) // Qt keeps the look of a line end with the line behind it
            appendStyled(text, lineEnd, block.charFormat());
        appendBlock(text, block);
    }
    return text;
}
