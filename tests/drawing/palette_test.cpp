#include "drawing/palette.h"
#include "model/program/device_forms.h"
#include "model/program/instruction_codes.h"
#include "support/drawing_bench.h"
#include "support/printers.h"

#include <gmock/gmock.h>

namespace {

class Palette : public testing::Test, protected DrawingBench {
protected:
    int selected() const { return componentes.catalogueNumber(componentes.Dispositivo); }
    QString stored(int field, int device) const { return componentes.stored(field, device); }
    /// Class, code and operand types.
    QString formOf(int device) const {
        QString form = left(stored(Componentes62::PropertyClass, device), 4) + u' '
                       + stored(Componentes62::Instruction, device);
        for (int i = 0; i < 4; ++i)
            form += u' ' + stored(Componentes62::OperandType + i, device);
        return form.trimmed();
    }
};

TEST_F(Palette, FavoritesAreAddedFoundAndRestored) {
    const QString ofChip = componentes.Favoritos();
    openGroup(workbench, 7);
    Actualizafavoritos(workbench, 0);
    EXPECT_EQ(workbench.open.sistema[cell::favorites], u"112,"_s + ofChip);
    EXPECT_TRUE(programa.marks.Modificado);
    EXPECT_EQ(std::pair(componentes.Grupo, selected()), std::pair(0, 112));

    jumpFromIcon(workbench, 0);
    EXPECT_EQ(std::pair(componentes.Grupo, componentes.Dispositivo), std::pair(7, 112));
    jumpFromIcon(workbench, 1); // 113 is among those of the chip
    EXPECT_EQ(std::pair(componentes.Grupo, selected()), std::pair(0, 113));

    openGroup(workbench, 7);
    jumpFromIcon(workbench, 2); // 114 is no favorite
    EXPECT_EQ(std::pair(componentes.Grupo, selected()), std::pair(7, 114));

    openGroup(workbench, favoritesGroup);
    Actualizafavoritos(workbench, 1);
    EXPECT_FALSE(componentes.Favoritos().contains(u"033"));
    restoreFavorites(workbench);
    EXPECT_EQ(componentes.Favoritos(), ofChip);
}

TEST_F(Palette, TheEndOfAnEmptyListIsNoDevice) {
    componentes.Favoritos(u"999"_s);
    selectIcon(workbench, 0);
    jumpFromIcon(workbench, 0);
    EXPECT_EQ(componentes.Grupo, favoritesGroup);
    EXPECT_EQ(componentes.Dispositivo, Componentes62::Nothing);
}

TEST_F(Palette, GroupsScrollAwayButNeverTheOpenOne) {
    Subemenus(workbench);
    Subemenus(workbench);
    EXPECT_EQ(shownGroups(workbench), QList<int>({3, 4, 5, 6, 7, 8, 9, 10, 11}));
    EXPECT_EQ(componentes.Grupo, 3);
    Seleccionadispositivo(workbench, 46);
    EXPECT_EQ(shownGroups(workbench).first(), 2);
    EXPECT_EQ(selected(), 46);
    Reestablecemenus(workbench);
    EXPECT_EQ(shownGroups(workbench).size(), 11);
}

TEST_F(Palette, ABeginnerHasOnlyHisFavorites) {
    workbench.open.sistema.set(cell::userProfile, u"0 Principiante"_s);
    EXPECT_EQ(shownGroups(workbench), QList<int>{favoritesGroup});
    prompts.reply(Prompts::Answer::Ok).reply(Prompts::Answer::Ok);
    Subemenus(workbench);
    Seleccionadispositivo(workbench, 112);
    EXPECT_EQ(prompts.asked.last(), u"Este Dispositivo No está Disponible en Modo Principiante");
    Seleccionadispositivo(workbench, 113);
    EXPECT_EQ(std::pair(componentes.Grupo, selected()), std::pair(0, 113));
}

TEST_F(Palette, TheEnablerChangesNothingElseOfTheEntry) {
    const QString before = stored(Componentes62::PropertyClass, 113);
    Seleccionadispositivo(workbench, 113); // through the favorites
    const int icon = componentes.Dispositivo;
    switchIconEnabler(workbench, icon);
    click(belowAll(), componentes.Dispositivo);
    EXPECT_EQ(programa.Main(Programa61::Instruction, block(0).row), u"ADBFKFNN_");
    switchIconEnabler(workbench, icon);
    EXPECT_EQ(stored(Componentes62::PropertyClass, 113), before);
}

TEST_F(Palette, EveryFormIsOneThatTheBuildKnowsAndLeadsBack) {
    for (int device = 32; device <= 176; ++device) {
        SCOPED_TRACE(device);
        EXPECT_EQ(hasForms(device), stored(Componentes62::Name, device).startsWith(u'_'));
        if (!hasForms(device) || hasFormsByOperand(device))
            continue;
        const QString first = formOf(device), name = stored(Componentes62::Name, device);
        int steps = 0;
        do {
            switchForm(componentes, device, 1 + steps);
            const QString code = stored(Componentes62::Instruction, device);
            EXPECT_TRUE(Buscadevice(code, {}) != 0 || code == u"CCMMNNNN_")
                << code; // it has no number
            for (int i = 0; i < 2; ++i)
                EXPECT_EQ(stored(Componentes62::OperandType + i, device)[1], code[2 + i]);
        } while (++steps < 4 && formOf(device) != first);
        EXPECT_EQ(steps, device == 175 ? 3 : 2);
        EXPECT_EQ(stored(Componentes62::Name, device), name);
    }
}

TEST_F(Palette, KeysChangeTheOperandsOfCalledDevices) {
    const struct {
        int device;
        QStringView keys, form;
    } cases[] = {
        {161, u"1", u"hC__ MEBXNNNN_ 0BE 1XQ"},
        {161, u"1111", u"hO__ MEKXNNNN_ 0KI 1XQ"},
        {161, u"1111111", u"hO__ MEAXNNNN_ 0AI 1XQ"},
        {161, u"14", u"hE__ MEXBNNNN_ 0XI 1BS"},
        {161, u"2222", u"hO__ MEXMNNNN_ 0XI 1MS"},
        {161, u"21", u"hO__ MEAXNNNN_ 0AI 1XQ"},
        {163, u"1", u"hY__ MEWXFNNN_ 0WE 1XI 2FS"},
        {163, u"2", u"hO__ MEFBXNNN_ 0FE 1BE 2XQ"},
        {163, u"24", u"h2__ MEFXBNNN_ 0FE 1XI 2BS"},
        {165, u"2", u"h3__ MEFFXFNN_ 0FE 1FE 2XQ 3FS"},
        {165, u"22333", u"hC__ MEFWWXNN_ 0FE 1WE 2WQ 3XQ"},
        {167, u"1", u"hE_1 CDWFNNNN_ 0WE 1FS"},
        {167, u"123", u"hC__ DCFWNNNN_ 0FE 1WS"},
    };
    const Componentes62 ofLibrary = componentes;
    for (const auto &[device, keys, form] : cases) {
        componentes = ofLibrary;
        for (const QChar key : keys)
            switchForm(componentes, device, key.digitValue());
        EXPECT_EQ(formOf(device), form.toString());
    }
}

TEST_F(Palette, BlocksKeepTheirFormAndAnotherProgramHasThoseOfTheLibrary) {
    draw(u"98"_s);
    openGroup(workbench, 6);
    EXPECT_TRUE(switchIconForm(workbench, 2, 1));
    EXPECT_EQ(iconHint(componentes, 2), u"98 =  COMPARACION de PERTENENCIA de byte con byte");
    EXPECT_EQ(iconHelpContext(componentes, 2), 298);
    EXPECT_EQ(programa.Main(Programa61::Instruction, block(0).row), u"LTFFBNNN_");

    prompts.reply(workbench.folders.path(u"Zvs/ZVP32SYS.Zvl"_s));
    Nuevaaplicacion(workbench, u"U"_s);
    EXPECT_EQ(stored(Componentes62::Instruction, 98), u"LTFFBNNN_");
    EXPECT_EQ(componentes.Grupo, favoritesGroup);
}

} // namespace
