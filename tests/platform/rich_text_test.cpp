#include "platform/rich_text.h"
#include "platform/text.h"
#include "support/printers.h"

#include <ctime>
#include <gtest/gtest.h>
#include <limits>

namespace {

using Paragraph = RichText::Paragraph;
using Style = RichText::Style;

constexpr Paragraph centered{Paragraph::Alignment::Center};
constexpr Paragraph rightAligned{Paragraph::Alignment::Right, 100, 200, -300};

Style bold() {
    Style style;
    style.bold = true;
    return style;
}

RichText formatted(const QString &text, const Style &style, const Paragraph &paragraph = {}) {
    RichText result(text);
    result.setStyle(0, result.length(), style);
    for (qsizetype i = 0; i < result.paragraphs().size(); ++i)
        result.setParagraph(i, paragraph);
    return result;
}

void expectWriteAndRead(const RichText &text) {
    const QByteArray rtf = text.toRtf();
    const std::optional<RichText> again = RichText::fromRtf(rtf);
    ASSERT_TRUE(again);
    EXPECT_EQ(again->text(), text.text());
    EXPECT_EQ(again, text);
    EXPECT_EQ(again->toRtf(), rtf);
}

TEST(RichText, ReadsTheTextOfAnyWriter) {
    const struct {
        QByteArray rtf;
        QStringView text;
    } cases[] = {
        {"{\\rtf1\\ansi Uno\\par\r\nDos\\par\r\n}\r\n", u"Uno\r\nDos"},
        {"{\\rtf1 Uno\\par Dos}", u"Uno\r\nDos"},
        {"{\\rtf1 Uno\\par\\par}", u"Uno\r\n"},
        {"{\\rtf1 Uno\\par{\\*\\themedata 00}}", u"Uno"},
        {"{\\rtf1 a\\line b\\\nc\\'0dd}", u"a\r\nb\r\nc\r\nd"},
        {"{\\rtf1 a\\tab b\tc\\cell\\row}", u"a\tb\tc\t"},
        {"{\\rtf1 a\r\nb  c\\b0  d}", u"ab  c d"},
        {"{\\rtf1 \\\\\\{\\}\\'f1\\'80\\~\\emdash\\'zz}", u"\\{}ñ€\u00A0—zz"},
        {"{\\rtf1\\u937 ?\\u-3?\\uc2\\u8364\\'80xa{\\uc0\\u65 b}\\u66\\b\\tab c}",
         u"Ω\uFFFD€aAbBc"},
        {"{\\rtf1\\u-10179?\\u-8704?\\u128512?}", u"😀😀"},
        {"{\\rtf1{\\fonttbl{\\f0 Arial;}}{\\stylesheet{Normal;}}{\\*\\new x{y}}{\\header z}a}",
         u"a"},
        {"{\\rtf1 a{\\pict\\wmetafile8 0102}{\\pict\\bin3 }}{}b{\\unknown c}}d", u"abc"},
        {"{\\rtf1{\\field{\\*\\fldinst HYPERLINK}{\\fldrslt enlace}}}", u"enlace"},
        {"{\\rtf1{\\pntext\\f1\\'95\\tab}{\\*\\pn{\\pntxtb\\'95}}uno\\par}", u"•\tuno"},
        {"{\\rtf1", u""},
        {"{\\rtf1 cut\\par {\\b of\\", u"cut\r\nof"},
        {"{\\rtf1 a\\bin99999999999999999999 b}", u"a"},
        {"{\\rtf1 a\\bin-5 b\\uc-1\\u99999999999 c\\fs-99999999999 d}", u"ab\uFFFDcd"},
    };
    for (const auto &c : cases) {
        const std::optional<RichText> text = RichText::fromRtf(c.rtf);
        ASSERT_TRUE(text) << c.rtf.constData();
        EXPECT_EQ(text->text(), c.text) << c.rtf.constData();
        expectWriteAndRead(*text);
    }
}

TEST(RichText, SaysThatBytesAreNotRtf) {
    for (const char *bytes :
         {"", "{", "[AMBIENTE]\t123\t\r\n", "\\rtf1 a", "{\\rtfm a}", "{rtf1 a}"})
        EXPECT_FALSE(RichText::fromRtf(bytes)) << bytes;
}

TEST(RichText, ReadsHowATextLooks) {
    const std::optional<RichText> text = RichText::fromRtf(
        "{\\rtf1\\deff1{\\fonttbl{\\f0\\fnil{\\*\\panose 02}Arial;} {\\f1 Courier New;}}"
        "{\\colortbl;\\red255\\green128\\blue1;\\red0\\green0\\blue255;}"
        "{\\info{\\title T}{\\author A}{\\operator O}{\\doccomm C\\par D}}"
        "\\qc{\\f0\\fs24\\b\\i\\ul\\strike\\cf1\\highlight2 a}b\\b c\\b0\\par"
        "\\pard\\li720\\fi-360 d\\line e\\par\\pard f\\par}");
    ASSERT_TRUE(text);

    const Style all{u"Arial"_s, 24, true, true, true, true, 0xFF8001, 0x0000FF};
    Style plain;
    plain.font = u"Courier New"_s;
    Style strong = plain;
    strong.bold = true;
    EXPECT_EQ(text->text(), u"abc\r\nd\r\ne\r\nf");
    EXPECT_EQ(text->runs(), (QList<RichText::Run>{{1, all}, {2, plain}, {3, strong}, {12, plain}}));
    const Paragraph hanging{Paragraph::Alignment::Left, 720, 0, -360};
    const Paragraph continued{Paragraph::Alignment::Left, 720, 0, 0};
    EXPECT_EQ(text->paragraphs(), (QList<Paragraph>{centered, hanging, continued, {}}));
    EXPECT_EQ(text->info, (RichText::Info{u"T"_s, u"A"_s, u"C\r\nD"_s}));
}

TEST(RichText, EveryTextComesBack) {
    QString allCharacters;
    for (char32_t code = 0; code <= 0xFFFF; ++code)
        if (!RichText::endsLine(QChar(char16_t(code))))
            allCharacters += QChar(char16_t(code));
    for (const QString &text : {QString(), u"\r\n"_s, u"a"_s, u"a\r\n"_s, u"\r\n\r\na\r\n\r\n"_s,
                                u" {\\b}\t\\par \r\n"_s, allCharacters}) {
        EXPECT_EQ(RichText(text).text(), text);
        expectWriteAndRead(RichText(text));
    }
}

TEST(RichText, EveryLookComesBack) {
    RichText text(u"uno\r\ndos\r\n"_s);
    text.info = {u"{Título}"_s, u"Ω"_s, u"a\r\nb\t"_s};
    text.setParagraph(0, centered);
    text.setParagraph(1, rightAligned);
    text.setParagraph(2, {Paragraph::Alignment::Justified, 1 << 30, 0, 0});
    text.setStyle(0, 2, {u"Ñ; {Ω}"_s, 1 << 30, true, true, true, true, 0, 0xFF123456});
    text.setStyle(2, 3, {QString(200, u'x'), -1, false, false, false, false, {}, 0});
    text.setStyle(6, 1, bold());
    expectWriteAndRead(text);
}

TEST(RichText, ALineEndIsNeverCut) {
    EXPECT_EQ(RichText(u"a\nb\rc\r\nd\u2028e\n\r"_s).text(), u"a\r\nb\r\nc\r\nd\r\ne\r\n\r\n");

    const RichText text(u"ab\r\ncd"_s);
    EXPECT_EQ(text.mid(0, 3).text(), u"ab\r\n");
    EXPECT_EQ(text.mid(3).text(), u"cd");
    EXPECT_EQ(text.mid(-1, 3).text(), u"ab");
    EXPECT_EQ(text.mid(9).text(), u"");

    RichText edited = text;
    edited.insert(3, u"x"_s);
    EXPECT_EQ(edited.text(), u"ab\r\nxcd");
    edited.remove(1, 2);
    EXPECT_EQ(edited.text(), u"axcd");
    edited.remove(2, std::numeric_limits<qsizetype>::max());
    EXPECT_EQ(edited.text(), u"ax");
    edited.remove(0, -1);
    EXPECT_EQ(edited.text(), u"ax");
}

TEST(RichText, FindsWithAndWithoutRegardToCase) {
    const RichText text(u"Señal SEÑAL straße"_s);
    EXPECT_EQ(text.find(u"señal"), 0);
    EXPECT_EQ(text.find(u"señal", 1), 6);
    EXPECT_EQ(text.find(u"señal", 7), -1);
    EXPECT_EQ(text.find(u"SEÑAL", -5, Qt::CaseSensitive), 6);
    EXPECT_EQ(text.find(u"strasse"), -1);
    EXPECT_EQ(text.find(u"a", 99), -1);
}

TEST(RichText, InsertedTextLeavesTheRestAsItIs) {
    RichText text = formatted(u"uno\r\ndos"_s, bold(), centered);
    text.insert(1, u"-"_s);
    text.insert(0, u"plain\r\n"_s);
    text.insert(text.length(), formatted(u"!\r\ntres"_s, {}, rightAligned));
    EXPECT_EQ(text.text(), u"plain\r\nu-no\r\ndos!\r\ntres");
    EXPECT_EQ(text.runs(), (QList<RichText::Run>{{7, {}}, {16, bold()}, {23, {}}}));
    EXPECT_EQ(text.paragraphs(), (QList<Paragraph>{{}, centered, centered, rightAligned}));

    text.remove(5, 4);
    EXPECT_EQ(text.text(), u"plainno\r\ndos!\r\ntres");
    EXPECT_EQ(text.paragraphs(), (QList<Paragraph>{{}, centered, rightAligned}));
    text.remove(0, 9);
    EXPECT_EQ(text.paragraphs(), (QList<Paragraph>{centered, rightAligned}));
    EXPECT_EQ(text.runs(), (QList<RichText::Run>{{3, bold()}, {10, {}}}));

    text.insert(3, text);
    EXPECT_EQ(text.text(), u"dosdos!\r\ntres!\r\ntres");
}

// A program document holds the documentation between lines of plain text.
TEST(RichText, ADocumentationComesBackFromBetweenMarkerLines) {
    const QString start = u"[START]\r\n\r\nbody\r\n"_s;
    const QString end = u"\r\n[END]\t\t\r\n"_s;
    const QString lineEnd = u"\r\n"_s;

    RichText mixed(u"\r\nuno\r\n\r\ndos\r\n"_s);
    mixed.setParagraph(0, centered);
    mixed.setParagraph(4, rightAligned);
    mixed.setStyle(0, 2, bold());
    mixed.setStyle(12, 2, {u"Arial"_s, 20});
    const RichText documentations[] = {
        mixed, formatted({}, {}, centered), formatted(u"uno"_s, bold(), rightAligned),
        formatted(u"\r\n"_s, bold(), rightAligned), RichText(u"uno"_s)};
    for (const RichText &documentation : documentations) {
        RichText closed = documentation;
        closed.insert(closed.length(), lineEnd);
        RichText file(end);
        file.insert(0, closed);
        file.insert(0, start);
        EXPECT_EQ(file.text(), start + documentation.text() + lineEnd + end);
        EXPECT_EQ(file.paragraphs().first(), Paragraph());

        std::optional<RichText> read = RichText::fromRtf(file.toRtf());
        ASSERT_TRUE(read);
        read->remove(0, start.size());
        const qsizetype length = read->find(end) - lineEnd.size();
        EXPECT_EQ(read->mid(0, length), documentation);
        read->remove(length, read->length());
        EXPECT_EQ(*read, documentation);
    }
}

// Work that grew with the square of the length would take minutes.
TEST(RichText, LongTextsTakeNoLongerThanTheirLength) {
    constexpr int runs = 100'000;
    constexpr int generousSeconds = 20; // of the processor, however busy the machine is
    const std::clock_t start = std::clock();
    RichText text;
    for (int i = 0; i < runs; ++i)
        text.insert(text.length(), formatted(u"Fila\r\n"_s, i % 2 ? bold() : Style()));
    EXPECT_EQ(text.runs().size(), runs);
    RichText painted(text.text());
    for (int i = 0; i < runs; ++i)
        painted.setStyle(i * 6, 6, i % 2 ? bold() : Style());
    EXPECT_EQ(painted, text);
    expectWriteAndRead(text);

    constexpr int edits = 1000;
    for (int i = 0; i < edits; ++i)
        text.insert(text.find(u"FILA", i * 500), formatted(u"x"_s, {u"Arial"_s}));
    EXPECT_EQ(text.runs().size(), runs + edits);
    EXPECT_LT((std::clock() - start) / CLOCKS_PER_SEC, generousSeconds);
}

TEST(RichText, HostileDocumentsDoNoHarm) {
    constexpr int repetitions = 300'000;
    const QByteArray start = "{\\rtf1 ";
    for (const QByteArray part :
         {"{", "}", "{\\b", "{\\*", "\\", "\\par", "\\u-1", "\\'", "{\\fonttbl"}) {
        const std::optional<RichText> text = RichText::fromRtf(start + part.repeated(repetitions));
        ASSERT_TRUE(text);
        EXPECT_LE(text->length(), 2 * repetitions) << part.constData();
    }
}

} // namespace
