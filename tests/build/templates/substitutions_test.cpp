#include "build/templates/conditional_lines.h"
#include "build/templates/substitutions.h"
#include "support/printers.h"
#include "support/test_workbench.h"

namespace {

class SubstitutionsTest : public testing::Test {
protected:
    struct Case {
        QString line, result;
    };
    void expectAll(const QList<Case> &cases) {
        for (const Case &c : cases)
            EXPECT_EQ(generatedLines(context, c.line), c.result + u"\r\n"_s) << c.line;
    }

    TestWorkbench test;
    BuildContext &context = test.workbench.build;
    Sistema61 &sistema = context.sistema;
};

TEST_F(SubstitutionsTest, ValuesTakeThePlaceOfBrackets) {
    sistema.Interfaz(11, 55, u"FFDE"_s);
    expectAll({{u"\tLDA\t#[13 * 2]"_s, u"\tLDA\t#26"_s},
               {u"\tLDA\t$[13 * 2]"_s, u"\tLDA\t$1A"_s},
               {u"\tORG\t$[<H1155>]"_s, u"\tORG\t$FFDE"_s},
               {u"\tLDA\t$[:HHHH:26]"_s, u"\tLDA\t$001A"_s},
               {u"[1][2]"_s, u"1[2]"_s},
               {u"a]b[c"_s, u"a]b[c"_s},
               {u"a[b"_s, u"a[b"_s},
               {u"TSK[1 ... 3]:"_s, u"TSK1:\r\nTSK2:\r\nTSK3:"_s},
               {u";'[VERSION_] [1]"_s, u";'2.04.06 [1]"_s},
               {u"; x=(a+b)"_s, u"; x=(a+b)"_s}});
    EXPECT_EQ(generatedLines(context, u"TSK[3 ... 1]:"_s), u"");
    EXPECT_EQ(generatedLines(context, u";'[1]"_s), u"");
}

TEST_F(SubstitutionsTest, ABitTestOfAConditionBranchesOnIt) {
    const struct {
        QString operand, test, result;
    } cases[] = {
        {u"[[C]],LBL"_s, u"BRSET"_s, u"BCS\tLBL"_s},
        {u"[[C]],LBL"_s, u"BRCLR"_s, u"BCC\tLBL"_s},
        {u"[[c]],LBL"_s, u"BRSET"_s, u"BCC\tLBL"_s},
        {u"[[b]],LBL"_s, u"BRSET"_s, u"BRCLR\t0,FLAG0_,LBL"_s},
        {u"[[z]],LBL"_s, u"BRCLR"_s, u"BEQ\tLBL"_s},
        {u"[[x]],LBL"_s, u"BRCLR"_s, u"BNE\tLBL"_s},
        {u"[[C]],LBL"_s, u"LDA"_s, u"LDA\t0,X,[[ARGUMENTO_INVALIDO=C]],LBL"_s},
        {u"3,A"_s, u"BRSET"_s, u"BRSET\t0,X,3,A"_s},
    };
    for (const auto &c : cases) {
        sistema.Interfaz(12, 45, c.operand);
        EXPECT_EQ(generatedLines(context, u"\t\t"_s + c.test + u"\t0,X,[<$1245>]"_s),
                  u"\t\t"_s + c.result + u"\r\n"_s);
    }
}

TEST_F(SubstitutionsTest, BitConstantsAreMadeOfConditions) {
    expectAll({{u"MASK:\t=([1],[0],[3 > 2])"_s, u"MASK:\tEQU\t%101"_s}});
}

TEST_F(SubstitutionsTest, DataTablesAreMadeOfCells) {
    const struct {
        QString cell, directive, result;
    } cases[] = {
        {u"MSG:AB"_s, u"G=T1;0"_s, u"T1_:\tDC.B\t$41,$42"_s},
        {u"MSG:AB"_s, u"G=T1;6"_s, u"T1_:\tDC.B\t$41,$42,$FF,$FF\r\n\t\tDC.B\t$FF,$FF"_s},
        {u"ABC"_s, u"W=T[0 + 1];[1 + 1]"_s, u"T1_:\tDC.W\t$4142,$43FF"_s},
        {u"NAME::AB"_s, u"G=T1;0"_s, u"T1_:\tDC.W\t$4142"_s},
        {u":A:"_s, u"G=T1;0"_s, u"T1_:\tDC.B\t$41,$3A"_s},
        {u""_s, u"G=T1;3"_s, u"T1_:\tDC.B\t$FF,$FF,$FF"_s},
        {u""_s, u"G=T1;0"_s, u"T1_:\t"_s},
        {u"\\0a\\\\DATO\\\\A\\x"_s, u"G=T1;0"_s,
         u"T1_:\tDC.B\t$0A,DATO,$41\r\n\t\tDC.B\t$5C,$78"_s},
        {u"{A + B}A"_s, u"W=T1;0"_s, u"T1_:\tDC.W\t{A + B},$41FF"_s},
        {u"\\\\AB"_s, u"G=T1;2"_s, u"T1_:\tDC.B\t$5C,$AB"_s},
    };
    for (const auto &c : cases) {
        sistema.Interfaz(12, 45, c.cell);
        EXPECT_EQ(generatedLines(context, u";INCLUDE STRIN"_s + c.directive + u";<1245>"_s),
                  c.result + u"\r\n"_s)
            << c.cell;
    }
    sistema.Interfaz(12, 45, u"(X):AB"_s);
    EXPECT_EQ(generatedLines(context, u";INCLUDE STRING=T1;3;<1245>"_s), u"");
    EXPECT_EQ(generatedLines(context, u";INCLUDE STRING"_s), u"");
}

TEST_F(SubstitutionsTest, AssignmentsAreTakenWhenTheirConditionsHold) {
    test.useChip(u"[RECURSOS_ASIGNADOS]\n"
                 ";IF <$1245> == \"S\"\n;DEFINE A\n;ELSE\n;DEFINE B\n;ENDIF\nno\n;DEFINE C\n"
                 ";last\n[OTRA]\n"_s);
    const QString title = u"[RECURSOS_ASIGNADOS]"_s;
    EXPECT_EQ(Recuperasignacion(context, title), u";ELSE\r\n;DEFINE B\r\n;ENDIF\r\n;DEFINE C\r\n");
    sistema.Interfaz(12, 45, u"S"_s);
    EXPECT_EQ(Recuperasignacion(context, title),
              u";IF <$1245> == \"S\"\r\n;DEFINE A\r\n;ENDIF\r\n;DEFINE C\r\n");
    EXPECT_EQ(Recuperasignacion(context, u"[NADA]"_s), u"");
}

} // namespace
