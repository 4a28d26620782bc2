#include "build/templates/fill_string.h"
#include "platform/numbers.h"
#include "support/printers.h"
#include "support/test_workbench.h"

namespace {

TEST(FillString, PickedValuesBecomeBytes) {
    TestWorkbench test;
    BuildContext &context = test.workbench.build;
    Sistema61 &sistema = context.sistema;
    const QStringList values = {u"1"_s, u"258"_s, u"&HFF"_s, u"OTRO"_s};
    for (int i = 0; i < values.size(); ++i)
        for (const int row : {1, 10, 98})
            sistema.Interfaz(1 + i, row, values[i]);
    sistema.Interfaz(34, 1, u"8 Bits"_s);
    sistema.Interfaz(34, 10, u"16 Bits"_s);
    for (int cell = 4; cell < 8; ++cell) {
        sistema.Interfaz(cell, 39, decimal(cell));
        sistema.Interfaz(cell, 40, decimal(cell + 1000));
    }
    const struct {
        GridPage page;
        QString fill;
    } cases[] = {
        {{.key = u"F1"_s, .Columna = 1}, u"4:\\01\\02\\FF\\\\OTRO\\\\"_s},
        {{.key = u"F2"_s, .Columna = 2}, u"4::\\00\\01\\01\\02\\00\\FF\\\\OTRO\\\\"_s},
        {{.key = u"F5"_s, .Columna = 8}, u"4:\\01\\02\\FF\\\\OTRO\\\\"_s},
        {{.key = u"F1"_s, .Columna = 3}, u"0:"_s},
        {{.key = u"E5"_s, .Fila = 6, .Columna = 1}, u"8:\\00\\06\\03\\EE\\00\\07\\03\\EF"_s},
        {{.key = u"C1"_s, .Fila = 6, .Columna = 1}, u""_s},
    };
    for (const auto &c : cases)
        EXPECT_EQ(Cadenavalores(context, c.page), c.fill) << c.page.key;
}

} // namespace
