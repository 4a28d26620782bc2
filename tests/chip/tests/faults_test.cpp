#include "chip/tests/small_program.h"

#include <gtest/gtest-spi.h>

namespace {

using gp32::Fault;

/// About so many microseconds, at least 5.
QString delayOf(int microseconds) {
    if (microseconds < 700)
        return u"|LDA #%1|DBNZA *|"_s.arg(microseconds / 3);
    return u"|LDX #%1|LDA #32|DBNZA *|DBNZX * - 4|"_s.arg(microseconds / 100 + 1);
}

QString control(int value) {
    return u"|LDA #%1|STA $FE08|"_s.arg(value);
}

QString programming(const QString &bytes, const QString &row = u"$9000"_s) {
    return control(1) + u"LDA $FF7E|STA "_s + row + delayOf(10) + control(9) + delayOf(5) + bytes
           + control(8) + delayOf(5) + control(0);
}

QString oneByte(const QString &address, int microseconds = 27) {
    return u"|LDA #$55|STA "_s + address + delayOf(microseconds);
}

QString erasing(const QString &meanwhile, int mode = 2) {
    return control(mode) + u"LDA $FF7E|STA $9000"_s + delayOf(10) + control(mode | 8) + meanwhile
           + control(8) + delayOf(110) + control(0);
}

} // namespace

TEST(ChipFaults, EachIsFoundAlone) {
    const QString protectAll = u"\n\tORG $FF7E|DC.B 0|ORG $8800"_s;
    const struct {
        Fault fault;
        QString lines, handler = {};
    } cases[] = {
        {Fault::IllegalOpcode, u"DC.B $32"_s},
        {Fault::IllegalOpcode, u"DC.B $9E,$62"_s},
        {Fault::IllegalOpcode, u"STOP"_s},
        {Fault::IllegalAddress, u"LDA $0240"_s},
        {Fault::IllegalAddress, u"JMP $4000"_s},
        {Fault::UnknownRegister, u"STA $FE0B"_s},
        {Fault::Watchdog, u"BRA *"_s},
        {Fault::Stack, u"LDHX #$240|TXS|PULA\nPILA_: EQU $230"_s},
        {Fault::Stack, u"LDHX #$240|TXS|AIS #-16|PSHA\nPILA_: EQU $230"_s},
        {Fault::UnwrittenRam, u"RTS"_s},
        {Fault::UnwrittenRam, u"LDHX $80|JMP ,X"_s},
        {Fault::UnwrittenRam, u"JMP $80"_s},
        {Fault::Starvation, u"MOV #$76,$1C|CLI"_s, u"STA $FFFF"_s},
        {Fault::PllUnlocked, u"MOV #$00,$36|MOV #1,$39|BSET 5,$36|BSET 4,$36"_s},
        {Fault::PllChanged, u"MOV #$2C,$39"_s},
        {Fault::ConverterClock, u"MOV #$50,$3E|CLR $3C"_s},
        {Fault::FlashOrder, inRam(control(1) + control(9))},
        {Fault::FlashOrder, inRam(control(2) + u"STA $9000"_s)},
        {Fault::FlashTime, inRam(programming(oneByte(u"$9000"_s, 40)))},
        {Fault::FlashTime, inRam(programming(oneByte(u"$9000"_s, 10)))},
        {Fault::FlashTime, inRam(erasing(delayOf(600)))},
        {Fault::FlashTime, inRam(erasing(delayOf(6000)))},
        {Fault::FlashTime, inRam(erasing(delayOf(2000), 6))},
        {Fault::FlashRow, inRam(programming(oneByte(u"$9040"_s)))},
        {Fault::FlashTwice, inRam(programming(oneByte(u"$9000"_s) + oneByte(u"$9000"_s)))},
        {Fault::FlashHighVoltage, inRam(programming(delayOf(2100)) + programming(delayOf(2100)))},
        {Fault::FlashBusy, control(2)},
        {Fault::FlashBusy, inRam(erasing(u"STA $FFFF"_s + delayOf(1000)))},
        {Fault::FlashProtected, inRam(erasing(delayOf(1000))) + protectAll},
        {Fault::FlashStore, u"STA $9000"_s},
        {Fault::Contention, u"BSET 0,$01|BSET 0,$05"_s}};
    for (const auto &[fault, lines, handler] : cases) {
        TestChip chip = chipRunning(lines, handler);
        chip.pin("B0").set(false);
        std::optional<Fault> first;
        chip.reportFaultsTo([&](Fault found, const QString &) { first = first.value_or(found); });
        EXPECT_TRUE(chip.runUntil([&] { return first.has_value(); }, 1100ms)) << lines;
        EXPECT_EQ(first, fault) << lines;
    }
}

TEST(ChipFaults, ABusBeyondItsLimit) {
    TestChip chip = chipRunning(u"CLR $36|MOV #2,$36|MOV #4,$38|MOV #$E0,$3A|BSET 7,$37|"
                                "BSET 5,$36|BRCLR 6,$37,*|BSET 4,$36"_s);
    chip.setCrystal(32768);
    chip.expect(Fault::BusTooFast);
    chip.run(100ms);
}

TEST(ChipFaults, FailTheTestWithTimeAndPlaceAndStopTheChip) {
    TestChip chip = chipRunning(u"NOP\nMAL_: NOP|STA $9000"_s);
    EXPECT_NONFATAL_FAILURE(chip.run(1s),
                            "At 0.000002 s, $8002 (MAL_ + 1): a store into the flash");
    chip.run(1s);
    EXPECT_LT(chip.now(), 1ms);
    EXPECT_NONFATAL_FAILURE(chipRunning({}).expect(Fault::Stack), "never happened");
}

TEST(ChipFlash, IsErasedAndProgrammedAndKeepsNoiseAfterACut) {
    const QString rewrite =
        inRam(erasing(delayOf(1000)) + programming(oneByte(u"$9000"_s) + oneByte(u"$9001"_s)));
    const auto afterCutAt = [&](int operation) {
        TestChip chip = chipRunning(rewrite);
        chip.write(0x8FFF, QByteArray(130, '\0'));
        chip.flash().cutSupplyAt(operation);
        chip.run(20ms);
        EXPECT_EQ(chip.flash().operations(), operation ? operation : 3);
        EXPECT_EQ(chip.flash().erases(0x9040), 1);
        EXPECT_EQ(chip.byte(0x8FFF) | chip.byte(0x9080), 0) << "the neighbours";
        return chip.bytes(0x9000, 128);
    };
    EXPECT_EQ(afterCutAt(0), "\x55\x55" + QByteArray(126, '\xFF'));
    EXPECT_LT(afterCutAt(1).count('\xFF'), 10);
    const QByteArray halfDone = afterCutAt(3);
    EXPECT_EQ(halfDone[0], 0x55);
    EXPECT_NE(halfDone[1], 0x55);
    EXPECT_EQ(halfDone[1] & 0x55, 0x55);
}
