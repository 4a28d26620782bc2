#include "chip/parts/button.h"
#include "chip/parts/probe.h"
#include "chip/parts/serial_line.h"
#include "chip/tests/small_program.h"

#include <gmock/gmock.h>

using testing::DoubleNear;
using testing::Each;
using testing::ElementsAre;

TEST(ChipSystem, TellsWhyItWasResetAndKeepsRamUntilTheSupplyIsGone) {
    // The 5 V trip level; the second write to CONFIG1 comes too late to turn the watchdog off.
    TestChip chip = chipRunning(u"MOV #$88,$1F|MOV #$01,$1F|LDA $FE01|STA $80|BIL *"_s);
    const auto cause = [&] {
        chip.run(1ms);
        return chip.byte(0x80);
    };
    EXPECT_EQ(cause(), 0x80);
    chip.write(0x90, "kept");
    chip.reset();
    EXPECT_EQ(cause(), 0x40);
    chip.setSupply(4);
    chip.run(1ms);
    chip.powerOn();
    EXPECT_EQ(cause(), 0x02);

    chip.expect(gp32::Fault::Watchdog);
    chip.pin("IRQ").set(false);
    chip.reset();
    chip.run(2000us); // 8176 cycles of the crystal are 2044 µs
    EXPECT_EQ(chip.resets(), 3);
    EXPECT_EQ(cause(), 0x20);
    EXPECT_EQ(chip.bytes(0x90, 4), "kept");

    chip.powerOff();
    chip.powerOn();
    EXPECT_EQ(cause(), 0x80);
    EXPECT_NE(chip.bytes(0x90, 4), "kept");
}

TEST(ChipSystem, StopsItsClocksUntilAKeyIsPressed) {
    TestChip chip =
        chipRunning(u"MOV #$02,$1F|CLR $20|BSET 1,$1A|MOV #$01,$1B|MOV #$04,$1A|STOP"_s);
    gp32::Button key(chip.pin("A0"));
    chip.run(1s);
    const int count = chip.word(0x21);
    EXPECT_LT(count, 20);
    key.press();
    chip.runTo(u"INT_"_s);
    EXPECT_NEAR(gp32::inSeconds(chip.now()), 1 + 4096 / megahertzBus, 20e-6);
    chip.run(100us);
    EXPECT_NEAR(chip.word(0x21), count + 110, 2);
}

TEST(ChipPorts, ReadLatchesPinsAndNoise) {
    TestChip chip = chipRunning(u"MOV #$01,$00|MOV #$03,$04|MOV #$0C,$0D|LDHX #$80|"
                                "MOV $00,X+|CPX #$A0|BNE * - 4"_s);
    gp32::Button button(chip.pin("A3"));
    button.press();
    chip.run(1ms);
    int always = 0xFF, ever = 0;
    for (const char reading : chip.bytes(0x80, 0x20)) {
        always &= quint8(reading);
        ever |= quint8(reading);
    }
    EXPECT_EQ(always, 0x05);
    EXPECT_EQ(ever, 0xF5);
    EXPECT_TRUE(chip.pin("A0").level());
    chip.reset();
    chip.run(1ns);
    EXPECT_TRUE(chip.pin("A0").isOpen());
}

TEST(ChipTimer, MakesTheWaveOfEachMode) {
    const struct {
        int control, value;
        double frequency, duty;
    } cases[] = {{0x1A, 250, 500, 0.25},                        // PWM
                 {0x1E, 250, 500, 0.75},                        // inverted
                 {0x1B, 250, 0, 1},                             // at its maximum
                 {0x18, 250, 0, 0},                             // without the toggle at overflow
                 {0x1A, 0, 0, 0},        {0x14, 250, 250, 0.5}, // toggle
                 {0x1A, 1000, 250, 0.5}}; // a value beyond the modulo is never reached
    for (const auto &[control, value, frequency, duty] : cases) {
        TestChip chip = chipRunning(
            u"LDHX #999|STHX $2E|LDHX #%1|STHX $34|MOV #%2,$33|MOV #1,$2B"_s.arg(value).arg(
                control));
        chip.run(5ms);
        const gp32::Probe probe(chip.pin("D7"));
        chip.run(20ms);
        EXPECT_NEAR(probe.frequency(), frequency, 1e-6) << control;
        EXPECT_NEAR(probe.duty(), duty, 1e-6) << control;
    }
}

TEST(ChipTimer, TakesABufferedValueAtTheNextPeriod) {
    TestChip chip = chipRunning(u"LDHX #999|STHX $23|LDHX #300|STHX $26|MOV #$2A,$25|CLR $20"_s);
    chip.run(900us);
    const gp32::Probe probe(chip.pin("D4"));
    chip.run(200us);
    chip.write(0x29, {0, 200});
    chip.run(1400us);
    chip.write(0x26, {0, 100});
    chip.run(1ms);
    EXPECT_THAT(probe.pulses(), ElementsAre(DoubleNear(300e-6, 1e-9), DoubleNear(200e-6, 1e-9),
                                            DoubleNear(100e-6, 1e-9)));
}

TEST(ChipTimer, CapturesLatchesAndKeepsAFlagThatWasNotSeen) {
    TestChip chip = chipRunning(u"MOV #$08,$25|CLR $20|LDA $21|BIH *|MOV $22,$80|"
                                "MOV #$08,$25|MOV $25,$81|BCLR 7,$25|MOV $25,$82"_s);
    chip.pin("D4").set(true);
    chip.run(504us);
    chip.pin("D4").set(false);
    chip.run(100us);
    chip.pin("D4").set(true);
    chip.pin("IRQ").set(false);
    chip.run(100us);
    EXPECT_EQ(chip.word(0x26), 500);
    EXPECT_THAT(chip.bytes(0x80, 3), ElementsAre(3, '\x88', 0x08));
}

TEST(ChipConverter, TakesSeventeenClocksAndSpoilsItsFirstResult) {
    TestChip chip = chipRunning(u"MOV #$10,$3E|MOV #$22,$3C"_s);
    chip.pin("B2").setVolts(4);
    chip.run(20us);
    EXPECT_EQ(chip.byte(0x3C), 0x22);
    chip.run(2us);
    EXPECT_EQ(chip.byte(0x3C), 0xA2);
    EXPECT_NE(chip.byte(0x3D), 204);
    chip.run(17us);
    EXPECT_EQ(chip.byte(0x3D), 204);
    EXPECT_EQ(chip.byte(0x01) & 0x04, 0) << "the port has lost the pin";
}

TEST(ChipSci, EchoesAndTellsWhatWentWrong) {
    using Parity = gp32::SerialLine::Parity;
    // Nine bits with even parity at 15625 baud. The handler notes the flags and echoes.
    TestChip chip = chipRunning(u"MOV #1,$1E|MOV #$52,$13|MOV #$2C,$14|CLI"_s,
                                u"LDA $16|AND #$2F|STA $80|MOV $18,$18"_s);
    gp32::SerialLine line(chip.pin("E0"), chip.pin("E1"), 15625);
    const auto flagsAfter = [&](const QByteArray &bytes) {
        line.send(bytes);
        chip.run(5ms);
        return chip.byte(0x80);
    };
    chip.run(1ms);
    line.format.parity = Parity::Even;
    EXPECT_EQ(flagsAfter("Zvd+"), 0x20);
    EXPECT_EQ(line.received(), "Zvd+");
    EXPECT_EQ(line.errors(), 0);

    line.format.parity = Parity::Odd;
    EXPECT_EQ(flagsAfter("a"), 0x21);
    EXPECT_EQ(line.errors(), 1);
    line.format.parity = Parity::Even;
    line.setBreak(true);
    EXPECT_EQ(flagsAfter({}), 0x22);
    line.setBreak(false);

    chip.write(0x14, {0x0C});
    flagsAfter("xy");
    EXPECT_EQ(chip.byte(0x16), 0xF8) << "idle, and overrun";
    EXPECT_EQ(chip.byte(0x18), 'x');
}

TEST(ChipSpi, ShiftsAsMasterAndAsSlaveInEachMode) {
    for (const int mode : {0x00, 0x08, 0x10, 0x18}) {
        SCOPED_TRACE(mode);
        const bool restsHigh = mode & 0x10, samplesLate = mode & 0x08;
        const auto exchanging = [&](int control) {
            return chipRunning(
                u"MOV #1,$11|MOV #%1,$10|MOV #%2,$10|MOV #$B1,$12|BRCLR 7,$11,*|MOV $12,$80"_s
                    .arg(control)
                    .arg(control | 2));
        };
        // The wires between the two are copied every microsecond.
        TestChip master = exchanging(0x20 | mode), slave = exchanging(mode);
        slave.write(slave.address(u"INICIO_"_s) + 10, {0x4D});
        slave.pin("D0").set(true);
        slave.pin("D3").set(restsHigh);
        slave.run(50us);
        master.run(9us);
        slave.pin("D0").set(false);
        const gp32::Probe clock(master.pin("D3")), data(master.pin("D2"));
        for (int time = 0; time < 100; ++time) {
            slave.pin("D3").set(master.pin("D3").level());
            slave.pin("D2").set(master.pin("D2").level());
            master.pin("D1").set(slave.pin("D1").level());
            master.run(1us);
            slave.run(1us);
        }
        EXPECT_EQ(master.byte(0x80), 0x4D);
        EXPECT_EQ(slave.byte(0x80), 0xB1);
        ASSERT_EQ(clock.edges().size(), 16u);
        EXPECT_THAT(clock.pulses(), Each(DoubleNear(4e-6, 1e-9)));
        // The second bit is the first 0.
        EXPECT_EQ(data.edges().at(0).time, clock.edges()[samplesLate ? 2 : 1].time);
    }
}
