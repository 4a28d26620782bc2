#include "platform/settings.h"
#include "project/upgrade.h"
#include "support/blocks.h"
#include "support/test_workbench.h"

namespace {

TEST(Upgrade, MovesSettingsOfOlderVersions) {
    const struct {
        QString version;
        Cell set;
        QString value;
        Cell expected; ///< holds the result afterwards
        QString result;
    } cases[]{
        {u"2.03.21"_s, cell::keyTexts, u"A"_s, cell::keyDelay, u"A"_s},
        {u"2.03.22"_s, cell::keyTexts, u"A"_s, cell::keyTexts, u"A"_s},
        {u"2.03.25"_s, cell::keyRoutine, u"3"_s, cell::keySerialPins, u"3,"_s},
        {u"2.03.25"_s, {5, row::ramVariables}, u"PESO"_s, {5, row::ramVariables}, u"1: PESO"_s},
        {u"2.04.01"_s, cell::chip, u"68HC908GT60"_s, {36, 82}, u"1"_s},
        {u"2.04.06"_s, cell::temporaryBitPrefix, u"BITTMPA"_s, cell::temporaryBitPrefix, {}},
        {u"2.04.06"_s,
         {group::flash, row::slowGroup},
         u"2"_s,
         cell::temporaryRegisterSuffixes,
         u"0,1,2,3"_s},
        {u"2.04.06"_s,
         {34, row::romTables + 8},
         u"8 Bits"_s,
         {34, row::romTables + 8},
         u"8 Bits"_s},
        {u"2.04.06"_s, {34, row::romTables}, {}, {34, row::romTables}, u"8 Bits"_s},
    };
    for (const auto &[version, set, value, expected, result] : cases) {
        TestWorkbench bench;
        ProgramDocument document;
        document.programa = exampleProgram();
        document.sistema.Ambiente(0, 0, version);
        document.sistema.set(set, value);
        Compatibilidad(document, bench.settings, bench.prompts);
        EXPECT_EQ(document.sistema[expected], result)
            << version.toStdString() << " with " << value.toStdString();
    }
}

TEST(Upgrade, PutsTheOptionRegisterBeforeAllDefinitions) {
    Sistema61 sistema;
    sistema.Ambiente(0, 0, u"2.03.14"_s);
    sistema.Interfaz(35, row::definitions + 1, u"MOR_"_s);
    sistema.Interfaz(0, row::definitions, u"PRIMERA"_s);
    sistema.Interfaz(31, row::definitions, u"ULTIMA"_s);
    Postcompatibilidad(sistema);
    EXPECT_EQ(sistema.Interfaz(0, row::definitions), u"MASK_OPTION_REGISTR"_s);
    EXPECT_EQ(sistema.Interfaz(0, row::definitions + 1), u"MOR_"_s);
    EXPECT_EQ(sistema.Interfaz(1, row::definitions), u"PRIMERA"_s);
    EXPECT_EQ(sistema.Interfaz(0, row::definitions + 2), u"ULTIMA"_s);
}

TEST(Upgrade, DoesNotMixThisComputersOptionsWithTheProgram) {
    TestWorkbench bench;
    storeSetting(bench.settings, u"Zelvatronic Marcaversion_"_s, u"1"_s);
    storeSetting(bench.settings, u"Zelvatronic Opciones_Particulares_"_s, u"KBI"_s);
    ProgramDocument document;
    document.sistema.Ambiente(0, 0, u"2.03.23"_s);
    document.sistema.set(cell::softwareInterrupt, u"ALARMA"_s);
    Compatibilidad(document, bench.settings, bench.prompts);
    EXPECT_EQ(document.sistema[cell::markVersions], u"1"_s);
    EXPECT_EQ(document.sistema[cell::overflowBit], QString());
    EXPECT_EQ(document.sistema[cell::softwareInterrupt], u"ALARMA"_s);
}

TEST(Upgrade, OfThisVersionChangesNothingTheSecondTime) {
    TestWorkbench bench;
    ProgramDocument once;
    once.sistema.Ambiente(0, 0, Aplicacion::version);
    once.sistema.set(cell::chipLibrary, u"ZVT60SYS"_s);
    once.sistema.Interfaz(30, row::pinCodes, u"VALVULA"_s);
    once.programa.Rutinas = u"; Va detrás de [FIN PROGRAMA]\r\n[FIN PROGRAMA]\t\t\t\r\n\t\tRTS"_s;
    const QString routines = once.programa.Rutinas;
    Compatibilidad(once, bench.settings, bench.prompts);
    EXPECT_EQ(once.sistema.Interfaz(29, row::pinCodes), u"VALVULA"_s);
    EXPECT_EQ(once.programa.Rutinas, routines);

    ProgramDocument twice = once;
    Compatibilidad(twice, bench.settings, bench.prompts);
    EXPECT_EQ(twice.sistema, once.sistema);
    EXPECT_EQ(twice.programa, once.programa);
    EXPECT_EQ(twice.documentacion, once.documentacion);
}

/// A program brings its copy of them. What the user has changed is his.
TEST(Upgrade, RenewsDeliveredDevicesThatAreAsTheyWere) {
    TestWorkbench bench;
    const auto larger = [](const QString &argument) {
        return u"[[MAYOR]]\r\n\t\tLDA\t[<ARG1>]\r\n\t\tCMP\t%1\r\n\t\tBHS\t[<LBL1>]\r\n\t\tLDA\t"
               "%1\r\n[<LBL1>]:\r\n\t\tSTA\t[<ARG3>]\r\n"_s.arg(argument);
    };
    const QString others = u"\r\n[[MIO]]\r\n\t\tNOP\r\n\r\n"_s, end = u"[[FIN_DISPOSITIVOS]]"_s;
    for (const bool changed : {false, true}) {
        ProgramDocument document;
        document.sistema.Ambiente(0, 0, Aplicacion::version);
        const QString before = larger(changed ? u"#9"_s : u"[<ARG2>]"_s) + others + end;
        document.programa.Devices = before;
        Compatibilidad(document, bench.settings, bench.prompts);
        const QString &after = document.programa.Devices;
        EXPECT_EQ(after == before, changed);
        EXPECT_EQ(after.contains(u"<TIP2> ??"), !changed);
        EXPECT_TRUE(after.startsWith(u"[[MAYOR]]"));
        EXPECT_TRUE(after.endsWith(u"\t\tSTA\t[<ARG3>]\r\n"_s + others + end));
    }
}

TEST(Upgrade, TellsAboutVeryOldPrograms) {
    TestWorkbench bench;
    ProgramDocument document;
    bench.prompts.reply(Prompts::Answer::Ok).reply(Prompts::Answer::Ok);
    Compatibilidad(document, bench.settings, bench.prompts);
    EXPECT_EQ(bench.prompts.asked.size(), 2);
}

} // namespace
