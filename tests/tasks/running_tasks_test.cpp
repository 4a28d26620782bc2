#include "libraries/chip_program.h"
#include "tasks/fast_tasks.h"
#include "tasks/sampler.h"

// What the menus store, built and run on the chip.

namespace {

/// How often a segment of the program runs in a span of time.
int turnsOfSegment(ChipProgram &program, int segment, std::chrono::milliseconds span) {
    program.add(segment, {increment(program.variable(u"VUELTAS"_s))});
    TestChip chip = program.chip();
    chip.runTo(u"LAZO_"_s);
    const int counter = chip.address(u"DAT00_"_s);
    chip.run(span);
    const int before = chip.byte(counter);
    chip.run(span);
    return (chip.byte(counter) - before) & 0xFF;
}

} // namespace

TEST(RunningTasks, AFastTaskIsCalledAtItsFrequency) {
    using namespace std::chrono_literals;
    for (const auto &[hertz, span] : {std::pair(2000, 50ms), std::pair(20, 500ms)}) {
        constexpr int secondOverflow = 4;
        ChipProgram program;
        ASSERT_EQ(declareFastTask(program.sistema, secondOverflow,
                                  {QString::number(hertz), false, {u"VELOZ"_s}}),
                  FastTaskResult::Declared);
        EXPECT_EQ(turnsOfSegment(program, segment::routines, span), hertz * span.count() / 1000);
    }
}

TEST(RunningTasks, ATaskThatIsTooFastIsNoSecondUseOfItsTimer) {
    constexpr int secondOverflow = 4;
    ChipProgram program;
    program.build(); // from then on the bus is known
    EXPECT_EQ(declareFastTask(program.sistema, secondOverflow, {u"14400"_s, false, {u"VELOZ"_s}}),
              FastTaskResult::BadFrequency);
}

TEST(RunningTasks, FastTasksLeaveTheProgramItsTime) {
    constexpr int firstChannel = 5, secondChannel = 6;
    ChipProgram program;
    const auto declare = [&program](int slot, const QString &hertz) {
        return declareFastTask(program.sistema, slot, {hertz, false, {u"VELOZ"_s + hertz}});
    };
    program.build(); // from then on the bus is known
    ASSERT_EQ(declare(firstChannel, u"7000"_s), FastTaskResult::Declared);
    EXPECT_EQ(declare(secondChannel, u"8000"_s), FastTaskResult::BadFrequency);
    ASSERT_EQ(declare(secondChannel, u"5500"_s), FastTaskResult::Declared);
    program.sistema.set(cell::firstFastTask, u"RAPIDA"_s);
    EXPECT_NEAR(turnsOfSegment(program, segment::fastTask(0), std::chrono::milliseconds(100)), 100,
                1);
}

TEST(RunningTasks, AFastTaskSharesTheTimerOfTheSampler) {
    ChipProgram program;
    setSampler(program.sistema, {Sampler::VariableTimer1});
    const QString divider = program.sistema[timerCell(timer::prescaler, 1)];
    constexpr int firstChannel = 1;
    ASSERT_EQ(declareFastTask(program.sistema, firstChannel, {u"2000"_s, false, {u"VELOZ"_s}}),
              FastTaskResult::Declared);
    EXPECT_EQ(program.sistema[timerCell(timer::prescaler, 1)], divider);
    EXPECT_NEAR(turnsOfSegment(program, segment::routines, std::chrono::milliseconds(100)), 200, 1);
}

/// In a new program the timer that paces bears the mark of an overflow, but runs free.
TEST(RunningTasks, AFastTaskKeepsItsTimerWhenTheSamplerMoves) {
    using enum Sampler;
    constexpr int firstChannel = 1;
    for (const SamplerChoice &choice :
         {SamplerChoice{CompareTimer2, u"1"_s}, SamplerChoice{TimeBase, u"1024"_s, 3}}) {
        ChipProgram program;
        program.set(cell::sampler.cell, cell::sampler.row, u"4 TIM1=VARIABLE=>TIMVARH_"_s);
        program.sistema.set(timerCell(timer::frequency, 1), pacingTimer);
        ASSERT_EQ(declareFastTask(program.sistema, firstChannel, {u"2000"_s, false, {u"VELOZ"_s}}),
                  FastTaskResult::Declared);
        EXPECT_FALSE(setSampler(program.sistema, {Overflow, u"1"_s})) << "it would start over";
        ASSERT_TRUE(setSampler(program.sistema, choice));
        EXPECT_NEAR(turnsOfSegment(program, segment::routines, std::chrono::milliseconds(100)), 200,
                    1);
    }
}

TEST(RunningTasks, EachTimerPacesTheFastGroup) {
    using enum Sampler;
    const std::pair<SamplerChoice, int> cases[] = {{{Overflow, u"2"_s}, 100},
                                                   {{CompareTimer1, u"1"_s}, 100},
                                                   {{CompareTimer2, u"0"_s}, 100},
                                                   {{TimeBase, u"512"_s, 4}, 51}};
    for (const auto &[choice, turns] : cases) {
        ChipProgram program;
        setSampler(program.sistema, choice);
        program.sistema.set(cell::firstFastTask, u"RAPIDA"_s);
        EXPECT_NEAR(turnsOfSegment(program, segment::fastTask(0), std::chrono::milliseconds(100)),
                    turns, 1)
            << program.sistema[cell::sampler].toStdString();
    }
}

/// A coarse divider that the timer had for a fast task made them 1 % fast.
TEST(RunningTasks, ANewSamplerKeepsTheClocksTrue) {
    using enum Sampler;
    for (const SamplerChoice &choice : {SamplerChoice{Overflow, u"2"_s}, {CompareTimer2, u"0"_s}}) {
        ChipProgram program;
        constexpr int secondChannel = 6;
        ASSERT_EQ(declareFastTask(program.sistema, secondChannel, {u"400"_s, false, {u"VELOZ"_s}}),
                  FastTaskResult::Declared);
        if (choice.sampler == Overflow)
            removeFastTask(program.sistema, secondChannel);
        ASSERT_TRUE(setSampler(program.sistema, choice));
        program.sistema.set(cell::firstFastTask, u"RAPIDA"_s);
        constexpr int turns = 10250, round = 256;
        EXPECT_NEAR(turnsOfSegment(program, segment::fastTask(0), std::chrono::milliseconds(turns)),
                    turns % round, 3)
            << program.sistema[cell::sampler].toStdString();
    }
}
