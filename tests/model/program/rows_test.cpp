#include "model/configuration/sistema61.h"
#include "model/program/rows.h"
#include "model/program/segments_under_test.h"
#include "support/blocks.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

/// Two segments of three rows, marked A to C and D to F.
class RowsTest : public testing::Test {
protected:
    RowsTest() {
        for (char16_t name = u'A'; name <= u'F'; ++name)
            addBlock(programa, name < u'D' ? task : nextTask, {.comment = QChar(name)});
    }
    QString comments(int segment) const {
        QString all;
        for (int row = programa.Mapa(Programa61::FirstRow, segment);
             row <= programa.Mapa(Programa61::LastRow, segment); ++row)
            all += programa.Main(Programa61::RowComment, row);
        return all;
    }
    static TextTable rows(int count) {
        TextTable table(Programa61::Campos, count);
        for (int row = 0; row < count; ++row)
            table.set(Programa61::RowComment, row, u"x"_s);
        return table;
    }

    Programa61 programa;
};

TEST_F(RowsTest, AreDeletedWithinOneSegment) {
    const Programa61 before = programa;
    const struct { int first, last; } refused[] = {{0, 1}, {3, 4}, {4, 4}, {2, 1}};
    for (const auto &r : refused)
        EXPECT_FALSE(Borrarsegmento(programa, r.first, r.last, task)) << r.first;
    EXPECT_FALSE(Borrarsegmento(programa, 0, 0, -1));
    EXPECT_EQ(programa, before);

    EXPECT_TRUE(Borrarsegmento(programa, 2, 3, task));
    EXPECT_EQ(comments(task), u"A");
    EXPECT_EQ(comments(nextTask), u"DEF");
    EXPECT_TRUE(programa.marks.Modificado);
    EXPECT_TRUE(Borrarsegmento(programa, 2, 4, nextTask));
    EXPECT_EQ(programa.Main(Programa61::RowComment, 2), u"");
}

TEST_F(RowsTest, AreInsertedWithinOrRightBehindOneSegment) {
    const Programa61 before = programa;
    const int room = Programa61::Entradas - 1 - programa.Cantidadmain();
    EXPECT_FALSE(Insertarsegmento(programa, rows(1), 3, nextTask));
    EXPECT_FALSE(Insertarsegmento(programa, rows(1), 5, task));
    EXPECT_FALSE(Insertarsegmento(programa, rows(0), 1, task));
    EXPECT_FALSE(Insertarsegmento(programa, rows(room + 1), 1, task));
    EXPECT_FALSE(Insertarsegmento(programa, rows(1), 0, -1));
    EXPECT_EQ(programa, before);

    EXPECT_TRUE(Insertarsegmento(programa, rows(2), 4, task));
    EXPECT_EQ(comments(task), u"ABCxx");
    EXPECT_EQ(comments(nextTask), u"DEF");
    EXPECT_TRUE(Insertarsegmento(programa, rows(room - 2), 1, task));
    EXPECT_EQ(comments(nextTask), u"DEF");
    EXPECT_EQ(programa.Cantidadmain(), Programa61::Entradas - 1);
}

TEST_F(RowsTest, CarryTheVersionThatChangedThem) {
    Sistema61 sistema;
    sistema.set(cell::versionTag, u"_V_01_07"_s);
    Marcaversiones(programa, sistema, 1);
    EXPECT_EQ(programa.Main(Programa61::RowComment, 1), u"A") << "marking is off";

    sistema.set(cell::markVersions, u"1"_s);
    const struct {
        QString before, after;
    } cases[] = {{u"MOTOR"_s, u"_V_01_07 MOTOR"_s},
                 {u"_V_01_06 MOTOR"_s, u"_V_01_07 MOTOR"_s},
                 {{}, u"_V_01_07 "_s},
                 {u";MOTOR"_s, u";_V_01_07 MOTOR"_s},
                 {u";_V_01_06 MOTOR"_s, u";_V_01_07 MOTOR"_s}};
    for (const auto &c : cases) {
        programa.Main(Programa61::RowComment, 1, c.before);
        Marcaversiones(programa, sistema, 1);
        EXPECT_EQ(programa.Main(Programa61::RowComment, 1), c.after);
    }
}

TEST_F(RowsTest, OldStateSelectionsGetTheirOperand) {
    constexpr int state = Programa61::OperandValue + 1;
    for (const int row : {1, 2})
        programa.Main(Programa61::Instruction, row, u"SEMANNNN_"_s);
    programa.Main(state, 2, u"ESPERA"_s);
    Actualizamain(programa);
    EXPECT_EQ(programa.Main(state, 1), u"SEL ESTADO");
    EXPECT_EQ(programa.Main(state, 2), u"ESPERA");
    EXPECT_EQ(programa.Main(state, 3), u"");
}

} // namespace
