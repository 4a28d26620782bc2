#include "model/configuration/defaults.h"
#include "support/printers.h"
#include "support/test_workbench.h"

namespace {

const QString unused = u"__NOT_USED__"_s;

class Defaults : public testing::Test, protected TestWorkbench {
protected:
    Sistema61 &sistema = workbench.open.sistema;

    void apply(const QString &entries, std::optional<int> onlyRow = {}) {
        useChip(u"[OTROS]\n<0055>=X:\n[VALORES POR DEFECTO]\n"_s + entries
                + u"\n[PARAMETROS OPERATIVOS]\n<0155>=Y:*\n"_s);
        Pordefecto(sistema, workbench.libraries, onlyRow);
    }
};

TEST_F(Defaults, FillWhatIsEmptyAndForceWhatTheChipFixes) {
    sistema.set(cell::chipLibrary, u"ZVP32SYS"_s);
    sistema.set(cell::crystal, u"1"_s);
    sistema.set(cell::oscillator, u"2"_s);
    apply(u"<0055>=MCU:\n<0155>=OTRO:\n<0656>=8000000:*<0655>=:*\n"_s);
    EXPECT_EQ(sistema[cell::chip], u"MCU");
    EXPECT_EQ(sistema[cell::chipLibrary], u"ZVP32SYS");
    EXPECT_EQ(sistema[cell::crystal], u"8000000");
    EXPECT_EQ(sistema[cell::oscillator], u"");
}

TEST_F(Defaults, TheFirstEntryForACellCounts) {
    sistema.set(cell::crystal, u"1"_s);
    apply(u"<0055>=MCU:\n<0055>=OTRO:*\n<0656>=2:\n<0656>=3:*"_s);
    EXPECT_EQ(sistema[cell::chip], u"MCU");
    EXPECT_EQ(sistema[cell::crystal], u"1");
}

TEST_F(Defaults, AnEntryWithoutItsEndTakesNothingFromTheNext) {
    apply(u"<0055>=MCU\n<0155>=ZVP32SYS:\n<4055>=outside:\n"_s);
    EXPECT_EQ(sistema[cell::chip], u"");
    EXPECT_EQ(sistema[cell::chipLibrary], u"ZVP32SYS");
}

TEST_F(Defaults, SettleTheKeyboardInterruptWithTheBoard) {
    const struct {
        QString options, board, vector, optionsAfter, vectorAfter;
    } cases[] = {
        {u"A,KBI,B"_s, u"Zvd"_s, unused, u"A,,B"_s, unused},
        {u"KBI,"_s, u"ZvdUltra"_s, u"RUTINA"_s, u"KBI,"_s, u"RUTINA"_s},
        {u""_s, u"ZvdUltra"_s, u"RUTINA"_s, u""_s, unused},
        {u""_s, u"Zvd"_s, u"RUTINA"_s, u""_s, u"RUTINA"_s},
    };
    for (const auto &c : cases) {
        sistema.set(cell::particularOptions, c.options);
        sistema.set(cell::programmerType, c.board);
        sistema.set(cell::keyboardInterrupt, c.vector);
        apply({});
        EXPECT_EQ(sistema[cell::particularOptions], c.optionsAfter);
        EXPECT_EQ(sistema[cell::keyboardInterrupt], c.vectorAfter);
    }
}

TEST_F(Defaults, ALibraryWithoutThemChangesNothing) {
    useChip(u"[OTROS]\n<0055>=X:\n"_s);
    sistema.set(cell::programmerType, u"ZvdUltra"_s);
    const Sistema61 before = sistema;
    Pordefecto(sistema, workbench.libraries);
    EXPECT_EQ(sistema, before);
}

TEST_F(Defaults, OptionsGetAValueWhenTheyHaveNone) {
    sistema.Params(216, u"2 Experto"_s);
    sistema.Params(138, u"1"_s);
    sistema.Params(325, u"1"_s);
    sistema.Params(326, u"1"_s);
    Deflparams(sistema);
    EXPECT_EQ(sistema.Params(216), u"2 Experto");
    EXPECT_EQ(sistema.Params(217), u"OCULTOS");
    EXPECT_EQ(sistema[cell::displayLines], u"1");
    for (const int option : {288, 289, 292, 293, 296, 297, 300, 301, 324})
        EXPECT_EQ(sistema.Params(option), u"0") << option;
    EXPECT_EQ(sistema.Params(138), u"");
    EXPECT_EQ(sistema.Params(326), u"1");
}

TEST_F(Defaults, TheInterruptPageGoesBackToThoseOfTheChip) {
    apply(u"<0370>=LOCK:\n<0055>=MCU:*\n"_s);
    sistema.Interfaz(3, row::interruptVectors, u"OTRA"_s);
    sistema.Interfaz(4, row::interruptVectors, u"OTRA"_s);
    sistema.set(cell::firstDataSheet, u"7"_s);
    sistema.set(cell::chip, u"mine"_s);
    Reestablece(sistema, workbench.libraries, settings, u"B2"_s);
    EXPECT_EQ(sistema.Interfaz(3, row::interruptVectors), u"LOCK");
    EXPECT_EQ(sistema.Interfaz(4, row::interruptVectors), u"");
    EXPECT_EQ(sistema[cell::firstDataSheet], u"7");
    EXPECT_EQ(sistema[cell::chip], u"mine");
}

} // namespace
