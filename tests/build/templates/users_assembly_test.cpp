#include "build/templates/template_server.h"
#include "support/printers.h"
#include "support/test_workbench.h"

// What users write as assembly is read by the rules of the template, and most of it is not meant
// so.

namespace {

class UsersText : public testing::Test {
protected:
    UsersText() {
        for (const auto &[name, real] : {std::pair(u"(TOPE)"_s, u"45"_s),
                                         {u"(BITS)"_s, u"%101"_s},
                                         {u"(SUMA)"_s, u"{!12 + !8 * 5}"_s},
                                         {u"PESO"_s, u"DAT01_"_s}})
            context.prepared.aliases.add(name, real);
    }

    /// What the program's routines become.
    QString read(QString routines) {
        context.prepared.Errorconfigura.clear();
        context.programa.Rutinas = routines.replace(u"\n"_s, u"\r\n"_s);
        const QString separator = u'\'' + QString(42, u'*');
        server.start(u";INCLUDE CODE_ASSEMBLER\r\n"_s + separator + u"\r\n"_s, {});
        return server.Rsistema().replace(u"\r\n"_s, u"\n"_s);
    }

    TestWorkbench test;
    BuildContext &context = test.workbench.build;
    TemplateServer server{context};
};

} // namespace

TEST_F(UsersText, IsLeftAsItIsWhereItOnlyLooksLikeTheTemplate) {
    const QString asterisks = u";"_s + QString(60, u'*') + u'\n';
    const struct {
        QString routines, result;
    } cases[] = {
        {u";IF ZERO, DO NOTHING\n;ELSE ADD ONE\n\tRTS"_s,
         u"; IF ZERO, DO NOTHING\n; ELSE ADD ONE\n\tRTS\n"_s},
        {u";IF\n; Else\n; ENDIF\n;next\n;IFNE\tRTS"_s,
         u"; IF\n; Else\n; ENDIF\n;next\n;IFNE\tRTS\n"_s},
        {u";SET BIT 1 OF PORTB"_s, u"; SET BIT 1 OF PORTB\n"_s},
        {u";FOR(ALL)\n;NEXT BYTE"_s, u"; FOR(ALL)\n; NEXT BYTE\n"_s},
        {u";WHEN USED BY ALL\n;INCLUDE CODE_MAP=0"_s,
         u"; WHEN USED BY ALL\n; INCLUDE CODE_MAP=0\n"_s},
        {u"\tDC.B\t\"[OK]\""_s, u"\tDC.B\t\"[OK]\"\n"_s},
        {u"\tDC.B\t\"[1]\",[<:(TOPE)>]"_s, u"\tDC.B\t\"[1]\",45\n"_s},
        {u"\tDC.B\t\"[<:(TOPE)>]\""_s, u"\tDC.B\t\"45\"\n"_s},
        {uR"(	DC.B	"A\12\B\01DD\")"_s, u"\tDC.B\t\"A\\12\\B\\01DD\\\"\n"_s},
        {u"AQUI:\tLDA\t#5 ; X=(A/2)"_s, u"AQUI:\tLDA\t#5 ; X=(A/2)\n"_s},
        {u"\tLDA\t#5\t; [x]\n   ' [x]"_s, u"\tLDA\t#5\t; [x]\n   ' [x]\n"_s},
        {u";IF 0\nA\n"_s + asterisks + u"B\n;ENDIF\n"_s + asterisks + u"C"_s, asterisks + u"C\n"_s},
    };
    for (const auto &[routines, result] : cases) {
        EXPECT_EQ(read(routines), result);
        EXPECT_EQ(context.prepared.Errorconfigura, u"") << routines;
    }
}

TEST_F(UsersText, MayUseTheTemplate) {
    const struct {
        QString routines, result;
    } cases[] = {
        {u"\tLDA\t#[<:(TOPE)>]\t; [x]"_s, u"\tLDA\t#45\t; [x]\n"_s},
        {u";SET <1245> = (2 + 3)\n;IF <#1245> == 5\nA\n;ELSE ; or\nB\n;ENDIF one\n[<#1245> + 1]"_s,
         u"A\n6\n"_s},
        {u"\t;IF 0\nA\n  ;ELSE\nB\n\t;ENDIF"_s, u"B\n"_s},
        {u";FOR(1,2,1)\nL\\00D\\:\tDC.B\t\"\\10DD\\\"\n;NEXT"_s,
         u"L1:\tDC.B\t\"11\"\nL2:\tDC.B\t\"12\"\n"_s},
        {u"MASK_:\t=([1],[0],[1])"_s, u"MASK_:\tEQU\t%101\n"_s},
        // its operands are texts, also those that are numbers
        {u";IF <:(TOPE)> > 100\nA\n;ELSE\nB\n;ENDIF"_s, u"B\n"_s},
        {u";IF <:(TOPE)> > \"100\"\nA\n;ELSE\nB\n;ENDIF"_s, u"B\n"_s},
        {u";SET <1245> = (<:(TOPE)> == 45)\n[<#1245>]"_s, u"-1\n"_s},
        {u"MASK_:\t=([<:(TOPE)> <= 45],[<:(TOPE)> < 45])"_s, u"MASK_:\tEQU\t%10\n"_s},
        {u"\tLDA\t#[<:(TOPE)> + <:(TOPE)>]"_s, u"\tLDA\t#90\n"_s},
        {u"\tDC.B\t\"[<:(TOPE)> @ \"05\"]\""_s, u"\tDC.B\t\"4505\"\n"_s},
        {u"MASK_:\t=([<:(BITS)> == 5],[<:(SUMA)> > 51],[<:(SUMA)> > 52])"_s,
         u"MASK_:\tEQU\t%110\n"_s},
        {u"\tLDA\t#[<:(SUMA)> - <:(BITS)> * 2]"_s, u"\tLDA\t#94\n"_s},
        {u";IF ( <:PESO> == 45 ) && ( <:PESO> > 100 )\nA\n;ENDIF\nB"_s, u"B\n"_s},
    };
    for (const auto &[routines, result] : cases) {
        EXPECT_EQ(read(routines), result);
        EXPECT_EQ(context.prepared.Errorconfigura, u"") << routines;
    }
}

TEST_F(UsersText, IsRefusedAtTheLineThatIsNotUnderstood) {
    const QString brackets = u"NO SE ENTIENDE LO QUE ESTA ENTRE CORCHETES. "
                             "UN NOMBRE DEL PROGRAMA SE ESCRIBE [<:NOMBRE>]   "_s,
                  line = u"NO SE ENTIENDE LA LINEA  "_s;
    const struct {
        QString routines, complaint;
        int place;
    } cases[] = {
        {u"\tNOP\n\tLDA\t[PESO]"_s, brackets + u"LDA\t[PESO]"_s, 7},
        {u"\tDC.B\t\"[x]\",[x]"_s, brackets + u"DC.B\t\"[x]\",[x]"_s, 1},
        {u";IF <TIP1> = \"W\"\nA\n;ENDIF"_s, line + u";IF <TIP1> = \"W\""_s, 1},
        {u"A\n;IF TIP1 == \"W\"\nA\n;ELSE\nB\n;ENDIF"_s, line + u";IF TIP1 == \"W\""_s, 4},
        {u"; if <tip1> == \"W\"\nA\n; endif"_s, line + u"; if <tip1> == \"W\""_s, 1},
        {u";IF 1\nA\n;else\nB\n;ENDIF"_s, line + u";else"_s, 11},
        {u";IF 0\nA\n;ELSEIF 1\nB\n;ENDIF"_s, line + u";ELSEIF 1"_s, 11},
        {u";IF 1\n;MESSAGE NO\n;ENDIF"_s, line + u";MESSAGE NO"_s, 8},
        {u"A\n;NEXT"_s, line + u";NEXT"_s, 4},
        {u";SET <0033> = PESO"_s, line + u";SET <0033> = PESO"_s, 1},
        {u";IF 1\nA\n;ELSE ADD ONE\nB\n;ENDIF"_s, line + u";ELSE ADD ONE"_s, 11},
        {u";FOR(1,2,1)\n;FOR(1,2,1)\n;NEXT\n;NEXT"_s, line + u";FOR(1,2,1)"_s, 14},
        {u";IF ( <:PESO> != 45 ) && ( <:PESO> > 100 )\nA\n;ENDIF"_s,
         u"AL GENERAR NO SE SABE CUANTO VALE PESO, Y SOLO SE COMPARAN CONSTANTES:  "
         "( <:PESO> != 45 ) && ( <:PESO> > 100 )"_s,
         1},
        {u"A\n;IF 1\n;IF 1\n;ENDIF\nRTS"_s, u"FALTA LA LINEA ;ENDIF DE  ;IF 1"_s, 4},
        {u"A\n;FOR(1,2,1)\nRTS"_s, u"FALTA LA LINEA ;NEXT DE  ;FOR(1,2,1)"_s, 4},
    };
    for (const auto &[routines, complaint, place] : cases) {
        read(routines);
        EXPECT_EQ(context.prepared.Errorconfigura, complaint);
        EXPECT_EQ(context.prepared.faultyRoutine, place) << routines;
    }
}
