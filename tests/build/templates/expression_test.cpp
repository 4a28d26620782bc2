#include "build/templates/expression.h"
#include "support/printers.h"
#include "support/test_workbench.h"

namespace {

class ExpressionTest : public testing::Test {
protected:
    QString text(const QString &expression) { return Evaluacion(context, expression).text(); }

    struct Case {
        QString expression, value;
    };
    void expectAll(const QList<Case> &cases) {
        for (const Case &c : cases)
            EXPECT_EQ(text(c.expression), c.value) << c.expression;
    }

    TestWorkbench test;
    BuildContext &context = test.workbench.build;
    Sistema61 &sistema = context.sistema;
    Programa61 &programa = context.programa;
};

TEST_F(ExpressionTest, OnlyParenthesesGroup) {
    expectAll({{u"2 + 3 * 4"_s, u"20"_s},
               {u"2 + ( 3 * 4 )"_s, u"14"_s},
               {u"2 + (3 * 4)"_s, u"14"_s},
               {u"( 1 + 2  )"_s, u"3"_s},
               {u"2 + 3 * ( - 4 )"_s, u"-20"_s},
               {u"((1 + 2) * (3 + 4)) - 1"_s, u"20"_s},
               {u"5 + * 2"_s, u"10"_s},
               {u"5 +"_s, u"5"_s},
               {u"1 2"_s, u"2"_s},
               {u"  "_s, u""_s}});
}

TEST_F(ExpressionTest, OperatorsCombineTwoValues) {
    expectAll({{u"7 / 2"_s, u"3"_s},
               {u"-7 / 2"_s, u"-4"_s},
               {u"-7 % 4"_s, u"-3"_s},
               {u"2 ^ 10"_s, u"1024"_s},
               {u"3 << 4"_s, u"48"_s},
               {u"-5 >> 1"_s, u"-3"_s},
               {u"6 && 3"_s, u"2"_s},
               {u"6 | 3"_s, u"7"_s},
               {u"1 == 1"_s, u"-1"_s},
               {u"\"a\" == \"A\""_s, u"0"_s},
               {u"\"5\" == 5"_s, u"0"_s},
               {u"9 < \"1\""_s, u"-1"_s},
               {u"\"1\" + \"2\""_s, u"12"_s},
               {u"\"1\" + 2"_s, u"3"_s},
               {u"1 @ 2"_s, u"12"_s},
               {u"\"B\" ?? \"A,1;B,2;,0\""_s, u"2"_s},
               {u"\"C\" ?? \"A,1;B,2;,0\""_s, u"0"_s},
               {u"\"A\" ?? \"BA,9;A,1;,0\""_s, u"9"_s},
               {u"1 ... 12345"_s, u"...   12345"_s},
               {u"\"b\" =? \"abc\""_s, u"-1"_s},
               {u"\"\" =? \"abc\""_s, u"0"_s},
               {u"\"\" !? \"abc\""_s, u"-1"_s}});
}

TEST_F(ExpressionTest, QuotedTextsHoldBlanksAndParentheses) {
    EXPECT_EQ(text(u"( \"a (b\" @ \") c\" )"_s), u"a (b) c");
}

TEST_F(ExpressionTest, FieldsOfFixedWidth) {
    expectAll({{u":NNNN:5"_s, u"0005"_s},
               {u":HH:255"_s, u"FF"_s},
               {u":HH:256"_s, u"00"_s},
               {u":HHHH:0 - 1"_s, u"FFFF"_s},
               {u"(:HH:\"3,PTA\")"_s, u"03,PTA"_s},
               {u"(:NN:\"3,PTA\")"_s, u"03PTA"_s},
               {u"(:HH:(7 + 8) * 2)"_s, u"1E"_s},
               {u":"_s, u"0"_s},
               {u"::5"_s, u"0"_s},
               {u":HH"_s, u"0"_s},
               {u"(:"_s, u"0"_s}});
}

TEST_F(ExpressionTest, AFailureIsToldAndKeepsTheBuildFromSuccess) {
    const struct {
        QString expression, value;
    } cases[] = {{u"7 % 0"_s, u"7"_s},
                 {u"7 / 0"_s, u"7"_s},
                 {u"\"x\" * 2"_s, u"x"_s},
                 {u"1 | 4294967296"_s, u"1"_s},
                 {u"\"A\" ?? \"A,1\""_s, u"A"_s},
                 {u"3 ) + 1"_s, u"3"_s},
                 {u"(((((((((((((((( 1"_s, u""_s}};
    const QString complaint = u"Falla en Directiva, No se Compila Correctamente"_s;
    for (const auto &c : cases) {
        context.prepared.Errorconfigura.clear();
        test.prompts.asked.clear();
        test.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(text(c.expression), c.value) << c.expression;
        EXPECT_EQ(test.prompts.asked, QStringList{complaint}) << c.expression;
        EXPECT_EQ(context.prepared.Errorconfigura, complaint);
    }
    EXPECT_EQ(text(u"7 % 0"_s), u"7"); // without another word
}

TEST_F(ExpressionTest, CellsAreReadInManyWays) {
    const struct {
        QString cell, item, value;
    } cases[] = {
        {u"25"_s, u"<$1245>"_s, u"25"_s},
        {u"25: X"_s, u"<#1245>"_s, u"25"_s},
        {u"1F"_s, u"<H1245>"_s, u"31"_s},
        {u"FFFF"_s, u"<H1245>"_s, u"-1"_s},
        {u""_s, u"<*1245>"_s, u"-1"_s},
        {u"25"_s, u"<*1245>"_s, u"25"_s},
        {u"123"_s, u"<@1245>"_s, u"$12"_s},
        {u"VALVULA"_s, u"<@1245>"_s, u"DAT07_"_s},
        {u"VALVULA"_s, u"<%1245>"_s, u"DATB7_"_s},
        {u""_s, u"<:VALVULA>"_s, u"DAT07_"_s},
        {u"A"_s, u"<\"1245>"_s, u"65"_s},
        {u"ÿ"_s, u"<\"1245>"_s, u"255"_s},
        {u""_s, u"<\"1245>"_s, u"127"_s},
        {u"34"_s, u"<+1245>"_s, u"4"_s},
        {u"34"_s, u"<-1245>"_s, u"2"_s},
        {u"[[C]]"_s, u"<$1245>"_s, u"[[ARGUMENTO_INVALIDO=C]]"_s},
        {u"12"_s, u"<h1245>"_s, u"0"_s},
        {u"12"_s, u"<$4045>"_s, u""_s},
    };
    context.prepared.aliases.add(u"VALVULA"_s, u"DAT07_"_s);
    context.prepared.aliases.add(u"[VALVULA]"_s, u"DATB7_"_s);
    for (const auto &c : cases) {
        sistema.Interfaz(12, 45, c.cell);
        EXPECT_EQ(text(c.item), c.value) << c.item << " of " << c.cell;
    }
}

TEST_F(ExpressionTest, PinsHaveABitAndTheAddressesOfTheirPort) {
    sistema.Interfaz(26, 45, u"A"_s);
    sistema.Interfaz(26, 46, u"B"_s);
    const QStringList ports = {u"0"_s, u"1"_s};
    for (int port = 0; port < ports.size(); ++port) {
        sistema.Interfaz(11 + port, 55, ports[port]);
        sistema.Interfaz(17 + port, 55, u"4"_s + ports[port]);
        sistema.Interfaz(17 + port, 56, u"E"_s + ports[port]);
    }
    const struct {
        QString cell, item, value;
    } cases[] = {
        {u"3,A"_s, u"<^1245>"_s, u"0000"_s},      {u"3,1"_s, u"<^1245>"_s, u"0001"_s},
        {u"3"_s, u"</1245>"_s, u"0040"_s},        {u"B"_s, u"<&1245>"_s, u"00E1"_s},
        {u"B"_s, u"<,1245>"_s, u"0"_s},           {u"X5"_s, u"<{1245>"_s, u"0000"_s},
        {u"3,B"_s, u"<[1245>"_s, u"8"_s},         {u"A3,B5"_s, u"<I1245>"_s, u"3,0000"_s},
        {u"A3,B5"_s, u"<D1245>"_s, u"5,0001"_s},  {u"A3,B5"_s, u"<i1245>"_s, u"3,$0040"_s},
        {u"A3,B5"_s, u"<d1245>"_s, u"5,$0041"_s}, {u""_s, u"<I1245>"_s, u",0000,"_s},
    };
    for (const auto &c : cases) {
        sistema.Interfaz(12, 45, c.cell);
        EXPECT_EQ(text(c.item), c.value) << c.item << " of " << c.cell;
    }
}

TEST_F(ExpressionTest, SegmentsCountTheirRows) {
    const auto setRows = [this](int segment, int rows) {
        programa.Mapa(Programa61::RowCount, segment, rows);
    };
    setRows(0, 1);
    EXPECT_EQ(text(u"<=000=>"_s), u"1");
    programa.Main(Programa61::Instruction, 1, u"MEAXNNNN_"_s);
    programa.Main(17, 1, u"[[NOP_INSTR]]"_s);
    EXPECT_EQ(text(u"<=000=>"_s), u"0");

    setRows(420, 2);
    setRows(421, 5);
    setRows(422, 9);
    setRows(436, 3);
    sistema.Interfaz(34, 120, u"3"_s);
    sistema.Interfaz(35, 120, u"99"_s);
    expectAll({{u"<=001=>"_s, u"7"_s},
               {u"<=160=>"_s, u"3"_s},
               {u"<=422=>"_s, u"9"_s},
               {u"<=452=>"_s, u"0"_s}});
    setRows(1, 4);
    EXPECT_EQ(text(u"<=001=>"_s), u"4");
}

TEST_F(ExpressionTest, MacrosReadTheirArguments) {
    context.prepared.Argumentosmacro = {u""_s, u"3,A"_s, u"2"_s, u""_s,        u""_s,
                                        u""_s, u""_s,    u""_s,  u"MEAB3NNN"_s};
    sistema.Interfaz(26, 45, u"A"_s);
    sistema.Interfaz(17, 55, u"4"_s);
    context.prepared.Label = 570;
    expectAll({{u"<ARG1>"_s, u"3,A"_s},
               {u"<ARG5>"_s, u""_s},
               {u"<TIP1>"_s, u"B"_s},
               {u"<PRT1>"_s, u"3,0000"_s},
               {u"<DDR1>"_s, u"3,0004"_s},
               {u"<LBL2>"_s, u"LI00572_"_s},
               {u"<AXY>"_s, u"0"_s},
               {u"<PAB>"_s, u""_s}});
}

} // namespace
