#include "libraries/hmi/hmi_program.h"
#include "model/program/instruction_codes.h"
#include "support/test_workbench.h"
#include "workbench/commands.h"

// What cannot be built, and what the rest costs.

namespace {

const QString twoLines = wired::lcd + u"0,60=32 "_s;

TEST(DisplayAndKeypad, SayWhatCannotWork) {
    const QString &digits = wired::digits, &matrix = wired::matrix;
    const QString entering = matrix + u"10,41= 10,42=1 "_s;
    const QString traced = u"27,56=5 2,41=1 0,45=W 1,45=G "_s;
    const struct {
        QString cells;
        const char *refusal;
        QString blocks = {}, format = u"(0)"_s;
    } cases[] = {
        {twoLines + u"14,60=T"_s, "LOS PANELES ESK NO ESTAN DISPONIBLES"},
        {twoLines + u"12,20=LUZ"_s, "EL PIN B4 TIENE DOS USOS"},
        {twoLines + u"12,18=BOTON"_s, "EL PIN B4 TIENE DOS USOS"},
        {twoLines + u"9,55=B4 4,42=Z"_s, "EL PIN B4 TIENE DOS USOS"},
        {matrix + u"16,18=BOTON 16,22=1"_s, "EL PIN C0 TIENE DOS USOS"},
        {digits + matrix + u"25,44=B"_s, "EL PIN B4 TIENE DOS USOS"},
        {twoLines + matrix + u"25,44=B 26,44=1"_s, "EL PIN B1 TIENE DOS USOS"},
        {twoLines + u"0,60=82"_s, "EL DISPLAY NO PUEDE TENER TANTOS CARACTERES"},
        {wired::lcd + u"1,59=63"_s, "EL DISPLAY NO PUEDE TENER TANTOS CARACTERES"},
        {digits + u"4,59=9"_s, "EL DISPLAY NO PUEDE TENER TANTOS CARACTERES"},
        {twoLines + u"18,59=2,4,5,6"_s, "LOS BITS DE DATOS DEL DISPLAY NO SON VALIDOS"},
        {twoLines + u"18,59="_s, "LOS BITS DE DATOS DEL DISPLAY NO SON VALIDOS"},
        {twoLines + u"17,59=C"_s, "LOS BITS DE DATOS DEL DISPLAY NO SON VALIDOS"},
        {twoLines + u"10,60=8"_s, "LOS BITS DE DATOS DEL DISPLAY NO SON VALIDOS"},
        {digits + u"19,59=0,1,1,2"_s, "LOS BITS DE BARRIDO DEL DISPLAY NO SON VALIDOS"},
        {digits + u"22,59=3 25,59=COMA"_s, "LOS BITS DEL PUNTO DEL DISPLAY NO SON VALIDOS"},
        {matrix + u"30,44=0,1,2,3,4"_s, "LOS BITS DE RETORNO DEL TECLADO NO SON VALIDOS"},
        {matrix + u"30,44=0-3"_s, "LOS BITS DE RETORNO DEL TECLADO NO SON VALIDOS"},
        {digits + u"9,41= 9,42=1"_s, "EL DISPLAY NECESITA UNA TAREA DE AL MENOS 200 HZ"},
        {u"9,42=1 2,60=8 13,59=0 13,60=A"_s, "EL DISPLAY NECESITA UNA TAREA DE AL MENOS 300 HZ"},
        {twoLines + u"11,60="_s, "FALTA ELEGIR EL PIN DE MODO DEL DISPLAY"},
        {twoLines + u"23,59=NADIE"_s,
         "NO EXISTE EL NOMBRE QUE TIENE LA BANDERA DE APAGADO DEL DISPLAY (NADIE)"},
        {twoLines + u"24,60=B0"_s, "FALTA ELEGIR LA RUTINA DE SALIDA DEL DISPLAY"},
        {matrix + u"0,44=F 5,44=F"_s, "F ESTA EN DOS REGISTROS DEL TECLADO"},
        {matrix + u"15,44=13,0,1A"_s, "EL ARREGLO DE CODIGOS DEL TECLADO NO ES VALIDO: 1A"},
        {matrix + u"25,44=X"_s, "FALTA ELEGIR LA RUTINA DEL TECLADO"},
        {u"10,41=1 26,44=0,1,2,3"_s, "FALTA ELEGIR LA RUTINA DEL TECLADO"},
        {matrix + u"25,44="_s, "FALTA ELEGIR EL PUERTO DE BARRIDO DEL TECLADO"},
        {twoLines + u"8,59=F 8,60=(TOPE) 0,31=TOPE 0,32=256"_s,
         "EL LIMITE DEL DESPLAZAMIENTO DEBE"},
        {matrix + u"28,44=B"_s, "EL PUERTO DE RETORNO DEL TECLADO NO TIENE PULL-UPS"},
        {matrix + u"19,44=126"_s, "EL RETARDO DE FIJACION DEL TECLADO ES DEMASIADO LARGO"},
        {twoLines, "EL FORMATO 00 TIENE MAS DE 8 VALORES", {}, u"(0)"_s.repeated(9)},
        {twoLines, "EL FORMATO 00 TIENE UN VALOR DE MAS DE 4 CIFRAS", {}, u"BAR (##0.00)"_s},
        {twoLines, "EL FORMATO 00 TIENE UN VALOR AL QUE LE FALTA SU", {}, u"T (##0 H (##0)"_s},
        {twoLines, "Compilacion Exitosa", {}, u"BAR (#0.00)0#"_s},
        {twoLines, "Compilacion Exitosa", {}, u"(A (##0) (0"_s},
        {twoLines, "EL FORMATO 00 TIENE UN CARACTER QUE NO SE PUEDE MOSTRAR", {}, u"AÑO"_s},
        {wired::lcd + u"0,59=4"_s, "EL FORMATO 00 TIENE UN VALOR QUE NO CABE", {}, u"T=(###)"_s},
        {wired::lcd + u"0,59=4"_s, "EL FORMATO 00 TIENE UN VALOR QUE NO CABE", {}, u"TOTAL(0)"_s},
        {wired::lcd + u"0,59=4"_s, "Compilacion Exitosa", {}, u"(#.##) (A)"_s},
        {twoLines + u"1,65=(0)(0)(0)(0)(0)(0)(0)(0)(0)"_s, "Compilacion Exitosa"},
        {twoLines + u"1,65=AÑO"_s, "Compilacion Exitosa", u"VSBO TRUE, [00]"_s},
        {twoLines + u"1,65=AÑO"_s, "EL FORMATO 01 TIENE UN CARACTER", u"VSBO TRUE, [01]"_s},
        {twoLines + u"1,65=AÑO"_s, "EL FORMATO 01 TIENE UN CARACTER", u"MVWW [FORMATO_1], W"_s},
        {twoLines + u"29,60=298~{ASCII}"_s, "EL CARACTER DE ENMASCARAMIENTO DEL DISPLAY DEBE"},
        {twoLines + u"7,60=*"_s, "EL CARACTER DE JUSTIFICACION DEL DISPLAY DEBE"},
        {twoLines + u"16,60=SI"_s, "VALOR NO VALIDO EN VER VECTORES"},
        {digits + u"20,60=NO"_s,
         "VALOR NO VALIDO EN LOGICA DE SEGMENTOS / BARRIDO DEL DISPLAY (NO)"},
        {matrix + u"29,44=01"_s, "VALOR NO VALIDO EN PULL_UPS PARA EL RETORNO DEL TECLADO (01)"},
        {matrix + u"27,44=NO"_s, "VALOR NO VALIDO EN LOGICA DEL BARRIDO DEL TECLADO (NO)"},
        {matrix + u"29,44=SI 10,41="_s, "Compilacion Exitosa"},
        {twoLines + u"25,60=COMA"_s, "EL DISPLAY NO TIENE ESTE PUNTO", u"STBB TRUE, [COMA]"_s},
        {digits + u"26,60=COMA 4,59=3 19,59=0,1,2"_s, "EL DISPLAY NO TIENE ESTE PUNTO",
         u"STBB TRUE, [COMA]"_s},
        {twoLines + u"22,60=160"_s, "EL FORMATO 00 TIENE UN CARACTER QUE NO SE PUEDE MOSTRAR"},
        {twoLines, "márquelo como extendido", u"VSfO W, [VISUAL_0]"_s},
        {matrix, "FALTA CONFIGURAR EL DISPLAY", u"VSBO TRUE, [00]"_s},
        {u"9,41=1"_s, "FALTA CONFIGURAR EL DISPLAY", u"VSBO TRUE, [00]"_s},
        {twoLines, "FALTA CONFIGURAR EL TECLADO", u"DDBW TRUE, W"_s},
        {twoLines, "FALTA CONFIGURAR LAS PLANILLAS", u"MEFX F, [RUTINA_LOADVIS]"_s},
        {matrix, "EL DIGITADOR NO PUEDE ESTAR EN UNA TAREA MAS LENTA", u"DDBW TRUE, W"_s},
        {matrix + u"4,44=BITS"_s, "B1 SOLO DURA UNA VUELTA DEL TECLADO", u"STBB B1, B2"_s},
        {matrix + u"13,44=F"_s, "F SOLO DURA UNA VUELTA DEL TECLADO", u"MVFF F, G"_s},
        {entering + u"13,44=F"_s, "Compilacion Exitosa", u"MVFF F, G"_s},
        {matrix + u"12,44=F"_s, "Compilacion Exitosa", u"MVFF F, G"_s},
        {matrix + twoLines + u"13,44=F"_s, "Compilacion Exitosa",
         u"VSFO F, [VISUAL_0]; MKKF 0, F"_s},
        {twoLines + u"1,65=."_s, "EL FORMATO NO EXISTE", u"VSBO TRUE, [01]"_s},
        {twoLines, "FALTA ELEGIR EL VISUALIZADOR. NINGUN FORMATO TIENE [VISUAL_1]",
         u"VSFO F, [VISUAL_1]"_s},
        {twoLines + u"1,65=(0)(0)(0)(0)(0)(0)(0)(0)(0)"_s, "NINGUN FORMATO TIENE [VISUAL_8]",
         u"VSFO F, [VISUAL_8]"_s},
        {twoLines, "ESTE OPERANDO DEBE SER UNA VARIABLE O UN VECTOR",
         u"VSFO [FORMATO_0], [VISUAL_0]"_s},
        {twoLines, "ESTE OPERANDO DEBE SER UNA VARIABLE, NO UN REGISTRO", u"VSFO A, [VISUAL_0]"_s},
        {entering, "LA CANTIDAD DEBE SER MAYOR QUE CERO", u"DHKW 0, T"_s},
        {entering, "EL TEXTO NECESITA AL MENOS DOS BYTES", u"DAKW 1, T"_s},
        {entering, "ES MUY CORTO. BYTES QUE NECESITA: 2", u"DDBW TRUE, F"_s},
        {entering, "ES MUY CORTO. BYTES QUE NECESITA: 3", u"DTCW TRUE, W"_s},
        {entering, "ES MUY CORTO. BYTES QUE NECESITA: 3", u"DHKW 5, W"_s},
        {entering, "ES MUY CORTO. BYTES QUE NECESITA: 2", u"DDBW TRUE, {{:T:}+!7}"_s},
        {entering + u"0,31=TOPE 0,32=5"_s, "ES MUY CORTO. BYTES QUE NECESITA: 5",
         u"DABKW TRUE, (TOPE), LEJOS"_s},
        {entering + u"0,31=TOPE 0,32=$10"_s, "ES MUY CORTO. BYTES QUE NECESITA: 16",
         u"DAKW (TOPE), T"_s},
        {entering, "Compilacion Exitosa", u"DGBW TRUE, F; DHKW 8, LEJOS; DAKW 2, {{:T:}+!6}"_s},
        {traced + u"9,41=1 2,60=4 13,59=0 13,60=E"_s, "TRAZADO. EL PUERTO SERIAL ESTA OCUPADO"},
        {traced + u"9,41=1 2,60=4 13,59=0 13,60=E 30,56=A1"_s, "Compilacion Exitosa"},
        {traced + u"9,41=1 2,60=4 13,59=0 13,60=A"_s, "Compilacion Exitosa"},
    };
    for (const auto &c : cases) {
        HmiProgram program(c.cells, {c.format});
        if (!c.blocks.isEmpty())
            program.draw(c.blocks);
        EXPECT_THAT(program.build().toStdString(), testing::HasSubstr(c.refusal)) << c.cells;
    }
}

/// The normal group reads the keypad a hundred times in a second.
TEST(DisplayAndKeypad, KeysAreNotEnteredInAnInterruptThatMissesThem) {
    const struct {
        const char *rate, *result;
    } cases[] = {{"80", "EL DIGITADOR NO PUEDE ESTAR EN UNA TAREA MAS LENTA"},
                 {"200", "Compilacion Exitosa"}};
    for (const auto &[rate, result] : cases) {
        HmiProgram program(
            wired::matrix
            + u"10,41= 10,42=1 9,70=VELOZ 0,48=1 1,48=%1"_s.arg(QLatin1StringView(rate)));
        program.set(group::routines, row::fastGroup, u"VELOZ"_s);
        program.draw(u"DDBW TRUE, W"_s, segment::routines);
        EXPECT_THAT(program.build().toStdString(), testing::HasSubstr(result));
    }
}

TEST(DisplayAndKeypad, TheAssemblerRefusesAVariableThatIsTooFar) {
    const QString ways[] = {u"VSFO LEJOS, [VISUAL_0]"_s,
                            u"VSFO [PUERTO_A], [VISUAL_0]"_s,
                            u"SCFA F, SC; VSFO F, [VISUAL_0]; VSFO LEJOS, ITEM; LPAA -, EC"_s,
                            {}};
    for (const QString &blocks : ways) {
        HmiProgram program(twoLines, {u"(0)"_s});
        program.draw(u"MKKF 1, F; MKKF 1, G"_s);
        if (blocks.isEmpty())
            program.set({{{group::display, row::fastGroup}, u"2"_s},
                         {{0, row::dataSheets}, u"01[FORMATO_0]"_s},
                         {{1, row::dataSheets}, u"DFLEJOS"_s}});
        else
            program.draw(blocks);
        Workbench &workbench = program.bench.workbench;
        workbench.assembler = QStringLiteral(ZVD_AHC08);
        workbench.servicios.path = program.bench.folder.filePath(u"X.Zvd"_s);
        const std::optional<BuildFailure> failure = Generarcodhex(workbench);
        ASSERT_TRUE(failure);
        EXPECT_THAT(failure->message.toStdString(),
                    testing::EndsWith("El visualizador solo llega a los primeros 64 bytes de las "
                                      "variables: márquelo como extendido en los Recursos del "
                                      "Display"));
    }
}

TEST(DisplayAndKeypad, EveryFormOfTheirBlocksAssembles) {
    HmiProgram program(twoLines + wired::matrix + u"10,41= 10,42=1 16,59=0"_s, {u"(0)"_s});
    const QHash<QChar, QString> operands = {{u'B', u"B0"_s},         {u'C', u"B0"_s},
                                            {u'K', u"4"_s},          {u'F', u"F"_s},
                                            {u'O', u"[VISUAL_0]"_s}, {u'R', u"[VISUAL_0]"_s}};
    for (const QString &code : instructionCodes().keys()) {
        if (!code.contains(QRegularExpression(u"^(VS|D[HADGT])"_s)))
            continue;
        const QString kinds = code.sliced(2).section(u'N', 0, 0);
        QStringList names;
        for (const QChar kind : kinds)
            names += operands.value(kind, u"T"_s);
        if (kinds == u"BO" || kinds == u"CO")
            names.last() = u"[00]"_s;
        program.draw(code.first(2) + kinds + u' ' + names.join(u", "));
    }
    program.chip();
}

TEST(DisplayAndKeypad, ADisplayInNoGroupCostsNothingAndKeepsItsSettings) {
    const QString latched = u"5,59=4 17,60=D 19,59=0,1,2,3 12,59=0 12,60=C 13,59=1 13,60=C "
                            "14,59=2 14,60=C 0,111=01[FORMATO_0] 1,111=DFG"_s;
    for (const QString &cells : {latched, QString()}) {
        HmiProgram program(cells, {u"H(###)"_s});
        const QString latchPort = program.sistema[cell::displayEnablePort];
        EXPECT_EQ(program.size(), HmiProgram({}).size());
        EXPECT_EQ(program.sistema[cell::firstDisplayFormat], u"H(###)");
        EXPECT_EQ(program.sistema[cell::displayEnablePort], latchPort);
    }
}

TEST(DisplayAndKeypad, CostWhatIsUsed) {
    const QString toVariable = u"9,41=1 3,59=4 3,60=COPIA "_s;
    const struct {
        QString cells, format, blocks;
        int flash, ram, cycles; ///< the RAM with the four bytes that they share with the blocks
    } cases[] = {
        {toVariable, u"HOLA"_s, {}, 49, 7, 55},
        {toVariable, u"(####)"_s, {}, 175, 13, 426},
        {wired::lcd + u"0,60=4"_s, u"HOLA"_s, {}, 185, 9, 209},
        {u"9,41=1 2,59=4 12,59=1 12,60=A 13,59=2 13,60=A"_s, u"HOLA"_s, {}, 67, 7, 225},
        {u"9,41=1 2,60=4 13,59=2 13,60=A"_s, u"HOLA"_s, {}, 96, 9, 75},
        {wired::digits, u"HOLA"_s, {}, 164, 9, 150},
        {wired::matrix + u"13,44=F"_s, {}, {}, 212, 10, 809},
        {wired::matrix + u"13,44=F"_s, {}, u"DDBW TRUE, W"_s, 291, 11, 817},
        {wired::matrix + u"13,44=F"_s, {}, u"DAKW 8, T"_s, 432, 16, 831},
    };
    const auto [bareFlash, bareRam] = HmiProgram({}).size();
    for (const auto &c : cases) {
        SCOPED_TRACE((c.cells + c.format + c.blocks).toStdString());
        HmiProgram program(c.cells, {c.format});
        if (!c.blocks.isEmpty())
            program.draw(c.blocks, segment::fastTask(0));
        const auto [flash, ram] = program.size();
        EXPECT_LE(flash - bareFlash, c.flash);
        EXPECT_LE(ram - bareRam, c.ram);
        TestChip chip = program.chip();
        gp32::Keys keys = wired::matrixOn(chip);
        chip.run(100ms);
        keys.press(15);
        EXPECT_LE(longestStep(chip, c.format.isEmpty() ? u"TECLADO_"_s : u"DISPLAY_"_s, 100),
                  c.cycles);
    }
}

} // namespace
