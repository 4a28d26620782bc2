#include "ahc08/assembler.h"
#include "build/assembler/assembler_run.h"
#include "build/resources/converter_channel.h"
#include "libraries/hmi/hmi_program.h"
#include "platform/codepage.h"
#include "workbench/build_failure.h"

// Each operand fits what its name stands for, or the build says so in the user's words and shows
// the block.

namespace {

const QString names =
    u"1,83=OTRO 1,84=4 2,83=MEDIO 2,84=150 3,83=GRANDE 3,84=60 0,49=FIJO 0,50=4:ABCD "
    "0,9=TABLA 1,9=1 2,9=2 34,9=8~Bits 24,41=MOTOR 14,41=SUMA 0,31=TOPE 0,32=5 1,31=VACIA "
    "2,31=RARA 2,32=FAROL 3,31=MENOS 3,32=-1 0,77=NADA 9,27=PERDIDO 10,27=SUELTA 18,27=5 "
    "19,27=PUERTO 0,36=AXN:MEDIA "
    "1,36=NNN:SUELTO 2,36=DAN:DOBLE 1,49=HUECO 1,50=0: 2,49=LETRAS 2,50=0:AB "_s;

struct OperandProgram : HmiProgram {
    explicit OperandProgram(const QString &cells = {}) : HmiProgram(names + cells) {
        sistema.Interface(0, 0, u"PARADO"_s);
        programa.Devices = u"[[MAYOR]]\r\n\t\tLDA\t[<ARG1>]\r\n\t\tCMP\t[<ARG2>]\r\n"
                           "\t\tSTA\t[<ARG3>]\r\n\r\n[[UNO]]\r\n; Antes, [<ARG2>]\r\n"
                           "\t\tINC\t[<ARG1>]\t; no [<ARG3>]\r\n\r\n[[FIN_DISPOSITIVOS]]\r\n"_s;
    }

    /// What "Generar HEX" says, behind the row that it shows. Empty: there is an image.
    std::string complaint() {
        const QString compiled = build();
        const CompileResult &result = compiler.result();
        if (!result.succeeded)
            return std::to_string(result.failedRow) + ' ' + compiled.toStdString();
        const QString code = compiler.code();
        const std::string source = toCodePage(code).toStdString();
        for (const auto &[line, text] : ahc08::assemble(source).problems) {
            const BuildFailure failure =
                failureAt({int(line) + 1, fromCodePage(QByteArray::fromStdString(text)),
                           code.split(lineEnd)[qsizetype(line)]},
                          code, programa, bench.workbench.prepared.aliases);
            return std::to_string(failure.where) + ' ' + failure.message.toStdString();
        }
        return {};
    }
};

TEST(Operands, ThatDoNotFitAreRefusedAtTheirBlock) {
    const std::pair<const char *, const char *> cases[] = {
        {"LLBM TRUE, F", "F ES UNA VARIABLE, Y ESTE DISPOSITIVO NECESITA UNA RUTINA"},
        {"LLBM TRUE, LEJOS", "LEJOS ES UN VECTOR"},
        {"LLBM TRUE, PARADO", "PARADO ES UN ESTADO"},
        {"SCFA F, SC; LLBM TRUE, RUTINA; LLBM ITEM, TABLA; LPAA -, EC", "TABLA ES UNA TABLA"},
        {"MXKF 1, RUTINA", "RUTINA ES UNA RUTINA, Y ESTE DISPOSITIVO NECESITA UNA VARIABLE"},
        {"MXFF PARADO, F", "PARADO ES UN ESTADO"},
        {"MXFF B0, F", "B0 ES UN BOOLEANO"},
        {"MTFMF F, SUELTO, F", "SUELTO ES UNA RUTINA"},
        {"STBB TRUE, LEJOS", "LEJOS ES UN VECTOR, Y ESTE DISPOSITIVO NECESITA UN BOOLEANO"},
        {"MKKF B0, F", "B0 ES UN BOOLEANO, Y ESTE DISPOSITIVO NECESITA UNA CONSTANTE"},

        {"MXKF 1, {{:LEJOS:}+!4}", "LEJOS TIENE 4 BYTES, Y ESTE DISPOSITIVO LLEGA HASTA EL 5"},
        {"MXKF 1, {{:LEJOS:}+!4,X}", "LEJOS TIENE 4 BYTES"},
        {"MXDW 1, {{:LEJOS:}+!3}", "LEJOS TIENE 4 BYTES"},
        {"MQKKW 1, 8, LEJOS", "LLEGA HASTA EL 8"},
        {"MQKKW 1, (TOPE), LEJOS", "LLEGA HASTA EL 5"},
        {"MQKKW 1, {{:(TOPE):}+!1}, LEJOS", "LLEGA HASTA EL 6"},
        {"MQKKW 1, {{:(TOPE):} * !2}, LEJOS", "LLEGA HASTA EL 10"},
        {"DSFKW F, {{:(TOPE):} * !2}, LEJOS", "LLEGA HASTA EL 11"},
        {"MQKKW 1, 17 - 9 / 3 * 4, LEJOS", "LLEGA HASTA EL 5"},
        {"MQKKW 1, (MENOS), LEJOS", "LLEGA HASTA EL 255"},
        {"MQKKW 1, {{:(TOPE):}-!5}, LEJOS", "LA CANTIDAD DEBE SER MAYOR QUE CERO"},
        {"WHKF {{:(TOPE):} - !7}, F; WHAA -, Q", "LA CANTIDAD DEBE SER MAYOR QUE CERO"},
        {"DSFKW F, {{:(TOPE):} - !7}, LEJOS", "LLEGA HASTA EL 255"},
        {"MQBKKW B0, 1, 8, LEJOS", "LLEGA HASTA EL 8"},
        {"MQWKW T, 5, LEJOS", "LEJOS TIENE 4 BYTES"},
        {"MQwKW T, 5, LEJOS", "LEJOS TIENE 4 BYTES"},
        {"DSFKW F, 4, LEJOS", "LLEGA HASTA EL 5"},
        {"MXFF {{:TABLA:}+!2}, F", "TABLA TIENE 2 BYTES"},
        {"MXKF 1, {{:NADIE:}+!2}", "NO EXISTE EL NOMBRE NADIE"},
        {"MXFF {{:FIJO:}+!4}, F", "FIJO TIENE 4 BYTES"},
        {"MXFF HUECO, F", "HUECO TIENE 0 BYTES, Y ESTE DISPOSITIVO LLEGA HASTA EL 1"},
        {"MXFF {{:HUECO:},X}, F", "HUECO TIENE 0 BYTES"},
        {"MTFMF F, HUECO, F", "HUECO TIENE 0 BYTES"},
        {"MXFF {{:LETRAS:}+!2}, F", "LETRAS TIENE 2 BYTES"},
        {"MXDW 1, [ RESET_FLAGS ]", "[ RESET_FLAGS ] TIENE 1 BYTE, Y ESTE DISPOSITIVO LLEGA"},
        {"ADWWW T, T, [PUERTO_E]", "[PUERTO_E] TIENE 1 BYTE"},
        {"ADWWW [PUERTO_E], T, T", "[PUERTO_E] TIENE 1 BYTE"},
        {"MVWW [TIM1_MODULOL], T", "[TIM1_MODULOL] TIENE 1 BYTE"},

        {"MEFXF F, MAYOR, TABLA", "NO PUEDE ESCRIBIR EN LA FLASH"},
        {"MEFXFF F, MAYOR, G, FIJO", "NO PUEDE ESCRIBIR EN LA FLASH"},
        {"MXFF F, [PARAMS_ADC]", "NO PUEDE ESCRIBIR EN LA FLASH"},
        {"RTBFKB B0, TABLA, 4, B1", "NO PUEDE ESCRIBIR EN LA FLASH"},

        // They would be the addresses of ports.
        {"GTFFB F, (TOPE), B0", "(TOPE) NO ES UNA VARIABLE"},
        {"ADWWW T, T, [NO_VECTOR]", "[NO_VECTOR] NO ES UNA VARIABLE"},
        {"MVfF [NO_VECTOR], F", "[NO_VECTOR] NO ES UNA VARIABLE"},

        {"MKKF (VACIA), F", "(VACIA) NO TIENE VALOR"},
        {"MKKF <NADA>, F", "<NADA> NO TIENE VALOR"},
        {"MKKF (RARA), F", "NO EXISTE EL NOMBRE FAROL"},
        {"MBBB SUELTA, B1", "FALTA EL BYTE DE LA BANDERA SUELTA: PERDIDO NO EXISTE"},
        {"MBBB PUERTO, B1", "FALTA EL BYTE DE LA BANDERA PUERTO: 5 NO EXISTE"},
        {"MEWXF {{:GRANDE:},X}, DOBLE, F", "NO PUEDE SER INDEXADO"},
        {"MEFX F, MAYOR", "EL DISPOSITIVO MAYOR NECESITA 3 OPERANDOS"},
        {"PLBKTFB B0, 10, 1CLOCK, {{:GRANDE:},X}, B1", "NO PUEDE USAR GRANDE DE ESTA FORMA"},
    };
    for (const auto &[blocks, refusal] : cases) {
        OperandProgram program;
        program.draw(u"MXKF 1, F; "_s
                     + QString::fromLatin1(blocks).replace(u"1CLOCK"_s, u"1,CLOCK_"_s));
        const std::string complaint = program.complaint();
        EXPECT_THAT(complaint, testing::HasSubstr(refusal)) << blocks;
        EXPECT_THAT(complaint, testing::Not(testing::StartsWith("0"))) << blocks;
    }
}

TEST(Operands, NameTheServiceThatIsSwitchedOff) {
    OperandProgram program;
    program.set(group::timing, row::normalGroup, {});
    program.draw(u"PLBKTFB B0, 10, 1,CLOCK_, F, B1"_s);
    EXPECT_THAT(program.complaint(), testing::HasSubstr("LA BASE DE TIEMPO ESTA DESACTIVADA"));
}

TEST(Operands, OfTheSamplerAreNamedToo) {
    const std::pair<QString, const char *> cases[] = {
        {u"10 SUBRUTINA =>"_s, "0 ERROR: FALTA ELEGIR LO QUE ESPERA EL MUESTREADOR"},
        {u"8 DISPOSITIVO=>"_s, "0 ERROR: FALTA ELEGIR LO QUE ESPERA EL MUESTREADOR"},
        {u"10 SUBRUTINA =>BORRADA"_s, "0 ERROR: NO EXISTE EL NOMBRE BORRADA"},
        {u"10 SUBRUTINA =>RUTINA"_s, ""},
        {u"8 DISPOSITIVO=>[[BORRADO]]"_s, "0 ERROR: NO EXISTE EL DISPOSITIVO [[BORRADO]]"},
    };
    for (const auto &[sampler, refusal] : cases) {
        OperandProgram program;
        program.set({{cell::sampler, sampler}});
        program.draw(u"MXKF 1, F"_s);
        const std::string complaint = program.complaint();
        EXPECT_THAT(complaint, testing::StartsWith(refusal));
        EXPECT_EQ(complaint.empty(), *refusal == 0) << complaint;
    }
}

TEST(Operands, DoNotFillMoreThanTheFlash) {
    OperandProgram program(u"0,50=32767: "_s);
    program.draw(u"MXFF FIJO, F"_s);
    EXPECT_EQ(program.complaint(), "0 EL PROGRAMA NO CABE EN LA MEMORIA");
}

TEST(Operands, NeedAVectorThatHasBytes) {
    const auto refusal = [](const QString &name, const QString &length) {
        return u"0 ERROR: LA LONGITUD DE %1 NO ES VALIDA (%2)"_s.arg(name, length).toStdString();
    };
    for (const QString &length :
         {u"-3"_s, u"2.5"_s, u"5*6"_s, u"1.000"_s, u"$1O"_s, u"(TOPE)"_s, u"%100"_s}) {
        OperandProgram program(u"0,84="_s + length);
        EXPECT_EQ(program.complaint(), refusal(u"LEJOS"_s, length));
    }
    for (const QString &length : {u"$10"_s, u"TOPE"_s, u"(TOPE)"_s, u"2*8"_s}) {
        OperandProgram program(u"0,50=%1:AB"_s.arg(length));
        EXPECT_EQ(program.complaint(), refusal(u"FIJO"_s, length));
    }
}

TEST(Operands, FindTheVectorAsLongAsItIsWritten) {
    for (const auto &[length, bytes] : {std::pair(u"$0C"_s, 12), {u"7"_s, 7}, {QString(), 1}}) {
        OperandProgram program(u"0,84=%1 "_s.arg(length));
        program.draw(u"MQKKW 5, %1, LEJOS"_s.arg(bytes), segment::initialization);
        TestChip chip = program.chip();
        ASSERT_TRUE(chip.runTo(u"LAZO_"_s)) << length;
        const QByteArray filled(bytes, 5);
        EXPECT_EQ(chip.bytes(chip.address(u"BUF00_"_s), bytes + 1), filled + '\0') << length;
    }
}

TEST(Operands, AFlagCanBeABitOfAVector) {
    for (const auto &[byte, place] : {std::pair(u"LEJOS"_s, 0), {u"{{:LEJOS:}+!2}"_s, 2}}) {
        OperandProgram program(u"9,27=%1 12,27=BANDERA "_s.arg(byte));
        program.draw(u"STBB TRUE, BANDERA"_s, segment::initialization);
        TestChip chip = program.chip();
        ASSERT_TRUE(chip.runTo(u"LAZO_"_s));
        EXPECT_EQ(chip.byte(chip.address(u"BUF00_"_s) + place), 1 << 2);
    }
}

/// What reaches on into the next variable does so on purpose, and leftovers do no harm.
TEST(Operands, ThatWorkStayAsTheyAre) {
    const char *cases[] = {
        "LLBM TRUE, RUTINA; LLBM TRUE, SUELTO",
        "MEFX F, UNO",
        "MKDW LEJOS, W; MKKF (TOPE), F; MKKF PARADO, F",
        "MQKKW 1, 4, LEJOS; MXDW 1, {{:LEJOS:}+!2}; DSFKW F, 3, LEJOS; DSWKF LEJOS, 10, F",
        "MXDW 1, F; MXKF 1, {{:F:}+!2}; MQKKW 1, 6, G",
        "MQwFW W, F, {{:LEJOS:}+!3}; MQWFW G, F, {{:LEJOS:}+!3}",
        "MTFMF F, TABLA, F; CFFMKW F, FIJO, 4, W; MXFF {{:TABLA:}+!1,X}, F",
        "MXFF {{:(TOPE):}+!60}, F; MXFF {{:64:},X}, F; MEFX [NO_VECTOR], UNO",
        "JPBA [[~QUITAR~CODIGO~]], IF000; MXKF 1, RUTINA; LPAA -, EI000",
    };
    for (const char *blocks : cases) {
        OperandProgram program;
        program.draw(QString::fromLatin1(blocks).replace(u'~', u' '));
        program.draw(u"MQKKW 1, 8, LEJOS"_s, segment::routines + 1); // nobody calls it
        EXPECT_EQ(program.complaint(), "") << blocks;
    }
}

/// Behind the last variable lie the vectors and what the program keeps for itself. Where there are
/// none, no harm is done.
TEST(Operands, ReachNoFurtherThanTheLastVariable) {
    const std::pair<const char *, bool> cases[] = {{"MXDW 1, ULTIMA", false},
                                                   {"MQKKW 1, 2, ULTIMA", false},
                                                   {"MXKF 1, {{:PENULTIMA:}+!2}", false},
                                                   {"MXDW 1, PENULTIMA", true},
                                                   {"MXKF 1, {{:PENULTIMA:}+!1}", true}};
    for (const bool hasVectors : {true, false})
        for (const auto &[blocks, fits] : cases) {
            OperandProgram program;
            program.variable(u"PENULTIMA"_s);
            program.variable(u"ULTIMA"_s);
            for (int vector = 0; vector < 4 && !hasVectors; ++vector)
                program.set(vector, row::ramVectors, {});
            program.draw(u"MXKF 1, F; "_s + QString::fromLatin1(blocks));
            EXPECT_THAT(
                program.complaint(),
                testing::MatchesRegex(fits || !hasVectors ? "" : "2 .*ULTIMA ES MUY CORTA.*"))
                << blocks;
        }
}

/// A word may have been declared as two bytes, TOTAL and TOTAL_BAJO.
TEST(Operands, AServiceTakesAWordOfTwoVariables) {
    for (const bool separate : {true, false}) {
        OperandProgram program(wired::matrix + u"5,42=1 "_s);
        program.variable(u"TOTAL"_s);
        program.variable(separate ? u"TOTAL_BAJO"_s : u"OTRA"_s);
        program.set({{{0, row::converter}, u"TOTAL"_s}, {{1, row::converter + 1}, u"2"_s}});
        EXPECT_EQ(program.complaint().empty(), separate);
        program.set({{{0, row::converter}, {}}, {{1, row::converter + 1}, {}}});
        program.draw(u"DDBW TRUE, TOTAL"_s, segment::fastTask(0));
        EXPECT_EQ(program.complaint().empty(), separate) << program.complaint();
    }
}

Settings servedBy(const QString &routine) {
    return timerAt(2, u"1000"_s) + Settings{{{9, row::interruptVectors}, routine}};
}

/// Its end is that of an interrupt, which a call would not survive.
TEST(ServiceRoutines, AreCalledByTheirInterruptAlone) {
    for (const char *call :
         {"LLBM TRUE, RUTINA", "SCFA F, SC; LLBM TRUE, SUMA; LLBM ITEM, RUTINA; LPAA -, EC"}) {
        OperandProgram program;
        program.set(servedBy(u"RUTINA"_s));
        program.draw(QString::fromLatin1(call));
        EXPECT_THAT(program.complaint(), testing::HasSubstr("RUTINA ATIENDE UNA INTERRUPCION"));
    }
}

TEST(ServiceRoutines, AreNoRoutinesOfServices) {
    for (const QString &routine : {u"RUTINA"_s, u"F"_s, u"BORRADA"_s, u"3"_s, u"SUMA"_s}) {
        OperandProgram program;
        program.set(servedBy(u"RUTINA"_s));
        program.set({{cell::sampler, u"10 SUBRUTINA =>"_s + routine}});
        program.draw(u"MXKF 1, F"_s);
        EXPECT_EQ(program.complaint().empty(), routine == u"SUMA") << program.complaint();
    }
}

TEST(ServiceRoutines, CanBeModulesWithoutInputs) {
    for (const auto &[name, segment] :
         {std::pair(u"RUTINA"_s, segment::routines), {u"SUELTO"_s, segment::module(1)}}) {
        OperandProgram program;
        program.set(servedBy(name));
        program.draw(u"ADFKF F, 1, F"_s);
        program.draw(u"ADFKF G, 1, G"_s, segment);
        TestChip chip = program.chip();
        chip.run(200ms);
        EXPECT_NEAR(chip.byte(program.label(u"G"_s)), 180, 20) << name;
        EXPECT_NEAR(chip.byte(program.label(u"F"_s)), 20, 4) << name;
    }
}

TEST(ServiceRoutines, ThatWouldLoseTheirWayBackAreRefused) {
    const std::pair<const char *, const char *> cases[] = {
        {"F", "NO ES UNA RUTINA DE SERVICIO"},
        {"[RUTINA_XON]", "NO ES UNA RUTINA DE SERVICIO"},
        {"MEDIA", "NECESITA ENTRADAS"},
        {"VUELVE", "TERMINA EN RTS, NO EN RTI"},
        {"SALTA", "TERMINA EN RTS, NO EN RTI"},
        {"ATIENDE", ""},
        {"BORRADA", "NO EXISTE"},
        {"[[ BIT ]]", "NO EXISTE"},
        {"4 TIM1=VARIABLE=>TIMVARH_", "NO EXISTE"},
    };
    for (const auto &[routine, refusal] : cases) {
        OperandProgram program;
        program.set(servedBy(QString::fromLatin1(routine)));
        program.programa.Rutinas =
            u"ATIENDE:\tBSR\tVUELVE\r\n\t\tRTI\r\nVUELVE:\tNOP\r\n\t\tRTS\r\n"
            "SALTA:\tBRA\tVUELVE\r\n"_s;
        program.draw(u"MXKF 1, F"_s);
        const std::string complaint = program.complaint();
        EXPECT_THAT(complaint, testing::HasSubstr(refusal)) << routine;
        EXPECT_EQ(complaint.empty(), *refusal == 0) << complaint;
    }
}

} // namespace
