#include "chip/parts/button.h"
#include "chip/parts/probe.h"
#include "libraries/services/service_program.h"

TEST(PinCodes, NegateAndStartAsTheySay) {
    using namespace pinCell;
    for (int code = 0; code < 8; ++code) {
        SCOPED_TRACE(code);
        const bool negatedOutput = code & 1, negatedInput = code & 2, startsAtOne = code & 4;
        ServiceProgram program({{{group::inputPorts, row::normalGroup}, u"D"_s},
                                {{group::outputPorts, row::normalGroup}, u"C"_s},
                                {cell::filteredNormalPorts, code % 3 ? u"D"_s : QString()},
                                {{d0 + 1, row::inputLevels}, u"BOTON"_s},
                                {{d0 + 1, row::inputRises}, u"SUBE"_s},
                                {{d0 + 1, row::pinNatures}, u"1 ENTRA PULL"_s},
                                {{d0 + 1, row::pinCodes}, QString::number(code)},
                                {{c0 + 2, row::outputs}, u"QUIETA"_s},
                                {{c0 + 2, row::pinCodes}, QString::number(code)},
                                {{c0 + 3, row::outputs}, u"COPIA"_s},
                                {{c0 + 3, row::pinCodes}, QString::number(code)}});
        program.add(segment::normalTasks, {copyBit(u"BOTON_N"_s, u"COPIA"_s),
                                           countWhile(u"SUBE_N"_s, program.variable(u"VECES"_s))});
        TestChip chip = program.chip();
        gp32::Button button(chip.pin("D1"));
        // A resistor holds the pin where it is to be, so any wrong level is an edge.
        const bool resting = startsAtOne != negatedOutput;
        chip.pin("C2").set(resting ? gp32::Drive::PullUp : gp32::Drive::PullDown);
        const gp32::Probe quiet(chip.pin("C2"));

        chip.run(200ms);
        EXPECT_EQ(chip.pin("C3").level(), negatedInput == negatedOutput);
        EXPECT_EQ(chip.byte(u"DAT00_"_s), 0) << "an input at rest has no edge";
        button.press();
        chip.run(50ms);
        EXPECT_EQ(chip.pin("C3").level(), negatedInput != negatedOutput);
        EXPECT_EQ(chip.byte(u"DAT00_"_s), negatedInput);
        EXPECT_EQ(chip.pin("C2").drive(), gp32::driveOf(resting));
        EXPECT_TRUE(quiet.edges().empty());
    }
}

TEST(PinCodes, AnOutputThatNoGroupWritesStartsAtOneToo) {
    using namespace pinCell;
    ServiceProgram program({{{b0, row::outputs}, u"ALTA"_s},
                            {{b0, row::pinCodes}, u"4 (1 / P / P)"_s},
                            {{b0 + 1, row::outputs}, u"BAJA"_s}});
    TestChip chip = program.chip();
    chip.run(100ms);
    EXPECT_EQ(chip.pin("B0").drive(), gp32::Drive::High);
    EXPECT_EQ(chip.pin("B1").drive(), gp32::Drive::Low);
}

TEST(KeyboardInterrupt, ComesFromThePinsThatTheProgramHasChosen) {
    ServiceProgram program(routineOn(15));
    const QString presses = program.variable(u"VECES"_s);
    program.add(segment::initialization,
                {{u"MKKFNNNN_"_s, {u"KE 1"_s, u"FS [REG_KEYB]"_s}, 8, u"hO___"_s}});
    program.add(segment::routines, {increment(presses)});
    TestChip chip = program.chip();
    gp32::Button chosen(chip.pin("A0")), other(chip.pin("A1"));
    chip.run(200ms);
    EXPECT_EQ(chip.byte(u"DAT00_"_s), 0) << "a pin that its pull-up raises was not pressed";
    for (gp32::Button *button : {&chosen, &other, &chosen}) {
        button->press();
        chip.run(20ms);
        button->release();
        chip.run(20ms);
    }
    EXPECT_EQ(chip.byte(u"DAT00_"_s), 2);
}
