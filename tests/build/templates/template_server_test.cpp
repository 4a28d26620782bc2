#include "build/templates/template_server.h"
#include "platform/whole_file.h"
#include "support/printers.h"
#include "support/test_workbench.h"

#include <QDir>

namespace {

const QString separator = u'\'' + QString(42, u'*');

class TemplateServerTest : public testing::Test {
protected:
    static QString withLineEnds(QString text) { return text.replace(u"\n"_s, u"\r\n"_s); }

    /// Starts a template of these lines and answers its first chunk, with simple line ends.
    QString first(const QString &lines, const QString &procedures = {}) {
        server.start(withLineEnds(lines) + u"\r\n"_s + separator, withLineEnds(procedures));
        return next();
    }
    QString next(const QString &inserted = {}) {
        return server.Rsistema(withLineEnds(inserted)).replace(u"\r\n"_s, u"\n"_s);
    }

    TestWorkbench test;
    BuildContext &context = test.workbench.build;
    Sistema61 &sistema = context.sistema;
    Programa61 &programa = context.programa;
    TemplateServer server{context};
    const QString endMarker = TemplateServer::endMarker.toString();
};

TEST_F(TemplateServerTest, SeparatorsEndChunks) {
    EXPECT_EQ(first(u"A\nB\n"_s + separator + u"\nC\n;'no\n'no\n; yes\n"_s), u"A\nB\n");
    EXPECT_EQ(next(), u"C\n; yes\n\n");
    EXPECT_EQ(next(), endMarker);
    EXPECT_EQ(next(), endMarker);
    EXPECT_EQ(next(u"A"_s), u"A\n"); // a macro, whatever is left of the template
}

TEST_F(TemplateServerTest, ATextBehindTheLastSeparatorIsDropped) {
    server.start(u"A\r\nB"_s, {});
    EXPECT_EQ(next(), endMarker);
}

TEST_F(TemplateServerTest, ConditionsLeaveLinesOut) {
    EXPECT_EQ(first(u";IF 1\n;IF 0\nX\n;ELSE\nY\n;ENDIF\n;ENDIF\nZ"_s), u"Y\nZ\n");
    EXPECT_EQ(first(u";IF 0\n;IF 1 / 0\nX\n;ELSE\nY\n;ENDIF\n;ENDIF\nZ"_s), u"Z\n");
    EXPECT_EQ(first(u"A\n;ELSE\nX\n;ENDIF\n;ENDIF\nZ"_s), u"A\nZ\n");
    const QString deep = u";IF 0\n"_s.repeated(100) + u"X\n"_s + u";ENDIF\n"_s.repeated(99);
    EXPECT_EQ(first(deep + u"Y\n;ENDIF\nZ"_s), u"Z\n");
}

TEST_F(TemplateServerTest, AnOpenConditionEndsWithItsChunk) {
    EXPECT_EQ(first(u";IF 0\nX\n"_s + separator + u"\nY"_s), u"");
    EXPECT_EQ(next(), u"Y\n");
}

TEST_F(TemplateServerTest, LoopsCountInTheirLines) {
    const struct {
        QString lines, result;
    } cases[] = {
        {u";FOR(1,3,1)\nL\\00HH\\\n;NEXT\nZ"_s, u"L01\nL02\nL03\nZ\n"_s},
        {u";FOR(3,1,-1)\nL\\00HH\\\n;NEXT"_s, u"L03\nL02\nL01\n"_s},
        {u";FOR(5,1,1)\nL\\00HH\\\n;NEXT"_s, u"L05\n"_s},
        {u";FOR(10,10,1)\n\\00HH\\ \\01DDD\\ \\00HHHH\\\n;NEXT"_s, u"0A 011 000A\n"_s},
        {u";FOR(1,9,1)\n;IF \\00D\\ == 2\n;EXIT FOR\n;ENDIF\nL\n;NEXT"_s, u"L\nL\n"_s},
        {u";FOR(1,9,0)\nL\n;NEXT\n;NEXT\nZ"_s, u"L\nZ\n"_s},
        {u"a \\\\ b \\x"_s, u"a \\\\ b \\x\n"_s},
    };
    for (const auto &c : cases)
        EXPECT_EQ(first(c.lines), c.result) << c.lines;
}

TEST_F(TemplateServerTest, ALoopMayIncludeTexts) {
    programa.Rutinas = u"R"_s;
    EXPECT_EQ(first(u";FOR(1,2,1)\n;INCLUDE CODE_ASSEMBLER\nL\\00D\\\n;NEXT\nZ"_s),
              u"R\nL1\nR\nL2\nZ\n");
}

TEST_F(TemplateServerTest, AssignedCellsHoldAtOnce) {
    EXPECT_EQ(first(u";SET <1245> = (2 + 3)\n;IF <#1245> == 5\nL[<$1245>]\n;ENDIF"_s), u"L5\n");
    EXPECT_EQ(first(u";SET <9945> = (2 + 3)\n;SET\nZ"_s), u"Z\n");
}

TEST_F(TemplateServerTest, ProgramCodeIsAskedForAtTheEndOfAChunk) {
    EXPECT_EQ(first(u"A\n;FOR(3,3,1)\n;INCLUDE CODE_MAP=\\00D\\\nB"_s), u"A\n;INCLUDE CODE_MAP=3");
    EXPECT_EQ(next(), u"B\n");
    EXPECT_EQ(first(u";INCLUDE BLOCK_NORMAL=1,A,T\nTAREA1:\nB"_s),
              u";INCLUDE BLOCK_NORMAL=1,A,T\nTAREA1:");
    EXPECT_EQ(next(), u"B\n");
    EXPECT_EQ(first(u";INCLUDE BLOCK_NORMAL=1,A,T\n;X"_s), u";INCLUDE BLOCK_NORMAL=1,A,T");
    EXPECT_EQ(first(u";INCLUDE TAB_SELECT"_s), u";INCLUDE TAB_SELECT\n");
}

TEST_F(TemplateServerTest, AMessageStopsTheTemplate) {
    EXPECT_EQ(first(u"A\n;MESSAGE:FALTA EL RELOJ\nB"_s), u";MESSAGE:FALTA EL RELOJ");
    EXPECT_EQ(next(), u";MESSAGE:FALTA EL RELOJ");
    EXPECT_EQ(first(u"A"_s), u"A\n");
}

TEST_F(TemplateServerTest, MacrosAreReadBeforeTheRestOfTheTemplate) {
    first(u";INCLUDE CODE_MAP=0\nB"_s);
    for (int row = 0; row < 3; ++row)
        EXPECT_EQ(next(u"[[_MACRO_FUNCTION_]]\t[ME12X345_]\tA1\t\n"_s + separator
                       + u"\n\tLDA\t[<ARG2>]\n"_s + separator + u"\n\tRTS"_s),
                  u"\tLDA\tA1\n\tRTS\n");
    const MacroArguments expected = {u""_s, u"[ME12X345_]"_s, u"A1"_s,      u""_s, u""_s, u""_s,
                                     u""_s, u"ME12X345"_s,    u"ME12345"_s, u""_s};
    EXPECT_EQ(context.prepared.Argumentosmacro, expected);
    EXPECT_EQ(next(), u"B\n");
}

TEST_F(TemplateServerTest, TextsAreIncludedByTheRulesOfTheTemplate) {
    programa.Rutinas = u";IF 0\r\nX\r\n;ENDIF\r\nR[1 + 1]"_s;
    programa.Devices = u"[[TECLADO]]\r\n\tNOP\r\n[[TEC]]\r\n\tRTS\r\n[[FIN_DISPOSITIVOS]]\r\n"_s;
    sistema.Interfaz(0, 44, u"TEC"_s);
    sistema.Interfaz(1, 44, u"[[TEC]]"_s);
    sistema.Interfaz(2, 44, u"OTRO"_s);
    sistema.Interfaz(4, 70, u"__NOT_USED__"_s);
    const QString procedures = u"=[SUMA]\n\tADD\t#[1 + 2]\n"_s + separator + u"\n=[RESTA]\n\tSUB"_s;
    const struct {
        QString lines, result;
    } cases[] = {
        {u";INCLUDE CODE_ASSEMBLER\nZ"_s, u"R2\nZ\n"_s},
        {u";INCLUDE CODE_EDITABLE=<$0044>\nZ"_s, u"\tRTS\n\nZ\n"_s},
        {u";INCLUDE CODE_EDITABLE=<$0144>\nZ"_s, u"\tRTS\n\nZ\n"_s},
        {u";INCLUDE CODE_EDITABLE=<$0244>\nZ"_s, u"Z\n"_s},
        {u";INCLUDE CODE_EDITABLE=<$0344>\nZ"_s, u"Z\n"_s},
        {u";INCLUDE CODE_STORED=SUMA\nZ"_s, u"\tADD\t#3\nZ\n"_s},
        {u";INCLUDE VECTOR=<$0470>:TIM1_"_s, u"\t\tDC.W\tNOTINT_\n"_s},
        {u";INCLUDE VECTOR=<$0570>:TIM1_"_s, u"\t\tDC.W\tTIM1_\n"_s},
    };
    for (const auto &c : cases)
        EXPECT_EQ(first(c.lines, procedures), c.result) << c.lines;
    EXPECT_EQ(context.prepared.Errorconfigura, u"");

    EXPECT_EQ(first(u";INCLUDE CODE_STORED=RESTA\nZ"_s, procedures), u"Z\n");
    EXPECT_EQ(context.prepared.Errorconfigura, u"NO EXISTE EL PROCEDIMIENTO RESTA");
}

TEST_F(TemplateServerTest, FilesComeFromTheProgramFolderOnly) {
    const QString folder = test.folder.path();
    QDir(folder).mkdir(u"Lib"_s);
    ASSERT_TRUE(writeFile(folder + u"/Lib/X.asm"_s, "A\n;IF 0\nB\r\n;ENDIF"));
    EXPECT_EQ(first(u";INCLUDE CODE_FILE=LIB\\X.ASM / comment\nZ"_s), u"A\nZ\n");
    sistema.Interfaz(1, 55, u"x"_s);
    EXPECT_EQ(first(u";INCLUDE CODE_FILE=\"lib\\\" @ <$0155> @ \".asm\"\nZ"_s), u"A\nZ\n");

    QTemporaryDir elsewhere;
    const QString secret = elsewhere.filePath(u"secret"_s);
    ASSERT_TRUE(writeFile(secret, "SECRET"));
    const QString wayOut = u"..\\"_s + QDir(elsewhere.path()).dirName() + u"\\secret"_s;
    test.prompts.reply(Prompts::Answer::Ok);
    for (const QString &name : {wayOut, u"missing.asm"_s}) {
        context.prepared.Errorconfigura.clear();
        test.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(first(u";INCLUDE CODE_FILE="_s + name + u"\nZ"_s), u"Z\n");
        EXPECT_EQ(test.prompts.asked.last(), u"ERROR AL ABRIR LA LIBRERIA");
        EXPECT_EQ(context.prepared.Errorconfigura, u"ERROR AL ABRIR LA LIBRERIA "_s + name);
    }

    context.prepared.Errorconfigura.clear();
    test.prompts.reply(Prompts::Answer::Ok).reply(Prompts::Answer::Ok);
    first(u";FOR(1,9,1)\n;INCLUDE CODE_FILE=missing.asm\n;NEXT"_s); // told once
}

TEST_F(TemplateServerTest, ATextThatNeverEndsIsRefused) {
    const QString complaint = u";MESSAGE:LA PLANTILLA DEL SISTEMA NO TIENE FIN"_s;
    const struct {
        QString lines, routines;
    } cases[] = {
        {u";INCLUDE CODE_ASSEMBLER"_s, u";INCLUDE CODE_ASSEMBLER"_s},
        {u";INCLUDE CODE_ASSEMBLER"_s, u";INCLUDE CODE_ASSEMBLER\r\nX"_s},
        {u";FOR(0,2000000000,1)\n;NEXT"_s, u""_s},
        {u";FOR(0,999999,1)\n[1 ... 9999]\n;NEXT"_s, u""_s},
        {u";INCLUDE CODE_ASSEMBLER"_s, QString(17'000'000, u'x')},
        {u";SET <3959> = (\"0123456789\")\n;FOR(1,16,1)\n;SET <3959> = (<$3959> @ <$3959>)\n;NEXT\n"
         ";FOR(1,999999,1)\n;SET <3960> = (<$3959> @ \"\")\n;NEXT"_s,
         u""_s},
    };
    for (const auto &c : cases) {
        programa.Rutinas = c.routines;
        EXPECT_EQ(first(c.lines), complaint) << c.lines;
        EXPECT_EQ(next(), complaint);
    }

    // Each chunk ends before the text asks for itself again.
    programa.Rutinas = separator + u"\r\n;INCLUDE CODE_ASSEMBLER"_s;
    first(u";INCLUDE CODE_ASSEMBLER"_s);
    int chunks = 0;
    while (next() != complaint && chunks < 5000)
        ++chunks;
    EXPECT_LT(chunks, 5000);
}

TEST_F(TemplateServerTest, ManyRowsMayInsertTexts) {
    first(u";INCLUDE CODE_MAP=0\nB"_s, u"=[SUMA]\n\tADD\n"_s + separator);
    for (int row = 0; row < 3000; ++row)
        ASSERT_EQ(next(u";INCLUDE CODE_STORED=SUMA"_s), u"\tADD\n");
    EXPECT_EQ(next(), u"B\n");
}

TEST_F(TemplateServerTest, TracedBytesKeepTheirPlaceInTheFrame) {
    sistema.Interfaz(29, 45, u"ENTRA"_s);
    sistema.Interfaz(29, 46, u"SALE"_s);
    for (int sequence = 0; sequence < 4; ++sequence)
        sistema.Interfaz(24 + sequence, 41, u"SEC"_s + QChar(u'A' + sequence));
    sistema.Interfaz(32, 75, u"R"_s);
    sistema.Interfaz(33, 75, u"I"_s);
    sistema.Interfaz(34, 75, u"C"_s);
    sistema.Enlace(1, 1);
    EXPECT_EQ(first(u"ENTRA_:\tTZ.B\t1\n"
                    ";IF 0\nENTRB_:\tTZ.B\t1\n;ENDIF\n"
                    "'ENTRC_:\tTZ.B\t1\n"
                    "ESTD0_:\tTZ.B\t1\n"
                    "ESTL0_:\tTZ.B\t1\n"
                    "ESTD1_:\tTZ.B\t1\n"
                    "ESTL1_:\tTZ.B\t1\n"
                    "ESTD2_:\tTZ.B\t1\n"
                    "SALEA_:\tTZ.B\t1"_s),
              u"ENTRA_:\tDS.B\t1\n"
              "ESTD0_:\tDS.B\t1\n"
              "ESTL0_:\tDS.B\t1\n"
              "ESTD1_:\n"
              "ESTX1_:\n"
              "ESTD2_:\tDS.B\t1\n"
              "SALEA_:\tDS.B\t1\n");
    EXPECT_EQ(context.prepared.trace.text, u"||0109=[ENTRA_R_A]//ENTRA_"
                                           "||0213=[SECA]//ESTD0_"
                                           "||0412=[SECB]//ESTD1_"
                                           "||0415=[SECC]//ESTD2_"
                                           "||0509=[SALE_A]//SALEA_");
    EXPECT_EQ(context.prepared.trace.count, 5);
}

} // namespace
