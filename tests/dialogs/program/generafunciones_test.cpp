#include "model/configuration/grid_page.h"
#include "support/dialog_driver.h"
#include "support/printers.h"
#include "workbench/grid_editing.h"

namespace {

TEST(FunctionGenerator, FillsTheCurrentCellOrSaysWhyNot) {
    const char *const tooLarge = "Error Matemático. Operación No Realizada";
    const struct {
        const char *function, *count, *start, *step, *factor, *bits, *result;
    } cases[] = {
        {"Seno", "3", "0", "90", "100", "8 Bits", R"(3:\00\64\00)"},
        {"Seno", "3", "0", "90", "100", "16 Bits", R"(6:\00\00\00\64\00\00)"},
        {"Seno", "1", "90", "1", "300", "8 Bits", R"(1:\2C)"},
        {"Coseno", "2", "0", "180", "100", "16 Bits", R"(4:\00\64\FF\9C)"},
        {"Tangente", "3", "0", "45", "1", "8 Bits", R"(3:\00\00\E7)"},
        {"Inversa", "1", "0", "1", "1", "16 Bits", R"(2:\FF\FF)"},
        {"Lineal", "3", "2.5", "0.5", "2", "8 Bits", R"(3:\04\05\06)"},
        {"Lineal", "3", "2,5", "0,5", "2", "8 Bits", R"(3:\04\05\06)"},
        {"Lineal", "2", "0", "2.55", "100", "8 Bits", R"(2:\00\FF)"},
        {"Lineal", "-3", "0", "1", "1", "16 Bits", "-6:"},
        {"Seno", "0", "0", "0", "1", "8 Bits", "Falla en la Resolución"},
        {"Seno", "0.4", "0", "1", "0", "8 Bits", "Falla en la Cantidad"},
        {"Seno", "1", "0", "1", "x", "8 Bits", "Falla en el Factor"},
        {"Tangente", "1", "90", "1", "3277", "8 Bits", tooLarge},
        {"Seno", "32769", "0", "1", "1", "16 Bits", tooLarge},
    };
    DialogDriver user;
    for (const auto &row : cases) {
        constexpr Cell data{0, row::flashVectors + 1};
        user.sistema.set(data, u"antes"_s);
        openPage(user.workbench, u"F4"_s);
        GridPage &grid = *user.workbench.page;
        grid.moveTo(1, 1);
        const QString result = QString::fromUtf8(row.result);
        const bool refused = !result.contains(u':');
        SCOPED_TRACE(row.result);
        ASSERT_TRUE(user.open("FUNCION"));
        user.choose("Función", row.function);
        user.type("Cantidad de Puntos", row.count);
        user.type("Entrada Inicial", row.start);
        user.type("Resolución", row.step);
        user.type("Factor de Salida", row.factor);
        user.press(row.bits);
        EXPECT_EQ(user["Resolución"].noteText,
                  user["Función"].number < 3 ? u"Grados"_s : u"Unidades"_s);
        if (refused)
            user.prompts.reply(Prompts::Answer::Ok);
        EXPECT_TRUE(user.accept());
        EXPECT_EQ(refused ? user.prompts.asked.last() : grid.current(), result);
        EXPECT_EQ(user.sistema[data], refused ? u"antes"_s : result);
    }
}

TEST(FunctionGenerator, WritesNoOtherCellThanItWasOpenedOn) {
    DialogDriver user;
    openPage(user.workbench, u"F4"_s);
    user.workbench.page->moveTo(1, 1);
    ASSERT_TRUE(user.open("FUNCION"));
    user.workbench.page->moveTo(1, 0);
    const Sistema61 before = user.sistema;
    user.prompts.reply(Prompts::Answer::Ok);
    user.accept();
    EXPECT_TRUE(user.sistema == before);
}

} // namespace
