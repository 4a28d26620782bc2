#include "chip/parts/digits.h"
#include "chip/parts/serial_line.h"
#include "chip/parts/shift_register.h"
#include "libraries/hmi/hmi_program.h"

// Every kind of display shows the same format on its pins.

namespace {

/// "H" and the word 427. It also keeps A0 high, and its normal group writes the display's ports.
struct ShowingProgram : HmiProgram {
    explicit ShowingProgram(const QString &cells, const QString &format = u"H(###)"_s)
        : HmiProgram(cells + u" 6,42=ABD 0,20=LUZ"_s, {format}) {
        draw(u"MKDW 427, W; VSWO W, [VISUAL_0]; STBB TRUE, LUZ"_s);
    }
};

TEST(DisplayKinds, AnLcdHasAnySizeBusAndPace) {
    const struct {
        const char *cells;
        int lines, width;
        const char *data = "B4,B5,B6,B7";
        Settings clock = {};
    } cases[] = {
        {"0,59=8", 1, 8},
        {"0,59=16", 1, 16},
        {"0,59=80 10,59=X 9,56=0", 1, 80},
        {"0,60=32 17,59=A 18,59=3,4,5,6 20,59=0", 2, 16, "A3,A4,A5,A6"},
        {"1,59=36 17,59=D 18,59=0,~1,~2,~3,~4,~5,~6,~7 10,60=8", 3, 12, "D0,D1,D2,D3,D4,D5,D6,D7"},
        {"1,60=80 17,59=C 18,59=0,1,2,3 16,60=1", 4, 20, "C0,C1,C2,C3"},
        {"0,60=16 9,41= 9,42=1", 2, 8},
        {"0,60=8 9,41= 9,43=1 0,43=20", 2, 4},
        {"0,60=32 1,41=0", 2, 16},
        {"0,60=32 1,41=0 9,41= 9,42=1", 2, 16, "B4,B5,B6,B7", clockOf(8'000'000)},
        {"0,60=32 0,41=20000 0,42=1000", 2, 16, "B4,B5,B6,B7", clockOf(8'000'000)},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.cells);
        const int length = c.lines * c.width;
        const QString letters = u"ABCDEFGHIJKLM"_s.repeated(7).left(length - 4);
        ShowingProgram program(wired::lcd + QString::fromLatin1(c.cells), letters + u"H(###)"_s);
        program.set(c.clock);
        TestChip chip = program.chip();
        gp32::Lcd lcd(chip.pin("B1"), chip.pin("B0"), chip.pins(c.data), c.lines, c.width);
        lcd.negatedData = program.sistema[cell::displayDataLogic] == u"0";
        lcd.onChanged = [&] { EXPECT_FALSE(lcd.text().contains(u'?')); };
        chip.run(2s);
        EXPECT_EQ(lcd.lines().join(QString()), letters + u"H427"_s);
        EXPECT_TRUE(chip.pin("A0").level());
    }
}

TEST(DisplayKinds, AnLcdCostsTheFastGroupNoTurnAndHealsWhenItIsRefreshed) {
    ShowingProgram program(wired::lcd + u"0,60=8 16,60=1"_s);
    TestChip chip = program.chip();
    gp32::Lcd lcd = wired::lcdOn(chip, 2, 4);
    chip.runTo(u"DISPLAY_"_s);
    const gp32::ChipTime start = chip.now();
    chip.runTo(u"DISPLAY_"_s, 2s, 200);
    EXPECT_NEAR(gp32::inSeconds(chip.now() - start), 0.2, 0.0005);
    for (int later = 0; later < 30; ++later) {
        lcd.missPulse();
        chip.run(101ms);
        ASSERT_EQ(lcd.text(), u"H427|    ") << later;
    }
}

TEST(DisplayKinds, ARefreshedLcdOfEightLinesShowsItsSecondLineAllTheTime) {
    ShowingProgram program(wired::lcd
                               + u"0,60=8 16,60=1 17,59=D 18,59=0,1,2,3,4,5,6,7 9,41= 9,42=1"_s,
                           u"ABCDH(##)"_s);
    TestChip chip = program.chip();
    gp32::Lcd lcd(chip.pin("B1"), chip.pin("B0"), chip.pins("D0,D1,D2,D3,D4,D5,D6,D7"), 2, 4);
    chip.run(1s);
    for (int look = 0; look < 100; ++look, chip.run(5ms))
        ASSERT_EQ(lcd.text(), u"ABCD|H27 ");
}

TEST(DisplayKinds, DigitsAreLitOneByOneAndEquallyLong) {
    enum Segments { Direct, Decoded, Shifted, Unlatched, BothShifted };
    const QString shifted = u"4,59= 12,59=0 12,60=C 13,59=1 13,60=C "_s,
                  latch = u" 14,59=2 14,60=C"_s;
    const struct {
        QString cells;
        Segments segments;
        const char *shown = "H4.27", *pins = "B0,B1,B2,B3,B4,B5,B6", *digits = "D0,D1,D2,D3";
    } cases[] = {
        {{}, Direct},
        {u"20,59=0 20,60=0 10,59=X 18,59=6,5,4,3,2,1,0 19,59=3,0,1,2"_s, Direct, "H4.27",
         "B6,B5,B4,B3,B2,B1,B0", "D3,D0,D1,D2"},
        {u"30,60=50 30,59=\\06\\00\\40"_s, Direct, " -.1 "},
        {u"4,59= 4,60=4 18,59=3,1,2,0"_s, Decoded, " 4.27", "B3,B1,B2,B0"},
        {shifted + u"5,59=4 20,59=0"_s + latch, Shifted},
        {shifted + u"5,59=4"_s, Unlatched},
        {shifted + u"5,60=4 20,60=0 19,59=4,5,6,7"_s + latch, BothShifted},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.cells.toStdString());
        ShowingProgram program(wired::digits + u"25,60=COMA "_s + c.cells, u"h(###)"_s);
        program.draw(u"STBB TRUE, [COMA]"_s);
        TestChip chip = program.chip();
        gp32::ShiftRegister chain(chip.pin("C0"), chip.pin("C1"),
                                  c.segments == Unlatched ? nullptr : &chip.pin("C2"), 16);
        const bool direct = c.segments < Shifted;
        gp32::Digits digits({direct ? chip.pins(c.pins) : chain.outputs(0, 7),
                             direct ? &chip.pin("B7") : chain.outputs(7, 1)[0],
                             c.segments == BothShifted ? chain.outputs(12, 4) : chip.pins(c.digits),
                             program.sistema[cell::displayDataLogic] == u"0",
                             program.sistema[cell::displayScanLogic] == u"0"});
        chip.run(100ms);
        digits.clear();
        chip.run(400ms);
        EXPECT_EQ(digits.text(), QString::fromLatin1(c.shown));
        for (const int digit : {2, 3})
            EXPECT_NEAR(double(digits.litTime(digit).count()) / double(digits.litTime(1).count()),
                        1, 0.03);
        EXPECT_TRUE(chip.pin("A0").level());
    }
}

TEST(DisplayKinds, AClockedLineGetsFrames) {
    for (const bool negated : {false, true}) {
        ShowingProgram program(
            u"9,41=1 2,59=4 12,59=1 12,60=A 13,59=2 13,60=A 20,59=%1 20,60=%1"_s.arg(
                int(!negated)));
        TestChip chip = program.chip();
        const gp32::ClockedLine line(chip.pin("A1"), chip.pin("A2"), negated, negated);
        chip.run(200ms);
        EXPECT_TRUE(line.received.contains("\rH427\rH427\r")) << line.received.toStdString();
        EXPECT_TRUE(chip.pin("A0").level());
    }
}

const struct SerialDisplay {
    QString cells;
    const char *pin;
    int baud;
} serialDisplays[] = {{u"9,41=1 2,60=4 13,59=0 13,60=E 3,35=2400 27,56=5 "_s, "E0", 2400},
                      {u"9,41=1 2,60=4 13,59=3 13,60=A 0,41=1200 "_s, "A3", 1200}};

TEST(DisplayKinds, ASerialLineGetsFrames) {
    for (const SerialDisplay &c : serialDisplays)
        for (const bool negated : {false, true}) {
            ShowingProgram program(c.cells + u"20,59=%1"_s.arg(int(!negated)));
            TestChip chip = program.chip();
            const gp32::Pin &pin = chip.pin(c.pin);
            gp32::Pin behindGate(pin.circuit(), u"RX"_s);
            gp32::SerialLine line(behindGate, chip.pin("E1"), c.baud);
            for (const gp32::ChipTime end = chip.now() + 500ms; chip.now() < end; chip.run(20us))
                behindGate.set(pin.isOpen() || pin.level() != negated);
            EXPECT_TRUE(line.received().contains("\rH427\rH427\r")) << c.pin << negated;
            EXPECT_EQ(line.errors(), 0) << c.pin << negated;
        }
}

/// B0 hands the characters to a routine that copies them, and B1 switches the display off.
struct SwitchedDisplay {
    explicit SwitchedDisplay(const QString &cells)
        : program(cells + u"6,60=RUTINA 24,60=B0 23,59=B1"_s), chip(withRoutine(program).chip()) {}

    static HmiProgram &withRoutine(HmiProgram &program) {
        program.draw(u"MVFF [REG_A_INTERNO], COPIA"_s, segment::routines);
        return program;
    }
    /// `shown` answers what came since it was last asked.
    void expectFlagsToWork(const std::function<QByteArray()> &shown, const QByteArray &on,
                           const QByteArray &off) {
        chip.run(200ms);
        for (const int flags : {0, 1, 0, 2, 0}) {
            SCOPED_TRACE(flags);
            chip.write(program.label(u"BITS"_s), {flags});
            chip.run(100ms);
            shown();
            chip.write(program.label(u"COPIA"_s), {0});
            chip.run(200ms);
            const QByteArray text = shown();
            EXPECT_TRUE(flags == 1 ? text.isEmpty() : text.contains(flags == 0 ? on : off))
                << text.toStdString();
            EXPECT_EQ(chip.byte(program.label(u"COPIA"_s)) != 0, flags == 1);
        }
    }

    ShowingProgram program;
    TestChip chip;
};

TEST(DisplayKinds, SerialOnesGoBlankOrLeaveTheirCharactersToARoutine) {
    const QByteArray on = "\rH427\r", off = "\r    \r";
    for (const SerialDisplay &c : serialDisplays) {
        SCOPED_TRACE(c.pin);
        SwitchedDisplay display(c.cells);
        gp32::SerialLine line(display.chip.pin(c.pin), display.chip.pin("E1"), c.baud);
        display.expectFlagsToWork([&] { return line.received(); }, on, off);
        EXPECT_EQ(line.errors(), 0);
    }
    SwitchedDisplay clocked(u"9,41=1 2,59=4 12,59=1 12,60=A 13,59=2 13,60=A "_s);
    gp32::ClockedLine line(clocked.chip.pin("A1"), clocked.chip.pin("A2"), false, false);
    clocked.expectFlagsToWork([&] { return std::exchange(line.received, {}); }, on, off);
}

TEST(DisplayKinds, AnLcdStandsStillWhileARoutineHasItsCharacters) {
    ShowingProgram program(wired::lcd + u"0,60=4 6,60=RUTINA 24,60=B0"_s, u"H(###)"_s);
    program.draw(u"VSBFO B1, F, [VISUAL_0]"_s);
    program.draw(u"MVFF [REG_A_INTERNO], COPIA"_s, segment::routines);
    TestChip chip = program.chip();
    gp32::Lcd lcd = wired::lcdOn(chip, 2, 2);
    chip.run(200ms);
    chip.write(program.label(u"BITS"_s), {1});
    chip.run(20ms);
    chip.write(program.label(u"BITS"_s), {3});
    chip.run(50ms);
    QSet<int> copied;
    for (int turn = 0; turn < 20 && passTurn(chip); ++turn)
        copied += chip.byte(program.label(u"COPIA"_s));
    EXPECT_EQ(copied, (QSet<int>{'H', ' ', '0'}));
    EXPECT_EQ(lcd.text(), u"H4|27");
    chip.write(program.label(u"BITS"_s), {2});
    chip.run(50ms);
    EXPECT_EQ(lcd.text(), u"H | 0");
}

TEST(DisplayKinds, AVariableOrARoutineGetsEachCharacterWithItsPlace) {
    for (const QString &cells : {u"3,59=4 3,60=COPIA"_s, u"6,59=4 6,60=RUTINA"_s}) {
        ShowingProgram program(u"9,41=1 "_s + cells);
        program.draw(u"MVFF [REG_A_INTERNO], COPIA"_s, segment::routines);
        TestChip chip = program.chip();
        chip.run(100ms);
        QByteArray frame(5, '?');
        for (int turn = 0; turn < 5 && passTurn(chip); ++turn)
            frame[std::min(4, chip.byte(u"VSPNT_"_s))] = char(chip.byte(program.label(u"COPIA"_s)));
        EXPECT_EQ(frame, "H427\r");
    }
}

} // namespace
