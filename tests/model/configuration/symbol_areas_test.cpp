#include "model/configuration/symbol_areas.h"
#include "support/printers.h"

#include <gtest/gtest.h>

TEST(SymbolAreas, GoOnInTheirNextRows) {
    EXPECT_EQ(symbolCell(SymbolArea::Variables, 37), (Cell{5, 24}));
    EXPECT_EQ(symbolCell(SymbolArea::Routines, 17), (Cell{20, 42}));
    EXPECT_EQ(symbolCell(SymbolArea::Modules, 40), (Cell{8, 109}));
    EXPECT_EQ(symbolCell(SymbolArea::Constants, 127), (Cell{31, 101}));
}

TEST(SymbolAreas, AreFilledAndEmptiedWithoutTouchingAnotherCell) {
    using enum SymbolArea;
    for (const SymbolArea area :
         {Variables, Vectors, Flash, Constants, Routines, Modules, Definitions}) {
        Sistema61 sistema;
        const int capacity = Capacidadsimbolos(area);
        for (int entry = 0; entry < capacity; ++entry)
            ASSERT_TRUE(Buscareemplazo(sistema, area, {u"N%1"_s.arg(entry), u"%1"_s.arg(entry)}));
        EXPECT_FALSE(Buscareemplazo(sistema, area, {u"MORE"_s}));

        QList<Symbol> expected = symbolsOf(sistema, area);
        ASSERT_EQ(expected.size(), capacity);
        expected.removeAt(1);
        removeSymbol(sistema, area, 1);
        EXPECT_EQ(symbolsOf(sistema, area), expected);

        while (freeEntries(sistema, area) < capacity)
            removeSymbol(sistema, area, 0);
        EXPECT_TRUE(sistema == Sistema61());
    }
}
