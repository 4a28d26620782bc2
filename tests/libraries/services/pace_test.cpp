#include "build/resources/chip_defaults.h"
#include "chip/parts/probe.h"
#include "libraries/hmi/hmi_program.h"
#include "libraries/services/service_program.h"

using testing::DoubleNear;
using testing::Each;

namespace {

/// A square wave from outside.
class Oscillator : public gp32::Part {
public:
    Oscillator(gp32::Pin &pin, double hertz)
        : Part(pin.circuit()), m_pin(pin), m_half(gp32::fromSeconds(0.5 / hertz)) {
        wakeIn(m_half);
    }

private:
    void wake() override {
        drive(m_pin, gp32::driveOf(!m_pin.level()));
        wakeIn(m_half);
    }

    gp32::Pin &m_pin;
    gp32::ChipTime m_half;
};

TestBlock toggle(const QString &output) {
    TestBlock block = copyBit(output, output);
    block.instruction = u"MBBCNNNN_"_s;
    block.operands[1] = u"CS "_s + output;
    return block;
}

/// B0 changes in each turn of the fast group, B1 and B2 in the two routines. An array is erased
/// when the test sets ORDEN.
struct PacedProgram : ServiceProgram {
    explicit PacedProgram(const Settings &settings)
        : ServiceProgram(flashService + arrayOf(u"MEMORIA"_s, u"1:A"_s) + settings) {
        for (int pin = 0; pin < 3; ++pin)
            set(pinCell::b0 + pin, row::outputs, u"LUZ%1"_s.arg(pin));
        set({{{0, row::flags}, variable(u"ORDENES"_s)}, {{1, row::flags}, u"ORDEN"_s}});
        add(segment::fastTask(0),
            {toggle(u"LUZ0"_s), flashBlock(u"ORDEN"_s, {}, u"K 0"_s, u"M MEMORIA"_s),
             setByte(u"ORDENES"_s, 0)});
        for (int routine = 0; routine < 2; ++routine)
            if (!sistema[routineName(routine)].isEmpty())
                add(segment::routines + routine, {toggle(u"LUZ%1"_s.arg(routine + 1))});
    }
};

void eraseOnce(TestChip &chip) {
    chip.runTo(u"LAZO_"_s);
    chip.write(u"DAT00_"_s, {1});
    chip.run(100ms);
    EXPECT_EQ(chip.flash().erases(), 1);
}

std::vector<double> gapsOf(const gp32::Probe &probe) {
    std::vector<double> gaps = probe.pulses(true);
    std::ranges::copy(probe.pulses(false), std::back_inserter(gaps));
    return gaps;
}

} // namespace

TEST(Pace, EverySamplerGivesItsRateAndGoesOnAfterAnErase) {
    const struct {
        const char *sampler;
        Settings settings;
        double hertz;
        bool makesUp = false;
    } cases[] = {
        {"1 SOBREFLUJO TIM", {}, 1000},
        {"1 SOBREFLUJO TIM", timerAt(2, pacingTimer, u"4"_s), 1000},
        {"1 SOBREFLUJO TIM", timerAt(1, u"1000"_s), 1000},
        {"2 COMPARA TIM1=>1=>0", timerAt(1, u"1"_s), 1000},
        {"3 COMPARA TIM2=>1=>1", timerAt(2, u"1"_s, u"32"_s), 2457600.0 / 32 / 77},
        {"4 TIM1=VARIABLE=>TIMVARH_", timerAt(1, u"1"_s, u"4"_s), 2457600.0 / 4 / 614, true},
        {"5 TIM2=VARIABLE=>TIMVARH_", timerAt(2, u"1"_s), 1000, true},
        {"6 ASCENDENTE=>A3", {}, 800},
        {"7 DESCENDENTE=>IRQ", {}, 600},
        {"11 MODULO TBM =>1024", {{timerCell(timer::timeBase, 1), u"1024"_s}}, 1024}};
    for (const auto &[sampler, settings, hertz, makesUp] : cases) {
        SCOPED_TRACE(sampler);
        PacedProgram program(settings + Settings{{cell::sampler, QString::fromLatin1(sampler)}});
        TestChip chip = program.chip();
        const Oscillator pin(chip.pin("A3"), 800), irq(chip.pin("IRQ"), 600);
        chip.runTo(u"LAZO_"_s);
        const gp32::ChipTime start = chip.now();
        gp32::Probe turns(chip.pin("B0"));
        chip.run(1s);
        EXPECT_NEAR(double(turns.edges().size()), hertz, 1.5);
        EXPECT_LT(gp32::inSeconds(turns.edges().at(0).time - start), 1.05 / hertz);
        EXPECT_THAT(gapsOf(turns), Each(DoubleNear(1 / hertz, 15e-6)));

        turns.clear();
        const gp32::ChipTime before = chip.now();
        eraseOnce(chip);
        const double lost =
            gp32::inSeconds(chip.now() - before) * hertz - double(turns.edges().size());
        EXPECT_NEAR(lost, makesUp ? 0 : 0.005 * hertz, makesUp ? 1.1 : 2.5);
    }
}

/// A turn of a new program is 1228.8 counts long: whole ones would be 14 seconds late every day.
TEST(Pace, TheClocksOfANewProgramLoseNoPartsOfACount) {
    ServiceProgram program({{cell::sampler, {}}, {timerCell(timer::prescaler, 1), {}}});
    Leepordefecto(program.bench.workbench.build);
    program.set(pinCell::b0, row::outputs, u"LUZ"_s);
    program.add(segment::normalTasks, {copyBit(u"[PULSO_0.2SEG]"_s, u"LUZ"_s)});
    TestChip chip = program.chip();
    chip.run(1s);
    const gp32::Probe light(chip.pin("B0"));
    chip.run(20s);
    const auto &edges = light.edges();
    EXPECT_NEAR(gp32::inSeconds(edges.back().time - edges.front().time),
                0.1 * double(edges.size() - 1), 100e-6);
}

/// One task of the normal group works for most of its 10 ms, and all in one turn of the fast group.
TEST(Pace, TheClocksOfANewProgramBearLongTurns) {
    for (const int divisions : {4, 12}) { // 23 and 94 % of the processor
        ServiceProgram program({{cell::sampler, {}}, {timerCell(timer::prescaler, 1), {}}});
        Leepordefecto(program.bench.workbench.build);
        program.set(pinCell::b0, row::outputs, u"LUZ"_s);
        program.variable(u"A"_s, 2);
        program.variable(u"B"_s, 2);
        program.add(segment::normalTasks, {copyBit(u"[PULSO_0.2SEG]"_s, u"LUZ"_s)});
        for (int division = 0; division < divisions; ++division)
            program.add(segment::normalTasks,
                        {{u"FQWWWNNN_"_s, {u"WE A"_s, u"WE A"_s, u"WS B"_s}, 8, u"hO___"_s}});
        TestChip chip = program.chip();
        chip.write(u"DAT00_"_s, {0x40, 0x21});
        chip.run(1s);
        const gp32::Probe light(chip.pin("B0"));
        chip.run(4s);
        EXPECT_NEAR(light.frequency(), 5, 0.005) << divisions;
    }
}

TEST(Pace, TwoTasksShareATimerWhoseDividerHasChanged) {
    PacedProgram program(timerAt(2, u"1"_s, u"8"_s) + channelAs(2, 0, Channel::Compare)
                         + channelAs(2, 1, Channel::Compare) + routineOn(7) + routineOn(8, 1)
                         + fastTaskOn(2, 1, u"07:0640:000038:001024"_s)
                         + fastTaskOn(2, 2, u"08:0080:000100:003072"_s));
    TestChip chip = program.chip();
    chip.runTo(u"LAZO_"_s);
    gp32::Probe slow(chip.pin("B1")), fast(chip.pin("B2"));
    chip.run(1s);
    EXPECT_NEAR(double(slow.edges().size()), 1024, 1);
    EXPECT_NEAR(double(fast.edges().size()), 3072, 1);

    eraseOnce(chip);
    chip.run(1s);
    for (const gp32::Probe *probe : {&slow, &fast})
        EXPECT_THAT(gapsOf(*probe), Each(testing::Lt(0.008)));
    EXPECT_GT(fast.edges().size(), 2.09 * 3072);
}

TEST(Pace, ATaskOfOneHertzDoesNotLetItsTimerRunFree) {
    PacedProgram program(timerAt(2, u"1"_s, u"64"_s) + routineOn(9)
                         + fastTaskOn(2, 0, u"09:0640:038400:000001"_s));
    TestChip chip = program.chip();
    const gp32::Probe calls(chip.pin("B1"));
    chip.run(3500ms);
    EXPECT_THAT(gapsOf(calls), testing::ElementsAre(DoubleNear(1, 1e-4), DoubleNear(1, 1e-4)));
}

TEST(Pace, ThePllTellsWhenItHasLockedAgain) {
    ServiceProgram program(routineOn(3));
    program.add(segment::routines, {increment(program.variable(u"VECES"_s))});
    TestChip chip = program.chip();
    chip.run(100ms);
    EXPECT_EQ(chip.byte(u"DAT00_"_s), 0);
    const int running = chip.byte(u"PCTL_"_s), selected = 0x10, on = 0x20;
    chip.write(u"PCTL_"_s, {running & ~selected});
    chip.write(u"PCTL_"_s, {running & ~selected & ~on});
    chip.run(60ms);
    EXPECT_EQ(chip.byte(u"DAT00_"_s), 1);
}

TEST(TimerPins, BeginAtRestAndGiveTheirWaves) {
    const struct {
        Channel mode;
        bool rests; ///< the level before the channel has a value
        double frequency, duty;
    } cases[] = {{Channel::Pwm, false, 600, 0.25},
                 {Channel::InversePwm, true, 600, 0.75},
                 {Channel::Toggle, false, 300, 0.5},
                 {Channel::Clear, true, 0, 0},
                 {Channel::Set, false, 0, 1}};
    for (const auto &[mode, rests, frequency, duty] : cases)
        for (int channel = 0; channel < 2; ++channel) {
            SCOPED_TRACE(int(mode));
            ServiceProgram program(timerAt(2, u"600"_s, u"4"_s) + channelAs(2, channel, mode));
            TestChip chip = program.chip();
            gp32::Pin &pin = chip.pin(u"D%1"_s.arg(6 + channel));
            pin.set(rests ? gp32::Drive::PullUp : gp32::Drive::PullDown);
            gp32::Probe probe(pin);
            chip.runTo(u"LAZO_"_s);
            chip.run(mode <= Channel::InversePwm ? 10ms : 1ms);
            EXPECT_TRUE(probe.edges().empty());
            EXPECT_EQ(pin.drive(), gp32::driveOf(rests));

            chip.write(u"T2CH%1H_"_s.arg(channel), {1, 0}); // of 1024 counts
            chip.run(10ms);
            probe.clear();
            chip.run(20ms);
            EXPECT_NEAR(probe.frequency(), frequency, 0.01);
            EXPECT_NEAR(probe.duty(), duty, 0.001);
        }
}

/// Their registers want the high byte first, in whatever way the two get there.
TEST(TimerPins, TakeTheWidthThatABlockCopies) {
    for (const char *copy :
         {"MVWW W, [TIM2_CANAL0H]", "MQWKW W, 2, [TIM2_CANAL0H]", "MQKKW 1, 2, [TIM2_CANAL0H]"}) {
        HmiProgram program({});
        program.set(timerAt(2, u"600"_s, u"4"_s) + channelAs(2, 0, Channel::Pwm));
        program.draw(u"MKDW 256, W; "_s + QLatin1StringView(copy));
        TestChip chip = program.chip();
        chip.run(100ms);
        const gp32::Probe probe(chip.pin("D6"));
        chip.run(20ms);
        EXPECT_NEAR(probe.duty(), 0.25, 0.002) << copy; // 0x0100 or 0x0101 of 1024
    }
}

TEST(TimerPins, ABufferedChannelTakesTheOthersValue) {
    ServiceProgram program(timerAt(2, u"600"_s, u"4"_s) + channelAs(2, 0, Channel::Pwm)
                           + Settings{{timerCell(timer::buffered0, 2), u"1"_s}});
    TestChip chip = program.chip();
    chip.run(100ms);
    for (const int channel : {1, 0, 1}) {
        chip.write(u"T2CH%1H_"_s.arg(channel), {1 + channel, 0});
        chip.run(4ms);
        const gp32::Probe probe(chip.pin("D6"));
        chip.run(10ms);
        EXPECT_NEAR(probe.duty(), 0.25 * (1 + channel), 0.001);
    }
}

TEST(TimerPins, CaptureTheirEdges) {
    for (const Channel mode :
         {Channel::CaptureRising, Channel::CaptureFalling, Channel::CaptureBoth}) {
        ServiceProgram program(channelAs(1, 1, mode) + routineOn(5));
        program.add(segment::routines, {increment(program.variable(u"FLANCOS"_s))});
        TestChip chip = program.chip();
        chip.run(100ms);
        for (const bool level : {true, false}) {
            const int count = chip.word(u"T1CNTH_"_s), before = chip.byte(u"DAT00_"_s);
            chip.pin("D5").set(level);
            chip.run(1300us);
            const bool wanted = mode != (level ? Channel::CaptureFalling : Channel::CaptureRising);
            EXPECT_EQ(chip.byte(u"DAT00_"_s) - before, wanted);
            EXPECT_EQ(chip.word(u"T1CH1H_"_s) == count, wanted);
        }
    }
}
