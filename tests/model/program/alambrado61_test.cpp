#include "model/program/alambrado61.h"
#include "model/program/segments_under_test.h"
#include "support/blocks.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

TEST(Alambrado61, LaysLinesOutBelowEachOther) {
    const Alambrado61 alambrado(exampleProgram());
    // Columns 2 and 7, the blocks' columns 8 to 11, columns 12 and 21.
    const struct {
        int row;
        const char16_t *margin, *c8, *c9, *c10, *c11, *outputs;
    } expected[] = {
        {1, u"", u"", u"", u"", u"", u""},
        {2, u"", u"0002|c800IB21:", u"0002:", u"", u"", u""},
        {3, u"ARRANQUE_N0BE", u"ARRANQUE_N0BE", u"IF  0001AS", u"IF  0001AS", u"IF  0001AS",
         u"IF  0001AS"},
        {4, u"", u"0002:", u"0002:", u"", u"", u""},
        {5, u"", u"0003|E400MF23:", u"0003:", u"", u"", u""},
        {6, u"PESO0FE", u"PESO0FE", u"[[ BIT ]]2BS", u"[[ BIT ]]2BS", u"[[ BIT ]]2BS",
         u"[[ BIT ]]2BS"},
        {7, u"", u"0003:", u"0003:", u"", u"", u""},
        {8, u"LIMITE1FE", u"LIMITE1FE", u"0003:", u"0004|E100&F23:", u"0004:", u""},
        {9, u"", u"0003:", u"0003:", u"[[ BIT ]]0BE", u"ALARMA2BS", u"ALARMA2BS"},
        {10, u"", u"", u"", u"0004:", u"0004:", u""},
        {11, u"PERMISO1BE", u"PERMISO1BE", u"PERMISO1BE", u"PERMISO1BE", u"0004:", u""},
        {12, u"", u"", u"", u"0004:", u"0004:", u""},
        {13, u"", u"0005|H002EA04+427:", u"0005:", u"", u"", u""},
        {14, u"TURNO0BH", u"TURNO0BH", u"0005:", u"", u"", u""},
        {15, u"", u"0005:", u"0005:", u"", u"", u""},
        {16, u"CUENTA1FE", u"CUENTA1FE", u"CUENTA3FS", u"CUENTA3FS", u"CUENTA3FS", u"CUENTA3FS"},
        {17, u"", u"0005:", u"0005:", u"", u"", u""},
        {18, u"12KE", u"12KE", u"0005:", u"", u"", u""},
        {19, u"", u"0005:", u"0005:", u"", u"", u""},
        {20, u"", u"0006|c800LB21:", u"0006:", u"", u"", u""},
        {21, u"", u"0006:", u"EI  0001AQ", u"EI  0001AQ", u"EI  0001AQ", u"EI  0001AQ"},
        {22, u"", u"0006:", u"0006:", u"", u"", u""},
        {23, u"", u"", u"", u"", u"", u""},
    };
    for (const auto &e : expected) {
        SCOPED_TRACE(e.row);
        EXPECT_EQ(alambrado.Dibujo(2, e.row), e.margin);
        EXPECT_EQ(alambrado.Dibujo(7, e.row), e.margin);
        EXPECT_EQ(alambrado.Dibujo(8, e.row), e.c8);
        EXPECT_EQ(alambrado.Dibujo(9, e.row), e.c9);
        EXPECT_EQ(alambrado.Dibujo(10, e.row), e.c10);
        EXPECT_EQ(alambrado.Dibujo(11, e.row), e.c11);
        EXPECT_EQ(alambrado.Dibujo(12, e.row), e.outputs);
        EXPECT_EQ(alambrado.Dibujo(21, e.row), e.outputs);
        EXPECT_EQ(alambrado.Dibujo(22, e.row), u"");
    }
}

TEST(Alambrado61, ListsWhatThePainterDraws) {
    const Alambrado61 alambrado(exampleProgram());

    ASSERT_EQ(alambrado.blocks().size(), 5);
    EXPECT_EQ(alambrado.blocks()[2].row, 4);
    EXPECT_EQ(alambrado.blocks()[2].x, 3800);
    EXPECT_EQ(alambrado.blocks()[2].y, 800);

    // The comparison's result goes on to the right margin, and from it a wire drops to the block
    // behind.
    const auto has = [&](int row, int operand, int x1, int y1, int x2, int y2) {
        return std::ranges::any_of(alambrado.wires(), [&](const Alambrado61::Wire &w) {
            return w.row == row && w.operand == operand && w.x1 == x1 && w.y1 == y1 && w.x2 == x2
                   && w.y2 == y2;
        });
    };
    EXPECT_TRUE(has(3, 2, 3650, 600, 8550, 600));
    EXPECT_TRUE(has(4, 0, 3725, 600, 3725, 900));
    EXPECT_TRUE(has(4, 0, 3725, 900, 3800, 900));
    EXPECT_TRUE(has(4, 1, 650, 1100, 3800, 1100));

    ASSERT_EQ(alambrado.comments().size(), 1);
    EXPECT_EQ(alambrado.comments()[0].row, 3);
    ASSERT_EQ(alambrado.brackets().size(), 1);
    EXPECT_EQ(alambrado.brackets()[0].x, 400);
    EXPECT_EQ(alambrado.brackets()[0].y1, 300);
    EXPECT_EQ(alambrado.brackets()[0].y2, 2100);
}

TEST(Alambrado61, BeginsWithTheWholeLineOfTheTopRow) {
    Programa61 programa = exampleProgram();
    programa.Mapa(Programa61::TopRow, task, 3); // the second block of a line
    const Alambrado61 alambrado(programa);
    EXPECT_EQ(alambrado.Dibujo(8, 2), u"0003|E400MF23:");
    // The condition above still has its bracket, which comes in at the top.
    ASSERT_EQ(alambrado.brackets().size(), 1);
    EXPECT_EQ(alambrado.brackets()[0].y1, 0);
}

TEST(Alambrado61, AnEmptySegmentShowsNothing) {
    Programa61 programa = exampleProgram();
    programa.Tarea = segment::slowTasks;
    EXPECT_TRUE(Alambrado61(programa).blocks().isEmpty());
}

} // namespace
