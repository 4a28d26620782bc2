#include "build/resources/alias_table.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

AliasTable table() {
    AliasTable aliases;
    aliases.add({}, u" "_s);
    const QStringList pairs[] = {
        {u"[PUERTO_A]"_s, u"PORTA_"_s},
        {u"TOTAL"_s, u"DAT20_"_s},
        {u"VECTOR"_s, u"BUF03_"_s},
        {u"LV[VECTOR]"_s, u"16"_s},
        {u"(TOPE)"_s, u"$1234"_s},
        {u"(DIEZ)"_s, u"10"_s},
        {u"(TRES)"_s, u"3"_s},
        {u"(LARGO)"_s, u"70000"_s},
        {u"(MASCARA)"_s, u"%1100"_s},
        {u"(MENOS)"_s, u"$FFFF"_s},
        {u"SUMA"_s, u"OP(DIEZ) + (TRES)"_s},
        {u"(TAMANO)"_s, u"LV[VECTOR]"_s},
        {u"(PLAZO)"_s, u"25....3 / SEGUNDOS"_s},
        {u"(BAJO_CERO)"_s, u"OP(TRES) - (DIEZ)"_s},
        {u"(VACIA)"_s, u""_s},
        {u"(HUERFANA)"_s, u"LV[COLA]"_s},
        {u"(TOTAL_MALO)"_s, u"OP(BASE) + (TRES)"_s},
        {u"_VAR_ITEM_"_s, u"ITEM_"_s},
        {u"CERO"_s, u"0"_s},
        {u"(CIRCULO)"_s, u"OP(CIRCULO)"_s},
        {u"TOTAL"_s, u"HIDDEN_"_s},
        {u"ANN:PROMEDIO"_s, u"RUT161_"_s},
    };
    for (const QStringList &pair : pairs)
        aliases.add(pair[0], pair[1]);
    return aliases;
}

TEST(AliasTable, ResolvesEveryFormOfAnOperand) {
    const QString cases[][2] = {
        {u""_s, u" "_s},
        {u"12"_s, u"12"_s},
        {u"unknown"_s, u"unknown"_s},
        {u"TOTAL"_s, u"DAT20_"_s},
        {u"PROMEDIO"_s, u"RUT161_"_s},
        {u"ANN:PROMEDIO"_s, u"RUT161_"_s},
        {u"(MENOS)"_s, u"-1"_s},
        {u"$FF"_s, u"255"_s},
        {u"(MASCARA)"_s, u"12"_s},
        {u"{{:(MASCARA):} * !2 + !1}"_s, u"25"_s},
        {u"&H8000"_s, u"-32768"_s},
        {u"LV[PUERTO_A]"_s, u"PORTA_"_s},
        {u"(TAMANO)"_s, u"16"_s},
        {u"LV[VECTOR]"_s, u"16"_s},
        {u"LB[TOTAL]"_s, u"{DAT20_ + 1}"_s},
        {u"[[X]].[_INDICE_BAJO_]"_s, u"[[X]]"_s},
        {u"[[C]] [_ACARREO_]"_s, u"[[C]]"_s},
        {u"[_[ ITEM 03 ]_]"_s, u"ITEM_"_s},
        {u"{{:VECTOR:} + !5}"_s, u"{BUF03_ + !5}"_s},
        {u"{LOW {:VECTOR:}}"_s, u"{LOW BUF03_}"_s},
        {u"{{:VECTOR:},X}"_s, u"BUF03_,X"_s},
        {u"{{:VECTOR:} + !5,X}"_s, u"BUF03_ + !5,X"_s},
        {u"{{:CERO:} + !5,X}"_s, u" + !5,X"_s},
        {u"{{:7:},X}"_s, u"!7,X"_s},
        {u"LB[{{:VECTOR:},X}]"_s, u"{BUF03_ + 1},X"_s},
        {u"{{:VECTOR"_s, u"{BUF03_"_s},
    };
    const AliasTable aliases = table();
    for (const auto &[operand, real] : cases)
        EXPECT_EQ(Aliastoreal(aliases, operand).text, real) << operand;
}

TEST(AliasTable, CalculatesConstantExpressionsFromLeftToRight) {
    const QString cases[][2] = {
        {u"SUMA"_s, u"13"_s},
        {u"OP(TRES) + (DIEZ) * (DIEZ)"_s, u"130"_s},
        {u"OP(DIEZ)/(TRES)"_s, u"3"_s},
        {u"OP(TRES) - (DIEZ) % (TRES)"_s, u"65535"_s},
        {u"OP(DIEZ) & (TRES) | (DIEZ) ^ (TRES)"_s, u"9"_s},
        {u"OP(LARGO)"_s, u"4464"_s},
        {u"SP(LARGO)"_s, u"1"_s},
        {u"HI(TOPE)"_s, u"18"_s},
        {u"LW(TOPE)"_s, u"52"_s},
        {u"OP(TAMANO) - (TRES)"_s, u"13"_s},
        {u"OP(PLAZO) * (2)"_s, u"50"_s},
        {u"OP(LV[VECTOR]) / (DIEZ)"_s, u"2"_s},
        {u"OP(BAJO_CERO) + (DIEZ)"_s, u"3"_s},
        {u"OP(BAJO_CERO) / (7)"_s, u"65535"_s},
        {u"OP"_s, u"OP"_s},
    };
    const AliasTable aliases = table();
    for (const auto &[operand, real] : cases) {
        const RealOperand result = Aliastoreal(aliases, operand);
        EXPECT_EQ(result.text, real) << operand;
        EXPECT_FALSE(result.constantMissing || result.isCut) << operand;
    }
}

TEST(AliasTable, GivesUpOnWhatCannotBeCalculated) {
    AliasTable aliases = table();
    // Each constant names the next one twice: no circle, but more steps than anyone waits for.
    for (int i = 0; i < 30; ++i)
        aliases.add(u"(C%1)"_s.arg(i), u"OP(C%1) + (C%1)"_s.arg(i + 1));
    const struct {
        QString operand, culprit;
    } cases[] = {
        {u"OP(CIRCULO)"_s, {}},
        {u"(C0)"_s, u"C30"_s},
        {u"OP(TRES) / (0)"_s, {}},
        {u"OP(TRES) % (0)"_s, {}},
        {u"OP(LARGO) * (LARGO)"_s, {}},
        {u"OP(TRES) ? (DIEZ)"_s, {}},
        {u"OP(BASE) + (TRES)"_s, u"BASE"_s},
        {u"OP(TRES) * (TOTAL_MALO)"_s, u"BASE"_s},
        {u"OP(TRES) + (TOTAL)"_s, u"TOTAL"_s},
        {u"OP(TRES) + (VACIA)"_s, u"VACIA"_s},
        {u"(HUERFANA)"_s, u"COLA"_s},
        {u"OP(HUERFANA) + (TRES)"_s, u"COLA"_s},
        {u"OP(TRES) + (DIEZ"_s, u"(TRES) + (DIEZ"_s},
        {u"OP(TRES) + 5"_s, u"(TRES) + 5"_s},
        {u"OP(TRES"_s, u"(TRES"_s},
    };
    for (const auto &[operand, culprit] : cases) {
        const RealOperand result = Aliastoreal(aliases, operand);
        EXPECT_EQ(result.text, operand);
        EXPECT_TRUE(result.constantMissing) << operand;
        EXPECT_EQ(result.culprit, culprit) << operand;
    }
}

TEST(AliasTable, AsksForAConstantWhereABlockNeedsOne) {
    constexpr int column = Programa61::OperandValue + 1;
    const AliasTable aliases = table();
    Programa61 programa;
    for (const auto &[type, missing] :
         {std::pair(u"2KB"_s, true), {u"2DB"_s, true}, {u"2BK"_s, false}}) {
        programa.Main(Programa61::OperandType + 1, 7, type);
        EXPECT_EQ(Aliastoreal(aliases, u"nothing"_s, programa, column, 7).constantMissing, missing);
        EXPECT_FALSE(Aliastoreal(aliases, u"(TRES)"_s, programa, column, 7).constantMissing);
    }
    EXPECT_FALSE(Aliastoreal(aliases, u"nothing"_s).constantMissing);
}

TEST(AliasTable, WritesAChosenClockIntoTheNextOperand) {
    Programa61 programa;
    const int column = Programa61::OperandValue;
    programa.Main(Programa61::OperandType + 1, 7, u"2KT"_s);
    EXPECT_EQ(Aliastoreal(table(), u"25....3"_s, programa, column, 7).text, u"25");
    EXPECT_EQ(programa.Main(column + 1, 7), u"3,CLOCK_");

    EXPECT_EQ(Aliastoreal(table(), u"25....4"_s, programa, column + 1, 7).text, u"25");
    EXPECT_EQ(programa.Main(column + 2, 7), u"") << "no clock";
}

} // namespace
