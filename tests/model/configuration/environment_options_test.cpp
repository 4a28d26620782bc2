#include "model/configuration/defaults.h"
#include "model/configuration/environment_options.h"
#include "platform/settings.h"
#include "support/printers.h"
#include "support/test_workbench.h"

namespace {

class EnvironmentOptions : public testing::Test, protected TestWorkbench {
protected:
    Sistema61 sistema;
    void run(EnvironmentStep step) { Opcionesentorno(sistema, settings, step); }
};

TEST_F(EnvironmentOptions, StartWithTheirFirstValues) {
    sistema.set(cell::fastTraceMark, u" x "_s);
    run(EnvironmentStep::Read);
    EXPECT_EQ(sistema[cell::modemSignals], u"D,R");
    EXPECT_EQ(sistema[cell::monitorFrequency], u"16000000");
    EXPECT_EQ(sistema[cell::bootloaderMode], u"0 Búsqueda Automática");
    EXPECT_EQ(sistema[cell::userProfile], u"1 Avanzado");
    EXPECT_EQ(sistema[cell::wirelessProgramming], u"0");
    EXPECT_EQ(sistema[cell::fastTracing], u"X");
}

TEST_F(EnvironmentOptions, ComeBackInTheNextRun) {
    constexpr int cells = 38;
    for (int cell = 0; cell < cells; ++cell)
        sistema.Interfaz(cell, row::environment, u"Á %1, 2"_s.arg(cell));
    sistema.set(cell::userProfile, u"2 Experto"_s);
    run(EnvironmentStep::Store);
    EXPECT_EQ(sistema[cell::fastTraceMark], u"Á 3, 2");

    // What else uses the row isn't an option of this computer.
    const QList<int> others{3, 6, 20, 25, 33, 34, 35, 36};
    Sistema61 next;
    Opcionesentorno(next, settings, EnvironmentStep::Read);
    for (int cell = 0; cell < cells; ++cell)
        EXPECT_EQ(next.Interfaz(cell, row::environment),
                  others.contains(cell) ? QString() : sistema.Interfaz(cell, row::environment))
            << cell;
    EXPECT_EQ(next[cell::userProfile], u"2 Experto");
}

TEST_F(EnvironmentOptions, ACrystalKeepsTheTrimThatWasStored) {
    const QString key = u"Zelvatronic Ajuste_Frecuencia_"_s;
    sistema.set(cell::oscillatorTrim, u"128"_s);
    run(EnvironmentStep::Store);
    sistema.set(cell::frequencyTrim, u"XTAL"_s);
    sistema.set(cell::oscillatorTrim, u"0"_s);
    run(EnvironmentStep::Store);
    EXPECT_EQ(setting(settings, key), u"128");
}

TEST_F(EnvironmentOptions, AResetKeepsWhatBelongsToTheHardware) {
    sistema.set(cell::firmwareType, u"3 Firmware Serial"_s);
    sistema.set(cell::wirelessProgramming, u"1"_s);
    sistema.set(cell::portNumber, u"4"_s);
    Reestablece(sistema, workbench.libraries, settings, u"X1"_s);
    EXPECT_EQ(sistema[cell::firmwareType], u"3 Firmware Serial");
    EXPECT_EQ(sistema[cell::wirelessProgramming], u"1");
    EXPECT_EQ(sistema[cell::portNumber], u"AUTO");
    EXPECT_EQ(sistema[cell::userProfile], u"0 Principiante");
    EXPECT_EQ(setting(settings, u"Zelvatronic Puerto_Serial_"_s), u"AUTO");
}

} // namespace
