#include "model/configuration/repeated_names.h"
#include "support/printers.h"
#include "support/scripted_prompts.h"

#include <gtest/gtest.h>

namespace {

TEST(RepeatedNames, AreFoundWhereverNamesStand) {
    const struct {
        NamePlace place;
        QString text;
        bool found;
    } cases[] = {
        {{{35, row::outputs}}, u"MOTOR"_s, true},
        {{{4, row::constants + 2}}, u" MOTOR "_s, true},
        {{{4, row::constants}}, u"Motor"_s, false}, // names are stored in capitals
        {{{4, row::constants + 1}}, u"MOTOR"_s, false},
        {{{0, row::ramVariables}}, u"2: MOTOR"_s, true},
        {{{0, row::modules}}, u"ANN:MOTOR"_s, true},
        {{{31, row::moreModules}}, u"NNN:MOTOR"_s, true},
        {{{9, row::flags}}, u"MOTOR"_s, false},
        {{{10, row::moreFlags + 3}}, u"MOTOR"_s, true},
        {{{0, row::moreRomTables + 7}}, u"MOTOR"_s, true},
        {{{0, row::moreConstants}}, u"MOTOR"_s, false},
        {{{0, row::definitions}}, u"MOTOR"_s, false},
        {{{31, 7}, true}, u"MOTOR"_s, true},
        {{cell::firstClock}, u"MOTOR"_s, true},
        {{cell::outputPrefix}, u"MOTOR"_s, false}, // outputs are called "MOTOR_A"
    };
    for (const auto &c : cases) {
        Sistema61 sistema;
        const auto [cell, row] = c.place.place;
        if (c.place.isState)
            sistema.Interface(cell, row, c.text);
        else
            sistema.Interfaz(cell, row, c.text);
        EXPECT_EQ(findName(sistema, u" motor "_s), c.found ? std::optional(c.place) : std::nullopt)
            << cell << ", " << row;
    }
}

TEST(RepeatedNames, EveryOneOfTheirCellsIsLookedAt) {
    constexpr int names = 1350;
    Sistema61 sistema;
    for (int row = 0; row < Sistema61::Entradas; ++row)
        for (int cell = 0; cell < Sistema61::Items; ++cell) {
            sistema.Interfaz(cell, row, u"MOTOR"_s);
            sistema.Interface(cell, row, u"MOTOR"_s);
        }
    ScriptedPrompts prompts;
    for (int i = 0; i < names; ++i)
        prompts.reply(Prompts::Answer::Ok);
    reportRepeatedNames(sistema, prompts);
    EXPECT_EQ(prompts.asked.size(), names);
}

TEST(RepeatedNames, TheUserHearsOfThem) {
    Sistema61 sistema;
    sistema.Interfaz(0, row::constants, u"MOTOR"_s);
    ScriptedPrompts prompts;
    EXPECT_FALSE(Repetidos(sistema, u"BOMBA"_s, prompts));
    EXPECT_FALSE(Repetidos(sistema, u"  "_s, prompts));
    prompts.reply(Prompts::Answer::Ok);
    EXPECT_TRUE(Repetidos(sistema, u"motor"_s, prompts));
    EXPECT_EQ(prompts.asked.last(), u"Variable  \"MOTOR\"  Repetida, Cambie el Nombre");
}

TEST(RepeatedNames, DefinitionsAreSearchedAlone) {
    Sistema61 sistema;
    sistema.Interfaz(0, row::constants, u"MOTOR"_s);
    sistema.Interfaz(5, row::definitions + 2, u"MOTOR"_s);
    EXPECT_EQ(findDefinition(sistema, u"MOTOR"_s), (Cell{5, row::definitions + 2}));
    EXPECT_EQ(findDefinition(sistema, u""_s), std::nullopt);
}

TEST(RepeatedNames, AWholeConfigurationIsCheckedAtOnce) {
    Sistema61 sistema;
    sistema.Interfaz(0, row::flashVectors, u"MOTOR"_s);
    sistema.Interfaz(1, row::flashVectors, u"BOMBA"_s);
    ScriptedPrompts prompts;
    reportRepeatedNames(sistema, prompts);

    // The lengths of two variables don't make their names differ.
    sistema.Interfaz(0, row::ramVariables, u"1: TEMP"_s);
    sistema.Interfaz(1, row::ramVariables, u"2: TEMP"_s);
    prompts.reply(Prompts::Answer::Ok).reply(Prompts::Answer::Ok);
    reportRepeatedNames(sistema, prompts);
    EXPECT_EQ(prompts.asked, QStringList(2, u"Variable  \"TEMP\"  Repetida, Cambie el Nombre"_s));
}

} // namespace
