#include "model/configuration/adjustments.h"
#include "support/printers.h"
#include "support/scripted_prompts.h"

#include <gtest/gtest.h>

namespace {

GridPage pageWith(const QString &key, int row, int column, const QString &text) {
    GridPage page{.key = key,
                  .cells = QList<QStringList>(34, QStringList(9)),
                  .Fila = row,
                  .Columna = column};
    page.set(row, column, text);
    return page;
}

TEST(Controlajustes, AMarkTellsWhereTheNameStands) {
    const struct {
        QString page;
        int row, column;
        QString mark;
    } cases[] = {
        {u"D2"_s, 5, 1, u"<KV:05031>valor"_s},  {u"D2"_s, 5, 2, u"<KV:05031>valor"_s},
        {u"D2"_s, 1, 3, u"<KV:01033>valor"_s},  {u"D5"_s, 32, 4, u"<KV:32101>valor"_s},
        {u"F4"_s, 2, 1, u"<FL:02049>valor"_s},  {u"F6"_s, 2, 3, u"<FL:02089>valor"_s},
        {u"F2"_s, 5, 3, u"<RV:05011>valor"_s},  {u"F1"_s, 0, 1, u"<RT:00001>valor"_s},
        {u"F5"_s, 33, 8, u"<RV:33098>valor"_s},
    };
    for (const auto &c : cases) {
        Sistema61 sistema;
        ScriptedPrompts prompts;
        prompts.reply(u"valor"_s);
        Controlajustes::agregar(sistema, pageWith(c.page, c.row, c.column, u"8"_s), prompts);
        EXPECT_EQ(sistema.Interfaz(1, row::adjustments), c.mark) << c.page;
    }
}

TEST(Controlajustes, HeadingsWidthsAndEmptyCellsAreNotMarked) {
    Sistema61 sistema;
    ScriptedPrompts prompts;
    for (const GridPage &page :
         {pageWith(u"F1"_s, 1, 1, u"8 Bits"_s), pageWith(u"F1"_s, 2, 0, u"00"_s),
          pageWith(u"D2"_s, 0, 0, u"NOMBRE"_s), pageWith(u"D1"_s, 1, 1, u"TEMP"_s),
          pageWith(u"D2"_s, 1, 0, u""_s)})
        Controlajustes::agregar(sistema, page, prompts);
    EXPECT_EQ(sistema, Sistema61());
}

TEST(Controlajustes, OneMarkForEachValue) {
    Sistema61 sistema;
    ScriptedPrompts prompts;
    prompts.reply(u"a"_s).reply(u"b"_s).reply(Prompts::Answer::Ok);
    Controlajustes::agregar(sistema, pageWith(u"D2"_s, 5, 0, u"MAX"_s), prompts);
    Controlajustes::agregar(sistema, pageWith(u"D2"_s, 5, 1, u"200"_s), prompts);
    EXPECT_EQ(prompts.asked.last(), u"Ya ha Sido Seleccionada la Variable Correspondiente");
    EXPECT_EQ(sistema.Interfaz(2, row::adjustments), u"");
}

TEST(Controlajustes, AFullListTakesNoMore) {
    Sistema61 sistema;
    for (int slot = 1; slot < 63; ++slot)
        sistema.Interfaz(slot % 32, row::adjustments + slot / 32, u"x"_s);
    ScriptedPrompts prompts;
    prompts.reply(u"a"_s).reply(Prompts::Answer::Ok);
    Controlajustes::agregar(sistema, pageWith(u"D2"_s, 5, 0, u"MAX"_s), prompts);
    EXPECT_EQ(sistema.Interfaz(31, row::adjustments + 1), u"<KV:05031>a");
    Controlajustes::agregar(sistema, pageWith(u"D2"_s, 6, 0, u"MIN"_s), prompts);
    EXPECT_EQ(prompts.asked.last(), u"No se Pueden Agregar más Ajustes");
}

TEST(Controlajustes, TheListClosesItsGaps) {
    Sistema61 sistema;
    sistema.Interfaz(4, row::constants, u"MAX"_s);
    sistema.Interfaz(5, row::constants, u"MIN"_s);
    Sistema61 expected = sistema;
    sistema.Interfaz(0, row::adjustments, u"1"_s);
    sistema.Interfaz(1, row::adjustments, u"<KV:05031>a"_s);
    sistema.Interfaz(2, row::adjustments, u"no mark"_s);
    sistema.Interfaz(31, row::adjustments + 1, u"<KV:06031>b"_s);
    expected.Interfaz(0, row::adjustments, u"1 FORZAR AJUSTES"_s);
    expected.Interfaz(1, row::adjustments, u"<KV:05031>a"_s);
    expected.Interfaz(2, row::adjustments, u"<KV:06031>b"_s);
    Controlajustes::revisa(sistema);
    EXPECT_EQ(sistema, expected);

    sistema.Interfaz(0, row::adjustments, {});
    Controlajustes::revisa(sistema);
    EXPECT_EQ(sistema.Interfaz(0, row::adjustments), u"0 NO FORZAR AJUSTE");
}

} // namespace
