#include "build/codegen/test_program.h"

#include <gtest/gtest.h>

namespace {

/// Compiles blocks as the program's main part and answers what they became.
QString codeOf(const QString &routines, const QList<TestBlock> &blocks) {
    TestProgram program;
    program.useTemplate(u";INCLUDE CODE_MAP=1\nSEP\n"_s);
    program.useRoutines(routines);
    program.add(1, blocks);
    const CompileResult result = program.compiler.compile();
    return result.succeeded ? program.code() : result.text;
}

const QString moveRoutine = uR"(BA[MXFFNNNN_]BA[MXFGNNNN_]BA[MXBFFNNN_]BA[MXBFGNNN_]
HAB(1,9):		BRCLR	<.1.>,<_9_>
ALA(2,M)		LDA	<.2.>
STB(3,G)		COMA
ASA(3,A)		STA	<.3.>
NST(1,"0,FLAG0_")		BSET	0,FLAG0_
;DEVICE_OUT=BAX
<_9_>:
SEP
)"_s;

const QString compareRoutine = uR"(BA[GTFFBNNN_]BA[GTFFCNNN_]
;IFIPL(2,M)
ALA(2,M)
		CMP	<.1.>
		BCS	<_1_>
;ELSE
ALA(1,M)		LDA	<.1.>
		CMP	<.2.>
		BHI	<_1_>
;ENDIF
STB(3,B)		BCLR	0,FLAG0_;ELSE__		BSET	0,FLAG0_
		BRA	<_2_>
<_1_>:
STB(3,B)		BSET	0,FLAG0_;ELSE__		BCLR	0,FLAG0_
<_2_>:
;IFNST(3,"0,FLAG0_")
		BCLR	<.3.>
		BRCLR	0,FLAG0_,<_9_>
		BSET	<.3.>
;ENDIF
;DEVICE_OUT=BMX
<_9_>:
SEP
)"_s;

const QString structureRoutines = uR"(BM[JPBANNNN_]BM[JPCANNNN_]
HAB(1,*):		BRCLR	<.1.>,<_*_>
;DEVICE_OUT=MMM
<_9_>:
SEP
BM[LEAANNNN_]
<_#_>:
<_9_>:
SEP
BM[LPAANNNN_]
<_*_>:
<_9_>:
SEP
BM[FRKFNNNN_]
		MOV	#<.1.>,<.2.>
<_&_>:
<_9_>:
SEP
BM[NXAANNNN_]
		DBNZ	<_&_>
<_9_>:
SEP
)"_s;

const TestBlock move{u"MXFFNNNN_"_s, {u"FE CONT"_s, u"FS TOTAL"_s}};

} // namespace

TEST(Compila61, PutsTheProgramIntoTheChipsTemplate) {
    TestProgram program;
    program.useTemplate(uR"('first line of the section
VECTRS_:
		ORG	$0040
FLAG0_:		DS.B	1
FLAG1_:		DS.B	1
ACUM0_:		DS.B	2
;FOR(0,31,1)
;IF <$\00DD\23> != ""
DAT\00HH\_:		DS.B	![<#\00DD\23>]
;ENDIF
;NEXT
SEP
		ORG	$8000
INICIO_:	RSP
;INCLUDE CODE_MAP=0
LAZO_:
;INCLUDE CODE_MAP=1
		JMP	LAZO_
SEP
;INCLUDE CODE_ROUTINES
NOTINT_:	RTI
SEP
;INCLUDE TAB_SELECT
SEP
		ORG	$FFFE
		DC.W	INICIO_
SEP
)"_s);
    program.useRoutines(moveRoutine);
    program.add(0, {{u"MXFGNNNN_"_s, {u"FE CONT"_s, u"GS TOTAL"_s}}});
    program.add(1, {move});

    EXPECT_EQ(program.compiler.compile().text, u"Compilacion Exitosa");
    EXPECT_EQ(program.code(), uR"(VECTRS_:
		ORG	$0040
FLAG0_:		DS.B	1
FLAG1_:		DS.B	1
ACUM0_:		DS.B	2
DAT00_:		DS.B	!1
DAT01_:		DS.B	!2
		ORG	$8000
INICIO_:	RSP
		LDA	DAT00_
		COMA
		STA	DAT01_
		BSET	0,FLAG0_
LI00019_:
LAZO_:
		LDA	DAT00_
		STA	DAT01_
		BSET	0,FLAG0_
LI00029_:
		JMP	LAZO_
NOTINT_:	RTI
		ORG	$FFFE
		DC.W	INICIO_
)"_s);
    EXPECT_FALSE(program.programa.marks.Compilable);
}

TEST(Compila61, PassesAResultFromBlockToBlock) {
    EXPECT_EQ(
        codeOf(
            compareRoutine + moveRoutine,
            {{u"GTFFBNNN_"_s, {u"FE CONT"_s, u"FE TOTAL"_s, u"BS [[ BIT ]]"_s}},
             {u"MXBFFNNN_"_s, {u"BH [[ BIT ]]"_s, u"FE CONT"_s, u"FS TOTAL"_s}, 10, u"HED__"_s}}),
        uR"(		LDA	DAT00_
		CMP	DAT01_
		BHI	LI00011_
		BCLR	0,FLAG0_
		BRA	LI00012_
LI00011_:		BSET	0,FLAG0_
LI00012_:
LI00019_:
		BRCLR	0,FLAG0_,LI00029_
		LDA	DAT00_
		STA	DAT01_
LI00029_:
)");
}

/// A structure that runs when the bit is set, with an alternative.
QList<TestBlock> structure(const QString &condition, const QString &instruction = u"JPBANNNN_"_s) {
    return {{instruction, {u"BE "_s + condition, u"AS SI1"_s}, 8, u"HED__"_s},
            move,
            {u"LEAANNNN_"_s, {u"AS "_s, u"AS EN1"_s}},
            move,
            {u"LPAANNNN_"_s, {u"AS "_s, u"AS EI1"_s}}};
}

TEST(Compila61, BuildsStructuresOverSeveralBlocks) {
    EXPECT_EQ(codeOf(moveRoutine + structureRoutines, structure(u"ABIERTA"_s)),
              uR"(		BRCLR	3,DAT00_,LI0001E_
LI00019_:
		LDA	DAT00_
		STA	DAT01_
		BSET	0,FLAG0_
LI00029_:
		BRA	LI0003E_
LI0001E_:
LI00039_:
		LDA	DAT00_
		STA	DAT01_
		BSET	0,FLAG0_
LI00049_:
LI0003E_:
LI00059_:
)");
    EXPECT_EQ(codeOf(compareRoutine + structureRoutines,
                     {{u"FRKFNNNN_"_s, {u"VE 10"_s, u"FS TOTAL"_s}},
                      {u"GTFFBNNN_"_s, {u"FE CONT"_s, u"FE TOTAL"_s, u"BS [[ BIT ]]"_s}},
                      {u"NXAANNNN_"_s, {}}}),
              uR"(		MOV	#10,DAT01_
LI0001W_:
LI00019_:
		LDA	DAT00_
		CMP	DAT01_
		BHI	LI00021_
		BCLR	0,FLAG0_
		BRA	LI00022_
LI00021_:		BSET	0,FLAG0_
LI00022_:
LI00029_:
		DBNZ	DAT01_,LI0001W_
LI0001Q_:
LI00039_:
)");
}

TEST(Compila61, LeavesOutWhatIsNeverReached) {
    const QString first = uR"(		LDA	DAT00_
		STA	DAT01_
		BSET	0,FLAG0_
LI00029_:
)"_s;
    const QString alternative = QString(first).replace(u'2', u'4');
    const struct {
        QString condition, instruction, code;
    } cases[] = {
        {u"[TRUE]"_s, u"JPBANNNN_"_s, first},
        {u"[TRUE]"_s, u"JPCANNNN_"_s, alternative},
    };
    for (const auto &[condition, instruction, code] : cases) {
        QString real = codeOf(moveRoutine + structureRoutines, structure(condition, instruction));
        EXPECT_EQ(real.remove(QRegularExpression(u"(?m)^LI000[135]9_:\n"_s)), code) << instruction;
    }
}

TEST(Compila61, BuildsStructuresWithTwoConditions) {
    const QString routine = uR"(BM[IFBBANNN_]BM[IFCBANNN_]
HAB(1,*):		BRCLR	<.1.>,<_*_>
HAB(2,%):		BRCLR	<.2.>,<_%_>
<_9_>:
SEP
)"_s;
    const auto codeFor = [&](const QString &instruction) {
        return codeOf(moveRoutine + structureRoutines + routine,
                      {{instruction, {u"BE [TRUE]"_s, u"BE ABIERTA"_s}, 8, u"HED__"_s},
                       move,
                       {u"LPAANNNN_"_s, {}}});
    };
    EXPECT_EQ(codeFor(u"IFBBANNN_"_s), uR"(		BRCLR	3,DAT00_,LI0001E_
LI00019_:
		LDA	DAT00_
		STA	DAT01_
		BSET	0,FLAG0_
LI00029_:
LI0001E_:
LI00039_:
)");
    EXPECT_EQ(codeFor(u"IFCBANNN_"_s), u"LI00039_:\n");
}

TEST(Compila61, PassesALineOverWhenItsFirstBitIsFalse) {
    // The last block of the line has a condition of its own: both labels stand behind it.
    const TestBlock first{
        u"MXBFFNNN_"_s, {u"BH ABIERTA"_s, u"FE CONT"_s, u"FS TOTAL"_s}, 8, u"HED__"_s};
    TestBlock next = first;
    next.level = 10;
    next.operands[0] = u"BH [[ BIT ]]"_s;
    TestBlock commentedOut = next;
    commentedOut.level = 12;
    commentedOut.comment = u";"_s;
    EXPECT_EQ(codeOf(moveRoutine, {first, next, commentedOut, move}),
              uR"(		BRCLR	3,DAT00_,LI0001J_
		LDA	DAT00_
		STA	DAT01_
		BSET	0,FLAG0_
LI00019_:
		BRCLR	0,FLAG0_,LI00029_
		LDA	DAT00_
		STA	DAT01_
LI0001J_:
LI00029_:
		LDA	DAT00_
		STA	DAT01_
		BSET	0,FLAG0_
LI00049_:
)");
}

TEST(Compila61, WritesBitsAndBranchesWhereTheConditionsAre) {
    // Each case: the kind of the operand in the key, the operand, a line of a routine, its code.
    const struct {
        QChar kind;
        QString operand, line, code;
    } cases[] = {
        {u'B', u"ABIERTA"_s, u"SET(1,M)"_s, u"\t\tBSET\t3,DAT00_"_s},
        {u'C', u"ABIERTA"_s, u"SET(1,M)"_s, u"\t\tBCLR\t3,DAT00_"_s},
        {u'C', u"[[C]]"_s, u"RST(1,M)"_s, u"\t\tSEC"_s},
        {u'B', u"[[C]]"_s, u"RST(1,B)"_s, u"\t\tBCLR\t0,FLAG0_"_s},
        {u'B', u"[[Z]]"_s, u"RST(1,M);CRLF__RST(1,M)"_s, u"\t\tCLRX\n\t\tINCX\n\t\tINCX"_s},
        {u'B', u"[[Z]]"_s, u"SET(1,M)\n<_1_>:\nRST(1,M)"_s,
         u"\t\tCLRX\nLI00011_:\t\tCLRX\n\t\tINCX"_s},
        {u'B', u"[[z]]"_s, u"HAB(1,1)"_s, u"\t\tBEQ\tLI00011_"_s},
        {u'B', u"[[z]]"_s, u"NHA(1,1)"_s, u"\t\tBNE\tLI00011_"_s},
        {u'C', u"[[L]]"_s, u"HAB(1,1)"_s, u"\t\tBLS\tLI00011_"_s},
        {u'B', u"ABIERTA"_s, u"HAB(1,1)"_s, u"\t\tBRCLR\t3,DAT00_,LI00011_"_s},
        {u'C', u"ABIERTA"_s, u"HAB(1,1)"_s, u"\t\tBRSET\t3,DAT00_,LI00011_"_s},
        {u'B', u"[[B]]"_s, u"HAB(1,1):\t\tBRCLR\t<.1.>,<_1_>"_s, u"\t\tBRCLR\t0,FLAG0_,LI00011_"_s},
        {u'C', u"[[B]]"_s, u"HAB(1,1)"_s, u"\t\tBRSET\t0,FLAG0_,LI00011_"_s},
        {u'B', u"[[b]]"_s, u"HAB(1,1)"_s, u"\t\tBRSET\t0,FLAG0_,LI00011_"_s},
        {u'F', u"CONT"_s, u"HDB(1,1)"_s, u"\t\tDBNZ\tDAT00_,LI00011_"_s},
        {u'F', u"[[A]]"_s, u"HDB(1,1)"_s, u"\t\tDBNZA\tLI00011_"_s},
        {u'W', u"TOTAL"_s, u"HIB(1,1)"_s, u"\t\tLDHX\tDAT01_\n\t\tDBNZ\tX,LI00011_"_s},
        {u'F', u"CONT"_s, u"HBQ(1,1)"_s, u"\t\tBEQ\tLI00011_"_s},
        {u'F', u"CONT"_s, u"EXC(1,2):SET(2,M)"_s, u"\t\tBCLR\tDAT00_"_s},
        {u'F', u"CONT"_s, u"\t\tLDA\t\\1,1,3, \\1,4,2, \\1"_s, u"\t\tLDA\tDAT 00 \\1"_s},
        {u'F', u"CONT"_s, u"\t\tLDA\t#[[2 + 3]]"_s, u"\t\tLDA\t#5"_s},
        {u'F', u"CONT"_s, u"STB(1,B)\tno;ELSE__\tyes;CRLF__\tand more"_s, u"\tyes\n\tand more"_s},
    };
    for (const auto &[kind, operand, line, code] : cases) {
        const QString key = u"ZZ"_s + kind + u"NNNNN_"_s;
        EXPECT_EQ(codeOf(u"BA["_s + key + u"]\n"_s + line + u"\nSEP\n"_s,
                         {{key, {kind + u"H "_s + operand}, 8, u"HED__"_s}}),
                  code + u'\n')
            << line;
    }
}

TEST(Compila61, KeepsConditionsOfARoutineApart) {
    const QString routine = uR"(BA[ZZFNNNNN_]
;IFSTR(1,"DAT00_")
;IFSTR(1,"DAT01_")
	a
;ELSE
	b
;ENDIF
	c
;ELSE
;IFSTR(1,"DAT01_")
	d
;ELSE
	e
;ENDIF
;ENDIF
	f
SEP
)"_s;
    EXPECT_EQ(codeOf(routine, {{u"ZZFNNNNN_"_s, {u"FE CONT"_s}}}), u"\tb\n\tc\n\tf\n");
    EXPECT_EQ(codeOf(routine, {{u"ZZFNNNNN_"_s, {u"FE TOTAL"_s}}}), u"\td\n\tf\n");
}

TEST(Compila61, LetsARoutineEndEarly) {
    const QString routine = uR"(BA[ZZFNNNNN_]
	a
%1
	b
<_9_>:
SEP
)"_s;
    const QString cases[][2] = {
        {u"\tc;DEVICE_END"_s, u"\ta\n\tc\nLI00019_:\n"_s},
        {u"\tc;DEVICE_ONLY"_s, u"\tc\nLI00019_:\n"_s},
        {u"\tc;DEVICE_NONE"_s, u"LI00019_:\n"_s},
        {u";DEVICE_CLR\tc"_s, u"\tc\n\tb\nLI00019_:\n"_s},
    };
    for (const auto &[line, code] : cases)
        EXPECT_EQ(codeOf(routine.arg(line), {{u"ZZFNNNNN_"_s, {}}}), code) << line;
}

TEST(Compila61, NamesTheBlockThatCannotBeCompiled) {
    const QString routines = moveRoutine + structureRoutines + uR"(BA[ZZFNNNNN_]
STR(1,"DAT00_")MESSAGE:NO CABE
<_9_>:
SEP
BA[ZMFNNNNN_]
;DEVICE_FUNCTION=<.1.>
SEP
BA[ZDFNNNNN_]
;DEVICE_FUNCTION=[[OTRO]]	<.1.>	
SEP
)"_s;
    const TestBlock loop{u"FRKFNNNN_"_s, {u"VE 10"_s, u"FS TOTAL"_s}};
    const TestBlock never{u"JPCANNNN_"_s, {u"BE [TRUE]"_s, u"AS SI1"_s}, 8, u"HED__"_s};
    TestBlock removed = never;
    removed.instruction = u"JPBANNNN_"_s;
    removed.operands[0] = u"BE [[ QUITAR CODIGO ]]"_s;
    const TestBlock open = structure(u"ABIERTA"_s)[0];
    const TestBlock alternative{u"LEAANNNN_"_s, {u"AS "_s, u"AS "_s}};
    const TestBlock end{u"LPAANNNN_"_s, {u"AS "_s, u"AS "_s}}, loopEnd{u"NXAANNNN_"_s, {}};
    const TestBlock loopOverCont{u"FRKFNNNN_"_s, {u"VE 10"_s, u"FS CONT"_s}};
    const struct {
        QList<TestBlock> blocks;
        QString text;
        int row;
    } cases[] = {
        {{move, {u"ZZFNNNNN_"_s, {u"KE 256"_s}}},
         u"ERROR: LA CONSTANTE 256 NO CABE EN UN BYTE: EL MAXIMO ES 255"_s,
         2},
        {{move, end}, u"ERROR: FALTA EL INICIO DE UN BLOQUE CONDICIONAL"_s, 2},
        {{move, alternative, end}, u"ERROR: FALTA EL INICIO DE UN BLOQUE CONDICIONAL"_s, 2},
        {{open, end, end}, u"ERROR: FALTA EL INICIO DE UN BLOQUE CONDICIONAL"_s, 3},
        {{move, loopEnd}, u"ERROR: FALTA EL INICIO DE UN BLOQUE DE REPETICION"_s, 2},
        {{move, loopOverCont, open}, u"ERROR: FALTA EL FIN DE UN BLOQUE DE REPETICION"_s, 2},
        {{open, loopOverCont, open}, u"ERROR: FALTA EL FIN DE UN BLOQUE CONDICIONAL"_s, 1},
        {{move, {u"ZZFNNNNN_"_s, {u"FE CONT"_s}}}, u"ERROR: NO CABE"_s, 2},
        {{{u"ZZFNNNNN_"_s, {u"KE NADA"_s}}},
         u"ERROR: CONSTANTE NO EXISTENTE. AGREGUELA POR FAVOR: NADA"_s,
         1},
        {{loop, move}, u"ERROR: LA VARIABLE PERTENECE A UN BUCLE FOR"_s, 2},
        {{move, never, move}, u"ERROR: FALTA EL FIN DE UN BLOQUE CONDICIONAL"_s, 2},
        {{move, structure(u"ABIERTA"_s)[0]}, u"ERROR: FALTA EL FIN DE UN BLOQUE CONDICIONAL"_s, 2},
        {{move, removed, move}, u"ERROR: FALTA EL FIN DE UN BLOQUE CONDICIONAL"_s, 2},
        {{removed, {u"LEAANNNN_"_s, {u"AS "_s, u"AS EN1"_s}}},
         u"ERROR: ALTERNATIVA EN UN BLOQUE DE RETIRAR CODIGO"_s,
         2},
        {{{u"ZMFNNNNN_"_s, {u"FE CONT"_s}}},
         u"ERROR: ERROR EN EL FORMATO DEL DISPOSITIVO EDITABLE ... CORRIJALO"_s,
         1},
        {{{u"ZDFNNNNN_"_s, {u"FE CONT"_s}}},
         u"ERROR: EL DISPOSITIVO EDITABLE NO EXISTE ... EDITELO"_s,
         1},
        {{move, {u"XXFNNNNN_"_s, {}}, move},
         u"ERROR: NO HAY RUTINA PARA EL DISPOSITIVO [XXFNNNNN_]"_s,
         2},
    };
    for (const auto &[blocks, text, row] : cases) {
        TestProgram program;
        program.useTemplate(u";INCLUDE CODE_MAP=1\nSEP\n"_s);
        program.useRoutines(routines);
        program.add(1, blocks);
        const CompileResult result = program.compiler.compile();
        EXPECT_EQ(result.text, text);
        EXPECT_EQ(result.failedRow, row) << text;
        program.code();
        EXPECT_TRUE(program.programa.marks.Compilable);
    }
}

TEST(Compila61, RemovesTheCodeThatTheUserDoesNotWant) {
    QList<TestBlock> blocks = {
        {u"JPBANNNN_"_s, {u"BE [[ QUITAR CODIGO ]]"_s, u"AS SI1"_s}, 8, u"HED__"_s},
        move,
        {u"LPAANNNN_"_s, {u"AS "_s, u"AS EI1"_s}}};
    EXPECT_EQ(codeOf(moveRoutine + structureRoutines, blocks), u"");
    blocks[0].instruction = u"JPCANNNN_"_s;
    EXPECT_EQ(codeOf(moveRoutine + structureRoutines, blocks), codeOf(moveRoutine, {{}, move}));
}

TEST(Compila61, GathersLinkedConditionsIntoOneBlock) {
    const QString routine = uR"(BB[IFBBBANN_]
HAB(1,1)
HAB(2,1)
HAB(3,1)
		BSET	0,FLAG0_
<_1_>:
;DEVICE_OUT=BMX
<_9_>:
SEP
)"_s;
    TestBlock first{u"LABBNNNN_"_s, {u"BE ABIERTA"_s, u"BE ABIERTA"_s}};
    first.operands.resize(5, u"NN "_s);
    first.operands.append(u"NN LINKED_IF"_s);
    TestBlock second = first;
    second.level = 10;
    EXPECT_EQ(codeOf(routine, {first, second}), uR"(		BRCLR	3,DAT00_,LI00021_
		BRCLR	3,DAT00_,LI00021_
		BRCLR	3,DAT00_,LI00021_
		BSET	0,FLAG0_
LI00021_:
LI00029_:
)");
}

TEST(Compila61, ChoosesAmongBlocksByATable) {
    const QString routine = uR"(BM[SLBFNNNN_]
HAB(1,*):		BRCLR	<.1.>,<_*_>
;SELECT:CASE
<_9_>:
SEP
MA[MVfFNNNN_]
		LDA	,X
		STA	<.2.>
<_9_>:
SEP
)"_s;
    TestProgram program;
    program.useTemplate(u";INCLUDE CODE_MAP=1\nSEP\n;INCLUDE TAB_SELECT\nSEP\n"_s);
    program.useRoutines(routine + structureRoutines);
    const QString item = u"FS [_[ ITEM 00 ]_]"_s;
    TestBlock commentedOut{u"MVFFNNNN_"_s, {u"FE TOTAL"_s, item}};
    commentedOut.comment = u";"_s;
    program.add(1, {{u"SLBFNNNN_"_s, {u"BE ABIERTA"_s, u"FE CONT"_s}, 8, u"HED__"_s},
                    {u"MVFFNNNN_"_s, {u"FE CONT"_s, u"FS TOTAL"_s}},
                    commentedOut,
                    {u"LPAANNNN_"_s, {u"AS "_s, u"AS EC1"_s}}});
    EXPECT_EQ(program.compiler.compile().text, u"Compilacion Exitosa");
    EXPECT_EQ(program.code(), uR"(		BRCLR	3,DAT00_,LI0001E_
		LDX	DAT00_
		CPX	#!2
		BHS	LI0001E_
LI00011_:	CPX	#!1
		BEQ	LI0001E_
		CLRH
		LDX	TSL0001_,X
LI00019_:
		LDA	,X
		STA	DAT01_
LI00029_:
LI0001E_:
LI00049_:
TSL0001_:	DC.B	DAT00_
		DC.B	0
)");
}

TEST(Compila61, CallsModulesAndEditableDevices) {
    TestProgram program;
    program.useTemplate(u";INCLUDE CODE_MAP=1\n"_s);
    program.useRoutines(uR"(BA[MEFXFNNN_]
HAB(1,9):		BRCLR	<.1.>,<_9_>
;DEVICE_FUNCTION=<.3.>	<.2.>	<.4.>	<.8.>	
;DEVICE_OUT=MMM
<_9_>:
SEP
)"_s);
    program.sistema.Interfaz(0, row::modules, u"AXN:PROMEDIO"_s);
    program.programa.Devices = uR"([[DOBLE]]
		LDA	[<ARG1>]
		LSLA

What it is for.
[[OTRO]]
)"_s.replace(u"\n"_s, u"\r\n"_s);
    const QString result = u"FS [[ DATO ]]"_s;
    program.add(1, {{u"MEFXFNNN_"_s, {u"FE CONT"_s, u"XE [[DOBLE]]"_s, result}},
                    {u"MEFXFNNN_"_s, {u"FE CONT"_s, u"XE PROMEDIO"_s, result}}});
    EXPECT_EQ(program.compiler.compile().text, u"Compilacion Exitosa");
    EXPECT_EQ(program.code(), uR"(		LDA	DAT00_
		LSLA
LI00019_:
		LDA	DAT00_
		JSR	RUT161_
		TXA
LI00029_:
)");
}

TEST(Compila61, ReachesForVariablesBeyondTheDirectPage) {
    TestProgram program;
    program.sistema.set(cell::unifiedMemory, u"1"_s);
    program.useTemplate(uR"(VECTRS_:
		ORG	$00FF
DAT00_:		DS.B	1
DAT01_:		DS.B	2
SEP
;INCLUDE CODE_MAP=1
SEP
)"_s);
    program.useRoutines(uR"(BA[CLFFNNNN_]
		CLR	<.1.>
		CLR	<.2.>
SEP
)"_s);
    program.add(1, {{u"CLFFNNNN_"_s, {u"FE CONT"_s, u"FS TOTAL"_s}}});
    EXPECT_EQ(program.compiler.compile().text, u"Compilacion Exitosa");
    EXPECT_TRUE(program.code().endsWith(u"\t\tCLR\tDAT00_\n\t\tCLRA\n\t\tSTA\tDAT01_\n"))
        << program.code();
}

TEST(Compila61, ReportsSettingsThatCannotStand) {
    const struct {
        QList<std::pair<Cell, QString>> cells;
        QString text;
    } cases[] = {
        {{{{group::communication, row::normalGroup}, u"C"_s}, {cell::serial2Mode, u"1"_s}},
         u"ERROR: FALTA ASIGNAR EL BUFFER DE RECEPCION (SERIAL SC2)"_s},
        {{{{group::communication, row::normalGroup}, u"C"_s},
          {cell::serial2Mode, u"4"_s},
          {cell::serial2ReceiveBuffer, u"BUFFER"_s}},
         u"ERROR: FALTA ASIGNAR BANDERA DE RECEPCION DE TRAMA (SERIAL SC2)"_s},
        {{{{group::communication, row::normalGroup}, u"C"_s}, {cell::serial2Mode, u"2"_s}},
         u"ERROR: FALTA ASIGNAR EL BUFFER DE TRANSMISION (SERIAL SC2)"_s},
        {{{cell::lowVoltageBit, u"3,PORTA"_s}},
         u"ERROR: FALTA PEGAR PUERTO BAJO VOLTAJE EN ESTRUCTURA (ENTRADAS DIGITALES)"_s},
        {{{{group::frequency, row::fastGroup}, u"100"_s},
          {{group::inputPorts, row::fastGroup}, u"AZ"_s}},
         u"ERROR: FALTA ELEGIR EL PIN DE DETECCION DE BAJO VOLTAJE"_s},
        {{{{0, row::modules}, u"A"_s}},
         u"ERROR: INCORRECTO EL NOMBRE DEL PRIMER MODULO FUNCIONAL"_s},
        {{{{group::tracing, row::fastGroup}, u"1"_s},
          {{group::frequency, row::fastGroup}, u"299"_s}},
         u"ERROR: LA VELOCIDAD DE LA TAREA DE TRAZADO ESTA FUERA DE RANGO"_s},
        {{{{group::display, row::fastGroup}, u"1"_s}},
         u"ERROR: NO HAY FORMATOS DEFINIDOS. DIGITE ALGUNOS ..."_s},
        {{{{group::frequency, row::fastGroup}, u"65"_s}},
         u"ERROR: VELOCIDAD DEL PROGRAMA MENOR QUE 66"_s},
        {{{{group::frequency, row::fastGroup}, u"66"_s}}, u"Compilacion Exitosa"_s},
    };
    for (const auto &[cells, text] : cases) {
        TestProgram program;
        program.sistema.set(cell::communicationPorts, u"C"_s);
        for (const auto &[cell, value] : cells)
            program.sistema.set(cell, value);
        EXPECT_EQ(program.compiler.compile().text, text);
    }
}

TEST(Compila61, CompilesOnceAtATimeAndOnlyWhatHasChanged) {
    TestProgram program;
    program.useTemplate(
        u";SET <2045> = (<#2045> + 1)\n;IF <#2045> == 3\n;MESSAGE:TRES\n;ENDIF\nSEP\n"_s);
    Compila61 &compiler = program.compiler;
    QStringList meanwhile;
    QObject::connect(&program.bench.workbench.busy, &Busy::changed, [&](bool held) {
        if (held)
            meanwhile.append(compiler.compile().text);
    });

    compiler.Iniccompilador(); // the first compile of a program runs twice
    EXPECT_EQ(compiler.compile().text, u"Compilacion Exitosa");
    EXPECT_EQ(program.sistema.Interfaz(20, 45), u"2");
    EXPECT_EQ(compiler.compile().text, u"ERROR: TRES");
    EXPECT_THAT(meanwhile.first().toStdString(), testing::StartsWith("ERROR: Espere"));

    program.programa.marks.Compilable = false;
    EXPECT_EQ(compiler.compile().text, u"ERROR: TRES");
    EXPECT_EQ(program.sistema.Interfaz(20, 45), u"3");
}
