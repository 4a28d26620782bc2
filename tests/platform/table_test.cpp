#include "platform/table.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

TEST(Table, ACellNeverBreaksItsLine) {
    TextTable table(2, 3);
    table.set(1, 2, u"a\tb\r\nc"_s + QChar(0));
    EXPECT_EQ(table(1, 2), u"a b  c ");
    table.set(2, 0, u"x"_s);
    table.set(-1, 0, u"x"_s);
    EXPECT_EQ(table(2, 0), u"");
    EXPECT_EQ(table(0, 3), u"");
}

TEST(Table, RowsMoveWithinTheTable) {
    TextTable table(1, 3);
    for (int row = 0; row < 3; ++row)
        table.set(0, row, QString(QChar(u'a' + row)));
    const TextTable before = table;
    table.insertRow(1);
    EXPECT_EQ(table(0, 0) + table(0, 1) + table(0, 2), u"ab");
    EXPECT_EQ(table(0, 1), u"");
    table.removeRow(0);
    EXPECT_EQ(table(0, 0) + table(0, 1) + table(0, 2), u"b");
    EXPECT_EQ(before(0, 2), u"c");
}

} // namespace
