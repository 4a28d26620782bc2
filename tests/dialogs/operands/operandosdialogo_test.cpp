#include "build/resources/tables.h"
#include "model/configuration/symbol_areas.h"
#include "support/blocks.h"
#include "support/dialog_driver.h"
#include "support/printers.h"

#include <gtest/gtest.h>

TEST(SymbolTables, ShowWhatAClickDeclaresAndKeepItAfterCancel) {
    DialogDriver user;
    for (int entry = 0; entry < 96; ++entry)
        user.sistema.Interfaz(entry % 32, QList{31, 33, 99}[entry / 32], u"K%1"_s.arg(entry));
    ASSERT_TRUE(user.open("OPERANDOS"));
    user.prompts.reply(Typed{.text = u"tope"_s, .number = 25});
    user.pressCell("Constantes y Literales", 5, 0);
    EXPECT_EQ(user["Constantes y Literales"].grid.rows.at(32).join(u' '), u"K64  TOPE 25");

    user.cancel();
    EXPECT_EQ(user.sistema.Interfaz(0, 101), u"TOPE");
    EXPECT_TRUE(user.workbench.open.programa.marks.Compilable);
}

TEST(SymbolTables, FillATableWithoutGapsAndNotBeyondItsEnd) {
    const char *const tables = "Tablas de Memoria ROM";
    constexpr int row = 10, column = 2;
    DialogDriver user;
    ASSERT_TRUE(user.open("TABLAS"));
    EXPECT_EQ(user.page().tab, QString::fromUtf8(tables));
    user.pressCell(tables, 2, column); // no name yet: nothing is asked

    user.prompts.reply(Typed{.text = u"seno"_s, .option = 1});
    user.pressCell(tables, 1, column);
    user.prompts.reply(Typed{.option = 0}); // its own name is no repeated one
    user.pressCell(tables, 0, column);
    EXPECT_EQ(user.sistema.Interfaz(0, row), u"SENO");
    EXPECT_EQ(user.sistema.Interfaz(34, row), u"8 Bits");

    user.prompts.cancel();
    user.pressCell(tables, 2, column);
    EXPECT_EQ(user.sistema.Interfaz(1, row), u"");

    user.prompts.reply(Typed{.number = 7}).reply(u" Ñ"_s + QString(40, u'A'));
    user.pressCell(tables, 2, column);
    EXPECT_TRUE(user.prompts.inputBoxes.last().number->first) << "what is typed is a number";
    user.pressCell(tables, 3, column);
    for (const auto &[cell, value] : QList<std::pair<int, QStringView>>{
             {1, u"7"}, {2, u"32"}, {3, u"209"}, {32, u"65"}, {33, u""}, {34, u"8 Bits"}})
        EXPECT_EQ(user.sistema.Interfaz(cell, row), value);
}

TEST(SymbolTables, KeepAValueThatIsOnlyLookedAt) {
    DialogDriver user;
    user.sistema.Interfaz(user_table::name, user_table::rowInOrder(0), u"SENO"_s);
    setSymbol(user.sistema, SymbolArea::Constants, 0, {u"TOPE"_s, u"25"_s});
    ASSERT_TRUE(user.open("TABLAS"));
    for (const QString &value : {u"(TOPE)"_s, u"$1F"_s, u"50000"_s}) {
        const Cell place{user_table::firstValue, user_table::rowInOrder(0)};
        user.sistema.set(place, value);
        user.prompts.reply(Typed{}).reply(Typed{.number = 0});
        user.pressCell("Tablas de Memoria ROM", 2, 1);
        EXPECT_EQ(user.sistema[place], value);
        user.pressCell("Tablas de Memoria ROM", 2, 1);
        EXPECT_EQ(user.sistema[place], u"0");
    }
}

TEST(SymbolTables, OpenAgainAtTheTablesLastShown) {
    DialogDriver user;
    user.sistema.Interfaz(0, 98, u"ULTIMA"_s);
    ASSERT_TRUE(user.open("TABLAS"));
    for (int step = 0; step < 18; ++step)
        user.press("Buscar Tabla Siguiente");
    user.cancel();
    ASSERT_TRUE(user.open("TABLAS"));
    EXPECT_EQ(user["Tablas de Memoria ROM"].grid.rows.at(1).last(), u"ULTIMA");
    EXPECT_FALSE(user["Buscar Tabla Siguiente"].isEnabled);
}

TEST(SymbolTables, ARenamedTableIsFollowedByTheBlocks) {
    DialogDriver user;
    Programa61 &programa = user.workbench.open.programa;
    user.sistema.Interfaz(user_table::name, user_table::rowInOrder(0), u"SENO"_s);
    const int block = addBlock(programa, segment::initialization, {.values = {{}, u"SENO"_s}});
    ASSERT_TRUE(user.open("TABLAS"));
    user.prompts.reply(Typed{.text = u"curva"_s});
    user.pressCell("Tablas de Memoria ROM", 1, 1);
    EXPECT_EQ(programa.Main(Programa61::OperandValue + 1, block), u"CURVA");
}

TEST(SymbolTables, ATextBehindTheNameFillsTheTable) {
    DialogDriver user;
    ASSERT_TRUE(user.open("TABLAS"));
    user.prompts.reply(Typed{.text = u"seg:\\3f"_s + u"\\06"_s.repeated(40), .option = 0});
    user.pressCell("Tablas de Memoria ROM", 1, 1);
    const auto cell = [&](int at) { return user.sistema.Interfaz(at, user_table::rowInOrder(0)); };
    EXPECT_EQ(cell(user_table::name), u"SEG"); // as its blocks call it
    EXPECT_EQ(cell(user_table::firstValue), u"63");
    EXPECT_EQ(cell(user_table::valueCount), u"6");
    EXPECT_EQ(cell(user_table::width), u"8 Bits");
}
