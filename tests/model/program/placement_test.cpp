#include "model/configuration/sistema61.h"
#include "model/program/comments.h"
#include "model/program/placement.h"
#include "model/program/rows.h"
#include "model/program/segments_under_test.h"
#include "platform/numbers.h"
#include "support/blocks.h"
#include "support/catalogue.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

constexpr int condition = 33, callState = 34, andBits = 48, compare = 96, lessThanRange = 98;

class PlacementTest : public testing::Test {
protected:
    PlacementTest() { programa.Tarea = task; }

    /// Fills a segment with blocks of these levels, named A, B, C ... by their comments.
    void fill(int segment, const QList<int> &levels) {
        for (const int level : levels)
            addBlock(programa, segment,
                     {.instruction = u"ANBBBNNN_"_s,
                      .position =
                          u"83048"_s + (level < 10 ? u"0"_s : QString()) + QString::number(level),
                      .types = {u"0BE"_s, u"1BE"_s, u"2BS"_s},
                      .comment = QChar(m_next++)});
    }
    Placement pega(int device, int row, int level) {
        return Pega(programa, sistema, componentes, device, row, level);
    }
    /// Devices and levels of all rows: "48:08 33:10".
    QString shape() const {
        QStringList rows;
        for (int row = 1; row <= programa.Cantidadmain(); ++row) {
            const QString &position = programa.Main(Programa61::Position, row);
            rows += position.mid(3, 2) + u':' + position.mid(5);
        }
        return rows.join(u' ');
    }

    Programa61 programa;
    Sistema61 sistema;
    Componentes62 componentes = smallCatalogue();

private:
    char16_t m_next = u'A';
};

TEST_F(PlacementTest, ANewProgramHasOneBlock) {
    programa.Borra();
    ASSERT_TRUE(Pegardispositivo(programa, sistema, componentes));
    EXPECT_EQ(programa.Cantidadmain(), 1);
    EXPECT_EQ(programa.Mapa(Programa61::RowCount, segment::initialization), 1);
    EXPECT_EQ(programa.Main(Programa61::PropertyClass, 1), u"hO___");
    EXPECT_EQ(programa.Main(Programa61::Position, 1), u"4316108");
    EXPECT_EQ(programa.Main(Programa61::OperandValue + 1, 1), u"[[NOP_INSTR]]");
    EXPECT_EQ(programa.Tarea, 1);
    EXPECT_TRUE(programa.marks.Compilable);
    EXPECT_FALSE(programa.marks.Modificado);

    programa.Borra();
    EXPECT_FALSE(Pegardispositivo(programa, sistema, Componentes62()));
    EXPECT_EQ(programa.Cantidadmain(), 0);
}

TEST_F(PlacementTest, WhatIsNotPlacedLeavesTheCursor) {
    fill(task, {8, 10, 8});
    EXPECT_EQ(pega(callState, 1, 10), (Placement{.row = 1, .refused = true}));
    EXPECT_EQ(pega(300, 1, 10), Placement{.row = 1});
    EXPECT_EQ(pega(600, 3, 10), Placement{.row = 3});
}

TEST_F(PlacementTest, GoesWhereTheLevelsSay) {
    const struct {
        const char *what;
        int device, row, level;
        Placement placement;
        const char16_t *shape;
    } cases[] = {
        {"replaces", condition, 2, 10, {2, true}, u"48:08 33:10 48:08 48:08"},
        {"behind a block", condition, 3, 10, {4, true}, u"48:08 48:10 48:08 33:10 48:08"},
        {"before a block", compare, 2, 8, {2, true}, u"48:08 96:08 48:10 48:08 48:08"},
        {"its structure begins behind its line",
         condition,
         1,
         8,
         {1, false, true},
         u"48:08 48:10 48:08 48:08"},
        {"appends", condition, 4, 8, {4, true}, u"48:08 48:10 48:08 33:08 48:08"},
        {"appends though the line goes on in the next segment",
         callState,
         4,
         8,
         {4, true},
         u"48:08 48:10 48:08 34:08 48:08"},
        {"must end its line", callState, 1, 8, {1, false, true}, u"48:08 48:10 48:08 48:08"},
        {"ends its line", callState, 2, 10, {2, true}, u"48:08 34:10 48:08 48:08"},
        {"can't start a line", lessThanRange, 4, 8, {0}, u"48:08 48:10 48:08 48:08"},
        {"goes on from a block", lessThanRange, 3, 10, {4, true}, u"48:08 48:10 48:08 98:10 48:08"},
        {"no such level", condition, 1, 7, {1}, u"48:08 48:10 48:08 48:08"},
        {"no such level", condition, 1, 15, {1}, u"48:08 48:10 48:08 48:08"},
        {"no device", Componentes62::NoDevice, 1, 8, {1}, u"48:08 48:10 48:08 48:08"},
        {"an empty place of the catalogue", 40, 1, 8, {1}, u"48:08 48:10 48:08 48:08"},
        {"another segment's row", condition, 5, 8, {5}, u"48:08 48:10 48:08 48:08"},
        {"no cursor", condition, 0, 10, {0}, u"48:08 48:10 48:08 48:08"},
    };
    fill(task, {8, 10, 8});
    fill(nextTask, {8});
    const Programa61 before = programa;
    for (const auto &c : cases) {
        SCOPED_TRACE(c.what);
        programa = before;
        EXPECT_EQ(pega(c.device, c.row, c.level), c.placement);
        EXPECT_EQ(shape(), c.shape);
        EXPECT_EQ(programa.Mapa(Programa61::RowCount, nextTask), 1);
        EXPECT_EQ(programa == before, !c.placement.changed);
        EXPECT_EQ(programa.marks.Modificado, c.placement.changed);
    }
}

TEST_F(PlacementTest, AReplacedBlockKeepsItsCommentAndANewOneHasNone) {
    fill(task, {8});
    fill(nextTask, {8});
    for (const int row : {1, 2})
        programa.Main(Programa61::BlockComment, row, u"NOTE"_s);
    pega(condition, 1, 8);
    EXPECT_EQ(programa.Main(Programa61::BlockComment, 1), u"NOTE");
    pega(condition, 2, 8);
    EXPECT_EQ(programa.Main(Programa61::BlockComment, 2), u"");
    EXPECT_EQ(programa.Main(Programa61::BlockComment, 3), u"NOTE");
}

TEST_F(PlacementTest, ABlockHasTheCommentOfTheLineThatItComesTo) {
    const struct {
        const char *what;
        int row, level;
        const char16_t *comments;
    } cases[] = {{"replaces the first", 1, 8, u";A ;A ;A "},
                 {"replaces a later one", 2, 10, u";A ;A ;A "},
                 {"goes on", 3, 14, u";A ;A ;A ;A "},
                 {"takes over the rest of the line", 2, 8, u";A ;A ;A ;A "}};
    fill(task, {8, 10, 12});
    fill(nextTask, {10});
    setLineComment(programa, 1, u";A"_s);
    const Programa61 before = programa;
    for (const auto &c : cases) {
        SCOPED_TRACE(c.what);
        programa = before;
        ASSERT_TRUE(pega(andBits, c.row, c.level).changed);
        QString comments;
        for (int row = 1; row < programa.Cantidadmain(); ++row)
            comments += programa.Main(Programa61::RowComment, row) + u' ';
        EXPECT_EQ(comments, c.comments);
    }
    programa = before;
    Borrarsegmento(programa, 2, 3, task);
    pega(condition, 1, 8);
    EXPECT_EQ(programa.Main(Programa61::RowComment, 1), u"") << "the line is another one now";
}

TEST_F(PlacementTest, DefaultValuesTakeTheProgramsNames) {
    sistema.set(cell::temporaryBitPrefix, u"TB"_s);
    sistema.Interfaz(group::sequences, row::fastGroup, u"PUERTA"_s);
    sistema.Interfaz(group::sequences + 2, row::fastGroup, u"MOTOR"_s);
    pega(andBits, 1, 8);
    EXPECT_EQ(programa.Main(Programa61::OperandValue, 1), u"[VERDADERO]");
    EXPECT_EQ(programa.Main(Programa61::OperandValue + 2, 1), u"[TBA]");
    programa.Main(Programa61::RowComment, 1, u"LINE"_s);
    pega(andBits, 1, 10);
    EXPECT_EQ(programa.Main(Programa61::OperandValue, 2), u"[[ BIT ]]");
    EXPECT_EQ(programa.Main(Programa61::RowComment, 2), u"LINE");

    pega(callState, 3, 8);
    EXPECT_EQ(programa.Main(Programa61::OperandValue, 3), u"[PUERTA]");
    programa.Tarea = segment::firstState(2) + 5;
    pega(callState, 4, 8);
    EXPECT_EQ(programa.Main(Programa61::OperandValue, 4), u"[MOTOR]");
}

TEST_F(PlacementTest, AFavoriteIsKeptByItsCatalogueNumber) {
    componentes.Favoritos(u"048,096,999"_s);
    pega(1, 1, 8);
    EXPECT_EQ(programa.Main(Programa61::Position, 1), u"8309608");
    EXPECT_EQ(programa.Main(Programa61::PropertyClass, 1), u"_I___");
}

TEST_F(PlacementTest, AFullProgramStaysAsItIs) {
    fill(task, {8});
    programa.Mapa(Programa61::RowCount, nextTask, Programa61::Entradas - 2);
    const Programa61 full = programa;
    EXPECT_EQ(pega(condition, 1, 10), (Placement{.row = 1}));
    EXPECT_EQ(insertLine(programa, sistema, componentes, condition, 1), (Placement{.row = 1}));
    EXPECT_EQ(programa, full);
}

TEST_F(PlacementTest, AnInsertedDeviceHasItsOwnLine) {
    fill(task, {8, 10});
    EXPECT_EQ(insertLine(programa, sistema, componentes, lessThanRange, 1), (Placement{.row = 0}));
    EXPECT_EQ(insertLine(programa, sistema, componentes, callState, 1),
              (Placement{.row = 1, .changed = true}));
    EXPECT_EQ(shape(), u"34:08 48:08 48:10");
}

TEST_F(PlacementTest, AFurtherConditionGoesOnFromAConditionOnly) {
    constexpr int further = 39;
    componentes.Cargarreglo(catalogueSection(
        {{further, u"_V___CONDICIONALES;LAABANNN_;83;E800IB03;0AE;1BE;2AS;;;;02;06;A2"_s}}));
    for (const auto &[before, fits] : {std::pair(u"JPCANNNN_"_s, true),
                                       {u"LOBBANNN_"_s, true},
                                       {u"JPFANNNN_"_s, false},
                                       {u"JPBFANNN_"_s, false},
                                       {u"SCFANNNN_"_s, false}}) {
        const int row = addBlock(programa, task, {.instruction = before, .position = u"4303308"_s});
        const Placement placement = pega(further, row, 10);
        EXPECT_EQ(placement.changed, fits) << before;
        EXPECT_EQ(placement.refused, !fits) << before;
    }
}

TEST_F(PlacementTest, TheEraserClosesTheGap) {
    const struct {
        int row, cursor;
        const char16_t *comments, *levels;
    } cases[] = {
        {1, 1, u"BCDEFG", u"48:08 48:10 48:12 48:08 48:10 48:08"},
        {2, 2, u"ACDEFG", u"48:08 48:10 48:12 48:08 48:10 48:08"},
        {4, 4, u"ABCEFG", u"48:08 48:10 48:12 48:08 48:10 48:08"},
        {6, 5, u"ABCDEG", u"48:08 48:10 48:12 48:14 48:08 48:08"},
    };
    fill(task, {8, 10, 12, 14, 8, 10});
    fill(nextTask, {8});
    const Programa61 before = programa;
    for (const auto &c : cases) {
        SCOPED_TRACE(c.row);
        programa = before;
        EXPECT_EQ(pega(Componentes62::Eraser, c.row, 8),
                  (Placement{.row = c.cursor, .changed = true}));
        QString comments;
        for (int row = 1; row <= programa.Cantidadmain(); ++row)
            comments += programa.Main(Programa61::RowComment, row);
        EXPECT_EQ(comments, c.comments);
        EXPECT_EQ(shape(), c.levels);
    }
    programa = before;
    for (const int row : {0, 7, 8})
        EXPECT_FALSE(pega(Componentes62::Eraser, row, 8).changed) << row;
    EXPECT_EQ(programa, before);
}

TEST_F(PlacementTest, TheEraserLeavesWhatALaterBlockGoesOnFrom) {
    fill(task, {8});
    pega(lessThanRange, 1, 10);
    EXPECT_FALSE(pega(Componentes62::Eraser, 1, 8).changed);
    EXPECT_TRUE(pega(Componentes62::Eraser, 2, 10).changed);
    EXPECT_EQ(pega(Componentes62::Eraser, 1, 8), (Placement{.row = 1, .changed = true}));
    EXPECT_EQ(programa.Cantidadmain(), 0);
}

} // namespace
