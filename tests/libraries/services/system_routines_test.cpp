#include "build/resources/converter_channel.h"
#include "libraries/hmi/hmi_program.h"
#include "names/routines.h"

// The routines of the services that the operand menu offers to a call.

namespace {

/// Channel 0 is read into F by the normal group, which runs every tenth turn.
Settings slowAnalogInput() {
    Settings settings{{{group::converter, row::normalGroup}, u"1"_s}};
    const ConverterChannel channel{u"F"_s, {}, u"1"_s, u"0"_s, u"255"_s, u"0"_s, u"255"_s, u"0"_s};
    channel.write(0, [&](int entry, int column, const QString &text) {
        settings.append({{entry, row::converter + column}, text});
    });
    return settings;
}

QStringList offeredBy(ChipProgram &program) {
    EXPECT_EQ(program.build(), u"Compilacion Exitosa");
    return Listarutinassistema(program.sistema, program.compiler.text());
}

} // namespace

TEST(SystemRoutines, AreThoseOfTheServicesThatAreOn) {
    HmiProgram plain({}), keypad(wired::matrix + u"13,44=G"_s), others({});
    others.set(flashService + arrayOf(u"UNO"_s, u"3:abc"_s) + slowAnalogInput());
    const QString backup = u"[RUTINA_BACKUP]"_s; // works by itself
    EXPECT_EQ(offeredBy(plain), QStringList{backup});
    EXPECT_EQ(offeredBy(keypad), (QStringList{backup, u"TCLIMPIA_"_s}));
    EXPECT_EQ(offeredBy(others), (QStringList{backup, u"CONVERSOR_"_s, u"FSTERMINA_"_s}));
}

TEST(SystemRoutines, AreRefusedWithoutTheirServiceAndInAnInterrupt) {
    for (const QString &routine : {u"FSTERMINA_"_s, u"CONVERSOR_"_s, u"TCLIMPIA_"_s}) {
        ServiceProgram program;
        program.add(segment::normalTasks, {call(routine)});
        EXPECT_TRUE(program.build().startsWith(u"ERROR: FALTA CONFIGURAR")) << routine;
    }
    constexpr int irq = 2;
    ServiceProgram interrupted(flashService + arrayOf(u"UNO"_s, u"3:abc"_s) + routineOn(irq));
    interrupted.add(segment::routines, {call(u"FSTERMINA_"_s)});
    EXPECT_TRUE(interrupted.build().endsWith(u"DESDE UNA INTERRUPCION"));
}

TEST(SystemRoutines, AWriteIsInTheFlashBehindTheCallThatFinishesIt) {
    HmiProgram program({});
    program.set(flashService + arrayOf(u"UNO"_s, u"3:abc"_s));
    program.draw(u"MKKF 77, F; WRFKM F, 1, UNO; LLBM TRUE, FSTERMINA_"_s, segment::initialization);
    TestChip chip = program.chip();
    ASSERT_TRUE(chip.runTo(u"LAZO_"_s));
    EXPECT_EQ(chip.bytes(u"DATME00_"_s, 3), "Mbc");
}

TEST(SystemRoutines, AFasterGroupGetsFresherReadingsByCallingTheConverter) {
    HmiProgram program({});
    program.set(slowAnalogInput());
    program.draw(u"LLBM TRUE, CONVERSOR_"_s, segment::fastTask(0));
    TestChip chip = program.chip();
    for (int reading = 10; reading < 250; reading += 10) {
        chip.pin("B0").setVolts(5.0 * reading / 255);
        for (int turn = 0; turn < 3; ++turn)
            passTurn(chip);
        ASSERT_EQ(chip.byte(program.label(u"F"_s)), reading);
    }
}

TEST(SystemRoutines, AKeyThatATaskHasTakenReachesNoOther) {
    HmiProgram program(wired::matrix + u"13,44=G"_s);
    program.draw(u"EQFKB G, 5, BIT + ADBFKF BIT, F, 1, F; LLBM TRUE, TCLIMPIA_; "
                 "EQFKB G, 5, BIT + ADBFKF BIT, F, 10, F"_s,
                 segment::fastTask(0));
    TestChip chip = program.chip();
    gp32::Keys keys = wired::matrixOn(chip);
    chip.run(100ms);
    tap(chip, keys, 5);
    EXPECT_EQ(chip.byte(program.label(u"F"_s)), 1);
}
