#include "libraries/chip_program.h"

#include <gtest/gtest.h>

TEST(Timers, WorkAsTheirChannelsAreSetUp) {
    constexpr int served = 0x40;
    const struct {
        QString edge, action, mode, buffered, startsSet;
        int control;
    } cases[] = {
        {{}, {}, {}, {}, {}, 0},
        {u"1"_s, {}, u"1"_s, {}, {}, 0b00'01'00},         // capture a rising edge
        {u"3"_s, {}, u"1"_s, {}, {}, 0b00'11'00},         // capture any edge
        {{}, u"0"_s, u"2"_s, {}, {}, 0b01'00'00},         // compare, for the program alone
        {{}, u"1"_s, u"2"_s, {}, {}, 0b01'01'00},         // compare and toggle the pin
        {{}, u"2"_s, u"2"_s, {}, u"1"_s, 0b01'10'10},     // pulse width
        {{}, u"3"_s, u"2"_s, u"1"_s, u"1"_s, 0b11'11'10}, // inverse pulse width, buffered
    };
    for (const auto &[edge, action, mode, buffered, startsSet, control] : cases)
        for (const bool hasRoutine : {false, true}) {
            ChipProgram program;
            constexpr int second = row::timers + 1;
            program.set({{{timer::prescaler, second}, u"16"_s},
                         {{timer::frequency, second}, u"50"_s},
                         {{18, second}, edge},
                         {{19, second}, action},
                         {{20, second}, mode},
                         {{17, second}, buffered},
                         {{16, second}, startsSet}});
            if (hasRoutine && !mode.isEmpty())
                program.set({{{7, row::interruptVectors}, u"ATENDER"_s},
                             {{group::routines, row::fastGroup}, u"ATENDER"_s}});
            Simulator simulator = program.run();
            EXPECT_EQ(simulator.byte(u"T2SC0_"_s),
                      control | (hasRoutine && !mode.isEmpty() ? served : 0));
            EXPECT_EQ(simulator.byte(u"T2SC_"_s), 4);      // runs at a sixteenth of the bus clock
            EXPECT_EQ(simulator.word(u"T2MODH_"_s), 3071); // 2457600 / 16 / 50
        }
}
