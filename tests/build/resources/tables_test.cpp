#include "build/resources/tables.h"
#include "support/grid.h"
#include "support/settings.h"

namespace {

const QString bytes = u"8 Bits"_s, words = u"16 Bits"_s;

QString values(const Sistema61 &sistema, int row, int count) {
    QStringList texts;
    for (int i = 0; i < count; ++i)
        texts += sistema.Interfaz(user_table::firstValue + i, row);
    return texts.join(u' ');
}

TEST(TableTexts, FillTheValuesOfATable) {
    const struct {
        QString text, width, expected;
    } cases[] = {
        {u"SEG:\\3F\\06\\5b"_s, bytes, u"63 6 91 old"_s},
        {u"T:A@B"_s, bytes, u"65 old 66 old"_s},
        {u"T:\\FFé:"_s, bytes, u"255 233 58 old"_s},
        {u"T:\\ZZ\\1"_s, bytes, u"0 1 old old"_s},
        {u"T:ABC"_s, words, u"16706 17407 old old"_s},
        {u"T:@@\\01\\02@B"_s, words, u"old 258 16450 old"_s},
        {u"T:AB"_s, u""_s, u"16706 old old old"_s},
        {u"TABLA"_s, bytes, u"old old old old"_s},
        {u"T:"_s, bytes, u"old old old old"_s},
    };
    for (const int row : {row::romTables, row::romTables + 15, row::moreRomTables + 7})
        for (const auto &c : cases) {
            Sistema61 sistema = configured(
                {{{user_table::name, row}, c.text}, {{user_table::width, row}, c.width}});
            for (int i = 0; i < 4; ++i)
                sistema.Interfaz(user_table::firstValue + i, row, u"old"_s);
            for (int times = 0; times < 2; ++times) {
                Conformatablas(sistema);
                EXPECT_EQ(values(sistema, row, 4), c.expected) << c.text;
                EXPECT_EQ(sistema.Interfaz(user_table::name, row), c.text);
            }
        }
}

TEST(TableTexts, EndWithTheTable) {
    for (const QString &width : {bytes, words}) {
        Sistema61 sistema = configured({{{user_table::name, 1}, u"T:"_s + u"A"_s.repeated(100)},
                                        {{user_table::width, 1}, width}});
        Conformatablas(sistema);
        EXPECT_NE(sistema.Interfaz(user_table::valueCount, 1), u"");
        EXPECT_EQ(sistema.Interfaz(user_table::bytes, 1), u"");
        EXPECT_EQ(sistema.Interfaz(user_table::width, 1), width);
    }
}

TEST(TableTexts, AreTakenOutOfTheNameThatIsEdited) {
    const struct {
        QString page, width, entry, name, expectedWidth, values;
    } cases[] = {
        {u"F1"_s, u""_s, u"TAB:xyz"_s, u"TAB"_s, bytes, u"120 121 122 old"_s},
        {u"F1"_s, words, u"TAB:xyz"_s, u"TAB"_s, words, u"120 121 122 old"_s},
        {u"F5"_s, bytes, u"T:@A\\FFB"_s, u"T"_s, bytes, u"old 65 old 66"_s},
        {u"F2"_s, words, u"T:ABC"_s, u"T"_s, words, u"16706 17407 old old"_s},
        {u"F2"_s, words, u"T:@BCD"_s, u"T"_s, words, u"old 17220 old old"_s},
        {u"F2"_s, bytes, u"T:AB"_s, u"T"_s, bytes, u"65 66 old old"_s},
        {u"F1"_s, bytes, u":AB"_s, u":AB"_s, bytes, u"old old old old"_s},
        {u"F1"_s, bytes, u"TAB"_s, u"TAB"_s, bytes, u"old old old old"_s},
    };
    for (const auto &c : cases) {
        GridPage page = emptyPage(c.page);
        page.Columna = 3;
        page.set(0, 3, c.entry);
        page.set(1, 3, c.width);
        for (int row = 2; row < 6; ++row)
            page.set(row, 3, u"old"_s);
        Conformatablas(page);
        EXPECT_EQ(page.text(0, 3), c.name);
        EXPECT_EQ(page.text(1, 3), c.expectedWidth) << c.entry;
        EXPECT_EQ(page.text(1, 8), bytes);
        EXPECT_EQ(column(page, 3, 2, 4), c.values) << c.entry;
    }
}

TEST(TableTexts, GoIntoTheColumnFromTheCurrentCellDown) {
    GridPage page = emptyPage(u"F1"_s);
    page.Columna = 2;
    page.Fila = 32;
    page.set(0, 2, u"TAB:xyz"_s);
    Conformatablas(page, u"@\\01BCDEFG"_s, true);
    EXPECT_EQ(page.text(0, 2), u"TAB");
    EXPECT_EQ(column(page, 2, 31, 3), u" 16385 16963");
    Conformatablas(page, u"@\\FFC"_s, false);
    EXPECT_EQ(column(page, 2, 31, 3), u" 64 16963");
}

TEST(ClipboardTables, TakeNumbersAndNames) {
    const struct {
        QString clipboard;
        bool words;
        QString expected;
    } cases[] = {
        {u"10, &H1F $20 %101 !x ABC &O7 5"_s, false, u"10 31 32 5 x ABC 5"_s},
        {u"$1O %12 $20"_s, false, u"$1O %12 32    "_s}, // for the user to correct
        {u"300\r\n&HFFFF\t(1E3)"_s, false, u"44 -1 232    "_s},
        {u"300 70000-&HFFFF"_s, true, u"300 4464 -1    "_s},
        {u"-5\r\n-300\t7-8 - 9"_s, false, u"-5 -44 7 8 9  "_s},
        {u"1 99999999999 3"_s, true, u"1  3    "_s},
        {u"10 %\r\n$ 20"_s, false, u"10 20     "_s},
        {u""_s, false, u"      "_s},
    };
    for (const auto &c : cases) {
        GridPage page = emptyPage(u"F1"_s);
        page.Columna = 1;
        page.Fila = 2;
        Importatablas(page, c.clipboard, c.words);
        EXPECT_EQ(column(page, 1, 2, 7), c.expected) << c.clipboard;
    }
    GridPage page = emptyPage(u"F1"_s);
    page.Columna = 1;
    page.Fila = 33;
    EXPECT_EQ(Importatablas(page, u"1 2 3"_s, false), 2);
    EXPECT_EQ(page.text(33, 1), u"1");
}

TEST(ClipboardTables, HaveFiguresThatWouldNotArriveAsTheyStand) {
    const struct {
        QString clipboard;
        bool words;
        QString unfit;
    } cases[] = {
        {u"Curva\r\n12,37\r\n15,8\r\n"_s, true, u"12,37"_s},
        {u"950\r\n1.250\r\n"_s, true, u"1.250"_s},
        {u"12.5"_s, true, u"12.5"_s},
        {u"10,20,30,\r\n40,50\r\n"_s, false, {}},
        {u"10,20"_s, false, {}},
        {u"1. 2. TOPE"_s, false, {}},
        {u"255\t-128\t&HFF\t300"_s, false, u"300"_s},
        {u"-129"_s, false, u"-129"_s},
        {u"65535 -32768 70000"_s, true, u"70000"_s},
    };
    for (const auto &[clipboard, words, unfit] : cases)
        EXPECT_EQ(unfitFigure(clipboard, words), unfit) << clipboard;
}

TEST(ClipboardTables, CanHaveAHeading) {
    EXPECT_EQ(textAmongFigures(u"Nivel\r\n100\r\n200"_s), u"Nivel");
    EXPECT_EQ(textAmongFigures(u"6, 0x3F"_s), u"0x3F");
    EXPECT_EQ(textAmongFigures(u"100\t&H1F -5"_s), u"");
    EXPECT_EQ(textAmongFigures(u"HOLA MUNDO"_s), u"");
}

TEST(ClipboardTables, BecomeDataOfAFlashBuffer) {
    const struct {
        QString clipboard;
        bool words;
        QString expected;
    } cases[] = {
        {u"1 300"_s, false, u"2:\\01\\2C"_s},
        {u"300 text"_s, true, u"2::\\01\\2C\\\\\"text\"\\\\"_s},
        {u"&HFFFF 99999999999"_s, false, u"1:\\FF"_s},
        {u"{Hola} amigos\r\n"_s, false, u"13:\\7BHola\\7D amigos"_s},
        {u""_s, false, u"0:"_s},
        {u""_s, true, u"0::"_s},
    };
    for (const auto &c : cases) {
        GridPage page = emptyPage(u"F4"_s);
        page.Columna = 3;
        page.Fila = 5;
        importFlashData(page, c.clipboard, c.words);
        EXPECT_EQ(page.text(5, 3), c.expected);
    }
    GridPage page = emptyPage(u"F4"_s);
    importFlashData(page, u"1 "_s.repeated(2000), false);
    EXPECT_TRUE(page.text(0, 0).startsWith(u"1024:"));
}

} // namespace
