#include "build/codegen/linked_conditions.h"
#include "platform/numbers.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

void addCondition(Programa61 &programa, int row, const QString &code, const QString &level) {
    programa.Main(Programa61::Instruction, row, code);
    programa.Main(Programa61::Position, row, u"01000"_s + level);
    programa.Main(Programa61::OperandValue, row, u"FIRST"_s + decimal(row));
    programa.Main(Programa61::OperandValue + 1, row, u"SECOND"_s + decimal(row));
    programa.Main(Programa61::OperandValue + 5, row, u"LINKED_IF"_s);
    programa.Mapa(Programa61::RowCount, 0, row);
}

QString gathered(const Programa61 &programa, int firstColumn) {
    QStringList cells;
    for (int column = firstColumn; column < firstColumn + 6; ++column)
        cells += programa.Main(column, 0);
    return cells.join(u' ');
}

TEST(LinkedConditions, BecomeOneWithAnInputForEach) {
    Programa61 programa;
    addCondition(programa, 1, u"LABBNNNN_"_s, u"08"_s);
    addCondition(programa, 2, u"LABCNNNN_"_s, u"10"_s);
    addCondition(programa, 3, u"LOBCNNNN_"_s, u"11"_s);
    addCondition(programa, 4, u"LABBNNNN_"_s, u"08"_s);

    EXPECT_EQ(Enlazacondiciones(programa, 1), Chain::GoesOn);
    EXPECT_EQ(programa.Main(Programa61::Instruction, 0), u"IFBBANNN_");
    EXPECT_EQ(Enlazacondiciones(programa, 2), Chain::GoesOn);
    EXPECT_EQ(Enlazacondiciones(programa, 3), Chain::Ended);
    EXPECT_EQ(programa.Main(Programa61::Instruction, 0), u"IFBBCcAN_");
    EXPECT_EQ(gathered(programa, Programa61::OperandType), u"0BE 1BE 2BE 3BE 4AS ");
    EXPECT_EQ(gathered(programa, Programa61::OperandValue), u"FIRST1 SECOND1 SECOND2 SECOND3  ");

    // The next chain starts afresh.
    EXPECT_EQ(Enlazacondiciones(programa, 4), Chain::Ended);
    EXPECT_EQ(programa.Main(Programa61::Instruction, 0), u"IFBBANNN_");
    EXPECT_EQ(gathered(programa, Programa61::OperandType), u"0BE 1BE 2AS   ");
}

TEST(LinkedConditions, TakeFiveInputsAtMost) {
    Programa61 programa;
    for (int row = 1; row <= 6; ++row)
        addCondition(programa, row, u"LABBNNNN_"_s, u"10"_s);
    for (int row = 1; row <= 5; ++row)
        EXPECT_EQ(Enlazacondiciones(programa, row), Chain::GoesOn);
    EXPECT_EQ(Enlazacondiciones(programa, 6), Chain::Ended);
    EXPECT_EQ(programa.Main(Programa61::Instruction, 0), u"IFBBBBBA_");
    EXPECT_EQ(gathered(programa, Programa61::OperandType), u"0BE 1BE 2BE 3BE 4BE 5AS");
}

TEST(LinkedConditions, EndBeforeAnyOtherBlockOfTheLine) {
    Programa61 programa;
    addCondition(programa, 1, u"LABBNNNN_"_s, u"08"_s);
    addCondition(programa, 2, u"LABBNNNN_"_s, u"10"_s);
    addCondition(programa, 3, u"LABBNNNN_"_s, u"12"_s);
    programa.Main(Programa61::RowComment, 2, u";"_s);
    EXPECT_EQ(Enlazacondiciones(programa, 1), Chain::GoesOn);
    EXPECT_EQ(Enlazacondiciones(programa, 3), Chain::Ended);
    programa.Main(Programa61::OperandValue + 5, 3, {});
    EXPECT_EQ(Enlazacondiciones(programa, 1), Chain::Ended);
}

TEST(LinkedConditions, OfAnEarlierCompileAreForgotten) {
    Programa61 programa;
    addCondition(programa, 1, u"LABBNNNN_"_s, u"08"_s);
    addCondition(programa, 2, u"LABBNNNN_"_s, u"10"_s);
    EXPECT_EQ(Enlazacondiciones(programa, 1), Chain::GoesOn);
    discardOpenChain(programa);
    EXPECT_EQ(Enlazacondiciones(programa, 1), Chain::GoesOn);
    EXPECT_EQ(programa.Main(Programa61::Instruction, 0), u"IFBBANNN_");
}

} // namespace
