#include "libraries/firmware.h"
#include "libraries/hmi/hmi_program.h"

#include <gmock/gmock.h>

namespace {

/// "PSFX F1" and "PUXF F1" are enough for the blocks of the processor's stack.
Drawing drawingWithStack(const QString &text) {
    Drawing drawing = drawingOf(text);
    for (DrawnBlock &block : drawing)
        if (block.code.startsWith(u"PS"))
            block.operands.append(u"[STACK]"_s);
        else if (block.code.startsWith(u"PU"))
            block.operands.insert(block.operands.size() - 1, u"[STACK]"_s);
    return drawing;
}

} // namespace

/// Whatever B1, B2 and F5 are, the program comes back to where it was.
TEST(Stack, SheetsThatGiveBackWhatTheyTookBuild) {
    const char *const sheets[] = {
        "PSFX F1; PSWX W1; PUXW W2; PUXF F2",
        "PSWX W1; PUXF F1; PUXF F2",
        "PSFX F1; PSFX F2; PUXW W1",
        "PSBFX B1, F1; ADFKF F6, 1, F6; PUBXF B1, F2",
        "PSCFX B1, F1; PUCXF B1, F2",
        "PSBFX B1, F1; LLBM TRUE, RUTINA; PUBXF B1, F2",
        "PSBFX B1, F1; MQKKW 0, 3, A1; PUBXF B1, F2",
        "PSBFX B1, F1; PSCFX B1, F2; PUXF F3",
        "JPBA B1; PSFX F1; LPAA; ADFKF F2, 1, F2; JPBA B2; MKKF 5, F3; LPAA; JPBA B1; PUXF F4; "
        "LPAA",
        "JPBA B1; PSFX F1; LEAA; PSFX F2; LPAA; PUXF F3",
        "PSFX F1; JPBA B1; PUXF F2; LEAA; PUXF F3; LPAA",
        "JPBA B1; PSFX F1; JPBA B2; PSFX F2; PUXF F3; LPAA; PUXF F4; LPAA",
        "GTFKB F5, 5, BIT + PSBFX BIT, F1; ADFKF F6, 1, F6; GTFKB F5, 5, BIT + PUBXF BIT, F2",
        "GTFKB F5, 5, BIT; JPBA BIT; PSFX F1; LPAA; GTFKB F5, 5, B3; JPBA B3; PUXF F2; LPAA",
        "WHKF 3, F1; PSFX F1; WHAA; WHKF 3, F2; PUXF F3; WHAA",
        "WHKF 3, F1; PSFX F1; WHKF 200, F2; ADFKF F4, 1, F4; WHAA; PUXF F3; WHAA",
        "WHFF F5, F1; PSFX F1; PUXF F3; JPBA B1; WHBA TRUE; LPAA; WHAA"};
    for (int memory = 0; const char *const sheet : sheets) {
        SCOPED_TRACE(sheet);
        Firmware firmware(memory++ % 2 ? Firmware::Variables::BeyondIt
                                       : Firmware::Variables::InDirectPage);
        firmware.draw(drawingWithStack(QString::fromLatin1(sheet)));
        const QString error = firmware.compile();
        EXPECT_EQ(error, u"") << firmware.failedRow();
        if (!error.isEmpty())
            continue;
        RunningFirmware running(firmware);
        running.scan();
        const int stack = running.chip.registers().sp;
        for (int choice = 0; choice < 8; ++choice) {
            running.set(u"B1"_s, choice & 1);
            running.set(u"B2"_s, choice >> 1 & 1);
            running.set(u"F5"_s, choice >> 2 ? 9 : 3);
            running.scan();
            EXPECT_EQ(running.chip.registers().sp, stack) << choice;
        }
    }
}

/// On at least one way, something is missing there or left behind.
TEST(Stack, SheetsThatWouldLoseTheirWayAreRefused) {
    const struct {
        const char *sheet, *refusal;
        int row;
    } cases[] = {
        {"PUXF F1", "ANTES DE RECUPERAR", 1},
        {"PUXF F1; PSFX F1", "ANTES DE RECUPERAR", 1},
        {"PSFX F1", "HAY QUE RECUPERARLO", 1},
        {"PSFX F1; PUXF F1; PSFX F1", "HAY QUE RECUPERARLO", 3},
        {"PSFX F1; PUXF F2; PUXF F3", "ANTES DE RECUPERAR", 3},
        {"PSFX F1; PUXW W1", "ANTES DE RECUPERAR", 2},
        {"PSWX W1; PUXF F1", "HAY QUE RECUPERARLO", 1},
        {"PSFX F1; PSFX F2; PUXF F3", "HAY QUE RECUPERARLO", 1},
        {"PSBFX B1, F1; PUXF F2", "ANTES DE RECUPERAR", 2},
        {"PSFX F1; PUBXF B1, F2", "HAY QUE RECUPERARLO", 1},
        {"PSBFX B1, F1; PUBXF B2, F2", "ANTES DE RECUPERAR", 2},
        {"PSBFX B1, F1; PUCXF B1, F2", "ANTES DE RECUPERAR", 2},
        {"PSBFX B1, F1; STBB TRUE, B1; PUBXF B1, F2", "ANTES DE RECUPERAR", 3},
        {"PSBFX B1, F1; MKKF 1, FLAGS; PUBXF B1, F2", "ANTES DE RECUPERAR", 3},
        {"PSBFX B1, F1; MQKKW 0, 3, FLAGS; PUBXF B1, F2", "ANTES DE RECUPERAR", 3},
        {"PSBFX B1, F1; LLBM TRUE, RUTINA; PUBXF B1, F2", "ANTES DE RECUPERAR", 3},
        {"GTFKB F5, 5, BIT + PSBFX BIT, F1; ADFKF F5, 1, F5; GTFKB F5, 5, BIT + PUBXF BIT, F2",
         "ANTES DE RECUPERAR", 5},
        {"GTFKB F5, 5, BIT + PSBFX BIT, F1; ADWDW F4, 1, F4; GTFKB F5, 5, BIT + PUBXF BIT, F2",
         "ANTES DE RECUPERAR", 5},
        {"JPBA B1; PSFX F1; LPAA; PUXF F2", "ANTES DE RECUPERAR", 4},
        {"JPBA B1; PSFX F1; LEAA; MKKF 1, F1; LPAA; PUXF F2", "ANTES DE RECUPERAR", 6},
        {"PSFX F1; JPBA B1; PUXF F2; LPAA", "HAY QUE RECUPERARLO", 1},
        {"WHFF F5, F1; PSFX F1; WHAA", "HAY QUE RECUPERARLO", 2},
        {"WHKF 3, F1; PSFX F1; WHAA; WHKF 4, F2; PUXF F3; WHAA", "ANTES DE RECUPERAR", 5},
        {"WHKF 3, F1; PSFX F1; JPBA B1; WHBA TRUE; LPAA; PUXF F3; WHAA", "HAY QUE RECUPERARLO", 2},
        {"WHKF 100, F1; PSFX F1; WHAA; WHKF 100, F2; PUXF F3; WHAA", "PILA ES DEMASIADO CORTA", 2}};
    for (const auto &[sheet, refusal, row] : cases) {
        SCOPED_TRACE(sheet);
        Firmware firmware;
        firmware.draw(drawingWithStack(QString::fromLatin1(sheet)));
        firmware.add(u"STBB"_s, {drawn::always, u"B1"_s}, level::first, segment::routines);
        EXPECT_THAT(firmware.compile().toStdString(), testing::HasSubstr(refusal));
        EXPECT_EQ(firmware.failedRow(), row);
    }
}

/// The levels of inputs are scanned once in each turn; a pin itself may change between two blocks.
TEST(Stack, ConditionsOfTheChipCountWhenTheyStay) {
    for (const auto &[condition, builds] :
         {std::pair(u"MARCHA_N"_s, true), {u"[1 SEG.]"_s, true}, {u"[TIM1_EVENTO0]"_s, false}}) {
        HmiProgram program({});
        program.set({{{group::inputPorts, row::normalGroup}, u"A"_s},
                     {{0, row::inputLevels}, u"MARCHA"_s}});
        program.set(timerAt(1, u"1000"_s) + channelAs(1, 0, Channel::CaptureRising));
        program.set({{cell::sampler, u"0"_s}});
        program.draw(u"PSBFX %1, F, [STACK]; PUBXF %1, [STACK], G"_s.arg(condition));
        const QString result = program.build();
        if (builds)
            EXPECT_EQ(result, u"Compilacion Exitosa"_s);
        else
            EXPECT_THAT(result.toStdString(), testing::HasSubstr("LA PILA HAY QUE"));
    }
}

/// An interrupt between the two blocks changes their condition.
TEST(Stack, InterruptsMayChangeAConditionAtAnyMoment) {
    for (const QString &changed : {u"IB1"_s, u"IB2"_s}) {
        Firmware firmware;
        firmware.draw(drawingWithStack(u"PSBFX IB1, F1; PUBXF IB1, F2"_s));
        firmware.serveInterrupt(drawingOf(u"STBB TRUE, "_s + changed));
        EXPECT_EQ(firmware.compile().isEmpty(), changed == u"IB2"_s);
    }
    // They keep what blocks hand on.
    Firmware firmware;
    firmware.draw(
        drawingWithStack(u"GTFKB F5, 5, BIT + PSBFX BIT, F1; GTFKB F5, 5, BIT + PUBXF BIT, F2"_s));
    firmware.serveInterrupt(drawingOf(u"GTFKB IF5, 5, BIT + STBB BIT, IB1"_s));
    EXPECT_EQ(firmware.compile(), u"");
}
/// A device of the user's may do the other half.
TEST(Stack, TheUsersAssemblyCounts) {
    for (const auto &[sheet, builds] : {std::pair("PSFX F1; MEXF [[TOMA]], F2", true),
                                        {"PSFX F1; MEXF [[TOMA]], F2; PUXF F3", false}}) {
        Firmware firmware;
        firmware.programa.Devices = u"[[TOMA]]\r\n\t\tPULA\r\n\t\tSTA\t[<ARG1>]\r\n"
                                    "[[FIN_DISPOSITIVOS]]"_s;
        firmware.draw(drawingWithStack(QString::fromLatin1(sheet)));
        EXPECT_EQ(firmware.compile().isEmpty(), builds) << firmware.compile() << sheet;
    }
}
