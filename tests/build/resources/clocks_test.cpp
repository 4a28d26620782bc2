#include "build/resources/clocks.h"
#include "build/resources/serial.h"
#include "support/scripted_prompts.h"
#include "support/settings.h"

namespace {

constexpr Cell timeBase{timer::timeBase, row::timers};

TEST(Clocks, FollowFromOscillatorAndCrystal) {
    const struct {
        const char *what;
        Settings given, expected;
    } cases[] = {
        {"no PLL",
         {{cell::oscillator, u"8000000"_s}, {cell::clockOptions, u"OSC_00"_s}},
         {{cell::crystal, u"8000000"_s},
          {cell::busDivider, u"4"_s},
          {cell::busFrequency, u"2000000"_s},
          {cell::pllMultiplier, u""_s}}},
        {"a PLL that is left alone",
         {{cell::oscillator, u"8000000"_s}, {cell::clockOptions, u"PLL_13"_s}},
         {{cell::crystal, u"32768"_s}, {cell::pllMultiplier, u""_s}}},
        {"a slow crystal",
         {{cell::oscillator, u"4915200"_s},
          {cell::crystal, u"32768"_s},
          {cell::clockOptions, u"PLL_11"_s}},
         {{cell::pllControl, u"0"_s},
          {cell::pllMultiplier, u"150"_s},
          {cell::pllRange, u"128"_s},
          {cell::pllDivider, u"1"_s},
          {cell::busFrequency, u"1228800"_s}}},
        {"a fast crystal",
         {{cell::oscillator, u"4915200"_s},
          {cell::crystal, u"4000000"_s},
          {cell::clockOptions, u"PLL_11"_s}},
         {{cell::oscillator, u"4923076"_s},
          {cell::pllControl, u"0"_s},
          {cell::pllMultiplier, u"16"_s},
          {cell::pllRange, u"128"_s},
          {cell::pllDivider, u"13"_s},
          {cell::busFrequency, u"1230769"_s}}},
        {"an oscillator beyond the first prescaler and range",
         {{cell::oscillator, u"196608000"_s},
          {cell::crystal, u"32768"_s},
          {cell::clockOptions, u"PLL_12"_s}},
         {{cell::pllControl, u"6"_s},
          {cell::pllMultiplier, u"3000"_s},
          {cell::pllRange, u"255"_s}}},
        {"an oscillator that the crystal cannot come down to",
         {{cell::oscillator, u"100000"_s},
          {cell::crystal, u"30000000"_s},
          {cell::clockOptions, u"PLL_11"_s}},
         {{cell::oscillator, u"2000000"_s}, {cell::pllDivider, u"15"_s}}},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.what);
        ScriptedPrompts prompts;
        Sistema61 sistema = configured(c.given);
        Calculafrecuencias(sistema, prompts);
        expectSettings(sistema, c.expected);
        EXPECT_TRUE(prompts.asked.isEmpty());
    }
}

TEST(Clocks, AskUntilThereIsAnOscillator) {
    ScriptedPrompts prompts;
    prompts.reply(u""_s).reply(u"99999"_s).reply(u" 8000000 Hz"_s);
    Sistema61 sistema;
    EXPECT_TRUE(Calculafrecuencias(sistema, prompts));
    EXPECT_EQ(sistema[cell::oscillator], u"8000000");
    EXPECT_EQ(prompts.asked.size(), 3);
}

/// Many take the crystal's frequency for it.
TEST(Clocks, WhoOnlyAcceptsGetsAnOscillatorThatTheCrystalCanGive) {
    struct : ScriptedPrompts {
        std::optional<QString> input(const Input &question) override {
            asked += question.prompt;
            return asked.size() > 2 ? std::nullopt : std::optional(question.proposal);
        }
    } prompts;
    for (const auto &[oscillator, crystal, reached] :
         {std::tuple(u"32768"_s, u"32768"_s, u"9830400"_s),
          {u""_s, u""_s, u"9830400"_s},
          {u"4"_s, u"4000000"_s, u"4000000"_s}}) {
        prompts.asked.clear();
        Sistema61 sistema = configured({{cell::oscillator, oscillator}, {cell::crystal, crystal}});
        EXPECT_TRUE(Calculafrecuencias(sistema, prompts));
        EXPECT_EQ(sistema[cell::oscillator], reached);
        EXPECT_TRUE(prompts.asked.last().contains(u"desde 100000 Hertz"));
    }
}

TEST(Clocks, AUserWithoutAnOscillatorCanLeave) {
    ScriptedPrompts prompts;
    prompts.cancel().cancel();
    Sistema61 sistema = configured({{cell::serialModule, u"16"_s}});
    const Sistema61 before = sistema;
    EXPECT_FALSE(Calculafrecuencias(sistema, prompts));
    EXPECT_EQ(sistema, before);
    EXPECT_EQ(Calculabaudios(sistema, u"9600"_s, cell::serialDivider, prompts), u"1");
}

TEST(Clocks, AskForAMultipleOfASlowCrystal) {
    const struct {
        std::optional<QString> answer;
        QString oscillator, divider;
    } cases[] = {{u"4915200"_s, u"4915200"_s, u"1"_s},
                 {u"4931584"_s, u"4931584"_s, u"8"_s},
                 {std::nullopt, u"5000000"_s, u"9"_s},
                 {u"abc"_s, u"5000000"_s, u"9"_s},
                 {u"5"_s, u"5000000"_s, u"9"_s}};
    for (const auto &c : cases) {
        ScriptedPrompts prompts;
        c.answer ? prompts.reply(*c.answer) : prompts.cancel();
        Sistema61 sistema = configured({{cell::oscillator, u"5000000"_s},
                                        {cell::crystal, u"32768"_s},
                                        {cell::clockOptions, u"PLL_11"_s}});
        Calculafrecuencias(sistema, prompts);
        expectSettings(sistema, {{cell::oscillator, c.oscillator}, {cell::pllDivider, c.divider}});
        EXPECT_EQ(prompts.asked, QStringList(u"Digite la Frecuencia Deseada para el Oscilador"_s));
    }
}

TEST(Clocks, TheTimeBaseIsTheNextOneThatTheCrystalAllows) {
    const struct {
        QString options, wanted, reached, divider;
    } cases[] = {{u"PLL_11"_s, u"1"_s, u"1"_s, u"0"_s},
                 {u"PLL_11"_s, u"5000"_s, u"4096"_s, u"7"_s},
                 {u"PLL_41"_s, u"1"_s, u"1"_s, u"3"_s},
                 {u"OSC_00"_s, u"1"_s, u"4096"_s, u"0"_s},
                 {u"PLL_11"_s, u"none"_s, u""_s, u""_s}};
    for (const auto &c : cases) {
        Sistema61 sistema = configured({{cell::crystal, u"32768"_s},
                                        {cell::clockOptions, c.options},
                                        {timeBase, u"before"_s},
                                        {cell::timeBaseDivider, u"before"_s}});
        EXPECT_EQ(Calculatbm(sistema, c.wanted), c.reached);
        expectSettings(sistema, {{timeBase, c.reached}, {cell::timeBaseDivider, c.divider}});
    }
}

TEST(Clocks, TheI2cRateIsTheNearestThatTheBusAllows) {
    const struct {
        QString bus, wanted, reached, divider;
    } cases[] = {{u"8000000"_s, u"100000"_s, u"100000"_s, u"010"_s},
                 {u"8000000"_s, u"9000"_s, u"100000"_s, u"010"_s},
                 {u"8000000"_s, u"200000"_s, u"100000"_s, u"010"_s},
                 {u"8000000"_s, u""_s, u"50000"_s, u"011"_s}, // as asked for before
                 {u"2000000"_s, u"75000"_s, u"100000"_s, u"000"_s},
                 {u"2000000"_s, u"74999"_s, u"50000"_s, u"001"_s},
                 {u"8000000"_s, u"10000"_s, u"12500"_s, u"101"_s},
                 {u""_s, u"100000"_s, u"0"_s, u"000"_s}};
    for (const auto &c : cases) {
        Sistema61 sistema =
            configured({{cell::busFrequency, c.bus}, {cell::i2cFrequency, u"50000"_s}});
        EXPECT_EQ(Calculai2c(sistema, c.wanted), c.reached);
        expectSettings(sistema, {{cell::i2cFrequency, c.reached}, {cell::i2cDivider, c.divider}});
    }
}

} // namespace
