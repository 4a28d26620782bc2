#include "libraries/communication/talking_program.h"
#include "libraries/hmi/hmi_program.h"
#include "platform/numbers.h"

/// A task raises a pin, a select line or the direction of a transceiver, and asks for a transfer in
/// the same turn, itself or by a routine. Other tasks follow before its group writes the ports.
TEST(ChosenPeers, HearNothingBeforeTheirPinHasChanged) {
    const Settings frames{{{group::communication, row::fastGroup}, u"S"_s},
                          {cell::spiTransmitLength, u"2"_s},
                          {cell::spiControlFlag, u"B1"_s}};
    const Settings line{{cell::frameOutputPin, u"A0"_s},
                        {cell::frameOutputStart, u"LEJOS"_s},
                        {cell::frameOutputLength, u"F"_s},
                        {cell::frameCounter, u"G"_s}};
    const struct {
        Settings settings;
        QString ask, pin;
    } cases[] = {{serialPortAs(7, row::normalGroup) + Settings{{cell::serialRate, u"38400"_s}},
                  u"MKBKF B0, 2, [CONT_TX]; STBB B0, [BANDERA_TX]"_s, u"E0"_s},
                 {frames, u"STBB B0, B1"_s, u"D3"_s},
                 {line, u"MKBKF B0, 4, F"_s, u"A0"_s},
                 {line + Settings{{cell::frameInputPin, u"A4"_s}, {cell::frameInputStart, u"T"_s}},
                  u"MKBKF B0, 4, F"_s, u"A0"_s}};
    for (int number = 0; const auto &[settings, ask, pin] : cases) {
        const QString choose = QStringList{u"STBB B0, ELIGE"_s, u"LLBM B0, RUTINA"_s,
                                           u"MKBKF B0, 1, [SALIDA_B]"_s}[number++ % 3];
        SCOPED_TRACE((choose + u"; "_s + ask).toStdString());
        HmiProgram program(u"6,42=B 8,20=ELIGE"_s);
        program.set(settings);
        if (settings.contains(line.first()))
            program.draw(u"LLBM TRUE, NRZDEVICE"_s, segment::fastTask(0));
        program.draw(u"%1; %2; RSBB B0, B0"_s.arg(choose, ask));
        for (int task = 1; task < 4; ++task) {
            program.set(task, row::normalTasks, u"TAREA%1"_s.arg(task));
            program.draw(u"MVFF COPIA, COPIA"_s, segment::normalTasks + task);
        }
        program.draw(u"STBB TRUE, ELIGE"_s, segment::routines);
        TestChip chip = program.chip();
        chip.pin("A4").set(true);
        chip.run(100ms);
        const gp32::Probe clock(chip.pin(pin));
        setBit(chip, 0, program.label(u"BITS"_s));
        ASSERT_TRUE(chip.runUntil([&] { return chip.pin("B0").level(); }, 100ms));
        EXPECT_TRUE(clock.edges().empty());
        chip.run(100ms);
        EXPECT_FALSE(clock.edges().empty());
    }
}

/// A lamp that changes more slowly than the task that asks, or in a task that only looks on.
TEST(ChosenPeers, AreNotKeptWaitingByALamp) {
    const Settings frames{{cell::spiReceiveLength, u"2"_s}, {cell::spiControlFlag, u"B1"_s}};
    const struct {
        Settings settings;
        QString fast, normal;
        int least; ///< transfers in 100 turns
    } cases[] = {
        {frames, u"JPCA B1; ADFKF F, 1, F; STBB TRUE, B1; LPAA"_s, u"ANBBB B1, B1, LUZ"_s, 30},
        {frames, u"JPCA B1; TGBB TRUE, ELIGE; ADFKF F, 1, F; STBB TRUE, B1; LPAA; TGBB B2, LUZ"_s,
         u"MVFF W, W"_s, 30},
    };
    for (const auto &[settings, fast, normal, least] : cases) {
        SCOPED_TRACE(fast.toStdString());
        HmiProgram program(u"6,42=B 8,20=LUZ 6,41=A 0,20=ELIGE 8,41=S"_s);
        program.set(settings);
        program.draw(fast, segment::fastTask(0));
        program.draw(normal);
        TestChip chip = program.chip();
        chip.run(200ms);
        const int before = chip.byte(program.label(u"F"_s));
        chip.run(100ms);
        EXPECT_GE((chip.byte(program.label(u"F"_s)) - before) & 0xFF, least);
    }
}

/// The next frame is asked for in the instant in which the last one ends.
TEST(ChosenPeers, ChangeBetweenTwoFramesOfALine) {
    HmiProgram program(u"6,42=B 8,20=ELIGE"_s);
    program.set({{cell::frameOutputPin, u"A0"_s},
                 {cell::frameOutputStart, u"LEJOS"_s},
                 {cell::frameOutputLength, u"F"_s},
                 {cell::frameCounter, u"G"_s}});
    program.draw(u"LLBM TRUE, NRZDEVICE"_s, segment::fastTask(0));
    program.draw(u"STBB B0, ELIGE; MKBKF B0, 4, F; RSBB B0, B0"_s);
    TestChip chip = program.chip();
    chip.run(100ms);
    const int count = chip.address(program.label(u"F"_s));
    chip.write(count, {1});
    ASSERT_TRUE(chip.runUntil([&] { return chip.byte(count) == 0; }, 100ms));
    const gp32::Probe line(chip.pin("A0"));
    chip.write(count, {1});
    setBit(chip, 0, u"SALEB_"_s);
    ASSERT_TRUE(chip.runUntil([&] { return chip.pin("B0").level(); }, 100ms));
    EXPECT_TRUE(line.edges().empty());
    chip.run(100ms);
    EXPECT_FALSE(line.edges().empty());
}

/// A register shows what it has got when its latch rises, which is drawn beside the byte.
TEST(ChosenPeers, SeeTheBitsOfTheEmulatorBeforeTheOutputsOfItsTurn) {
    for (const int groupRow : {row::fastGroup, row::normalGroup}) {
        HmiProgram program(u"6,42=B 8,20=ELIGE"_s);
        program.set({{{group::communication, groupRow}, u"S"_s},
                     {cell::spiShiftRegister, u"F"_s},
                     {cell::spiClockPin, u"A0"_s},
                     {cell::spiOutputPin, u"A1"_s}});
        program.draw(u"STBB B0, ELIGE; MKBKF B0, 8, [SPI_BITS]; RSBB B0, B0"_s);
        TestChip chip = program.chip();
        chip.run(100ms);
        const gp32::Probe clock(chip.pin("A0"));
        setBit(chip, 0, program.label(u"BITS"_s));
        ASSERT_TRUE(chip.runUntil([&] { return chip.pin("B0").level(); }, 100ms));
        EXPECT_EQ(clock.edges().size(), 16U);
    }
}
