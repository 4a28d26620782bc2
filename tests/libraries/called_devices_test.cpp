#include "libraries/firmware.h"
#include "model/program/segments.h"

#include <gtest/gtest.h>

TEST(CalledDevices, EditableDevicesWork) {
    struct Case {
        QString device;
        int first, second, result;
    };
    for (const Case &each : {Case{u"[[MAYOR]]"_s, 5, 200, 200},
                             {u"[[MAYOR]]"_s, 200, 5, 200},
                             {u"[[MENOR]]"_s, 5, 200, 5},
                             {u"[[MENOR]]"_s, 200, 5, 5},
                             {u"[[PROMEDIO]]"_s, 200, 100, 150}}) {
        Firmware firmware;
        firmware.add(u"MEFFXF"_s, {u"F1"_s, u"F2"_s, each.device, u"F3"_s});
        // the same with operands that travel in A
        firmware.add(u"MVWF"_s, {u"W1"_s, u"[[ DATO ]]"_s});
        firmware.add(u"MEBFFXF"_s,
                     {u"[[ BIT ]]"_s, u"[[ DATO ]]"_s, u"F2"_s, each.device, u"[[ DATO ]]"_s}, 10);
        firmware.add(u"MVBFF"_s, {u"[[ BIT ]]"_s, u"[[ DATO ]]"_s, u"F4"_s}, 12);
        RunningFirmware running(firmware);
        running.set(u"F1"_s, each.first);
        running.set(u"W1"_s, each.first);
        running.set(u"F2"_s, each.second);
        running.scan();
        EXPECT_EQ(running[u"F3"_s], each.result) << each.device;
        EXPECT_EQ(running[u"F4"_s], each.result) << each.device;
    }
    Firmware firmware;
    firmware.add(u"MEFXB"_s, {u"F1"_s, u"[[PARIDAD]]"_s, u"B1"_s});
    firmware.add(u"MEFXF"_s, {u"F1"_s, u"[[ESPEJO]]"_s, u"F2"_s});
    RunningFirmware running(firmware);
    for (const int value : {0, 0x70, 0x81}) {
        running.set(u"F1"_s, value);
        running.scan();
        EXPECT_EQ(running[u"B1"_s], value == 0x70);
        EXPECT_EQ(running[u"F2"_s], value == 0x70 ? 0x0E : value);
    }
}

TEST(CalledDevices, DeliveredDevicesTakeWhatTheirBlocksOfferOrSayWhyNot) {
    const QString refused = u"ERROR: ESTE DISPOSITIVO LLEVA "_s;
    const struct {
        QString call;
        int result = -1; ///< in F3 or B1; -1: the build refuses it
    } cases[] = {
        {u"MEKKXF 50, 100, [[MAYOR]], F3"_s, 100},
        {u"MEKFXF 50, F1, [[MAYOR]], F3"_s, 50},
        {u"MEFKXF {{:A1:},X}, 50, [[MAYOR]], F3"_s, 177},
        {u"MEWWXW W1, W2, [[MAYOR]], W3"_s},
        {u"MEDFXF 300, F1, [[MAYOR]], F3"_s},
        {u"MEFFXB F1, F2, [[MAYOR]], B1"_s},
        {u"MEKKXF 50, 120, [[MENOR]], F3"_s, 50},
        {u"MEFKXF X1, 120, [[MENOR]], F3"_s, 120},
        {u"MEKWXF 50, W1, [[MENOR]], F3"_s},
        {u"MEKKXF 120, 50, [[PROMEDIO]], F3"_s, 85},
        {u"MEFKXF {{:A1:},X}, 255, [[PROMEDIO]], F3"_s, 216},
        {u"MEFFXG F1, F2, [[PROMEDIO]], F3"_s},
        {u"MEKXF 1, [[ESPEJO]], F3"_s, 128},
        {u"MEFXF {{:A1:},X}, [[ESPEJO]], F3"_s, 0x8D},
        {u"MEWXW W1, [[ESPEJO]], W3"_s},
        {u"MEKXB 7, [[PARIDAD]], B1"_s, 1},
        {u"MEFXB {{:A1:},X}, [[PARIDAD]], B1"_s, 0},
        {u"MEFXF F1, [[PARIDAD]], F3"_s},
    };
    for (const auto &[call, result] : cases) {
        SCOPED_TRACE(call);
        Firmware firmware;
        firmware.draw(drawingOf(u"MVFF F6, X; "_s + call));
        if (result < 0) {
            EXPECT_TRUE(firmware.compile().startsWith(refused));
            EXPECT_EQ(firmware.failedRow(), 2);
            continue;
        }
        RunningFirmware running(firmware);
        running.set(u"F1"_s, 20);
        running.set(u"F6"_s, 2);
        running.chip.write(running.address(u"A1+2"_s), {177});
        running.chip.write(running.address(u"X1"_s), {200});
        running.scan();
        EXPECT_EQ(running[call.endsWith(u"B1") ? u"B1"_s : u"F3"_s], result);
    }
}

/// Lines without a value are none, and what stands behind the end is no assembly.
TEST(CalledDevices, EditableDevicesEndAtTheFirstEmptyLineBehindTheirCode) {
    QString device = uR"([[SUMA]]
; F1 + 10

	LDA	[<ARG1>]
[<TIP1> ?? "K,	INCA;,"]
	ADD	#10
	STA	[<ARG2>]

	Para [pesos]
;ELSE
)"_s;
    Firmware firmware;
    firmware.programa.Devices.prepend(device.replace(u"\n"_s, u"\r\n"_s));
    firmware.add(u"MEFXF"_s, {u"F1"_s, u"[[SUMA]]"_s, u"F2"_s});
    RunningFirmware running(firmware);
    running.set(u"F1"_s, 5);
    running.scan();
    EXPECT_EQ(running[u"F2"_s], 15);
}

/// The last block's bit is an input, and the next one gets the result in the same place.
TEST(CalledDevices, EditableDevicesMayWriteTheirBitBeforeTheyReadTheirInputs) {
    for (const QString &call :
         {u"MEBBXB TRUE, BIT, [[NO]], BIT"_s, u"MEBBBXB TRUE, BIT, B3, [[NINGUNO]], BIT"_s,
          u"MEBBXBB TRUE, B3, [[NINGUNO]], BIT, BIT"_s}) {
        Firmware firmware;
        firmware.programa.Devices.prepend(QString(uR"([[NO]]
	BSET	[<ARG2>]
	BRCLR	[<ARG1>],* + 5
	BCLR	[<ARG2>]

[[NINGUNO]]
	BCLR	[<ARG3>]
	BRSET	[<ARG1>],* + 8
	BRSET	[<ARG2>],* + 5
	BSET	[<ARG3>]

)"_s)
                                              .replace(u"\n"_s, u"\r\n"_s));
        firmware.draw(drawingOf(u"MBBB B2, BIT; "_s + call + u" + MBBB BIT, B1"_s));
        RunningFirmware running(firmware);
        for (const int input : {0, 1}) {
            running.set(u"B2"_s, input);
            running.scan();
            EXPECT_EQ(running[u"B1"_s], !input) << call;
        }
    }
}

/// The label of a module begins "RUT".
TEST(CalledDevices, AnEditableDeviceMayBeCalledLikeARoutine) {
    for (const QString &call :
         {u"MEFXFF F1, [[FRUTAS]], F2, F3"_s, u"MEFFXF F1, F2, [[FRUTAS]], F3"_s}) {
        Firmware firmware;
        firmware.programa.Devices.prepend(
            u"[[FRUTAS]]\r\n\tLDA\t[<ARG1>]\r\n\tADD\t[<ARG2>]\r\n\tSTA\t[<ARG3>]\r\n\r\n"_s);
        firmware.draw(drawingOf(call));
        RunningFirmware running(firmware);
        running.set(u"F1"_s, 5);
        running.set(u"F2"_s, 8);
        running.scan();
        EXPECT_EQ(running[u"F3"_s], 13) << call;
    }
}

TEST(CalledDevices, AnEditableDeviceMayWorkWhereAModuleHasItsArgumentAndItsResult) {
    Firmware firmware;
    firmware.programa.Devices.prepend(u"[[OTRA]]\r\n\tINC\t[<:[REG_1_INTERNO]>]\r\n\r\n"_s);
    firmware.sistema.set(moduleName(0), u"11N:SUMA"_s);
    firmware.draw(drawingOf(u"MEFXF F1, SUMA, F2"_s));
    firmware.draw(drawingOf(u"MEX [[OTRA]]"_s), segment::module(0));
    RunningFirmware running(firmware);
    running.set(u"F1"_s, 7);
    running.scan();
    EXPECT_EQ(running[u"F2"_s], 8);
}

/// The module takes two bytes in A and X and answers their product in H:X.
TEST(CalledDevices, ModulesGetTheirOperandsWhereTheyWantThem) {
    const QString a = u"[[A]].[_ACUMULADOR_]"_s, x = u"[[X]].[_INDICE_BAJO_]"_s;
    Firmware firmware;
    firmware.add(u"MEFFXW"_s, {u"F1"_s, u"F2"_s, u"MODULO"_s, u"W1"_s});
    firmware.add(u"MEBFFXW"_s, {u"B1"_s, u"F1"_s, u"F2"_s, u"MODULO"_s, u"W2"_s});
    firmware.add(u"MVFF"_s, {a, u"F3"_s}, 8, segment::module(0));
    firmware.add(u"MVFF"_s, {x, u"F4"_s}, 8, segment::module(0));
    firmware.add(u"MUFFW"_s, {u"F3"_s, u"F4"_s, u"[[ DATO ]]"_s}, 8, segment::module(0));
    RunningFirmware running(firmware);
    running.set(u"F1"_s, 200);
    running.set(u"F2"_s, 50);
    running.scan();
    EXPECT_EQ(running[u"W1"_s], 10000);
    EXPECT_EQ(running[u"W2"_s], 0);
    running.set(u"B1"_s, 1);
    running.scan();
    EXPECT_EQ(running[u"W2"_s], 10000);
}

TEST(CalledDevices, ModulesIndexWithTheirArgument) {
    const struct {
        QString places, call, body;
    } cases[] = {
        {u"XAN"_s, u"MEFXF F1, TARIFA, F2"_s, u"MVFF {{:A1:},X}, A"_s},
        {u"HNN"_s, u"MEFX F3, TARIFA"_s, u"MVFF H, F4; MVFF F1, X; MVFF {{:A1:},X}, F2"_s},
    };
    for (const auto &[places, call, body] : cases) {
        SCOPED_TRACE(body);
        Firmware firmware;
        firmware.sistema.set(moduleName(0), places + u":TARIFA"_s);
        firmware.draw(drawingOf(call));
        firmware.draw(drawingOf(body), segment::module(0));
        RunningFirmware running(firmware);
        running.set(u"F1"_s, 2);
        running.set(u"F3"_s, 1);
        running.chip.write(running.address(u"A1+2"_s), {7});
        running.chip.registers().h = 1; // of some word before
        running.scan();
        EXPECT_EQ(running[u"F2"_s], 7);
    }
}

TEST(CalledDevices, ModulesTakeAnItemOfAnArrayInAnyPlace) {
    const std::pair<QString, QString> cases[] = {
        {u"AAN"_s, u"A"_s}, {u"1AN"_s, u"[REG_1_INTERNO]"_s}, {u"3AN"_s, u"[REG_3_INTERNO]"_s}};
    for (const auto &[places, argument] : cases) {
        SCOPED_TRACE(places);
        Firmware firmware;
        firmware.sistema.set(moduleName(0), places + u":TARIFA"_s);
        firmware.draw(drawingOf(u"MVFF F1, X; MEFXF {{:A1:},X}, TARIFA, F2"_s));
        firmware.draw(drawingOf(u"ADFKF %1, 1, A"_s.arg(argument)), segment::module(0));
        RunningFirmware running(firmware);
        running.set(u"F1"_s, 2);
        running.chip.write(running.address(u"A1+2"_s), {7});
        running.scan();
        EXPECT_EQ(running[u"F2"_s], 8);
    }
}

/// A line that comes later may use the register, unless the result is put there anew.
TEST(CalledDevices, ModulesKeepTheirResult) {
    const struct {
        QString body;
        int faultyRow;
    } cases[] = {
        {u"MVFF A, F3; ADFKF F4, 1, F4; MVFF F3, A"_s, 0},
        {u"MVFF A, F3; MVFF F3, A; ADFKF F4, 1, F4"_s, 4},
        {u"MVFF A, F3; MVFF F3, A; STBB TRUE, B1"_s, 0},
        {u"MVFF A, F3; MKKF 0, A; EQFKB F3, 1, B1; MKBKF B1, 5, A"_s, 4},
        {u"MVFF A, F3; MVFF F3, A; WHKF 3, F5; ADFKF F4, 1, F4; WHAA"_s, 5},
        {u"MVFF A, F3; MVFF F3, A; WHKF 3, F5; MBBB B2, B1; WHAA"_s, 0},
        {u"MVFF A, F3; MKKF 0, A; EQFKB F3, 1, B1; MVFF F4, A"_s, 0},
        {u"MVFF A, F3; MVFF F3, A; ADFKF A, 1, DATO"_s, 0},
        {u"ADFKF A, 1, DATO"_s, 0},
        {u"ADFKF A, 1, DATO; ADFKF F4, 1, F4"_s, 3},
        {u"ADFKF A, 1, DATO; ADFFF DATO, F4, F4"_s, 0},
        {u"MVFF A, F3; MVFF F3, A; ADFKF F4, 1, DATO + ADFKF DATO, 1, F4"_s, 4},
        {u"MVFF A, F3; MVFF F3, A; ADFKF A, 1, DATO + ADFKF DATO, 1, F4"_s, 0},
        {u"ADFKF A, 1, DATO; MVFF DATO, F3; MVFF F4, F5"_s, 0},
    };
    for (const auto &[body, faultyRow] : cases) {
        SCOPED_TRACE(body);
        Firmware firmware;
        firmware.draw(drawingOf(u"MEFXF F1, M_AAN, F6"_s));
        int module = 0;
        while (!firmware.sistema[moduleName(module)].endsWith(u"M_AAN"))
            ++module;
        firmware.draw(drawingOf(body), segment::module(module));
        EXPECT_EQ(firmware.compile().contains(u"YA DEJO SU RESULTADO"), faultyRow > 0)
            << firmware.compile();
        if (faultyRow > 0) {
            EXPECT_EQ(firmware.failedRow(), faultyRow);
        }
    }
}

/// Nearly every block changes the last boolean or the carry.
TEST(CalledDevices, ModulesKeepTheBitsThatTheyTakeAndLeave) {
    const QString taken = u"YA DEJO SU RESULTADO"_s, lost = u"YA CAMBIO EL ARGUMENTO"_s,
                  used = u"YA USO EL REGISTRO A"_s, sound;
    const QString bit = u"MEBBXB TRUE, B2, F_BBN, B1"_s, carry = u"MEBBXB TRUE, B2, F_CCN, B1"_s;
    const struct {
        QString call, body, complaint;
    } cases[] = {
        {bit, u"GTFKB F1, 5, BIT; MBBB B7, B5"_s, taken},
        {bit, u"GTFKB F1, 5, BIT; JPBA BIT; STBB TRUE, B5; LPAA; MBBB B7, B5"_s, sound},
        {bit, u"GTFKB F1, 5, BIT; MVFF F1, F2"_s, sound},
        {bit, u"GTFKB F1, 5, BIT; LLBM TRUE, RUTINA"_s, taken},
        {bit, u"ADFKF F1, 1, F1; MBBB [_ACUMULA_BOOL_], B3"_s, lost},
        {bit, u"MBBB [_ACUMULA_BOOL_], B3; ADFKF F1, 1, F1; MBBB [_ACUMULA_BOOL_], B4"_s, sound},
        {bit, u"GTFKB F1, 5, BIT + ANBBB BIT, [_ACUMULA_BOOL_], BIT"_s, lost},
        {bit, u"GTFKB F1, 5, BIT + JPBA BIT; STBB TRUE, B5; LPAA; MBBB [_ACUMULA_BOOL_], BIT"_s,
         lost},
        {bit, u"MBBB BIT, B3; GTFKB F1, 5, BIT; MBBB [_ACUMULA_BOOL_], B4; MBBB B3, BIT"_s, sound},
        {carry, u"STBB TRUE, C; ADFKF F1, 1, F1"_s, taken},
        {carry, u"ADFKF F1, 1, F1; MBBB C, B3; STBB TRUE, C"_s, lost},
        {carry, u"MBBB C, B3; ADFKF F1, 1, F1; STBB TRUE, C"_s, sound},
        // Whether its last place is an input is told by those who call it.
        {u"MEFFX F1, F2, F_XAN"_s, u"ADFFF X, F3, F3; MVFF A, F4"_s, used},
        {u"MEFFX F1, F2, F_XAN"_s, u"MVFF X, F3; MVFF A, F4"_s, sound},
        {u"MEFFX F1, F2, F_XAN"_s, u"MVFF F3, A; ADFKF F4, 1, F4"_s, sound},
        {u"MEFXF F1, F_XAN, F2"_s, u"MVFF F3, A; ADFKF F4, 1, F4"_s, taken},
        {u"MEFXF F1, F_XAN, F2"_s, u"ADFFF X, F3, F3; ADFKF A, 1, A"_s, sound},
        {u"MEFX F1, F_ANN"_s, u"ADFKF F2, 1, F2; MVFF A, F3"_s, used},
        {u"MEFX F1, F_ANN"_s, u"MVFF A, F3; MKKF 5, A; ADFKF F2, 1, F2"_s, sound},
        {u"MEBBX TRUE, B2, F_BNN"_s, u"STBB [_ACUMULA_BOOL_], B3; ADFKF F2, 1, F2"_s, sound},
        {u"MEFFFX F1, F2, F3, F_XHA"_s, u"ADFKF F4, 1, F4; MVFF A, F5"_s, used},
        {u"MEFFFX F1, F2, TABLA, F_XHA"_s, u"MVFF A, F5; ADFKF F4, 1, F4"_s, sound},
        // The operands of another call may need its registers.
        {u"MEFXF F1, F_AAN, F2"_s, u"MVFF A, F3; MVFF F3, A; MEFXF F4, M_AAN, F5"_s, taken},
        {u"MEFXF F1, F_AAN, F2"_s, u"MVFF A, F3; MVFF F3, A; MEFX F4, M_XXN"_s, sound},
        {u"MEFXF F1, F_AAN, F2"_s, u"MVFF A, F3; MEFXF F3, M_AAN, A"_s, sound},
        {u"MEFXF F1, F_AAN, F2"_s, u"MVFF A, F3; MVFF F3, A; MEFXF F4, M_1AN, F5"_s, taken},
        {u"MEFXF F1, F_AAN, F2"_s, u"MEFXF F4, M_1AN, F5; MVFF A, F3; MVFF F3, A"_s, used},
        {u"MEFX F1, F_ANN"_s, u"MUFFW F3, F4, W1; MEFXF F4, M_AAN, X; MVFF {{:A1:},X}, F5"_s,
         sound},
        {u"MEFXF F1, F_AAN, F2"_s, u"MEFX F4, M_AAN; MVFF A, F3; MVFF F3, A"_s, used},
        {u"MEFXF F1, F_AAN, F2"_s, u"MEFX A, M_AAN; MVFF A, F3; MVFF F3, A"_s, sound},
        // So may the blocks of what is called, which works in A and leaves X alone.
        {u"MEFXF F1, F_AAN, F2"_s, u"MVFF A, F3; MVFF F3, A; LLBM TRUE, RUTINA"_s, taken},
        {u"MEFXF F1, F_AAN, F2"_s, u"LLBM TRUE, RUTINA; MVFF A, F3; MVFF F3, A"_s, used},
        {u"MEFXF F1, F_XXN, F2"_s, u"MVFF X, F3; MVFF F3, X; LLBM TRUE, RUTINA"_s, sound},
        {u"MEFXF F1, F_XXN, F2"_s, u"MVFF X, F3; MVFF F3, X; MUFFW F4, F5, W1; LLBM TRUE, RUTINA"_s,
         taken},
        // Cells may be needed, too: a division leaves its rest in one.
        {u"MEFX F1, F_1NN"_s, u"MEFXF F4, M_11N, F5; MVFF [REG_1_INTERNO], F3"_s, lost},
        {u"MEFX F1, F_1NN"_s, u"MVFF [REG_1_INTERNO], F3; MEFXF F4, M_11N, F5"_s, sound},
        {u"MEFX F1, F_1NN"_s,
         u"MVFF [REG_1_INTERNO], F3; MEFXF F4, M_11N, F5; MVFF [REG_1_INTERNO], F6"_s, lost},
        {u"MEFX F1, F_1NN"_s,
         u"MVFF [REG_1_INTERNO], F3; MEFX F4, M_11N; DIWKW W1, 9, W2; MVFF [REG_1_INTERNO], F6"_s,
         sound},
        {u"MEFX F1, F_1NN"_s, u"DIWKW W1, 10, W2; MVFF [REG_1_INTERNO], F3"_s, lost},
        {u"MEFX F1, F_3NN"_s, u"DIWKW W1, 10, W2; MVFF [REG_3_INTERNO], F3"_s, sound},
        {u"MEFXF F1, F_A1N, F2"_s, u"MVFF A, [REG_1_INTERNO]; MEFX F4, M_11N"_s, taken},
        {u"MEFXF F1, F_A1N, F2"_s, u"MVFF A, [REG_1_INTERNO]; MEFX F4, M_33N"_s, sound},
    };
    for (const auto &[call, body, complaint] : cases) {
        SCOPED_TRACE(call + u" | "_s + body);
        Firmware firmware;
        const QString name = call.sliced(call.indexOf(u"F_"), 5);
        firmware.sistema.set(moduleName(0), name.last(3) + u':' + name);
        firmware.draw(drawingOf(call));
        firmware.draw(drawingOf(u"ADFKF F6, 1, DATO + ADFKF DATO, 1, F6; ANBBB B1, B2, B3"_s),
                      segment::routines);
        firmware.draw(drawingOf(body), segment::module(0));
        const QString said = firmware.compile();
        EXPECT_TRUE(complaint.isEmpty() ? said.isEmpty() : said.contains(complaint)) << said;
    }
}

/// Beyond the direct page, a variable gets to Registro_1 through A.
TEST(CalledDevices, ModulesGetAResultInABesideAVariableInACell) {
    Firmware firmware(Firmware::Variables::BeyondIt);
    firmware.sistema.set(moduleName(0), u"A1N:SUYO"_s);
    firmware.draw(drawingOf(u"ADFKF F1, 1, DATO + MEFFX DATO, F2, SUYO"_s));
    firmware.draw(drawingOf(u"MVFF A, F3; MVFF [REG_1_INTERNO], F4"_s), segment::module(0));
    RunningFirmware running(firmware);
    running.set(u"F1"_s, 10);
    running.set(u"F2"_s, 22);
    running.scan();
    EXPECT_EQ(running[u"F3"_s], 11);
    EXPECT_EQ(running[u"F4"_s], 22);
}

/// In whatever order it copies them.
TEST(CalledDevices, ModulesKeepTheirInputsUntilTheyAreCopied) {
    for (const auto &[call, body] :
         {std::pair(u"MEFFXF F1, F2, M_AXA, F6"_s, u"MVFF X, F4; MVFF A, F3"_s),
          {u"MEFFXF F1, F2, M_AXA, F6"_s, u"MXFF X, F4; MVFF A, F3"_s},
          {u"MEFFXF F1, F2, M_AXA, F6"_s, u"MXFF X, X1; MVFF A, F3; MXFF X1, F4"_s},
          {u"MEFFXF F1, F2, M_AXA, F6"_s, u"MVFW X, W1; MVFF A, F3; MVWF W1, F4"_s},
          {u"MEFFXF F1, F2, M_AXA, F6"_s, u"MVWF X, F4; MVFF A, F3"_s},
          {u"MEFXFF F1, M_AXA, F2, F6"_s, u"MVFF X, F4; MVFF A, F3"_s},
          {u"MEFFXF F2, F1, M_HAH, F6"_s, u"MVFF H, F4; MVFF A, F3"_s},
          {u"MEFFXF F2, F1, M_HAH, F6"_s, u"MVFF A, F3; MXFF H, F4"_s}}) {
        SCOPED_TRACE(body);
        Firmware firmware;
        firmware.draw(drawingOf(call));
        int module = 0;
        while (!call.contains(firmware.sistema[moduleName(module)].section(u':', 1)))
            ++module;
        firmware.draw(drawingOf(body), segment::module(module));
        RunningFirmware running(firmware);
        running.set(u"F1"_s, 11);
        running.set(u"F2"_s, 22);
        running.scan();
        EXPECT_EQ(running[u"F3"_s], 11);
        EXPECT_EQ(running[u"F4"_s], 22);
    }
}

/// The output may be a pin with a pump at it.
TEST(CalledDevices, BooleanOutputsOfModulesPassThroughNoOtherValue) {
    for (const auto place : {Firmware::Variables::InDirectPage, Firmware::Variables::BeyondIt})
        for (const QString &call :
             {u"MEFXB F1, M_AAN"_s, u"MEFXB F1, M_XXN"_s, u"MEFXB F1, M_AZN"_s,
              u"MEBBXB TRUE, B2, M_CCN"_s, u"MEBBXB TRUE, B2, M_BBN"_s}) {
            Firmware firmware(place);
            firmware.draw(drawingOf(call + u", B1; "_s + QString(call).replace(u"XB"_s, u"XC"_s)
                                    + u", B3"_s));
            RunningFirmware running(firmware);
            for (const int input : {0, 1, 1, 0, 0}) {
                running.set(u"F1"_s, input);
                running.set(u"B2"_s, input);
                for (const QString &output : {u"B1"_s, u"B3"_s})
                    EXPECT_LE(running.scanForChanges(output), 1) << call;
                EXPECT_NE(running[u"B1"_s], running[u"B3"_s]) << call;
            }
        }
}

TEST(CalledDevices, WhatCannotWorkIsSaid) {
    struct Case {
        QString instruction;
        QStringList operands;
        QString complaint;
    };
    const QString empty = u"[VACIO]"_s;
    for (const Case &each :
         {Case{
              u"MEAX"_s, {QString(), u"[NO_DEV]"_s}, u"FALTA ELEGIR EL DISPOSITIVO QUE SE LLAMA"_s},
          {u"MEAX"_s,
           {QString(), u"[[OTRO]]"_s},
           u"EL DISPOSITIVO EDITABLE NO EXISTE ... EDITELO"_s},
          {u"CEMM"_s, {u"[PROCESO]"_s, empty}, u"FALTA ELEGIR EL ESTADO DEL PROCESO"_s},
          {u"SEMA"_s, {u"[OTRO]"_s}, u"FALTA ELEGIR UN PROCESO QUE EXISTA"_s},
          {u"NDBKTFB"_s,
           {u"B1"_s, u"3"_s, u"1,CLOCK_"_s, empty, u"B2"_s},
           u"FALTA ELEGIR UNA VARIABLE DEL DISPOSITIVO"_s},
          {u"ADFFF"_s,
           {u"[[A]].[_ACUMULADOR_]"_s, u"[[X]].[_INDICE_BAJO_]"_s, u"F1"_s},
           u"LOS DOS OPERANDOS ESTAN EN REGISTROS. GUARDE UNO EN UNA VARIABLE"_s},
          {u"MEFXFF"_s,
           {u"[[A]].[_ACUMULADOR_]"_s, u"[[MAYOR]]"_s, u"[REG_A_INTERNO]"_s, u"F1"_s},
           u"LOS DOS OPERANDOS ESTAN EN REGISTROS. GUARDE UNO EN UNA VARIABLE"_s},
          {u"MEWFXF"_s,
           {u"[[D]].[_INDICE_HX_]"_s, u"[REG_B_INTERNO]"_s, u"[[MAYOR]]"_s, u"F1"_s},
           u"LOS DOS OPERANDOS ESTAN EN REGISTROS. GUARDE UNO EN UNA VARIABLE"_s},
          {u"MEFFXF"_s,
           {u"F1"_s, u"[REG_C_INTERNO]"_s, u"[[MAYOR]]"_s, u"[[ DATO ]]"_s},
           u"LOS DOS OPERANDOS ESTAN EN REGISTROS. GUARDE UNO EN UNA VARIABLE"_s},
          {u"LLBM"_s, {u"B1"_s, u"I2CDEVICE"_s}, u"FALTA ASIGNAR LOS PINES DEL BUS I2C"_s}}) {
        Firmware firmware;
        firmware.add(each.instruction, each.operands);
        EXPECT_EQ(firmware.compile(), u"ERROR: "_s + each.complaint);
    }
}
