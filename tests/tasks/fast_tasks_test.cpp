#include "platform/text.h"
#include "support/settings.h"
#include "tasks/fast_tasks.h"
#include "tasks/sampler.h"

#include <gtest/gtest.h>

namespace {

Sistema61 chipWithTimers() {
    Sistema61 sistema;
    constexpr int pinOfTimer2 = 2;
    sistema.set(cell::busFrequency, u"8000000"_s);
    sistema.set(cell::portSuffixes, u"D"_s);
    sistema.set(cell::portBits, u"6_D6"_s);
    sistema.Parametros(pinOfTimer2, u"D6"_s);
    for (int vector = 1; vector <= 17; ++vector)
        releaseInterrupt(sistema, vector);
    return sistema;
}

QString timerCells(const Sistema61 &sistema, int row, std::initializer_list<int> cells) {
    QStringList texts;
    for (const int cell : cells)
        texts += sistema.Interfaz(cell, row);
    return texts.join(u'|');
}

} // namespace

TEST(FastTasks, AFrequencyBecomesTheRecordAndTheTimersSettings) {
    const struct {
        int slot;
        QString frequency;
        bool fromCounter;
        QString record;
        int timerRow;
        QString timer; ///< prescaler, frequency, action and use of both channels
    } cases[] = {
        {0, u"1000"_s, false, u"06:0010:008000:001000"_s, 47, u"1|1000||||"_s},
        {1, u"1000"_s, false, u"04:0640:000125:001000"_s, 47, u"64|1|0|2||"_s},
        {4, u"100"_s, false, u"09:0020:040000:000100"_s, 48, u"2|100||||"_s},
        {6, u"31250"_s, true, u"08:1040:000064:031250"_s, 48, u"4|1|||0|2"_s},
    };
    for (const auto &c : cases) {
        Sistema61 sistema = chipWithTimers();
        ASSERT_EQ(declareFastTask(sistema, c.slot, {c.frequency, c.fromCounter, {u"R"_s}}),
                  FastTaskResult::Declared);
        EXPECT_EQ(sistema.Params(248 + c.slot), c.record);
        EXPECT_EQ(timerCells(sistema, c.timerRow, {0, 1, 19, 20, 30, 31}), c.timer);
        EXPECT_EQ(serviceRoutineOf(sistema, fastTaskIn(sistema, c.slot)->vector), u"R"_s);
        EXPECT_EQ(fastTaskIn(sistema, c.slot)->frequency, c.frequency);

        removeFastTask(sistema, c.slot);
        EXPECT_FALSE(fastTaskIn(sistema, c.slot));
        EXPECT_EQ(timerCells(sistema, c.timerRow, {20, 31}), u"|"_s) << "the channels are free";
        EXPECT_EQ(sistema[routineName(0)], u"R"_s);
    }
}

/// 20000 hertz, in counts of 125000 a second, would become 20833.
TEST(FastTasks, OneIsAsFastAsBeforeWhenItsTimerGetsASlowerOne) {
    for (const QStringList &order : {QStringList{u"20000"_s, u"1500"_s}, {u"1500"_s, u"20000"_s}}) {
        Sistema61 sistema = chipWithTimers();
        sistema.Parametros(12, u"2"_s);
        for (int channel = 0; channel < 2; ++channel)
            ASSERT_EQ(declareFastTask(sistema, slotOfChannel(1, channel),
                                      {order[channel], false, {u"R"_s + order[channel]}}),
                      FastTaskResult::Declared);
        EXPECT_EQ(sistema[timerCell(timer::prescaler, 1)], u"4"_s);
    }
}

TEST(FastTasks, ARefusalChangesNothing) {
    using enum FastTaskResult;
    const struct {
        int slot;
        QString frequency;
        Cell place;
        QString text;
        FastTaskResult result;
    } cases[] = {
        {1, u"100"_s, {}, {}, BadFrequency},
        {0, u"-5"_s, {}, {}, BadFrequency},
        {0, u"1000"_s, cell::busFrequency, {}, BadFrequency},
        {2, u"1000"_s, cell::sampler, u"1 SOBREFLUJO TIM"_s, TimerPaces},
        {0, u"1000"_s, {6, 70}, u"__NOT_USED__"_s, NoSuchInterrupt},
        {3, u"1000"_s, cell::resetVector, u"__MAIN__"_s, NoSuchInterrupt},
        {7, u"1000"_s, {}, {}, NoSuchInterrupt},
    };
    for (const auto &c : cases) {
        Sistema61 sistema = chipWithTimers();
        sistema.set(c.place, c.text);
        const Sistema61 before = sistema;
        EXPECT_EQ(declareFastTask(sistema, c.slot, {c.frequency, false, {u"R"_s}}), c.result);
        EXPECT_TRUE(sistema == before) << c.slot;
    }
}

TEST(FastTasks, ATimerWithAnotherUseKeepsIt) {
    using enum FastTaskResult;
    const Settings pwm{{{0, 48}, u"1"_s},
                       {{1, 48}, u"1000"_s},
                       {{16, 48}, u"1"_s},
                       {{19, 48}, u"2"_s},
                       {{20, 48}, u"2"_s}},
        captures{{{0, 48}, u"8"_s}, {{1, 48}, u"1"_s}, {{18, 48}, u"1"_s}, {{20, 48}, u"1"_s}},
        alone{{{0, 48}, u"8"_s}, {{1, 48}, u"50"_s}}, event{{{9, 70}, u"MIDE"_s}};
    const struct {
        Settings settings;
        int slot;
        QString frequency;
        FastTaskResult result;
    } cases[] = {
        {pwm, 4, u"500"_s, TimerInUse},       {pwm, 4, u"1000"_s, Declared},
        {pwm, 5, u"1000"_s, TimerInUse},      {pwm, 6, u"1000"_s, TimerInUse},
        {captures, 5, u"1000"_s, TimerInUse}, {captures, 6, u"1000"_s, Declared},
        {alone, 4, u"100"_s, TimerIsSet},     {alone, 4, u"50"_s, Declared},
        {event, 4, u"100"_s, TimerInUse},
    };
    for (const auto &[settings, slot, frequency, result] : cases) {
        Sistema61 sistema = chipWithTimers();
        for (const int timer : {12, 13})
            sistema.Parametros(timer, u"2"_s);
        for (const auto &[place, text] : settings)
            sistema.set(place, text);
        const QString timer = timerCells(sistema, 48, {0, 1, 20});
        EXPECT_EQ(declareFastTask(sistema, slot, {frequency, false, {u"R"_s}}), result)
            << slot << ' ' << frequency.toStdString();
        if (settings != alone) {
            EXPECT_EQ(timerCells(sistema, 48, {0, 1, 20}), timer);
        }
    }
}

TEST(FastTasks, TakeTheChannelThatTheSamplerLeaves) {
    Sistema61 sistema = chipWithTimers();
    for (const int timer : {12, 13})
        sistema.Parametros(timer, u"2"_s);
    sistema.set(cell::scanFrequency, u"1000"_s);
    ASSERT_TRUE(setSampler(sistema, {Sampler::CompareTimer1, u"0"_s}));
    const FastTaskWish wish{u"1000"_s, false, {u"R"_s}};
    EXPECT_EQ(declareFastTask(sistema, 1, wish), FastTaskResult::TimerInUse);
    EXPECT_EQ(declareFastTask(sistema, 2, wish), FastTaskResult::Declared);
}

TEST(ServiceRoutines, ARenamedRoutineKeepsItsCellBehindAGap) {
    Sistema61 sistema = chipWithTimers();
    sistema.set(routineName(12), u"R"_s);
    ASSERT_TRUE(serveInterrupt(sistema, 2, {.name = u"S"_s, .formerName = u"R"_s}));
    EXPECT_EQ(sistema[routineName(0)], QString());
    EXPECT_EQ(sistema[routineName(12)], u"S"_s);

    for (int routine = 0; routine < 30; ++routine)
        sistema.set(routineName(routine), u"OTRA"_s);
    EXPECT_FALSE(serveInterrupt(sistema, 2, {u"NUEVA"_s}));
    EXPECT_EQ(serviceRoutineOf(sistema, 2), u"S"_s);
}

TEST(Sampler, TakesNoTimerThatOthersNeed) {
    using enum Sampler;
    const struct {
        SamplerChoice choice;
        bool taken;
    } cases[] = {{{Overflow, u"2"_s}, false},
                 {{VariableTimer2}, false},
                 {{CompareTimer2, u"1"_s}, false},
                 {{VariableTimer1}, true},
                 {{CompareTimer1, u"0"_s}, true}};
    for (const auto &[choice, taken] : cases) {
        Sistema61 sistema = chipWithTimers();
        sistema.set(cell::scanFrequency, u"1000"_s);
        setSampler(sistema, {Overflow, u"1"_s});
        sistema.set({1, 48}, u"500"_s);
        sistema.set({20, 48}, u"2"_s); // a channel
        const Sistema61 before = sistema;
        EXPECT_EQ(setSampler(sistema, choice), taken) << int(choice.sampler);
        EXPECT_EQ(sistema == before, !taken);
    }
}

/// It measures wrong as long as the timer begins anew with each turn.
TEST(Sampler, LetsATimerRunFreeForWhatItCaptures) {
    using enum Sampler;
    for (const bool captures : {true, false}) {
        Sistema61 sistema = chipWithTimers();
        sistema.set(cell::scanFrequency, u"1000"_s);
        ASSERT_TRUE(setSampler(sistema, {Overflow, u"1"_s}));
        sistema.set(timerCell(timer::use0, 1), captures ? u"1"_s : u"2"_s);
        sistema.set({Tareaveloz::vectors[1], row::interruptVectors}, u"MIDE"_s);
        EXPECT_EQ(setSampler(sistema, {VariableTimer1}), captures);
        EXPECT_EQ(setSampler(sistema, {Overflow, u"1"_s}), !captures);
    }
}

/// A motor on the timer that paced gets the frequency that the user has typed for it.
TEST(Sampler, LeavesAFrequencyThatIsTyped) {
    for (const SamplerChoice &choice :
         {SamplerChoice{Sampler::TimeBase, u"1024"_s, 3}, SamplerChoice{Sampler::VariableTimer2}}) {
        Sistema61 sistema = chipWithTimers();
        ASSERT_TRUE(setSampler(sistema, {Sampler::VariableTimer1}));
        sistema.set(timerCell(timer::frequency, 1), u"1000"_s);
        sistema.set(timerCell(timer::use0, 1), u"2"_s);
        ASSERT_TRUE(setSampler(sistema, choice));
        EXPECT_EQ(sistema[timerCell(timer::frequency, 1)], u"1000") << int(choice.sampler);
    }
}

TEST(Sampler, EachOneIsStoredAndTakesOrFreesTheTimers) {
    using enum Sampler;
    const struct {
        SamplerChoice choice;
        QString stored, timer1, timer2; ///< prescaler, frequency, time base
    } cases[] = {
        {{None}, u"0 SIN MUESTREADOR"_s, u"|SYS|"_s, u"||"_s},
        {{Overflow, u"2"_s}, u"1 SOBREFLUJO TIM"_s, u"||"_s, u"|SYS|"_s},
        {{CompareTimer1, u"0"_s}, u"2 COMPARA TIM1=>1=>0"_s, u"|1|"_s, u"||"_s},
        {{CompareTimer2}, u"3 COMPARA TIM2=>1"_s, u"|SYS|"_s, u"|1|"_s},
        {{VariableTimer2}, u"5 TIM2=VARIABLE=>TIMVARH_"_s, u"||"_s, u"4|1|"_s},
        {{FallingEdge, u"IRQ"_s}, u"7 DESCENDENTE=>IRQ"_s, u"||"_s, u"||"_s},
        {{Subroutine, u"R"_s}, u"10 SUBRUTINA =>R"_s, u"||"_s, u"||"_s},
        {{TimeBase, u"512"_s, 4}, u"11 MODULO TBM =>512"_s, u"||512"_s, u"||4"_s},
    };
    for (const auto &c : cases) {
        Sistema61 sistema;
        setSampler(sistema, {Overflow, u"1"_s});
        setSampler(sistema, c.choice);
        EXPECT_EQ(sistema[cell::sampler], c.stored);
        EXPECT_EQ(timerCells(sistema, 47, {0, 1, 6}), c.timer1) << c.stored.toStdString();
        EXPECT_EQ(timerCells(sistema, 48, {0, 1, 6}), c.timer2) << c.stored.toStdString();
    }
}
