#include "files/table_text.h"
#include "platform/whole_file.h"
#include "support/printers.h"
#include "support/scripted_prompts.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

/// The rows of a table, their cells joined by "|".
QStringList rowsOf(const TextTable &table) {
    QStringList rows;
    for (int row = 0; row < table.rows(); ++row) {
        QStringList cells;
        for (int column = 0; column < table.columns(); ++column)
            cells.append(table(column, row));
        rows.append(cells.join(u'|'));
    }
    return rows;
}

TextTable filled(int columns, int rows) {
    TextTable table(columns, rows);
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            table.set(column, row, u"-"_s);
    return table;
}

TEST(TableText, WritesARangeOfCells) {
    TextTable table(4, 3);
    table.set(1, 1, u"a"_s);
    table.set(3, 1, u"ñ c"_s);
    table.set(0, 1, u"outside"_s);
    EXPECT_EQ(Arraytostring(table, {1, 3, 1, 2}), u"a\t\tñ c\t\r\n\t\t\t\r\n");
    EXPECT_EQ(Arraytostring(table, {1, 3, 1, 0}), u"");
}

TEST(TableText, ReadsWhatIsClosed) {
    const struct {
        QString text;
        CellRange range;
        int shortestLine;
        QStringList rows;
    } cases[] = {
        {u"x\ty\r\nz\t\r\n"_s, {0, 1, 0, 2}, 0, {u"x|-"_s, u"z|-"_s, u"-|-"_s}},
        {u"a\t\tsurplus\t\r\nb\tc\t"_s, {0, 1, 0, 2}, 0, {u"a|"_s, u"-|-"_s, u"-|-"_s}},
        {u"a\tb\t\nc\td\t\ne\tf\t\n"_s, {1, 1, 1, 2}, 0, {u"-|-"_s, u"-|a"_s, u"-|c"_s}},
        {u"\r\na\tb\t\r\n\t\r\nc\td\t\r\n"_s, {0, 1, 0, 2}, 5, {u"a|b"_s, u"c|d"_s, u"-|-"_s}},
        {u"\r\na\tb\t\r\n"_s, {0, 1, 0, 9}, 0, {u"-|-"_s, u"a|b"_s, u"-|-"_s}},
        {u"a\rb\t\n"_s, {0, 1, 0, 2}, 0, {u"a b|-"_s, u"-|-"_s, u"-|-"_s}},
    };
    for (const auto &[text, range, shortestLine, rows] : cases) {
        TextTable table = filled(2, 3);
        Stringtoarray(text, table, range, shortestLine);
        EXPECT_EQ(rowsOf(table), rows) << text;
    }
}

TEST(TableText, NumbersHaveAPlaceForTheirSign) {
    NumberTable table(3, 1);
    table.set(0, 0, 452);
    table.set(1, 0, -1);
    const QString text = Arraytostring(table, {0, 2, 0, 0});
    EXPECT_EQ(text, u" 452\t-1\t 0\t\r\n");

    NumberTable read(5, 1);
    read.set(4, 0, 9);
    Stringtoarray(u" 452\t-1\t7 8\tx\t\t\r\n", read, {0, 4, 0, 0});
    EXPECT_EQ(Arraytostring(read, {0, 4, 0, 0}), u" 452\t-1\t 7\t 0\t 0\t\r\n");
}

TEST(TableText, IsWrittenAsAFile) {
    const QTemporaryDir folder;
    ScriptedPrompts prompts;
    TextTable table = filled(2, 2);
    EXPECT_TRUE(Guardaarreglo(folder.filePath(u"t.txt"_s), table, {0, 1, 0, 1}, prompts));
    EXPECT_EQ(readFile(folder.filePath(u"t.txt"_s)), "-\t-\t\r\n-\t-\t\r\n\r\n");
}

} // namespace
