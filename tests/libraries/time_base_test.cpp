#include "build/remarks/finders.h"
#include "libraries/chip_program.h"
#include "libraries/firmware.h"
#include "model/program/segments.h"
#include "tasks/fast_tasks.h"

#include <QSet>

#include <algorithm>
#include <gtest/gtest.h>

TEST(TimeBase, DividesTheTurnsOfItsGroup) {
    const struct {
        int row, segment;
        QString begin;
    } cases[] = {{row::fastGroup, segment::fastTask(0), u"LAZO_"_s},
                 {row::normalGroup, segment::normalTasks, u"CICLON_"_s},
                 {row::slowGroup, segment::slowTasks, u"CICLOL_"_s}};
    for (const auto &[groupRow, tasks, begin] : cases) {
        ChipProgram program;
        program.set({{{group::frequency, row::slowGroup}, u"50"_s},
                     {{group::timing, row::normalGroup}, {}},
                     {{group::timing, groupRow}, u"2 PULSOS DESDE CADA 1/10 SEG."_s},
                     {cell::secondClockPeriod, u"3"_s},
                     {{13, row::system + 1}, u"4"_s}});
        const QString bits[] = {u"[1/100 SEG.]"_s,   u"[1/10 SEG.]"_s,    u"[1 SEG.]"_s,
                                u"[PULSO_0.2SEG]"_s, u"[PULSO_0.4SEG]"_s, u"[TICK_0.2SEG]"_s,
                                u"[TICK_0.4SEG]"_s};
        QList<TestBlock> blocks;
        for (const QString &bit : bits) {
            const QString counter = u"N"_s + bit.sliced(1).chopped(1);
            blocks += countWhile(bit, program.variable(counter));
        }
        program.add(tasks, blocks);

        Simulator simulator = program.run();
        simulator.runTo(begin);
        constexpr int turns = 24; // two periods of the slowest of them
        simulator.runTo(begin, 1'000'000, turns);
        const int expected[] = {24, 8, 2, 12, 12, 4, 2};
        for (int i = 0; i < 7; ++i)
            EXPECT_EQ(simulator.byte(simulator.address(u"DAT00_"_s) + i), expected[i])
                << bits[i] << " at " << begin;
    }
}

/// The chip's library has names for the clocks that have none.
TEST(TimeBase, AnErasedNameStaysAwayWhenAnotherClockHasIt) {
    for (const int erased : {0, 2}) {
        ChipProgram program;
        const Cell place = inRows(cell::firstClock, erased);
        const QString name = program.sistema[place];
        program.set({{place, {}},
                     {inRows(cell::firstClock, 3), name},
                     {inRows(cell::secondClockPeriod, 2), u"5"_s}});
        program.add(segment::normalTasks,
                    {countWhile(u'[' + name + u']', program.variable(u"MARCAS"_s))});
        EXPECT_EQ(program.build(), u"Compilacion Exitosa");
        EXPECT_NE(program.sistema[place], name);
    }
}

/// A lamp for a part of each second needs nothing but the counter of its clock.
TEST(TimeBase, CountsForWhoReadsNothingButACounter) {
    const std::pair<QString, QSet<int>> cases[] = {{u"[CONTADOR_1/10 SEG.]"_s, {1, 2, 3}},
                                                   {u"[CONTADOR_1 SEG.]"_s, {1, 2, 3, 4}}};
    for (const auto &[counter, values] : cases) {
        ChipProgram program;
        program.set({{cell::secondClockPeriod, u"3"_s}, {{13, row::system + 1}, u"4"_s}});
        const QString seen = program.variable(u"VISTO"_s);
        program.add(segment::normalTasks,
                    {{u"MVFFNNNN_"_s, {u"FE "_s + counter, u"FS "_s + seen}, 8, u"hP___"_s}});
        Simulator simulator = program.run();
        QSet<int> found;
        simulator.runTo(u"CICLON_"_s);
        for (int turn = 0; turn < 12; ++turn) {
            simulator.runTo(u"CICLON_"_s);
            found += simulator.byte(simulator.address(u"DAT00_"_s));
        }
        EXPECT_EQ(found, values) << counter;
    }
}

namespace {

const struct {
    int row;
    QString second, third; ///< how many ticks of the clock before it each clock counts
    int ticks;             ///< of the third one in six turns of the slow group
} timeBases[] = {{row::fastGroup, u"20"_s, u"10"_s, 3},
                 {row::normalGroup, u"5"_s, u"4"_s, 3},
                 {row::slowGroup, u"1"_s, u"2"_s, 3}};

void setTimeBase(ChipProgram &program, int groupRow, const QString &second, const QString &third) {
    program.set({{{group::frequency, row::slowGroup}, u"10"_s},
                 {{group::timing, row::normalGroup}, {}},
                 {{group::timing, groupRow}, u"3 PULSOS DESDE CADA 1 SEG."_s},
                 {cell::secondClockPeriod, second},
                 {{13, row::system + 1}, third}});
}

} // namespace

/// Wherever a block stands, a clock ticks for it as often as it ticks, and so does a pulse.
TEST(TimeBase, TicksOnceForEachGroup) {
    const QString clock = u"[1 SEG.]"_s, tick = u"[TICK_0.2SEG]"_s;
    const int places[] = {segment::fastTask(0),       segment::fastTask(16), segment::normalTasks,
                          segment::normalTasks + 1,   segment::slowTasks,    segment::slowTasks + 1,
                          segment::routines /*fast*/, segment::firstState(0) /*slow*/};
    for (const auto &[groupRow, second, third, ticks] : timeBases) {
        ChipProgram program;
        setTimeBase(program, groupRow, second, third);
        program.set({{{0, row::normalTasks}, u"UNA"_s},
                     {{1, row::normalTasks}, u"DOS"_s},
                     {{0, row::slowTasks}, u"TRES"_s},
                     {{1, row::slowTasks}, u"CUATRO"_s},
                     {{group::routines, row::fastGroup}, u"RUTINA"_s},
                     {{group::sequences, row::fastGroup}, u"PROCESO"_s}});
        program.sistema.Interface(0, 0, u"ESTADO_0"_s);
        QHash<int, QList<TestBlock>> blocks;
        for (const int place : places) {
            const QString number = QString::number(place);
            blocks[place] = {countWhile(clock, program.variable(u"RELOJ"_s + number)),
                             countWhile(tick, program.variable(u"TICK"_s + number))};
        }
        blocks[segment::fastTask(0)] += call(u"RUTINA"_s);
        blocks[segment::slowTasks] += runSequence(u"PROCESO"_s);
        QList<int> segments(std::begin(places), std::end(places));
        std::ranges::sort(segments);
        for (const int segment : std::as_const(segments))
            program.add(segment, blocks[segment]);

        Simulator simulator = program.run();
        constexpr int turns = 24;
        simulator.runTo(u"CICLOL_"_s, 1'000'000, 4);
        const int counters = simulator.address(u"DAT00_"_s);
        for (int i = 0; i < 2 * int(std::size(places)); ++i)
            simulator.write(counters + i, {0});
        simulator.runTo(u"CICLOL_"_s, 10'000'000, turns);
        for (int i = 0; i < int(std::size(places)); ++i) {
            EXPECT_EQ(simulator.byte(counters + 2 * i), turns / 6 * ticks)
                << "clock in " << places[i] << ", time base in " << groupRow;
            EXPECT_EQ(simulator.byte(counters + 2 * i + 1), turns / 6 * ticks / 2)
                << "tick in " << places[i] << ", time base in " << groupRow;
        }
    }
}

/// Interrupts come in the middle of a turn, some of them seldom. Each has its own ticks, and the
/// task that it interrupts keeps those it has.
TEST(TimeBase, TicksOnceForEachInterrupt) {
    constexpr int request = 0xFFFA, timer = 0xFFF2, keys = 0xFFE0;
    ChipProgram program;
    setTimeBase(program, row::normalGroup, u"5"_s, u"2"_s);
    program.set({{{2, row::interruptVectors}, u"PEDIDO"_s},
                 {{6, row::interruptVectors}, u"VENCE"_s},
                 {{15, row::interruptVectors}, u"TECLAS"_s}, // in the user's assembly
                 {{timer::frequency, row::timers}, u"1"_s},
                 {{group::routines, row::fastGroup}, u"PEDIDO"_s},
                 {{group::routines + 1, row::fastGroup}, u"VENCE"_s}});
    for (const QString &name :
         {u"NORMAL"_s, u"POR_PEDIDO"_s, u"POR_VENCE"_s, u"TICKS"_s, u"TECLA"_s})
        program.variable(name);
    program.programa.Rutinas = u"TECLAS:\tBRCLR\t[<:[1 SEG.]>],NADA\r\n\tINC\t[<:TECLA>]\r\n"
                               "NADA:\tRTI\r\n"_s;
    program.add(segment::normalTasks, {countWhile(u"[1 SEG.]"_s, u"NORMAL"_s)});
    program.add(segment::routines, {countWhile(u"[1 SEG.]"_s, u"POR_PEDIDO"_s)});
    program.add(segment::routines + 1, {countWhile(u"[1 SEG.]"_s, u"POR_VENCE"_s),
                                        countWhile(u"[TICK_0.2SEG]"_s, u"TICKS"_s)});

    Simulator simulator = program.run();
    const auto serve = [&simulator](int vector) {
        constexpr int masked = 8;
        while (simulator.flags & masked)
            simulator.run(1);
        const int from = simulator.pc;
        interrupt(simulator, vector);
        simulator.runTo(from);
    };
    constexpr int ticks = 4, turnsPerTick = 10;
    for (int turn = 1; turn <= ticks * turnsPerTick; ++turn) {
        simulator.runTo(u"CICLON_"_s);
        simulator.run(turn); // somewhere in the turn
        serve(request);
        if (turn % (turnsPerTick / 2) == 0) {
            serve(timer);
            serve(keys);
        }
    }
    simulator.runTo(u"CICLON_"_s, 1'000'000, 2);
    serve(request);
    serve(timer);
    serve(keys);
    EXPECT_EQ(simulator.byte(u"DAT00_"_s), ticks);
    EXPECT_EQ(simulator.byte(u"DAT01_"_s), ticks);
    EXPECT_EQ(simulator.byte(u"DAT02_"_s), ticks);
    EXPECT_EQ(simulator.byte(u"DAT03_"_s), ticks / 2);
    EXPECT_EQ(simulator.byte(u"DAT04_"_s), ticks);
}

TEST(TimeBase, RefusesAClockThatIsTooFastForItsTask) {
    const struct {
        int segment;
        QString clock;
        int row; ///< of the block that the build names
    } cases[] = {{segment::normalTasks, u"1,CLOCK_"_s, 0},
                 {segment::slowTasks, u"2,CLOCK_"_s, 0},
                 {segment::slowTasks, u"1,CLOCK_"_s, 2},
                 {segment::routines, u"2,CLOCK_"_s, 0},
                 {segment::routines, u"1,CLOCK_"_s, 2}};
    for (const auto &[place, clock, row] : cases) {
        ChipProgram program;
        setTimeBase(program, row::normalGroup, u"10"_s, u"10"_s);
        constexpr int secondOverflow = 4;
        ASSERT_EQ(declareFastTask(program.sistema, secondOverflow, {u"20"_s, false, {u"VELOZ"_s}}),
                  FastTaskResult::Declared);
        const QString counter = program.variable(u"CUENTA"_s), time = program.variable(u"TIEMPO"_s);
        program.add(place, {increment(counter),
                            {u"NDBKTFBN_"_s,
                             {u"BE [VERDADERO]"_s, u"KE 5"_s, u"KT "_s + clock, u"FE "_s + time,
                              u"BS [BITTMPA]"_s},
                             8,
                             u"_B___"_s}});
        EXPECT_EQ(program.build(), row == 0 ? u"Compilacion Exitosa"_s
                                            : u"ERROR: EL RELOJ DE ESTE TEMPORIZADOR ES MAS RAPIDO "
                                              "QUE SU TAREA. ELIJA UNO MAS LENTO"_s);
        EXPECT_EQ(program.compiler.result().failedRow, row);
    }
}

/// Who counts the seconds of a state there would make all timers wait.
TEST(TimeBase, TellsWhereTheCounterOfAClockIsCleared) {
    for (const auto &[block, isTold] : {std::pair(u"MKBKF B1, 0, CNCK13_"_s, true),
                                        {u"MKBKF B1, 10, CNCK13_"_s, false},
                                        {u"MKBKF B1, 0, F1"_s, false}}) {
        Firmware firmware;
        firmware.draw(drawingOf(block));
        ASSERT_EQ(firmware.compile(), u"");
        EXPECT_EQ(!findUntrueClock(firmware.bench.workbench.build).isEmpty(), isTold) << block;
    }
}
