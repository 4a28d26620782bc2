#include "build/resources/serial.h"
#include "support/scripted_prompts.h"
#include "support/settings.h"

namespace {

TEST(Serial, ABaudRateBecomesARegisterValueAndAnError) {
    const struct {
        QString module, bus, configRegister, rate;
        Cell target;
        QString registerValue, answer;
    } cases[] = {
        {u"64"_s, u"2457600"_s, u"00000001"_s, u"9600"_s, cell::serialDivider, u"32"_s,
         u"9600    :    0 %"_s},
        {u"64"_s, u"2457600"_s, u"00000000"_s, u"9600"_s, cell::serialDivider, u"35"_s,
         u"9600    :    1 %"_s}, // from the oscillator
        {u"32"_s, u"4000000"_s, u""_s, u"9600    :    18 %"_s, cell::serialDivider, u"33"_s,
         u"9600    :    18 %"_s},
        {u"16"_s, u"8000000"_s, u""_s, u"19200"_s, cell::serialDivider, u"26"_s,
         u"19200    :    0 %"_s},
        {u"5"_s, u"8000000"_s, u""_s, u"500000"_s, cell::serial2Divider, u"128"_s,
         u"500000    :    0 %"_s},
        {u"32"_s, u"4000000"_s, u""_s, u"1000000"_s, cell::serialDivider, u"17"_s,
         u"1000000    :    98 %"_s}, // beyond the clock
        {u"32"_s, u"64000000"_s, u""_s, u""_s, cell::serialDivider, u"55"_s,
         u"1    :    32767 %"_s}, // 600 baud in place of 1
        {u"0"_s, u"4000000"_s, u""_s, u"9600"_s, cell::serialDivider, u"0"_s, u"1"_s},
    };
    for (const auto &c : cases) {
        ScriptedPrompts prompts;
        Sistema61 sistema = configured({{cell::serialModule, c.module},
                                        {cell::busFrequency, c.bus},
                                        {cell::oscillator, u"20000000"_s},
                                        {cell::configRegister2, c.configRegister},
                                        {c.target, u"before"_s}});
        EXPECT_EQ(Calculabaudios(sistema, c.rate, c.target, prompts), c.answer);
        EXPECT_EQ(sistema[c.target], c.registerValue) << c.answer;
    }
}

TEST(Serial, ABaudRateNeedsTheClocks) {
    ScriptedPrompts prompts;
    prompts.reply(u"9830400"_s);
    Sistema61 sistema =
        configured({{cell::serialModule, u"64"_s}, {cell::configRegister2, u"1"_s}});
    EXPECT_EQ(Calculabaudios(sistema, u"9600"_s, cell::serialDivider, prompts),
              u"9600    :    0 %");
    EXPECT_EQ(sistema[cell::serialDivider], u"32");
}

TEST(Serial, APortServesTheFirstGroupThatNamesIt) {
    constexpr Cell fast{group::communication, row::fastGroup};
    constexpr Cell normal{group::communication, row::normalGroup};
    constexpr Cell slow{group::communication, row::slowGroup};

    Sistema61 sistema = configured({{cell::communicationPorts, u"CIS"_s},
                                    {fast, u" C,I"_s},
                                    {normal, u"C,X"_s},
                                    {slow, u"I,S"_s}});
    Organizaseriales(sistema);
    expectSettings(sistema, {{fast, u"C,I"_s},
                             {normal, u""_s},
                             {slow, u"S"_s},
                             {cell::fastCommunication, u"C,I,"_s},
                             {cell::normalCommunication, u""_s},
                             {cell::slowCommunication, u"S,"_s},
                             {cell::allCommunication, u"C,I,S,"_s}});
}

} // namespace
