#include "support/dialog_driver.h"
#include "support/printers.h"
#include "workbench/commands.h"

#include <gmock/gmock.h>

namespace {

struct TraceDialog : testing::Test, DialogDriver {
    TraceDialog() {
        sistema.Interfaz(0, row::ramVariables, u"2: UNA"_s);
        sistema.Interfaz(1, row::ramVariables, u"1: OTRA"_s);
    }
    QStringList stored() const {
        return {sistema.Interfaz(group::tracing, row::fastGroup), sistema[cell::tracePin],
                sistema[cell::firstTraced], sistema[cell::lastTraced]};
    }
};

TEST_F(TraceDialog, StoresGroupPinAndRange) {
    ASSERT_TRUE(open("TRAZADO"));
    prompts.reply(QStringList{u"Grupo de 1000 Hertz (Rápido)"_s});
    press("Velocidad de Bits del Trazado");
    choose("Puerto para el Trazado", "PORTB3_B3");
    choose("Variable Inicial Para el Trazado", "UNA");
    apply();
    EXPECT_THAT(stored(), testing::ElementsAre(u"1", u"B3", u"UNA", u"UNA"));
    choose("Variable Final para el Trazado", "OTRA");
    apply();
    EXPECT_EQ(sistema[cell::tracedBytes], u"3");

    sistema.set(cell::onlineProgramming, u"2 PROGRAMA PIN SALIDA"_s);
    ASSERT_TRUE(accept());
    EXPECT_THAT(stored(), testing::ElementsAre(u"", u"B3", u"", u""));
}

TEST_F(TraceDialog, TracesAWordOfTwoNamesWhole) {
    sistema.Interfaz(2, row::ramVariables, u"1: TOTAL"_s);
    sistema.Interfaz(3, row::ramVariables, u"1: TOTAL_BAJO"_s);
    ASSERT_TRUE(open("TRAZADO"));
    prompts.reply(QStringList{u"Grupo de 1000 Hertz (Rápido)"_s});
    press("Velocidad de Bits del Trazado");
    choose("Variable Inicial Para el Trazado", "UNA");
    choose("Variable Final para el Trazado", "TOTAL");
    accept();
    EXPECT_THAT(stored(), testing::ElementsAre(u"1", u"", u"UNA", u"TOTAL_BAJO"));
    EXPECT_EQ(sistema[cell::tracedBytes], u"5");
}

TEST_F(TraceDialog, OpensToMendASettingThatDoesNotCompile) {
    sistema.Interfaz(group::tracing, row::normalGroup, u"1"_s); // too slow
    sistema.set(cell::firstTraced, u"UNA"_s);
    Actualizable(workbench.open.programa.marks, u"MEC");
    ASSERT_FALSE(Compilar(workbench));
    ASSERT_TRUE(open("TRAZADO"));
    EXPECT_EQ((*this)["Variable Inicial Para el Trazado"].text, u"UNA");
    cancel();
    EXPECT_FALSE(Compilar(workbench)) << "nothing was changed";
}

} // namespace
