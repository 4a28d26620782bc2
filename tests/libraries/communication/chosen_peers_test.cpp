#include "libraries/communication/talking_program.h"
#include "libraries/hmi/hmi_program.h"
#include "platform/numbers.h"

/// A task raises a pin, a select line or the direction of a transceiver, and asks for a transfer in
/// the same turn. Other tasks follow before its group writes the ports.
TEST(ChosenPeers, HearNothingBeforeTheirPinHasChanged) {
    const Settings frames{{{group::communication, row::fastGroup}, u"S"_s},
                          {cell::spiTransmitLength, u"2"_s},
                          {cell::spiControlFlag, u"B1"_s}};
    const Settings emulator{{cell::spiShiftRegister, u"F"_s},
                            {cell::spiClockPin, u"A0"_s},
                            {cell::spiOutputPin, u"A1"_s}};
    const Settings line{{cell::frameOutputPin, u"A0"_s},
                        {cell::frameOutputStart, u"LEJOS"_s},
                        {cell::frameOutputLength, u"F"_s},
                        {cell::frameCounter, u"G"_s}};
    const auto served = [](int groupRow) {
        return Settings{{{group::communication, groupRow}, u"S"_s}};
    };
    const struct {
        Settings settings;
        QString ask, pin;
    } cases[] = {{serialPortAs(7, row::normalGroup) + Settings{{cell::serialRate, u"38400"_s}},
                  u"MKBKF B0, 2, [CONT_TX]; STBB B0, [BANDERA_TX]"_s, u"E0"_s},
                 {frames, u"STBB B0, B1"_s, u"D3"_s},
                 {emulator + served(row::fastGroup), u"MKBKF B0, 8, [SPI_BITS]"_s, u"A0"_s},
                 {emulator + served(row::normalGroup), u"MKBKF B0, 8, [SPI_BITS]"_s, u"A0"_s},
                 {line, u"MKBKF B0, 4, F"_s, u"A0"_s},
                 {line + Settings{{cell::frameInputPin, u"A4"_s}, {cell::frameInputStart, u"T"_s}},
                  u"MKBKF B0, 4, F"_s, u"A0"_s}};
    for (const auto &[settings, ask, pin] : cases) {
        SCOPED_TRACE(ask.toStdString());
        HmiProgram program(u"6,42=B 8,20=ELIGE"_s);
        program.set(settings);
        if (settings.contains(line.first()))
            program.draw(u"LLBM TRUE, NRZDEVICE"_s, segment::fastTask(0));
        program.draw(u"STBB B0, ELIGE; %1; RSBB B0, B0"_s.arg(ask));
        for (int task = 1; task < 4; ++task) {
            program.set(task, row::normalTasks, u"TAREA%1"_s.arg(task));
            program.draw(u"MVFF COPIA, COPIA"_s, segment::normalTasks + task);
        }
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
