#include "libraries/chip_program.h"
#include "model/program/segments.h"

#include <gtest/gtest.h>

namespace {

Cell frequencyOf(int groupRow) {
    return {group::frequency, groupRow};
}

/// The counters in the order that they were made in.
QList<int> bytes(const Simulator &simulator, int count) {
    QList<int> result;
    for (int i = 0; i < count; ++i)
        result += simulator.byte(simulator.address(u"DAT00_"_s) + i);
    return result;
}

} // namespace

TEST(ScanGroups, RunAtTheirFrequencies) {
    const struct {
        QString normal, slow;
        QList<int> turns; ///< of the fast, the normal and the slow group, in a turn of the slow one
    } cases[] = {
        {u"100"_s, u"10"_s, {100, 10, 1}},
        {u"500"_s, u"166"_s, {6, 3, 1}}, // no turn is left for the slow group alone
        {u"333"_s, u"55"_s, {18, 6, 1}}, // and here the normal group rests for none
        {u"4"_s, u"1"_s, {250 * 4 % 256, 4, 1}},
    };
    for (const auto &[normal, slow, turns] : cases) {
        ChipProgram program;
        program.set({{frequencyOf(row::normalGroup), normal}, {frequencyOf(row::slowGroup), slow}});
        for (const QString &name : {u"RAPIDA"_s, u"NORMAL"_s, u"LENTA"_s, u"OTRA"_s, u"ULTIMA"_s})
            program.variable(name);
        program.set(0, row::normalTasks, u"UNA"_s);
        program.set(1, row::normalTasks, u"DOS"_s);
        program.add(segment::fastTask(0), {increment(u"RAPIDA"_s)});
        program.add(segment::normalTasks, {increment(u"NORMAL"_s)});
        program.add(segment::normalTasks + 1, {increment(u"OTRA"_s)});
        program.add(segment::slowTasks, {increment(u"LENTA"_s)});
        program.add(segment::fastTask(16), {increment(u"ULTIMA"_s)});

        Simulator simulator = program.run();
        simulator.runTo(u"CICLOL_"_s);
        simulator.write(u"DAT00_"_s, {0, 0, 0, 0, 0});
        simulator.runTo(u"CICLOL_"_s);
        EXPECT_EQ(bytes(simulator, 5),
                  QList<int>({turns[0], turns[1], turns[2], turns[1], turns[0]}))
            << normal << " and " << slow << " hertz";
    }
}

TEST(ScanGroups, WaitForTheirTimer) {
    const struct {
        Settings settings;
        QString control, flag; ///< the register that tells the time
        int modulo;
    } cases[] = {
        {{{cell::sampler, u"1 SOBREFLUJO TIM"_s}, {{timer::prescaler, row::timers}, u"1"_s}},
         u"T1SC_"_s,
         u"T1MODH_"_s,
         2457},
        {{{cell::sampler, u"1 SOBREFLUJO TIM"_s},
          {{timer::frequency, row::timers + 1}, u"SYS"_s},
          {{timer::prescaler, row::timers + 1}, u"4"_s},
          {frequencyOf(row::fastGroup), u"500"_s}},
         u"T2SC_"_s,
         u"T2MODH_"_s,
         1228},
    };
    for (const auto &[settings, control, modulo, counts] : cases) {
        ChipProgram program;
        program.set(settings);
        program.variable(u"VUELTAS"_s);
        program.add(segment::fastTask(0), {increment(u"VUELTAS"_s)});

        constexpr int overflow = 0x80;
        Simulator simulator = program.run();
        EXPECT_EQ(simulator.word(modulo), counts);
        simulator.run(1000);
        EXPECT_EQ(simulator.byte(u"DAT00_"_s), 0);
        for (int turn = 1; turn <= 3; ++turn) {
            simulator.write(control, {simulator.byte(control) | overflow});
            simulator.run(1000);
            EXPECT_EQ(simulator.byte(u"DAT00_"_s), turn);
        }
    }
}

TEST(ScanGroups, FollowTheTimeBaseModule) {
    ChipProgram program;
    program.set(
        {{cell::sampler, u"11 MODULO TBM =>1024"_s}, {{timer::timeBase, row::timers}, u"1024"_s}});
    program.variable(u"VUELTAS"_s);
    program.add(segment::fastTask(0), {increment(u"VUELTAS"_s)});
    constexpr int flag = 0x80, acknowledge = 0x08, thirtySecond = 0x50, on = 0x02;
    Simulator simulator = program.run();
    EXPECT_EQ(simulator.byte(u"TBCR_"_s), thirtySecond | on);
    for (int turn = 1; turn <= 3; ++turn) {
        simulator.run(1000);
        EXPECT_EQ(simulator.byte(u"DAT00_"_s), turn - 1);
        simulator.write(u"TBCR_"_s, {flag | thirtySecond | on});
        simulator.run(2);
        EXPECT_TRUE(simulator.byte(u"TBCR_"_s) & acknowledge);
        simulator.write(u"TBCR_"_s, {thirtySecond | on});
    }
}

/// What else can tell the fast group to begin its turn.
TEST(ScanGroups, WaitForOtherEvents) {
    const struct {
        QString sampler, port;
        int rest, event;
    } cases[] = {{u"6 ASCENDENTE=>A3"_s, u"PORTA_"_s, 0, 8},
                 {u"7 DESCENDENTE=>E1"_s, u"PORTE_"_s, 2, 0},
                 {u"2 COMPARA TIM1=>1=>0"_s, u"T1SC0_"_s, 0x10, 0x90},
                 {u"3 COMPARA TIM2=>1=>1"_s, u"T2SC1_"_s, 0x10, 0x90}};
    for (const auto &[sampler, port, rest, event] : cases) {
        ChipProgram program;
        program.set({{cell::sampler, sampler}, {{timer::prescaler, row::timers}, u"1"_s}});
        program.variable(u"VUELTAS"_s);
        program.add(segment::fastTask(0), {increment(u"VUELTAS"_s)});
        Simulator simulator = program.run();
        if (port.startsWith(u'T')) {
            EXPECT_EQ(simulator.byte(port.first(2) + u"SC_"_s), 0) << "the timer stands still";
        }
        simulator.write(port, {rest});
        for (int turn = 0; turn < 3; ++turn) {
            simulator.run(100);
            EXPECT_EQ(simulator.byte(u"DAT00_"_s), turn) << sampler;
            simulator.write(port, {event});
            simulator.run(100);
            simulator.write(port, {rest});
        }
        if (port == u"T1SC0_") {
            // The simulator's counter stands at 0, which is late: the next turn counts from there.
            EXPECT_EQ(simulator.word(u"T1CH0H_"_s), 2458);
        }
    }
}

TEST(ScanGroups, TakeTheTimeThatTheyAreGiven) {
    const struct {
        QString sampler;
        int cycles;
    } cases[] = {{u"0 SIN MUESTREADOR"_s, 0},
                 {u"9 RETARDO BUS=>20000"_s, 20000},
                 {u"10 SUBRUTINA =>ESPERAR"_s, 768},
                 {u"8 DISPOSITIVO=>PAUSA"_s, 768}};
    qint64 alone = 0;
    for (const auto &[sampler, cycles] : cases) {
        ChipProgram program;
        program.set({{cell::sampler, sampler}});
        const QString pause = u"\t\tCLRA\r\n\t\tDBNZA\t*\r\n"_s;
        program.programa.Rutinas = u"ESPERAR:\r\n"_s + pause + u"\t\tRTS"_s;
        program.programa.Devices = u"[[PAUSA]]\r\n"_s + pause + u"[[FIN_DISPOSITIVOS]]"_s;
        ASSERT_EQ(program.build(), u"Compilacion Exitosa");
        TestChip chip = TestChip::withProgram(program.compiler.code());
        chip.runTo(u"LAZO_"_s);
        const qint64 before = chip.cycles();
        chip.runTo(u"LAZO_"_s);
        if (cycles == 0)
            alone = chip.cycles() - before;
        EXPECT_NEAR(double(chip.cycles() - before), double(alone + cycles), 12) << sampler;
    }
}
