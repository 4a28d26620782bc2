#include "libraries/hmi/hmi_program.h"

// What the help tells users to write in their own routines and devices.

namespace {

void setDevice(HmiProgram &program, const QStringList &lines) {
    program.programa.Devices =
        u"[[PROPIO]]\r\n"_s + lines.join(lineEnd) + u"\r\n\r\n[[FIN_DISPOSITIVOS]]"_s;
}

} // namespace

TEST(UsersAssembly, ARoutineIsOfferedAndFindsTheVariables) {
    HmiProgram program({});
    program.programa.Rutinas = u";*** Duplica ***\r\nDOBLE:  LSL   [<:F>]\r\n        RTS"_s;
    program.draw(u"MKKF 21, F; LLBM TRUE, DOBLE"_s, segment::initialization);
    TestChip chip = program.chip();
    ASSERT_TRUE(chip.runTo(u"LAZO_"_s));
    EXPECT_EQ(chip.byte(program.label(u"F"_s)), 42);
    EXPECT_EQ(program.sistema.Interfaz(group::sequences, row::normalGroup), u"DOBLE");
}

TEST(UsersAssembly, ARoutineCalculatesAndRepeatsLines) {
    HmiProgram program({});
    program.set({{{0, row::constants}, u"TOPE"_s}, {{0, row::constants + 1}, u"45"_s}});
    program.programa.Rutinas = u"SUMA:\tLDA\t#[<:(TOPE)> + 1]\r\n;FOR(1,8,1)\r\n\tINCA\r\n;NEXT\r\n"
                               "\tSTA\t[<:F>]\r\n\tRTS"_s;
    program.draw(u"LLBM TRUE, SUMA"_s, segment::initialization);
    TestChip chip = program.chip();
    ASSERT_TRUE(chip.runTo(u"LAZO_"_s));
    EXPECT_EQ(chip.byte(program.label(u"F"_s)), 46 + 8);
}

TEST(UsersAssembly, RemarksAndTextsOfARoutineChangeNothing) {
    HmiProgram program({});
    program.set({{{0, row::constants}, u"TOPE"_s}, {{0, row::constants + 1}, u"45"_s}});
    program.programa.Rutinas = u";IF ZERO, DO NOTHING\r\n;SET BIT 1 OF PORTB\r\n"
                               "DOBLE:\tLDA\t#[<:(TOPE)>] ; X=(A/2)\r\n\tADD\tOK+1\r\n"
                               ";ELSE ADD ONE\r\n\tSTA\t[<:F>]\r\n\tRTS\r\n"
                               "OK:\tDC.B\t\"[OK]\""_s;
    program.draw(u"LLBM TRUE, DOBLE"_s, segment::initialization);
    TestChip chip = program.chip();
    ASSERT_TRUE(chip.runTo(u"LAZO_"_s));
    EXPECT_EQ(chip.byte(program.label(u"F"_s)), 45 + 'O');
}

TEST(UsersAssembly, ADeviceChoosesItsCodeByTheKindOfAnOperand) {
    const QStringList lines{uR"(;IF <TIP1> == "W")"_s, u";MESSAGE:SOLO BYTES"_s, u";ELSE"_s,
                            u"        INC   [<ARG1>]"_s, u";ENDIF"_s};
    HmiProgram bytes({}), words({});
    setDevice(bytes, lines);
    setDevice(words, lines);
    bytes.draw(u"MEFX F, [[PROPIO]]"_s, segment::initialization);
    words.draw(u"MEWX W, [[PROPIO]]"_s, segment::initialization);
    TestChip chip = bytes.chip();
    ASSERT_TRUE(chip.runTo(u"LAZO_"_s));
    EXPECT_EQ(chip.byte(bytes.label(u"F"_s)), 1);
    EXPECT_EQ(words.build(), u"ERROR: SOLO BYTES");
}

TEST(UsersAssembly, ADeviceReachesThePortOfANamedPin) {
    for (const auto &[port, bit, pins] :
         {std::tuple{u"D"_s, 3, pinCell::d0}, {u"E"_s, 1, pinCell::e0}}) {
        HmiProgram program(u"4,41=%1 %2,17=LINEA"_s.arg(port).arg(pins + bit));
        setDevice(program, {u"        BCLR  [<PRT1>]"_s, u"        BSET  [<DDR1>]"_s});
        program.add(segment::initialization,
                    {{u"MEBXNNNN_"_s, {u"BE LINEA"_s, u"XQ [[PROPIO]]"_s}, 8, u"hO___"_s}});
        TestChip chip = program.chip();
        ASSERT_TRUE(chip.runTo(u"LAZO_"_s));
        EXPECT_EQ(chip.byte(u"DDR%1_"_s.arg(port)), 1 << bit);
        EXPECT_EQ(chip.byte(u"DDRA_"_s), 0);
    }
}

/// Whoever copies a device to change it may forget to give the copy a name.
TEST(UsersAssembly, TwoDevicesOfOneNameAreRefusedUnlessTheyAreTheSame) {
    for (const auto &[second, isSame] :
         {std::pair(u"\tINC\t[<ARG1>]"_s, true),
          {u";IF THE FIRST\r\n\tINC\t[<ARG1>] ; mine"_s, true},
          {u"\tDEC\t[<ARG1>]"_s, false},
          {u";IF <TIP1> == \"W\"\r\n\tINC\t[<ARG1>]\r\n;ENDIF"_s, false}}) {
        HmiProgram program({});
        setDevice(program, {u"\tINC\t[<ARG1>]"_s, {}, u"[[PROPIO]]"_s, second});
        program.draw(u"MEFX F, [[PROPIO]]"_s, segment::initialization);
        EXPECT_EQ(
            program.build(),
            isSame ? u"Compilacion Exitosa"_s
                   : u"ERROR: HAY DOS DISPOSITIVOS [[PROPIO]] DISTINTOS. CAMBIE EL NOMBRE DE UNO"_s)
            << second;
    }
}
