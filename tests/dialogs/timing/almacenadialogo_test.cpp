#include "model/program/name_uses.h"
#include "model/program/segments.h"
#include "names/memory.h"
#include "platform/numbers.h"
#include "support/blocks.h"
#include "support/dialog_driver.h"
#include "support/settings.h"

namespace {

class FlashDialog : public testing::Test, public DialogDriver {
protected:
    using enum Prompts::Answer;
    static constexpr const char *mode = "Modo de Operación", *name = "Nombre del Arreglo",
                                *length = "Longitud del Arreglo", *content = "Textdlg_3";

    FlashDialog() { open("ALMACENA"); }
    void chooseNormalGroup() {
        prompts.reply(QStringList{u"Grupo de 100 Hertz (Normal)"_s});
        press("Velocidad de Barrido");
    }
};

TEST_F(FlashDialog, TheServiceNeedsAModeAndAGroup) {
    choose(mode, "3 Flash MCU Flags");
    set("Ciclos de Borrado", 99);
    apply();
    expectSettings(sistema, {{{11, 42}, {}}, {{29, 55}, u"32"_s}});
    EXPECT_EQ((*this)[mode].number, 0);

    chooseNormalGroup();
    choose(mode, "3 Flash MCU Flags");
    prompts.reply(Ok);
    set("Checkdlg_0", true);
    EXPECT_TRUE(
        prompts.asked.last().startsWith(u"Debe Quemar el Microcontrolador en Modo Monitor"));
    apply();
    expectSettings(sistema, {{{11, 42}, u"3 FLASH MCU FLAGS"_s}, {{3, 56}, u"128"_s}});

    choose(mode, "0 No Utiliza Flash");
    set("Longitud de la Memoria", 512);
    accept();
    expectSettings(sistema, {{{11, 42}, {}}, {{3, 56}, u"128"_s}});
}

TEST_F(FlashDialog, ArraysAreAddedAndChangedWithoutLosingTheOtherPage) {
    chooseNormalGroup();
    set(mode, 1);
    prompts.reply(u"tabla"_s);
    press("Agregar Arreglo a la Memoria Flash");
    type(content, "A:B");
    apply();
    expectSettings(sistema, {{{0, 49}, u"TABLA"_s}, {{0, 50}, u"16:A:B"_s}, {{11, 42}, {}}});

    const auto add = [this](const char *named, const char *data) {
        type(name, named);
        if (data)
            type(content, data);
        press("Agregar Arreglo a la Memoria Flash");
    };
    add("meta", nullptr); // its data may follow
    type(content, "\\1E");
    prompts.reply(No); // the next one, not another name
    add("receta", "\\1E");
    add("otra", nullptr);
    type(content, "Z");
    prompts.cancel(); // one more, after all not
    press("Agregar Arreglo a la Memoria Flash");
    expectSettings(sistema, {{{1, 49}, u"META"_s},
                             {{1, 50}, u"16:\\1E"_s},
                             {{2, 49}, u"RECETA"_s},
                             {{2, 50}, u"1:\\1E"_s},
                             {{3, 49}, u"OTRA"_s},
                             {{3, 50}, u"16:Z"_s}});
    for (int entry = 3; entry > 0; --entry)
        setSymbol(sistema, SymbolArea::Flash, entry, {});

    type(name, "tabla ");
    EXPECT_EQ((*this)[content].text, u"A:B") << "it is there already";
    prompts.reply(Yes);
    type(name, "curva");
    addBlock(workbench.open.programa, segment::normalTasks, {.values = {u"CURVA"_s}});
    prompts.reply(Yes);
    type(name, "tabla");
    apply();
    EXPECT_EQ(symbolsOf(sistema, SymbolArea::Flash), QList({Symbol{u"TABLA"_s, u"16:A:B"_s}}));
    EXPECT_TRUE(isUsedInBlocks(workbench.open.programa, u"TABLA"_s)) << "the blocks follow";

    type(name, "nuevo");
    type(content, "1");
    prompts.reply(Yes);
    choose("Arreglos de Memoria Flash", "TABLA");
    EXPECT_EQ(readFlashEntry(sistema, u"NUEVO"_s).content, u"1");
    setSymbol(sistema, SymbolArea::Flash, 1, {});
    EXPECT_EQ((*this)[length].number, 16);
    set(length, 300);
    accept();
    expectSettings(
        sistema,
        {{{0, 50}, u"300:A:B"_s}, {{1, 50}, {}}, {{11, 42}, u"1 FLASH EN S. OPERATIVO"_s}});
}

TEST_F(FlashDialog, WhatIsTypedBeforeANewNameLeavesTheOldArrayAsItIs) {
    ASSERT_TRUE(storeFlashEntry(sistema, u"TABLA"_s, u"4:ABCD"_s));
    open("ALMACENA");
    const auto typeOverTable = [this](const char *data) {
        choose("Arreglos de Memoria Flash", "TABLA");
        type(content, data);
    };
    typeOverTable("X");
    prompts.reply(No); // not another name for it
    type(name, "receta");
    apply();
    typeOverTable("Y");
    prompts.reply(No).reply(u"otra"_s); // not for the table
    press("Agregar Arreglo a la Memoria Flash");
    typeOverTable("Z");
    prompts.reply(Yes);
    type(name, "curva");
    accept();
    EXPECT_EQ(symbolsOf(sistema, SymbolArea::Flash),
              QList({Symbol{u"CURVA"_s, u"4:Z"_s}, Symbol{u"RECETA"_s, u"4:X"_s},
                     Symbol{u"OTRA"_s, u"4:Y"_s}}));
}

TEST_F(FlashDialog, AnArrayHoldsAllThatIsTypedForIt) {
    for (const auto &[typed, stored] :
         {std::pair{u"Puerta abierta \\19"_s, u"16:Puerta abierta \\19"_s},
          std::pair{u"La puerta quedó abierta"_s, u"23:La puerta quedó abierta"_s},
          std::pair{u":"_s + u"\\01\\2C"_s.repeated(17), u"17::"_s + u"\\01\\2C"_s.repeated(17)}}) {
        prompts.reply(u"aviso"_s);
        press("Agregar Arreglo a la Memoria Flash");
        type(content, typed);
        apply();
        EXPECT_EQ(sistema.Interfaz(0, row::flashVectors + 1), stored);
        setSymbol(sistema, SymbolArea::Flash, 0, {});
    }
}

TEST_F(FlashDialog, AnArrayThatCannotBeStoredIsRefusedInWords) {
    ASSERT_TRUE(storeFlashEntry(sistema, u"SENSOR"_s, externalAddressData(0x48)));
    for (int entry = 1; entry < Capacidadsimbolos(SymbolArea::Flash); ++entry)
        setSymbol(sistema, SymbolArea::Flash, entry, {u'T' + decimal(entry), u"1:"_s});
    const Sistema61 before = sistema;
    for (const char *typed : {"sensor", "LUZ", "2A", "OTRO"}) {
        type(name, typed);
        prompts.reply(Ok);
        EXPECT_FALSE(accept()) << typed;
    }
    EXPECT_EQ(prompts.asked.last(), u"No Hay Espacio Para Más Variables");
    EXPECT_TRUE(sistema == before);
}

} // namespace
