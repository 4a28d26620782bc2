#include "platform/numbers.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

TEST(Numbers, ReadsTheNumberATextBeginsWith) {
    const struct {
        QStringView text;
        double value;
    } cases[] = {
        {u"12: NOMBRE", 12},
        {u"A3", 0},
        {u"", 0},
        {u"007", 7},
        {u"999999999", 999999999},
        {u"9999999999", 9999999999},
        {u" 1 2\t3\n4 ", 1234},
        {u"-.5", -0.5},
        {u"+7.", 7},
        {u"-", 0},
        {u".", 0},
        {u"1.5.2", 1.5},
        {u"1,5", 1},
        {u"2E3", 2000},
        {u"2E", 2},
        {u"2E-x", 2},
        {u"1E999", 0},
        {u"&H1F", 31},
        {u"&hff_", 255},
        {u"&H7FFF", 32767},
        {u"&HFFFF", -1},
        {u"&H8000", -32768},
        {u"&H10000", 65536},
        {u"&HFFFFFFFF", -1},
        {u"&H123456789", 0x12345678},
        {u"&O17", 15},
        {u"&O177777", -1},
        {u"&HG", 0},
        {u"$1F", 0},
    };
    for (const auto &c : cases)
        EXPECT_EQ(number(c.text), c.value) << c.text;
}

TEST(Numbers, ACellOfASavedTableKeepsItsBlanksApart) {
    EXPECT_EQ(tableNumber(u" 452"), 452);
    EXPECT_EQ(tableNumber(u"\t -1"), -1);
    EXPECT_EQ(tableNumber(u"1 2"), 1);
    EXPECT_EQ(tableNumber(u"2E3"), 2);
    EXPECT_EQ(tableNumber(u"x"), 0);
}

TEST(Numbers, TellsATextThatIsANumberFromOneThatBeginsWithOne) {
    for (const QStringView text : {u"1", u" -1.5 ", u"2e3", u"&HFF"})
        EXPECT_TRUE(isNumber(text)) << text;
    for (const QStringView text : {u"", u"  ", u"1a", u"1 2", u"&H", u"+", u"e3"})
        EXPECT_FALSE(isNumber(text)) << text;
}

TEST(Numbers, RoundsHalvesToTheEvenNeighbour) {
    const struct {
        double value;
        int rounded, wholePart;
    } cases[] = {
        {0.5, 0, 0},    {1.5, 2, 1},       {2.5, 2, 2},      {-0.5, 0, -1},
        {-1.5, -2, -2}, {2.51, 3, 2},      {-2.49, -2, -3},  {1e12, 2147483647, 2147483647},
        {-7, -7, -7},   {100.5, 100, 100}, {101.5, 102, 101}};
    for (const auto &c : cases) {
        EXPECT_EQ(rounded(c.value), c.rounded) << c.value;
        EXPECT_EQ(wholePart(c.value), c.wholePart) << c.value;
    }
    EXPECT_EQ(remainder(-7, 3), -1);
    EXPECT_EQ(remainder(7, 0), 0);
}

TEST(Numbers, WritesTheShortestText) {
    const struct {
        double value;
        QStringView text;
    } cases[] = {{0, u"0"},
                 {-0.0, u"0"},
                 {0.1 + 0.2, u"0.3"},
                 {-1.25, u"-1.25"},
                 {9830400, u"9830400"},
                 {1e20, u"1E+20"},
                 {1.0 / 3, u"0.333333333333333"}};
    for (const auto &c : cases)
        EXPECT_EQ(decimal(c.value), c.text);
    EXPECT_EQ(spacedDecimal(452), u" 452");
    EXPECT_EQ(spacedDecimal(-1), u"-1");
    EXPECT_EQ(hexadecimal(255), u"FF");
    EXPECT_EQ(hexadecimal(-1), u"FFFFFFFF");
    EXPECT_EQ(hexadecimal(-2, 2), u"FE");
    EXPECT_EQ(hexadecimal(0x1F, 4), u"001F");
    EXPECT_EQ(zeroPadded(7, 3), u"007");
    EXPECT_EQ(zeroPadded(12345, 4), u"2345");
    EXPECT_EQ(twosComplement(-1, 8), 255);
    EXPECT_EQ(twosComplement(-1, 16), 65535);
    EXPECT_EQ(twosComplement(300, 8), 44);
}

} // namespace
