#include "platform/text.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

TEST(Text, PositionsStartAtOneAndNeverFail) {
    EXPECT_EQ(mid(u"ABCDE", 2, 3), u"BCD");
    EXPECT_EQ(mid(u"ABCDE", 4, 9), u"DE");
    EXPECT_EQ(mid(u"ABCDE", 4), u"DE");
    EXPECT_EQ(mid(u"ABCDE", 6, 1), u"");
    EXPECT_EQ(mid(u"ABCDE", 0, 2), u"");
    EXPECT_EQ(left(u"ABC", 5), u"ABC");
    EXPECT_EQ(left(u"ABC", -1), u"");
    EXPECT_EQ(right(u"ABC", 2), u"BC");
    EXPECT_EQ(right(u"ABC", 7), u"ABC");
}

TEST(Text, FindsFromAPositionOn) {
    EXPECT_EQ(find(u"ABAB", u"B"), 2);
    EXPECT_EQ(find(u"ABAB", u"B", 3), 4);
    EXPECT_EQ(find(u"ABAB", u"b"), 0);
    EXPECT_EQ(find(u"ABAB", u"A", 5), 0);
    EXPECT_EQ(find(u"ABAB", u"A", 0), 0);
    EXPECT_EQ(find(u"ABAB", u""), 1);
    EXPECT_EQ(find(u"", u""), 0);
}

TEST(Text, TrimsBlanksOnly) {
    EXPECT_EQ(trim(u"  a b\t "), u"a b\t");
    EXPECT_EQ(trimStart(u"  a "), u"a ");
    EXPECT_EQ(trimEnd(u"   "), u"");
}

TEST(Text, CapitalsKeepTheLengthAndStayInTheCodePage) {
    EXPECT_EQ(upper(u"Ruta año señal ü ß µ ÿ ž"), u"RUTA AÑO SEÑAL Ü ß µ ÿ Ž");
    EXPECT_EQ(lower(u"ÁRBOL Ñ"), u"árbol ñ");
}

TEST(Text, LosesTheEmptyLinesAroundIt) {
    EXPECT_EQ(Recortalineas(u"\r\n\r\na\r\n\r\nb\r\n"), u"a\r\n\r\nb");
    EXPECT_EQ(Recortalineas(u"\r\n\r\n\r\n"), u"");
}

} // namespace
