#include "chip/parts/digits.h"
#include "libraries/hmi/hmi_program.h"

// What a display shows: fields, effects, and the blocks that choose.

namespace {

/// A running program with an LCD of one line of eight characters.
struct Screen {
    explicit Screen(HmiProgram &built) : program(built), chip(built.chip()) { chip.run(150ms); }

    QString after(const QString &variable, std::initializer_list<int> bytes) {
        chip.write(program.label(variable), bytes);
        chip.run(60ms);
        return lcd.text();
    }

    HmiProgram &program;
    TestChip chip;
    gp32::Lcd lcd = wired::lcdOn(chip, 1, 8);
};
const QString oneLine = wired::lcd + u"0,59=8 "_s;

TEST(DisplayFields, ShowTheirValues) {
    HmiProgram program(oneLine, {u"(####)(0000)"_s, u"(0:00) (#,#)"_s, u"(@@@@)(&&&&)"_s});
    program.draw(u"VSWO W, [VISUAL_0]; VSWO W, [VISUAL_1]; VSBWR B0, W, [VISUAL_0]; "
                 "VSBFO B1, W, [VISUAL_1]; VSBO TRUE, [00]; VSBO B2, [01]; VSBO 3,DAT05_, [02]"_s);
    Screen screen(program);
    const struct {
        int flags, value;
        const char *shown;
    } cases[] = {
        {0, 0, "   00000"},
        {0, 9, "   90009"},
        {0, 10, "  100010"},
        {0, 9999, "99999999"},
        {0, 65535, "55355535"},
        {0, 10005, "00050005"},
        {1, 0x0AF0, " AF02800"},
        {3, 0xFF00, "FF000255"},
        {4, 107, "1:07 0,7"},
        {4, 7, "0:07  ,7"},
        {8, 'o' << 8 | 'k', "ok  ok  "},
    };
    for (const auto &c : cases) {
        screen.chip.write(program.label(u"BITS"_s), {c.flags});
        EXPECT_EQ(screen.after(u"W"_s, {c.value >> 8, c.value & 0xFF}),
                  QString::fromLatin1(c.shown));
    }
}

TEST(DisplayFields, ExtendedVisualizersReachAllMemory) {
    // Arrays behind the program, across the middle of the flash, and in a data area.
    for (const QString &flash : {QString(), u"1,49=MUCHO 1,50=15600:"_s, u"3,56=1024"_s}) {
        HmiProgram program(oneLine + u"16,59=0,2 0,49=FIJO 0,50=2:OK "_s + flash,
                           {u"(000)(0)(@@)(00)"_s});
        program.draw(u"VSFO LEJOS, [VISUAL_0]; VSFO F, [VISUAL_1]; VSFO FIJO, [VISUAL_2]; "
                     "VSFO G, [VISUAL_3]; VSBfO B0, W, [VISUAL_0]"_s);
        Screen screen(program);
        screen.after(u"F"_s, {7, 42});
        EXPECT_EQ(screen.after(u"LEJOS"_s, {255}), u"2557OK42");
        const int pointed = screen.chip.address(program.label(u"FIJO"_s));
        screen.after(u"W"_s, {pointed >> 8, pointed & 0xFF});
        screen.chip.write(program.label(u"BITS"_s), {1});
        ASSERT_TRUE(screen.chip.runUntil([&] { return screen.lcd.text() == u"0797OK42"; }, 100ms))
            << screen.lcd.text();
    }
}

TEST(DisplayFields, ShowAnArrayThatTheProgramWritesBehindFiveUnusedPages) {
    for (const QString &reserved : {QString(), u"3,56=768"_s}) {
        HmiProgram program(oneLine + u"16,59=0 "_s + reserved, {u"(@@)"_s});
        program.set(flashService + arrayOf(u"FIJO"_s, u"2:OK"_s));
        program.draw(u"VSFO FIJO, [VISUAL_0]; WRBFKM B0, W, 2, FIJO"_s);
        Screen screen(program);
        EXPECT_EQ(screen.chip.address(program.label(u"FIJO"_s)), 0x8280);
        EXPECT_EQ(screen.after(u"W"_s, {'S', 'I'}), u"OK      ");
        screen.after(u"BITS"_s, {1});
        EXPECT_EQ(screen.after(u"BITS"_s, {0}), u"SI      ");
    }
    HmiProgram tight(oneLine + u"16,59=0 3,56=640 0,49=FIJO 0,50=2:OK"_s, {u"(@@)"_s});
    tight.draw(u"VSFO FIJO, [VISUAL_0]"_s);
    EXPECT_THAT(tight.build().toStdString(), testing::HasSubstr("LOS ARREGLOS NO CABEN"));
}

/// An update of the program leaves there what the chip has saved.
TEST(DisplayFields, LeaveArraysInTheirPlaceThatTheyDoNotShow) {
    for (const char *extended : {"", "16,59=0 "}) {
        HmiProgram program(oneLine + QString::fromLatin1(extended) + u"3,56=128"_s, {u"(000)"_s});
        program.set(flashService + arrayOf(u"FIJO"_s, u"2:OK"_s));
        program.draw(u"VSFO F, [VISUAL_0]; WRBFKM B0, W, 2, FIJO"_s);
        Screen screen(program);
        EXPECT_EQ(screen.chip.address(program.label(u"FIJO"_s)), 0x8000);
        EXPECT_EQ(screen.after(u"F"_s, {42}), u"042     ");
    }
}

TEST(DisplayFields, ReachVariablesAndFlagsOfUnifiedMemory) {
    HmiProgram program(oneLine
                           + u"29,110=1 16,59=0 10,59=X 0,23=250:~ANTES 29,59=B0 15,60=G 8,59=G"_s,
                       {u"=(##)"_s});
    program.draw(u"VSFO F, [VISUAL_0]"_s);
    Screen screen(program);
    EXPECT_EQ(screen.after(u"F"_s, {7}), u"= 7     ");
    EXPECT_EQ(screen.after(u"BITS"_s, {1}), u"= *     ");
}

TEST(DisplayFields, SmallLettersOfATextLightSegments) {
    HmiProgram program(wired::digits, {u"(@@@@)"_s});
    program.draw(u"VSFO T, [VISUAL_0]"_s);
    TestChip chip = program.chip();
    gp32::Digits digits(
        {chip.pins("B0,B1,B2,B3,B4,B5,B6"), &chip.pin("B7"), chip.pins("D0,D1,D2,D3")});
    chip.run(50ms);
    chip.write(program.label(u"T"_s), "hLa1");
    chip.run(50ms);
    EXPECT_EQ(digits.text(), u"HLA1");
}

TEST(DisplayFields, NeverMixTwoValues) {
    HmiProgram program(u"9,41=1 3,59=4 3,60=COPIA"_s, {u"(0000)"_s});
    program.set(routineOn(9) + timerAt(2, u"3001"_s));
    program.draw(u"VSWO W, [VISUAL_0]"_s);
    program.draw(u"SBDWW 1999, W, W"_s, segment::routines);
    TestChip chip = program.chip();
    chip.run(100ms);
    passTurn(chip);
    chip.write(program.label(u"W"_s), {1000 >> 8, 1000 & 0xFF});
    chip.run(20ms);
    QByteArray sent;
    for (int turn = 0; turn < 3000 && chip.runTo(u"DISPLAY_"_s); ++turn)
        sent += char(chip.byte(program.label(u"COPIA"_s)));
    QList<QByteArray> frames = sent.split('\r');
    frames = frames.sliced(1, frames.size() - 2);
    EXPECT_EQ(QSet(frames.begin(), frames.end()), (QSet<QByteArray>{"0999", "1000"}));
}

TEST(DisplayEffects, ComeAndGoWithTheirFlags) {
    const struct {
        const char *cells, *without, *with;
    } cases[] = {
        {"23,59=B0", "a 5?  0 ", "        "},
        {"7,60=46 7,59=B0", "a 5?  0 ", "a.5?..0 "},
        {"7,60=46 22,60=95", "a.5?..0_", "a.5?..0_"},
        {"29,59=B0", "a 5?  0 ", "a *?    "},
        {"21,59=? 24,59=B0", "a 5\xDF  0 ", "a 5?  0 "},
        {"8,59=BITS", "a 5?  0 ", " 5?  0 a"},
        {"8,59=BITS 8,60=(TOPE) 0,31=TOPE 0,32=3", "a 5a 5a ", " 5a 5a 5"},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.cells);
        HmiProgram program(oneLine + QString::fromLatin1(c.cells), {u"a(##)?(###)"_s});
        program.draw(u"MKKF 5, F; VSFO F, [VISUAL_0]; VSFO G, [VISUAL_1]"_s);
        Screen screen(program);
        for (const int flag : {0, 1, 0})
            EXPECT_EQ(screen.after(u"BITS"_s, {flag}),
                      QString::fromLatin1(flag ? c.with : c.without));
    }
}

TEST(DisplayEffects, ALongTextScrollsThroughTheNextFormats) {
    HmiProgram program(oneLine + u"8,59=F 8,60=(TOPE) 0,31=TOPE 0,32=255"_s,
                       {u"12345678"_s, u"."_s, u"ABCDEFGH"_s});
    Screen screen(program);
    EXPECT_EQ(screen.after(u"F"_s, {5}), u"678ABCDE");
    EXPECT_EQ(screen.after(u"F"_s, {14}), u"GH      ");
    EXPECT_EQ(screen.after(u"F"_s, {253}), u"  123456");
}

TEST(DisplayEffects, TheCursorBlinks) {
    HmiProgram program(oneLine + u"15,60=F"_s, {u"ABC"_s});
    Screen screen(program);
    screen.after(u"F"_s, {2});
    QStringList shown;
    screen.lcd.onChanged = [&] { shown += screen.lcd.text().trimmed(); };
    screen.chip.run(4s);
    EXPECT_EQ(shown.size(), 10);
    EXPECT_EQ(QSet(shown.begin(), shown.end()), (QSet{u"ABC"_s, u"A_C"_s}));
    screen.after(u"F"_s, {0});
    shown.clear();
    screen.chip.run(1s);
    EXPECT_THAT(shown, testing::IsEmpty());
}

TEST(DisplayEffects, TheProgramCanStartADisplayAgain) {
    HmiProgram program(oneLine + u"23,60=B0"_s, {u"HOLA (0)"_s});
    program.draw(u"VSFO F, [VISUAL_0]"_s);
    Screen screen(program);
    QStringList shown;
    screen.lcd.onChanged = [&] { shown += screen.lcd.text().trimmed(); };
    screen.after(u"BITS"_s, {1});
    screen.after(u"F"_s, {7});
    EXPECT_THAT(shown, testing::IsSupersetOf({QString(), u"HOLA 7"_s})) << "off while it is set up";
    EXPECT_EQ(screen.chip.byte(program.label(u"BITS"_s)), 0);
}

TEST(DisplayEffects, AFlagDarkensDigitsOrHandsThemToARoutine) {
    HmiProgram program(wired::digits + u"6,60=RUTINA 24,60=B0 23,59=B1"_s, {u"1.K2"_s});
    program.draw(u"MVFF [REG_A_INTERNO], COPIA"_s, segment::routines);
    TestChip chip = program.chip();
    gp32::Digits digits(
        {chip.pins("B0,B1,B2,B3,B4,B5,B6"), &chip.pin("B7"), chip.pins("D0,D1,D2,D3")});
    chip.run(100ms);
    for (const int flags : {0, 1, 0, 2, 0}) {
        chip.write(program.label(u"BITS"_s), {flags});
        chip.run(20ms);
        digits.clear();
        chip.write(program.label(u"COPIA"_s), {0});
        chip.run(20ms);
        EXPECT_EQ(digits.text(), flags ? u"    "_s : u"1 . 2"_s);
        EXPECT_EQ(chip.byte(program.label(u"COPIA"_s)) != 0, flags == 1);
    }
}

TEST(DisplayScreens, ComeFromBlocksSelectionsAndSheetsAlike) {
    QStringList formats(16, u"OTRO"_s);
    formats += u"(00)=(0000)"_s;
    const QString ways[] = {
        u"VSBO TRUE, [16]; VSFO G, [VISUAL_0]; VSWO LEJOS, [VISUAL_1]"_s,
        u"SCFA F, SC; VSBO TRUE, [01]; VSBO ITEM, [16]; LPAA -, EC; "
        "SCFA F, SC; VSFO F, [VISUAL_0]; VSFO G, ITEM; LPAA -, EC; "
        "SCFA F, SC; VSWO W, [VISUAL_1]; VSWO LEJOS, ITEM; LPAA -, EC"_s,
        u"VSBO TRUE, [16]; SCFA F, SC; VSFO G, [VISUAL_0]; "
        "VSFO ITEM, [VISUAL_0]; LPAA -, EC; "
        "SCFA F, SC; VSWO LEJOS, [VISUAL_1]; VSWO ITEM, [VISUAL_1]; LPAA -, EC"_s,
        u"MEFX F, [RUTINA_LOADVIS]; MEFX G, [RUTINA_LOADVIS]"_s};
    for (const QString &blocks : ways) {
        HmiProgram program(oneLine
                               + u"9,41=2 16,59=1 0,111=00[FORMATO_1] 1,111=04[FORMATO_16] "
                                 "2,111=DFG 3,111=DWLEJOS 4,111=HWW 5,111=HWW"_s,
                           formats);
        program.draw(u"MKKF 1, F; MKKF 42, G; MKDW 1234, LEJOS; "_s + blocks);
        Screen screen(program);
        EXPECT_EQ(screen.lcd.text(), u"42=1234 ") << blocks;
        for (int turn = 0; turn < 30 && screen.chip.runTo(u"DISPLAY_"_s); ++turn)
            ASSERT_LT(screen.chip.byte(u"VSPNT_"_s), 8) << "it lies behind the visualizers";
    }
}

/// They work in different turns of the fast group, which has the display.
TEST(DisplayScreens, HaveNothingOfWhatALaterTaskOfTheTurnReplaces) {
    const struct {
        const char *cells;
        int segment;
        const char *first, *later, *shown;
        int laterSegment = segment + 1;
    } cases[] = {
        {"", segment::normalTasks, "VSBO TRUE, [01]", "VSBO B0, [02]", "BBBBBBBB"},
        {"0,43=10", segment::slowTasks, "VSBO TRUE, [01]", "VSBO B0, [02]", "BBBBBBBB"},
        {"10,59=X 16,59=0,1", segment::normalTasks, "VSWO W, [VISUAL_0]; VSWO W, [VISUAL_1]",
         "VSBWO B0, T, [VISUAL_1]; VSBWO B0, T, [VISUAL_0]", "12341234"},
        {"9,41=2 0,111=00[FORMATO_2]", segment::normalTasks, "VSBO TRUE, [01]",
         "MEFX F, [RUTINA_LOADVIS]", "BBBBBBBB"},
        {"9,41= 9,42=1", segment::fastTask(0), "VSBO TRUE, [01]", "VSBO B0, [02]", "BBBBBBBB",
         segment::fastTask(16)},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.later);
        HmiProgram program(oneLine + QString::fromLatin1(c.cells),
                           {u"(0000)(0000)"_s, u"AAAAAAAA"_s, u"BBBBBBBB"_s});
        for (const int list : {row::normalTasks, row::slowTasks})
            for (const int task : {0, 1})
                program.set(task, list, u"TAREA%1_%2"_s.arg(list).arg(task));
        program.draw(QString::fromLatin1(c.first), c.segment);
        program.draw(u"MKDW 1234, T; "_s + QString::fromLatin1(c.later), c.laterSegment);
        Screen screen(program);
        screen.after(u"BITS"_s, {1});
        screen.chip.run(300ms);
        for (int look = 0; look < 20; ++look)
            ASSERT_EQ(screen.after(u"BITS"_s, {1}), QString::fromLatin1(c.shown));
    }
}

} // namespace
