#include "chip/parts/probe.h"
#include "libraries/hmi/hmi_program.h"

// A register of a module that is switched off is there, but does nothing.

TEST(IdleModules, ABlockThatNeedsOneSaysWhereToSwitchItOn) {
    const Settings on = timerAt(2, u"1000"_s), dimmer = on + channelAs(2, 0, Channel::Pwm);
    const Settings task = timerAt(2, u"1"_s, u"64"_s) + channelAs(2, 0, Channel::Compare)
                          + routineOn(7) + fastTaskOn(2, 1, u"07:0640:000077:000500"_s);
    const Settings sampler =
        timerAt(1, u"1"_s) + Settings{{cell::sampler, u"2 COMPARA TIM1=>1=>0"_s}};
    const struct {
        const char *blocks;
        Settings settings;
        const char *refusal; ///< none: it builds
    } cases[] = {
        {"MKKF 7, [TIM2_CANAL0H]", {}, "EL TEMPORIZADOR 2 EN"},
        {"MVFF [TIM2_CUENTAH], F", {}, "EL TEMPORIZADOR 2 EN"},
        {"STBB TRUE, [TIM2_MAXIMO0]", {}, "EL TEMPORIZADOR 2 EN"},
        {"MKKF 7, [TIM2_CANAL0H]", on, "EL CANAL 0 DEL TEMPORIZADOR 2 EN"},
        {"MKKF 7, [TIM2_CANAL1H]", dimmer, "EL CANAL 1 DEL TEMPORIZADOR 2 EN"},
        {"STBB TRUE, [TIM1_EVENTO0]", {}, "EL CANAL 0 DEL TEMPORIZADOR 1 EN"},
        {"STBB [ TBM_FLAG ], [TIM2_MAXIMO0]", dimmer, "EL MODULO TBM EN"},
        {"MKKF 7, [PUNTOS_DISPLAY]", {}, "EL DISPLAY"},
        {"MKKF 7, [TIM2_CANAL0H]; STBB TRUE, [TIM2_MAXIMO0]", dimmer, nullptr},
        {"MKKF 7, [TIM2_CANAL1H]", dimmer + Settings{{timerCell(timer::buffered0, 2), u"1"_s}},
         nullptr},
        {"MVFF [TIM1_CUENTAH], F; MVFF [TIM2_CUENTAH], F", on, nullptr},
        {"MKKF 7, [TIM2_CANAL0H]", task, "EL CANAL 0 DEL TEMPORIZADOR 2 MARCA EL PASO DE UNA"},
        {"ADBWDW B1, [TIM2_CANAL0H], 96, [TIM2_CANAL0H]", task, "EL CANAL 0 DEL TEMPORIZADOR 2"},
        {"MKKF 7, [TIM1_CANAL0L]", sampler, "EL CANAL 0 DEL TEMPORIZADOR 1 MARCA EL PASO DE LA"},
        {"TGBB B1, [TIM1_PAUSA]", {}, "EL TEMPORIZADOR 1 MARCA EL PASO DE TODO"},
        {"STBB B1, [TIM1_REINICIO]", {}, "EL TEMPORIZADOR 1 MARCA EL PASO DE TODO"},
        {"MKDW 999, [TIM1_MODULOH]", {}, "EL TEMPORIZADOR 1 MARCA EL PASO DE TODO"},
        {"RSBB B1, [TIM1_PAUSA]; MBBB [TIM1_PAUSA], B1; TGBB B1, [TIM2_PAUSA]", on, nullptr},
        {"MVFF [TIM2_CANAL0H], F; MKKF 7, [TIM2_CANAL1H]", task + channelAs(2, 1, Channel::Toggle),
         nullptr},
    };
    for (const auto &[blocks, settings, refusal] : cases) {
        SCOPED_TRACE(blocks);
        HmiProgram program({});
        program.set(settings);
        program.draw(QString::fromLatin1(blocks));
        const std::string result = program.build().toStdString();
        if (refusal)
            EXPECT_THAT(result, testing::HasSubstr(refusal));
        else
            EXPECT_EQ(result, "Compilacion Exitosa");
    }
}

/// A program may set the timer up by itself, with blocks or in assembly.
TEST(IdleModules, ProgramsSetThemUpByThemselves) {
    const char *const setUps[][2] = {
        {"MKKF 4, [TIM2_MODULOH]; MKKF 2, [TIM2_CANAL0H]; MKKF 0, [TIM2_CANAL0L]; "
         "MKKF 26, [TIM2_EVENTO0_CTRL]; RSBB TRUE, [TIM2_PAUSA]",
         ""},
        {"MKKF 4, [TIM2_MODULOH]; MKKF 2, [TIM2_CANAL0H]; MKKF 0, [TIM2_CANAL0L]; "
         "LLBM TRUE, ENCIENDE",
         "ENCIENDE:\tMOV\t#26,T2SC0_\r\n\t\tCLR\tT2SC_\r\n\t\tRTS\r\n"},
        {"MKKF 4, [TIM2_MODULOH]; MKKF 2, [TIM2_CANAL0H]; MKKF 0, [TIM2_CANAL0L]; "
         "LLBM TRUE, ENCIENDE",
         "ENCIENDE:\tMOV\t#26,$30\r\n\t\tCLR\t$002b\r\n\t\tRTS\r\n"}};
    for (const auto &[blocks, assembly] : setUps) {
        HmiProgram program({});
        program.programa.Rutinas = QString::fromLatin1(assembly);
        program.draw(QString::fromLatin1(blocks), segment::initialization);
        TestChip chip = program.chip();
        ASSERT_TRUE(chip.runTo(u"LAZO_"_s));
        const gp32::Probe lamp(chip.pin("D6"));
        chip.run(20ms);
        EXPECT_GT(lamp.pulses().size(), 10u) << assembly;
    }
}
