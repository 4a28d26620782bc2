#include "build/templates/conditioning_steps.h"
#include "support/settings.h"
#include "support/test_workbench.h"

namespace {

struct ConditioningSteps : testing::Test {
    TestWorkbench test;
    BuildContext &context = test.workbench.build;
    Sistema61 &sistema = context.sistema;
};

TEST_F(ConditioningSteps, AllowOnlyFlashModesThatTheChipHas) {
    const struct {
        QString allowed, mode, result;
    } cases[] = {
        {u"1,2,3,4,5"_s, u"9"_s, u"5 Rutinas MCU Flags"_s},
        {u"1,2,3,4,5"_s, u" 2 Flash en BIOS MCU "_s, u"2 Flash en BIOS MCU"_s},
        {u"1"_s, u"3 Flash MCU Flags"_s, u"1 Flash en S. Operativo"_s},
        {u""_s, u"1 Flash en S. Operativo"_s, u"0 No Utiliza Flash"_s},
        {u"1"_s, u""_s, u""_s},
    };
    for (const auto &[allowed, mode, result] : cases) {
        const Cell place{group::flash, row::normalGroup};
        sistema = configured({{cell::flashModes, allowed}, {place, mode}});
        settleFlash(sistema);
        EXPECT_EQ(sistema[place], result) << allowed << mode;
    }
}

TEST_F(ConditioningSteps, GiveFlashRoutinesTheRoomTheyNeed) {
    sistema = configured({{cell::flashModes, u"1,2,3,4,5"_s},
                          {cell::ramOffset, u"4"_s},
                          {cell::flashWriteCycles, u"2"_s},
                          {{group::flash, row::slowGroup}, u"1 Flash en S. Operativo"_s}});
    settleFlash(sistema);
    expectSettings(sistema, {{cell::ramOffset, u"12"_s}, {cell::flashWriteCycles, u"2"_s}});
    sistema.Interfaz(group::flash, row::fastGroup, u"2 Flash en BIOS MCU"_s);
    settleFlash(sistema);
    expectSettings(sistema, {{cell::flashWriteCycles, u"4"_s}});
}

TEST_F(ConditioningSteps, LetOneGroupServeEachPort) {
    sistema = configured({{cell::oscillator, u"8000000"_s},
                          {cell::communicationPorts, u"I,C"_s},
                          {{group::serialPort, row::fastGroup}, u"1"_s},
                          {{group::serialPort, row::normalGroup}, u"2"_s},
                          {{group::serialPort, row::slowGroup}, u"3"_s},
                          {{group::communication, row::normalGroup}, u"C"_s},
                          {{group::communication, row::slowGroup}, u"I"_s}});
    settleClocks(context);
    settleCommunication(context);
    expectSettings(sistema, {{{group::serialPort, row::normalGroup}, u""_s},
                             {{group::serialPort, row::slowGroup}, u""_s},
                             {cell::serialGroups, u"1"_s},
                             {cell::serial2Group, u"2"_s},
                             {cell::i2cGroup, u"3"_s},
                             {cell::communicationPorts, u"I,C"_s}}); // what the chip offers stays
}

TEST_F(ConditioningSteps, WorkRatesOutFromTheNewClock) {
    sistema = configured({{cell::oscillator, u"8000000"_s},
                          {cell::busDivider, u"4"_s},
                          {cell::busFrequency, u"1"_s},
                          {cell::i2cFrequency, u"100000"_s}});
    settleClocks(context);
    settleCommunication(context);
    expectSettings(sistema,
                   {{cell::busFrequency, u"2000000"_s}, {cell::i2cFrequency, u"100000"_s}});
}

TEST_F(ConditioningSteps, KeepOptionsOfThisComputerWithinReason) {
    const std::pair<QString, QString> rates[] = {{u"4800"_s, u"9600"_s}, {u"38400"_s, u"38400"_s}};
    for (const auto &[rate, result] : rates) {
        sistema.set(cell::bootloaderRate, rate);
        settleEnvironment(context);
        expectSettings(sistema,
                       {{cell::bootloaderRate, result}, {cell::bootloaderLinkRate, result}});
    }
    for (const bool online : {true, false}) {
        context.options.bootloader = true;
        sistema.set(cell::onlineProgramming, online ? u"1"_s : u"0"_s);
        settleEnvironment(context);
        EXPECT_EQ(context.options.bootloader, online);
    }
}

TEST_F(ConditioningSteps, TraceAtTheRateOfTheSlowestTracedGroup) {
    sistema = configured({{{group::frequency, row::fastGroup}, u"1000"_s},
                          {{group::frequency, row::normalGroup}, u"100"_s},
                          {{group::tracing, row::fastGroup}, u"1"_s},
                          {{group::keypad, row::normalGroup}, u"1"_s},
                          {cell::sampler, u"3 PIN=>BOTON"_s}});
    settleTasks(context);
    settleDisplayAndKeypad(sistema);
    expectSettings(sistema, {{cell::traceFrequency, u"1000"_s},
                             {cell::keypadCycles, u"80"_s},
                             {cell::samplerArgument, u"BOTON"_s}});
}

} // namespace
