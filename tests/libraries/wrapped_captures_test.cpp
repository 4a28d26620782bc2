#include "build/remarks/finders.h"
#include "libraries/hmi/hmi_program.h"

namespace {

const QString measured = u"SBWWW [TIM2_CANAL0H], W, T; MVWW [TIM2_CANAL0H], W"_s;
const QString copied = u"MVWW [TIM2_CANAL0H], LEJOS; SBWWW LEJOS, W, T; MVWW LEJOS, W"_s;

/// An edge every five milliseconds.
bool isMeasured(TestChip &chip, const QString &result) {
    for (int edge = 0; edge < 20; ++edge) {
        chip.pin("D6").set(edge % 2 == 0);
        chip.run(5ms);
    }
    constexpr int counts = 2457600 / 16 / 200;
    return std::abs(chip.word(result) - counts) < counts / 10;
}

} // namespace

TEST(WrappedCaptures, AreToldWhereTheyMeasureNoTime) {
    const struct {
        Settings pace;
        QString blocks;
    } cases[] = {
        {timerAt(2, u"1"_s, u"16"_s), measured},
        {timerAt(2, u"1000"_s, u"16"_s), measured},
        {timerAt(2, u"1000"_s, u"16"_s), copied},
        {timerAt(2, pacingTimer, u"16"_s) + Settings{{cell::sampler, u"1 SOBREFLUJO TIM"_s}},
         measured},
    };
    for (const auto &[pace, blocks] : cases) {
        SCOPED_TRACE((pace[0].second + blocks).toStdString());
        HmiProgram program({});
        program.set(pace + channelAs(2, 0, Channel::CaptureBoth) + routineOn(7));
        program.draw(blocks, segment::routines);
        TestChip chip = program.chip();
        EXPECT_EQ(findWrappedCapture(program.bench.workbench.build).isEmpty(),
                  isMeasured(chip, program.label(u"T"_s)));
    }
}

TEST(WrappedCaptures, MayHaveATimerThatTheProgramSteers) {
    for (const QString &known :
         {u"; STBB B0, [TIM2_REINICIO]"_s, u"; ADWWW T, [TIM2_MODULOH], T"_s}) {
        HmiProgram program({});
        program.set(timerAt(2, u"20"_s, u"16"_s) + channelAs(2, 0, Channel::CaptureBoth)
                    + routineOn(7));
        program.draw(measured + known, segment::routines);
        ASSERT_EQ(program.build(), u"Compilacion Exitosa");
        EXPECT_TRUE(findWrappedCapture(program.bench.workbench.build).isEmpty());
    }
}
