#include "model/program/rows.h"
#include "model/program/segments_under_test.h"
#include "model/program/undo_ring.h"
#include "platform/numbers.h"
#include "support/blocks.h"
#include "support/printers.h"

#include <gtest/gtest.h>
#include <set>

namespace {

/// Changes the program and keeps the state before.
void change(Programa61 &programa, UndoRing &undo, int number) {
    undo.stage({programa, decimal(number)});
    addBlock(programa, task, {.comment = decimal(number)});
    undo.commit();
}

TEST(UndoRing, ReturnsTheLatestSixteenStates) {
    Programa61 programa;
    UndoRing undo;
    addBlock(programa, task, {});
    QList<Programa61> states;
    for (int i = 0; i < 17; ++i) {
        states.append(programa);
        change(programa, undo, i);
    }
    for (int i = 16; i > 0; --i) {
        EXPECT_EQ(Deshacer(programa, undo), decimal(i));
        EXPECT_EQ(programa.Arrmain(), states[i].Arrmain());
        EXPECT_EQ(programa.Cantidadmain(), i + 1);
    }
    EXPECT_TRUE(undo.empty());
    EXPECT_EQ(Deshacer(programa, undo), std::nullopt);
    EXPECT_EQ(programa.Cantidadmain(), 2);
    EXPECT_TRUE(programa.marks.Modificado);
}

TEST(UndoRing, NothingStaysBehindTheRestoredProgram) {
    Programa61 programa;
    UndoRing undo;
    addBlock(programa, task, {.comment = u"FIRST"_s});
    undo.push({programa, {}});
    ASSERT_TRUE(Insertarsegmento(programa, TextTable(Programa61::Campos, 9), 2, task));
    programa.Main(Programa61::RowComment, 9, u"LATER"_s);
    Deshacer(programa, undo);
    EXPECT_EQ(programa.Cantidadmain(), 1);
    EXPECT_EQ(programa.Main(Programa61::RowComment, 9), u"");
}

TEST(UndoRing, AClickWithoutEffectLeavesNoStep) {
    Programa61 programa;
    UndoRing undo;
    addBlock(programa, task, {});
    undo.stage({programa, u"FIRST"_s});
    EXPECT_TRUE(undo.empty());
    undo.stage({programa, u"SECOND"_s});
    undo.commit();
    undo.commit();
    EXPECT_EQ(Deshacer(programa, undo), u"SECOND");
    EXPECT_TRUE(undo.empty());
}

TEST(UndoRing, WhatWasUndoneDoesNotComeBack) {
    Programa61 programa;
    UndoRing undo;
    addBlock(programa, task, {});
    change(programa, undo, 2);
    change(programa, undo, 3);
    undo.stage({programa, {}}); // a click that changes nothing
    Deshacer(programa, undo);
    change(programa, undo, 4);
    Deshacer(programa, undo);
    EXPECT_EQ(programa.Cantidadmain(), 2);
}

TEST(UndoRing, AStateOfAnotherProgramCanBeDropped) {
    Programa61 programa;
    UndoRing undo;
    addBlock(programa, task, {});
    change(programa, undo, 1);
    undo.stage({programa, {}});
    undo.Borraapilados();
    undo.dropStaged();
    undo.commit();
    EXPECT_TRUE(undo.empty());
}

TEST(UndoRing, AnEmptyProgramIsNoStateToReturnTo) {
    UndoRing undo;
    undo.push({Programa61(), {}});
    EXPECT_TRUE(undo.empty());
}

TEST(UndoRing, StatesShareTheRowsThatDidNotChange) {
    constexpr int rows = Programa61::Entradas - 1;
    Programa61 programa;
    programa.Mapa(Programa61::RowCount, task, rows);
    for (int row = 1; row <= rows; ++row)
        programa.Main(Programa61::RowComment, row, decimal(row));

    QList<ProgramSnapshot> states{{programa, {}}};
    for (int i = 1; i <= 16; ++i) {
        ASSERT_TRUE(Borrarsegmento(programa, 100 * i, 100 * i, task));
        programa.Main(Programa61::BlockComment, 200 * i, u"CHANGED"_s);
        states.append({programa, {}});
    }
    std::set<const QString *> stored;
    for (const ProgramSnapshot &state : std::as_const(states))
        for (int row = 1; row <= rows; ++row)
            stored.insert(state.rows.cellsOf(row).constData());
    // One row more for each change, and the one that stands for all empty rows.
    EXPECT_EQ(stored.size(), std::size_t(rows + 16 + 1));
}

} // namespace
