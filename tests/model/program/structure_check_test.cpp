#include "model/configuration/sistema61.h"
#include "model/program/rows.h"
#include "model/program/segments_under_test.h"
#include "model/program/structure_check.h"
#include "platform/numbers.h"
#include "support/blocks.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

class StructureCheck : public testing::Test {
protected:
    /// A block by its instruction and its first values, alone on its line.
    void add(const QString &instruction, const QStringList &values = {},
             const QString &firstType = {}, int level = 8) {
        addBlock(programa, task,
                 {.instruction = instruction,
                  .position = u"83048"_s + zeroPadded(level, 2),
                  .types = {firstType},
                  .values = values});
    }
    std::optional<StructureError> check() { return Armacondicionales(programa, sistema, task); }
    /// The first three values of every row.
    QStringList values() const {
        QStringList all;
        for (int row = 1; row <= programa.Cantidadmain(); ++row) {
            QStringList own;
            for (int i = 0; i < 3; ++i)
                own += programa.Main(Programa61::OperandValue + i, row);
            all += own.join(u'|');
        }
        return all;
    }

    Programa61 programa;
    Sistema61 sistema;
};

TEST_F(StructureCheck, TiesTheRowsOfABlockTogether) {
    const QString item = u"[_[ ITEM 00 ]_]"_s;
    add(u"LEAANNNN_"_s);
    add(u"JPBANNNN_"_s, {u"A"_s});
    add(u"JZFANNNN_"_s, {u"B"_s});
    add(u"LEAANNNN_"_s);
    add(u"LPAANNNN_"_s);
    add(u"LABBANNN_"_s, {u"C"_s, u"D"_s});
    add(u"LPAANNNN_"_s);
    add(u"LPAANNNN_"_s);
    add(u"JPBBANNN_"_s, {u"E"_s, u"F"_s}, u"0BH"_s);
    add(u"SCFANNNN_"_s, {u"G"_s});
    for (int i = 0; i < 3; ++i)
        add(u"MVFFNNNN_"_s, {item, u"H"_s});
    add(u"LPAANNNN_"_s);
    add(u"LPAANNNN_"_s);
    add(u"LPAANNNN_"_s);

    EXPECT_EQ(check(), std::nullopt);
    EXPECT_EQ(values(), (QStringList{
                            u"|ES  ---|"_s,
                            u"A|IF  000|"_s,
                            u"B|IF  010|"_s,
                            u"|ES  010|"_s,
                            u"|EI  010|"_s,
                            u"C|D|IF  011"_s,
                            u"|EI  011|"_s,
                            u"|EI  000|"_s,
                            u"E|F|IF  100"_s,
                            u"G|SC  110|"_s,
                            u"[[ DATO ]]|H|"_s,
                            u"[_[ ITEM 01 ]_]|H|"_s,
                            u"[_[ ITEM 02 ]_]|H|"_s,
                            u"|EC  110|"_s,
                            u"|EI  100|"_s,
                            u"|SOBRA|"_s,
                        }));
}

TEST_F(StructureCheck, BlocksThatLeadIntoAnotherAreNoStructure) {
    add(u"SCFANNNN_"_s, {u"A"_s});
    add(u"GTFFBNNN_"_s, {u"B"_s, u"C"_s}); // not an item: a block of its line follows
    add(u"LLBMNNNN_"_s, {}, {}, 10);
    add(u"LPAANNNN_"_s);
    EXPECT_EQ(check(), std::nullopt);
    EXPECT_EQ(values()[1], u"B|C|");
    EXPECT_EQ(values()[2], u"[VERDADERO]||");
}

TEST_F(StructureCheck, NamesTheFirstBlockThatMayNotStandThere) {
    const struct {
        QStringList instructions;
        QStringView message;
    } cases[] = {
        {{u"SCFANNNN_"_s, u"JPBANNNN_"_s}, u"NO SE DEBE ANIDAR UN CONDICIONAL EN UN SELECTOR"},
        {{u"SCFANNNN_"_s, u"LEAANNNN_"_s}, u"NO SE DEBE ANIDAR UN CONDICIONAL EN UN SELECTOR"},
        {{u"SCFANNNN_"_s, u"SCFANNNN_"_s}, u"NO SE DEBE ANIDAR UN SELECTOR EN OTRO"},
        {{u"SCFANNNN_"_s, u"ADFFFNNN_"_s},
         u"NO SE DEBE AGRUPAR DISPOSITIVOS DE ESTE TIPO EN UN SELECTOR"},
        {{u"SCFANNNN_"_s, u"MVFFNNNN_"_s, u"MVFGNNNN_"_s},
         u"NO SE DEBE AGRUPAR DISPOSITIVOS DE DIFERENTE TIPO EN UN SELECTOR"},
    };
    for (const auto &c : cases) {
        programa.Borra();
        for (const QString &instruction : c.instructions)
            add(instruction);
        add(u"LPAANNNN_"_s, {{}, u"OLD"_s});
        const int wrong = int(c.instructions.size());
        EXPECT_EQ(check(), (StructureError{c.message.toString(), wrong}));
        EXPECT_EQ(programa.Main(Programa61::OperandValue + 1, wrong + 1), u"OLD");
    }
}

TEST_F(StructureCheck, NumbersTheOperandThatTheDeviceAllows) {
    const QString item = u"[_[ ITEM 00 ]_]"_s;
    sistema.Interfaz(group::sequences, row::fastGroup, u"PUERTA"_s);
    sistema.Interface(0, 0, u"ABIERTA"_s);
    const struct {
        QString instruction;
        QStringList values;
        QString first, later;
    } cases[] = {
        {u"LLBMNNNN_"_s, {u"A"_s, u"B"_s}, u"A|B|"_s, u"[_[ ITEM 01 ]_]|B|"_s},
        {u"LLBMNNNN_"_s, {u"[[ BIT ]]"_s, u"B"_s}, u"[VERDADERO]|B|"_s, u"[_[ ITEM 01 ]_]|B|"_s},
        {u"CEMMNNNN_"_s,
         {u"A"_s, u"ABIERTA"_s},
         u"[PUERTA]|ABIERTA|"_s,
         u"[_[ ITEM 01 ]_]|ABIERTA|"_s},
        {u"MKKFNNNN_"_s,
         {item, item},
         u"[VALOR_CERO]|[[ DATO ]]|"_s,
         u"[VALOR_CERO]|[_[ ITEM 01 ]_]|"_s},
        {u"MVFMNNNN_"_s, {u"A"_s, item}, u"A|[VACIO]|"_s, u"A|[_[ ITEM 01 ]_]|"_s},
        {u"MVMFNNNN_"_s, {item, item}, u"[VACIO]|[[ DATO ]]|"_s, u"[_[ ITEM 01 ]_]|[[ DATO ]]|"_s},
        {u"MVWWNNNN_"_s, {u"A"_s, u"B"_s}, u"A|B|"_s, u"A|B|"_s},
    };
    for (const auto &c : cases) {
        programa.Borra();
        add(u"SCFANNNN_"_s);
        add(c.instruction, c.values);
        add(c.instruction, c.values);
        add(u"LPAANNNN_"_s);
        EXPECT_EQ(check(), std::nullopt);
        EXPECT_EQ(values()[1], c.first) << c.instruction;
        EXPECT_EQ(values()[2], c.later) << c.instruction;
    }
}

TEST_F(StructureCheck, NestsAsDeepAsTheUserLikes) {
    constexpr int depth = 40;
    for (int i = 0; i < depth; ++i)
        add(u"JPBANNNN_"_s);
    for (int i = 0; i < depth; ++i)
        add(u"LPAANNNN_"_s);
    EXPECT_EQ(check(), std::nullopt);
    EXPECT_EQ(values()[depth - 1], u"|IF  0390|");
    EXPECT_EQ(values()[depth], u"|EI  0390|");
    EXPECT_EQ(values().last(), u"|EI  000|");
}

TEST_F(StructureCheck, ClosesUpTheLevelsOfALine) {
    const int levels[] = {10, 10, 10, 14, 12, 8, 12, 8}, right[] = {8, 10, 12, 14, 8, 8, 10, 8};
    for (const int level : levels)
        add(u"ANBBBNNN_"_s, {}, {}, level);
    check();
    for (int row = 1; row <= 8; ++row)
        EXPECT_EQ(levelOf(programa, row), right[row - 1]) << row;
    EXPECT_TRUE(programa.marks.Modificado);

    programa.marks = {};
    const Programa61 before = programa;
    check();
    EXPECT_EQ(programa, before);
}

} // namespace
