#include "model/program/alambrado61.h"
#include "model/program/componentes62.h"
#include "model/program/selection.h"
#include "model/program/ubicacion61.h"
#include "support/blocks.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

constexpr int margin = 50, blocks = 3400, elsewhere = 7000;

/// The rows of the example: a condition at 200, a comparison with a block behind it at 500 and 800,
/// an addition at 1300 and an end at 2000.
class RowSelectorTest : public testing::Test {
protected:
    void press(int x, int y) {
        ubicacion.Coordowny = y;
        selector.press(alambrado, x, y);
    }
    std::pair<int, int> selected() const { return {ubicacion.Inisel, ubicacion.Finsel}; }

    Programa61 programa = exampleProgram();
    Alambrado61 alambrado{programa};
    Componentes62 componentes;
    Ubicacion61 ubicacion;
    RowSelector selector{programa, ubicacion, componentes};
};

TEST_F(RowSelectorTest, WholeLinesAreSelectedInTheMargin) {
    const struct {
        int from, to;
        std::pair<int, int> rows;
    } cases[] = {
        {200, 300, {2, 2}},   {200, 600, {2, 4}},                        // with the block behind
        {1400, 2100, {5, 6}}, {1400, 200, {5, 5}}, {2900, 2900, {7, 7}}, // behind the segment
    };
    for (const auto &[from, to, rows] : cases) {
        press(margin, from);
        selector.move(alambrado, margin, to);
        selector.release(alambrado, margin, to);
        EXPECT_EQ(selected(), rows) << from;
    }
}

TEST_F(RowSelectorTest, ADragDownOverTheBlocksSelects) {
    press(blocks, 1400);
    EXPECT_EQ(selected(), std::pair(0, 0));
    EXPECT_TRUE(selector.move(alambrado, blocks, 1550));
    EXPECT_EQ(selected().first, 5);
    EXPECT_TRUE(selector.move(alambrado, blocks, 2100));
    EXPECT_EQ(selector.release(alambrado, blocks, 2100),
              u"INICIO DE SELECCION =  5    FINAL DE SELECCION =  6");

    press(blocks, 300);
    selector.release(alambrado, blocks, 1600);
    EXPECT_EQ(selected(), std::pair(2, 5)) << "A drag too quick for a move";
}

TEST_F(RowSelectorTest, TheButtonElsewhereClears) {
    press(margin, 200);
    selector.release(alambrado, margin, 300);
    EXPECT_TRUE(selector.press(alambrado, elsewhere, 300));
    EXPECT_EQ(selected(), std::pair(0, 0));
    EXPECT_EQ(selector.release(alambrado, elsewhere, 300), u"");
}

TEST_F(RowSelectorTest, AnEmptySegmentHasNoRowForTheCursor) {
    programa.Tarea = segment::slowTasks;
    alambrado = Alambrado61(programa);
    press(margin, 200);
    selector.release(alambrado, margin, 200);
    EXPECT_EQ(selected(), std::pair(7, 7));
    EXPECT_EQ(ubicacion.Puntero, 0);
}

} // namespace
