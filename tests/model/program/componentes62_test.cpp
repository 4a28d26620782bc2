#include "model/program/componentes62.h"
#include "model/program/instruction_codes.h"
#include "support/catalogue.h"
#include "support/printers.h"
#include "support/test_workbench.h"

#include <gtest/gtest.h>

namespace {

using C = Componentes62;

TEST(Componentes62, ReadsTheLibrarysSection) {
    Componentes62 componentes;
    componentes.Cargarreglo(catalogueSection({{32, u" A ;ONE_"_s}}) + u"DV=(B;TWO_;;;"_s);
    EXPECT_EQ(componentes.Device(C::PropertyClass, 32), u"A");
    EXPECT_EQ(componentes.Device(C::Instruction, 32), u"ONE_");
    EXPECT_EQ(componentes.Device(C::Instruction, 33), u"") << "an entry that was cut short";

    componentes = smallCatalogue();
    EXPECT_EQ(componentes.Device(C::Name, 96), u"_COMPARACION de byte mayor que byte 000");
    EXPECT_EQ(componentes.Device(C::OperandValue, 33), u"[VERDADERO]");
    EXPECT_EQ(componentes.Cantidad(2), 16);
    EXPECT_EQ(componentes.Cantidad(10), 2);
    EXPECT_EQ(componentes.Cantidad(11), 0);
    EXPECT_EQ(componentes.Device(C::fields, 96), u"");
    EXPECT_EQ(componentes.Device(C::Name, -1), u"");
}

TEST(Componentes62, HoldsNoMoreDevicesThanItsTable) {
    Componentes62 componentes;
    componentes.Cargarreglo(catalogueSection({{255, u"Z;LAST_"_s}, {300, u"Z;BEYOND_"_s}}));
    EXPECT_EQ(componentes.Device(C::Instruction, 255), u"LAST_");
    EXPECT_EQ(componentes.Cantidad(15), 16);
}

TEST(Componentes62, AnEnablerMovesTheOtherOperandsOn) {
    Componentes62 componentes = smallCatalogue();
    const struct {
        int field;
        const char16_t *on;
    } cases[] = {
        {C::PropertyClass, u"HP_0_ARITMETICA"}, // 2 * 5 = 10
        {C::Instruction, u"ADBFFFNN_"},
        {C::Size, u"C4"},
        {C::Glyphs, u"H002EA08+42B"},
        {C::OperandType, u"0BH"},
        {C::OperandType + 1, u"1FE"},
        {C::OperandType + 3, u"3FS"},
        {C::OperandType + 4, u""},
        {C::OperandPlacement, u"02"},
        {C::OperandPlacement + 1, u"06"},
        {C::OperandPlacement + 2, u"0A"},
        {C::OperandPlacement + 3, u"A6"},
        {C::OperandValue, u"[VERDADERO]"},
        {C::OperandValue + 1, u"[[ DATO ]]"},
        {C::OperandValue + 3, u"[[ TMPF ]]"},
        {C::Name, u"_SUMA 000"},
    };
    for (const auto &c : cases)
        EXPECT_EQ(componentes.Device(c.field, 112), c.on) << c.field;

    componentes.Device(C::PropertyClass, 112, u"hP_5_ARITMETICA"_s);
    EXPECT_EQ(componentes.Device(C::Instruction, 112), u"ADFFFNNN_");
    EXPECT_EQ(componentes.Device(C::OperandType, 112), u"0FE");
}

TEST(Componentes62, PlacesOfTheFavoritesReadTheirDevice) {
    Componentes62 componentes = smallCatalogue();
    componentes.Favoritos(u"096,112,999"_s);
    EXPECT_EQ(componentes.Cantidad(0), 2);
    EXPECT_EQ(componentes.catalogueNumber(1), 112);
    EXPECT_EQ(componentes.Device(C::PropertyClass, 0), u"_I___FAVORITOS");
    EXPECT_EQ(componentes.Device(C::Instruction, 1), u"ADBFFFNN_");
    EXPECT_EQ(componentes.Device(C::Instruction, 2), u"EMPTY") << "the end mark";
    EXPECT_EQ(componentes.Device(C::Instruction, 9), u"EMPTY") << "beyond the list";
}

TEST(Componentes62, FavoritesComeFromTheProgramOrElseFromTheChip) {
    TestWorkbench test;
    test.useChip(u"[DISPOSITIVOS FAVORITOS]\n033,048,999\n[OTRA]\n"_s);
    Sistema61 sistema;
    Componentes62 componentes;
    const struct {
        QString stored, list;
    } cases[] = {{{}, u"033,048,999"_s},
                 {u"096,"_s, u"033,048,999"_s},
                 {u"096,999"_s, u"096,999"_s},
                 {u"096,999,033,999"_s, u"096,999"_s}};
    for (const auto &c : cases) {
        sistema.set(cell::favorites, c.stored);
        Cargafavoritos(componentes, test.workbench.libraries, sistema);
        EXPECT_EQ(componentes.Favoritos(), c.list);
        EXPECT_EQ(sistema[cell::favorites], c.list);
    }
}

TEST(Componentes62, FavoritesAreAddedInFrontAndOnlySparedOnesTakenOut) {
    Sistema61 sistema;
    Componentes62 componentes;
    componentes.Favoritos(u"040,999"_s);
    addFavorite(componentes, sistema, 96);
    EXPECT_EQ(componentes.Favoritos(), u"096,040,999");
    addFavorite(componentes, sistema, 40);
    EXPECT_EQ(sistema[cell::favorites], u"040,096,999");

    for (int device = 100; device < 114; ++device)
        addFavorite(componentes, sistema, device);
    const QString sixteen = componentes.Favoritos();
    removeFavorite(componentes, sistema, 3);
    EXPECT_EQ(componentes.Favoritos(), sixteen);
    addFavorite(componentes, sistema, 120);
    removeFavorite(componentes, sistema, 0);
    EXPECT_EQ(componentes.Favoritos(), sixteen);
    EXPECT_EQ(sistema[cell::favorites], sixteen);
}

TEST(InstructionCodes, NameTheDevicesAndTheirForms) {
    EXPECT_EQ(instructionCodes().size(), 1055);
    const struct {
        QString code, position;
        int device;
    } cases[] = {
        {u"SEMANNNN_"_s, {}, 32},
        {u"GTFFPNNN_"_s, {}, 296},
        {u"WRCwKÑmN_"_s, {}, 169},
        {u"MEGXFNNN_"_s, u"8316308"_s, 163},
        {u"MEGXFNNN_"_s, u"B316508"_s, 165},
        {u"GTFFPNNN"_s, {}, 0},
        {u"XXFFPNNN_"_s, u"8316308"_s, 0},
    };
    for (const auto &c : cases)
        EXPECT_EQ(Buscadevice(c.code, c.position), c.device) << c.code;
}

} // namespace
