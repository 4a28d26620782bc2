#include "libraries/chip_program.h"
#include "model/program/segments.h"

#include <gtest/gtest.h>

TEST(TimeBase, dividesTheTurnsOfItsGroup) {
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
        if (groupRow != row::fastGroup)
            simulator.runTo(begin);
        constexpr int turns = 24; // two periods of the slowest of them
        for (int turn = 0; turn < turns; ++turn)
            simulator.runTo(begin);
        const int expected[] = {24, 8, 2, 12, 12, 4, 2};
        for (int i = 0; i < 7; ++i)
            EXPECT_EQ(simulator.byte(simulator.address(u"DAT00_"_s) + i), expected[i])
                << bits[i] << " at " << begin;
    }
}
