#include "ahc08/assembler.h"
#include "libraries/firmware.h"
#include "model/program/segments.h"
#include "names/values.h"

#include <gmock/gmock.h>

// Ways to draw that are easy to get wrong. Each does what its blocks say, or is refused.

namespace {

/// "F1=9 W1=300"
QList<std::pair<QString, int>> valuesOf(const QString &text) {
    QList<std::pair<QString, int>> values;
    for (const QString &value : text.split(u' ', Qt::SkipEmptyParts))
        values.append({value.section(u'=', 0, 0), value.section(u'=', 1).toInt(nullptr, 0)});
    return values;
}

struct Worked {
    QString drawing, before, after;
};

void expectToWork(const QList<Worked> &cases) {
    for (const auto place : {Firmware::Variables::InDirectPage, Firmware::Variables::BeyondIt}) {
        Firmware firmware(place);
        firmware.sistema.Interfaz(0, row::constants, u"MENOS"_s);
        firmware.sistema.Interfaz(0, row::constants + 1, u"-2"_s);
        firmware.sistema.Interfaz(1, row::constants, u"SUMA"_s);
        firmware.sistema.Interfaz(1, row::constants + 1, u"2 + 8"_s);
        for (const auto &[drawing, before, after] : cases) {
            SCOPED_TRACE(drawing);
            firmware.clear();
            firmware.draw(drawingOf(drawing));
            ASSERT_EQ(firmware.compile(), u"");
            RunningFirmware running(firmware);
            for (const auto &[name, value] : valuesOf(before))
                running.set(name, value);
            running.scan();
            for (const auto &[name, value] : valuesOf(after))
                EXPECT_EQ(running[name], value) << name << " with " << before;
        }
    }
}

int bytesOf(const QString &drawing) {
    Firmware firmware;
    firmware.draw(drawingOf(drawing));
    const RunningFirmware running(firmware);
    return running.address(u"TABLA01_"_s) - running.address(u"LAZO_"_s);
}

} // namespace

TEST(Drawings, AnArrayIsShiftedEitherWay) {
    const QString before = u"X1=0x0102 X1+2=0x0304 F1=1 F2=2 F3=3 F4=4 F6=3 W5=0x180 W6=0x181"_s;
    const QString down = u"X1=0x0203 X1+2=0x0404"_s, up = u"X1=0x0101 X1+2=0x0203"_s;
    const QString second = u"{{:X1:}+!1}"_s;
    expectToWork({
        {u"MQWKW %1, 3, X1"_s.arg(second), before, down},
        {u"MQWFW %1, F6, X1"_s.arg(second), before, down},
        {u"MQWKW X1, 3, %1"_s.arg(second), before, up},
        {u"MQwKw W6, 3, W5"_s, before, down},
        {u"MQwFW W5, F6, %1"_s.arg(second), before, up},
        {u"MQwFW W5, F5, %1"_s.arg(second), before, u"X1=0x0102"_s},
        {u"MQWKW F2, 3, F1"_s, before, u"F1=2 F2=3 F3=4 F4=4"_s},
        {u"MQWKW F1, 3, F2"_s, before, u"F1=1 F2=1 F3=2 F4=3"_s},
    });
}

TEST(Drawings, AConstantIsOneNumberWhereverItStands) {
    const QString twice = u"{{:(SUMA):} * !2}"_s;
    expectToWork({
        {u"ADFKF F1, %1, F2"_s.arg(twice), u"F1=1"_s, u"F2=21"_s},
        {u"ADWDW W1, %1, W2"_s.arg(twice), u"W1=300"_s, u"W2=320"_s},
        {u"EIWKB W1, (SUMA), B1"_s, u"W1=0x400"_s, u"B1=1"_s},
        {u"MQKKW 7, (SUMA), X1"_s, {}, u"X1+8=0x0707 X1+10=0"_s},
    });
}

TEST(Drawings, ConstantConditionsAreObeyed) {
    expectToWork({
        {u"WHKF 5, F1; ADFKF F2, 1, F2; JPBA B1; WHBA TRUE; LPAA; WHAA"_s, u"B1=1"_s, u"F2=1"_s},
        {u"WHKF 5, F1; ADFKF F2, 1, F2; WHCA TRUE; WHAA"_s, {}, u"F2=5"_s},
        {u"ANBCB B1, TRUE, B2"_s, u"B1=1 B2=1"_s, u"B2=0"_s},
        {u"ORBBB TRUE, B1, B2"_s, {}, u"B2=1"_s},
        {u"LOBCA B1, TRUE; MKKF 1, F1; LPAA"_s, u"B1=1"_s, u"F1=1"_s},
        {u"LABCA B1, TRUE; MKKF 1, F1; LEAA; MKKF 2, F1; LPAA"_s, u"B1=1"_s, u"F1=2"_s},
        {u"LOBBA B1, TRUE; MVFF F1, H; LEAA; GTWDP W1, 9 + LTPWC -, W2, B2; LPAA"_s, {}, u"B2=0"_s},
        {u"SWFF F1, DATO; JPCA TRUE; ADWDW W1, 1, DATO; LPAA; MVFF DATO, F2"_s, u"F1=1"_s,
         u"F2=16"_s},
    });
}

TEST(Drawings, ALineThatIsNotEnabledIsPassedOverWhole) {
    expectToWork({
        {u"ADBFKF B1, F1, 1, F1 + JPBFA BIT, F2; MKKF 7, F3; LPAA"_s, u"F2=5"_s, u"F3=0"_s},
        {u"ADBFKF B1, F1, 1, F1 + JZFA DATO; MKKF 7, F3; LEAA; MKKF 8, F3; LPAA"_s, {}, u"F3=8"_s},
        {u"ADCFKF TRUE, F1, 1, DATO + MVFF DATO, F2"_s, u"F2=77"_s, u"F2=77"_s},
        {u"RSBB TRUE, C; ADBFKF C, F1, 1, DATO + MVFF DATO, F2"_s, u"F2=77"_s, u"F2=77"_s},
        {u"MEFXB F1, M_AZN, BIT + ADBFKF BIT, F1, 1, DATO + MVFF DATO, F2"_s, u"F1=9"_s, u"F2=0"_s},
        {u"ADBFKF B1, F1, 1, F1 + STBB BIT, B2"_s, u"B1=1"_s, u"B2=1"_s},
        {u"EQFKB F1, 0, BIT; ADBFKF B1, F1, 1, F1 + STBB BIT, B2"_s, {}, u"B2=0"_s},
        {u"ADBFKF B1, F1, 1, F1 + LLBM BIT, RUTINA"_s, u"B1=1"_s, u"F1=1"_s},
        // What is left of the next line is no part of it.
        {u"ADBFKF B1, F1, 1, F1; ~SWFF F1, DATO + MKKF 3, F2"_s, {}, u"F2=3"_s},
    });
}

TEST(Drawings, ResultsAreFoundWhateverTheirWidth) {
    expectToWork({
        {u"ADFKF F1, 0, DATO + VLKW 1, DATO + MVWW DATO, W1"_s, u"F1=200"_s, u"W1=400"_s},
        {u"MXFF F1, X + VLKW 1, DATO + MVWW DATO, W1"_s, u"F1=200"_s, u"W1=400"_s},
        {u"MXFF F1, X + SLBW B1, DATO + MVWW DATO, W1"_s, u"F1=200 B1=1"_s, u"W1=401"_s},
        {u"ADWDW W1, 0, DATO + MLKF 1, DATO + MVFF DATO, F1"_s, u"W1=0x0103"_s, u"F1=6"_s},
        {u"ADFKF F1, 0, DATO + ALFGF F2, DATO, F3"_s, u"F1=0x0F F2=0xFF"_s, u"F3=0xF0"_s},
        {u"ADWDW W1, 0, DATO + JZFA DATO; MKKF 1, F1; LPAA"_s, u"W1=5"_s, u"F1=0"_s},
        {u"ADWDW W1, 0, DATO + JPFA DATO; MKKF 1, F1; LPAA"_s, u"W1=1"_s, u"F1=1"_s},
        {u"ADFKF F1, 1, DATO + MKKF 5, F3; MVFF DATO, F4"_s, u"F1=20"_s, u"F3=5 F4=21"_s},
        {u"MKKF 5, DATO; MVFF DATO, F1; MVFF F2, DATO; MVFF DATO, F3"_s, u"F2=6"_s, u"F1=5 F3=6"_s},
        {u"GTWDP W1, 10 + LTPKB -, 50, B1"_s, u"W1=300"_s, u"B1=0"_s},
        {u"SWFF F1, DATO; JPBA B1; MDWW W1, W2; LEAA; MVFF DATO, F2; LPAA"_s, u"F1=1"_s,
         u"F2=16"_s},
        {u"SCFJ F1; MKKF 4, A; MKKF 5, ITEM; LPAA; MVFF A, F2"_s, u"F1=1"_s, u"F2=5"_s},
        {u"ADWDW W1, (MENOS), W2"_s, u"W1=1000"_s, u"W2=998"_s},
        {u"DIWKW W1, 10, W2; MUFFW F1, F1, W3; FMWWW W1, W1, W3; MVFF [REG_A_INTERNO], F2"_s,
         u"W1=1234"_s, u"F2=4"_s},
    });
}

TEST(Drawings, AFlagOfTheProcessorMeansWhatItsCaptionSays) {
    const auto tested = [](const QString &caption) {
        return u"SBFKF F1, 5, DATO; JPBA %1; MKKF 1, F2; LPAA"_s.arg(
            Listacondiciones().filter(caption).value(0));
    };
    const QString atLeast = tested(u"MAYOR O IGUAL"_s), greater = tested(u"MAYOR QUE"_s),
                  higher = tested(u"MAS ALTO"_s);
    expectToWork({
        {atLeast, u"F1=5"_s, u"F2=1"_s},
        {atLeast, u"F1=255"_s, u"F2=0"_s}, // with its sign it is -1
        {greater, u"F1=6"_s, u"F2=1"_s},
        {greater, u"F1=5"_s, u"F2=0"_s},
        {higher, u"F1=255"_s, u"F2=1"_s},
        {higher, u"F1=5"_s, u"F2=0"_s},
        // Older programs have the capital, and were tried out with what that does.
        {u"SBFKF F1, 5, DATO; JPBA [[V]] [_MAYOR O IGUAL_]; MKKF 1, F2; LPAA"_s, u"F1=4"_s,
         u"F2=1"_s},
    });
}

TEST(Drawings, CallsHandTheirOutputOn) {
    expectToWork({
        {u"MEFXC F1, M_AAN, BIT + MBBB BIT, B1"_s, u"F1=9"_s, u"B1=1"_s},
        {u"MEFXC F1, M_XXN, B2 + MBBB BIT, B1"_s, u"F1=9"_s, u"B1=1 B2=1"_s},
        {u"MEFXFB F1, M_AXA, F2, BIT + MBBB BIT, B1"_s, u"F1=9"_s, u"B1=0"_s},
        {u"MEFXFC F1, M_AXA, F2, B2 + MBBB BIT, B1"_s, {}, u"B1=0 B2=0"_s},
        {u"MEFXBF F1, M_AXA, B2, F2 + MVBFF BIT, DATO, F3"_s, u"F1=9"_s, u"F2=9 F3=9"_s},
        {u"MEFXF F1, M_11N, F2 + MVFF DATO, F3"_s, u"F1=9"_s, u"F2=9 F3=9"_s},
        {u"MVFF F5, DATO; MXFF F1, F2 + ADFKF DATO, 1, F3"_s, u"F1=9"_s, u"F2=9 F3=10"_s},
        {u"MVFF F1, A; LLBM TRUE, RUTINA; MVFF A, F2"_s, u"F1=9"_s, u"F2=9"_s},
        {u"MVFG F1, X; MVFF X, F2"_s, u"F1=7"_s, u"F2=248"_s},
        {u"MVFF F5, H; MVWW W1, W2; MVFF F1, X; MVFF {{:F3:},X}, F2"_s, u"F1=1 F4=7"_s, u"F2=7"_s},
        {u"MVWW W1, [[D]].[_INDICE_HX_]; MVFF F1, X; MVFF {{:F3:},X}, F2"_s, u"W1=700 F1=1 F4=7"_s,
         u"F2=7"_s},
        {u"MVFF F1, A; MVFF F2, X; LLBM TRUE, RUTINA; MVFF X, F4; MVFF A, F3"_s, u"F1=50 F2=8"_s,
         u"F3=50 F4=8"_s},
        {u"MVFF F1, A; MXFF F2, H; MKKF 5, X; LLBM TRUE, RUTINA; MVFF A, F3; MVFF H, F4; MVFF X, F5"_s,
         u"F1=50 F2=8"_s, u"F3=50 F4=8 F5=5"_s},
        {u"MKKF 7, F3; MVFF F1, X; LLBM TRUE, RUTINA; MXFF {{:F3:},X}, F2"_s, u"F1=0"_s, u"F2=7"_s},
        {u"ADWDW W1, 0, W2 + MEFFXF F1, F2, [[MAYOR]], [REG_A_INTERNO] + MVFF DATO, F3"_s,
         u"F1=9 F2=8 W1=5"_s, u"F3=9"_s},
        {u"MEFXG F1, M_HHN, F2 + MVFF DATO, F3"_s, u"F1=9"_s, u"F2=246 F3=246"_s},
        {u"ADWDW W1, 0, DATO + MEFXF DATO, M_11N, F2"_s, u"W1=0x1234"_s, u"F2=0x34"_s},
        {u"ADWDW W1, 0, DATO + MEFXF DATO, [[ESPEJO]], F2"_s, u"W1=0x1203"_s, u"F2=0xC0"_s},
        {u"MEFXB F1, [[PARIDAD]], B1 + MBBB BIT, B2"_s, u"F1=1"_s, u"B1=1 B2=1"_s},
    });
}

TEST(Drawings, AnIndexIsWhatTheUserWrote) {
    const QString fill = u"MQKKW 7, 4, A1; "_s, read = u"; MVFF {{:A1:},X}, F2"_s;
    expectToWork({
        {fill + u"ADWDW W1, 0, W2; MVFF F1, X"_s + read, u"W1=0x300 F1=3"_s, u"F2=7"_s},
        {fill + u"ADWDW W1, 3, X"_s + read, u"W1=0x300"_s, u"F2=7"_s},
        {u"MKKF 9, X1; MKKF 1, H; MKKF 128, X; MVFF {{:[VALOR_CERO]:},X}, F2"_s, {}, u"F2=9"_s},
    });
}

TEST(Drawings, APlainConditionTakesFurtherOnes) {
    const QString body = u"; MKKF 1, F1; LPAA"_s;
    expectToWork({
        {u"JPBA B1 + LAABA -, B2"_s + body, u"B1=1"_s, u"F1=0"_s},
        {u"JPBA B1 + LAABA -, B2"_s + body, u"B1=1 B2=1"_s, u"F1=1"_s},
        {u"JPCA B1 + LOABA -, B2 + LAACA -, B3"_s + body, u"B1=1 B2=1"_s, u"F1=1"_s},
        {u"JPCA B1 + LOABA -, B2"_s + body, u"B1=1"_s, u"F1=0"_s},
        {u"JPBA B1 + ~LAABA -, B2"_s + body, u"B1=1"_s, u"F1=1"_s},
        {u"~JPBA B1; JPBA B2"_s + body, u"B2=1"_s, u"F1=1"_s},
    });
}

TEST(Drawings, WhatCannotWorkIsRefusedAtItsBlock) {
    const struct {
        QString drawing;
        int row;
        QString about;
    } cases[] = {
        {u"JPBA B1; LEAA; MKKF 1, F1; LEAA; LPAA"_s, 4, u"YA TIENE UNA ALTERNATIVA"_s},
        {u"JPBA B1; WHKF 2, F1; LPAA; WHAA"_s, 3, u"FIN DE UN BLOQUE DE REPETICION"_s},
        {u"WHKF 2, F1; JPBA B1; WHAA; LPAA"_s, 3, u"FIN DE UN BLOQUE CONDICIONAL"_s},
        {u"JPBA B1; ~JPBA B2; MKKF 1, F1; LPAA; LPAA"_s, 2, u"DESACTIVADO"_s},
        {u"JPBA B1; ~JPBA B2; LEAA; ~LPAA; LPAA"_s, 2, u"DESACTIVADO"_s},
        {u"JPBA B1; ~LPAA; ~JPBA B2; LPAA"_s, 2, u"DESACTIVADO"_s},
        {u"WHKF 2, F1; ~WHAA"_s, 2, u"DESACTIVADO"_s},
        {u"JPFA F1 + LAABA -, B2; LPAA"_s, 2, u"SOLO SE ENLAZA"_s},
        {u"JPBA B1 + ADBFKF B2, F1, 1, F1; MKKF 1, F2; LPAA"_s, 1, u"SOLO CABEN"_s},

        {u"MVFF DATO, F1"_s, 1, u"[[ DATO ]]"_s},
        {u"MKKF 1, F1; JPBA BIT; LPAA"_s, 2, u"[[ BIT ]]"_s},
        {u"ADBFKF B1, F1, 1, DATO; MVFF DATO, F1"_s, 2, u"[[ DATO ]]"_s},
        {u"SWFF F1, DATO; JPBA B1; MDWW W1, DATO; LPAA; MVFF DATO, F1"_s, 5, u"[[ DATO ]]"_s},
        {u"SWFF F1, DATO; WHKF 2, F2; MVFF DATO, F3; MDWW W1, W2; WHAA"_s, 3, u"[[ DATO ]]"_s},
        {u"SWFF F1, DATO; LLBM TRUE, RUTINA; MVFF DATO, F1"_s, 3, u"[[ DATO ]]"_s},
        {u"EQFKB F1, 0, BIT; SEMA [PROCESO]; JPBA BIT; LPAA"_s, 3, u"[[ BIT ]]"_s},
        {u"LTPKB -, 50, B1"_s, 1, u"[[ DATO ]]"_s},
        {u"MVFF F1, X; MUFFF F1, F2, F3; MVFF {{:A1:},X}, F2"_s, 3, u"REGISTRO X"_s},
        {u"MVFF F1, A; FMWWW W1, W2, W3; MVFF A, F2"_s, 3, u"REGISTRO A"_s},
        {u"MVFW F1, W1; JPBA B1 + LAABA -, B2; MVFF A, F2; LPAA"_s, 4, u"REGISTRO A"_s},
        {u"MVFW F1, W1; LLCM TRUE, RUTINA; MVFF A, F2"_s, 3, u"REGISTRO A"_s},
        {u"MVFF F1, X; GTWDB W1, 500, B1; MXFF {{:TABLA:},X}, F2"_s, 3, u"REGISTRO X"_s},
        {u"MVFF F1, X; MXFF {{:TABLA:},X}, F2; ADWDW W1, 7, W1; MXFF {{:TABLA:},X}, F3"_s, 4,
         u"REGISTRO X"_s},
        {u"MVFF F1, X; ADWDW W1, 7, DATO + GTWDB DATO, 9, B1; MXFF {{:TABLA:},X}, F3"_s, 4,
         u"REGISTRO X"_s},
        {u"MVFF F1, X; MXFF {{:TABLA:},X}, F2; LLBM TRUE, RUTINA; MXFF {{:TABLA:},X}, F3"_s, 4,
         u"REGISTRO X"_s},
        {u"MVFW F1, W1; JPCA TRUE; LLBM TRUE, RUTINA; LPAA; MVFF A, F2"_s, 5, u"REGISTRO A"_s},
        {u"MVFF F1, X; SCFA F2; MKKF 1, F3; MKKF 2, ITEM; LPAA; MVFF X, F2"_s, 6, u"REGISTRO X"_s},
        {u"ANBBB B1, C, B2"_s, 1, u"CONDICION DEL PROCESADOR"_s},
        {u"MEFXG F1, [[ESPEJO]], F2"_s, 1, u"NEGADOS"_s},

        {u"MKKF 1, F1; MKKF 2, ITEM"_s, 2, u"DENTRO DE UN SELECTOR"_s},
        {u"JPBA ITEM; LPAA"_s, 1, u"DENTRO DE UN SELECTOR"_s},
    };
    Firmware firmware;
    for (const auto &[drawing, row, about] : cases) {
        firmware.clear();
        firmware.draw(drawingOf(drawing));
        EXPECT_THAT(firmware.compile().toStdString(), testing::HasSubstr(about.toStdString()))
            << drawing;
        EXPECT_EQ(firmware.failedRow(), row) << drawing;
    }
}

TEST(Drawings, AWordExpressionThatDoesNotFitIsNotCut) {
    for (const QString &code : {u"ADWDW"_s, u"FSWDW"_s, u"BNWDB"_s, u"ABWDB"_s}) {
        Firmware firmware;
        firmware.add(code, {u"W2"_s, u"{{:W1:} * !1000}"_s, code.back() + u"1"_s});
        ASSERT_EQ(firmware.compile(), u"");
        const std::string source = firmware.code().toStdString();
        EXPECT_EQ(ahc08::assemble(source).problems.size(), 1) << code;
    }
}

TEST(Drawings, AModuleBeginsWithItsFirstInput) {
    Firmware firmware;
    firmware.draw(drawingOf(u"MEFFXW F1, F2, MODULO, W1"_s));
    firmware.draw(drawingOf(u"MUFKW DATO, 3, DATO"_s), segment::module(0));
    RunningFirmware running(firmware);
    running.set(u"F1"_s, 200);
    running.scan();
    EXPECT_EQ(running[u"W1"_s], 600);
}

TEST(Drawings, TakeNoCodeForResultsThatNothingReads) {
    const int frame = bytesOf(u"MEAX -, [[NOP_INSTR]]"_s);
    // Of two sums only the last one's overflow can be asked for.
    EXPECT_EQ(bytesOf(u"ADWWW W1, W2, W3; ADWWW W1, W2, W4"_s) - bytesOf(u"ADWWW W1, W2, W4"_s),
              12);
    EXPECT_EQ(bytesOf(u"GTFKB F1, 5, BIT + STBB BIT, B1"_s) - frame, 8);
    EXPECT_EQ(bytesOf(u"MBBB B1, B2"_s) - frame, 9);
}

TEST(Drawings, ShareTheRoutinesOfFractions) {
    for (const QString &block : {u"FMWWW W1, W2, W3"_s, u"FQWWW W1, W2, W3"_s}) {
        const int once = bytesOf(block), tenTimes = bytesOf(QStringList(10, block).join(u"; "));
        EXPECT_LE(tenTimes - once, 9 * 13) << block;
    }
}
