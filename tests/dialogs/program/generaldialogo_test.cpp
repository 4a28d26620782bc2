#include "support/dialog_driver.h"
#include "support/printers.h"
#include "tasks/tareabarrido.h"

namespace {

TEST(GeneralSettings, StoresBothPagesAndShowsThemAgain) {
    DialogDriver user;
    user.sistema.set(cell::busFrequency, {});
    user.sistema.set(cell::oscillator, u"8000000"_s);
    user.sistema.set(cell::busDivider, {});
    user.open("HARDWARE");
    EXPECT_EQ(user.sistema[cell::busFrequency], u"2000000");
    user.set("Retardo de Arranque MCU", 9000);
    user.type("Prefijo de la Bandera de Arranque", "frio");
    user.set("Cantidad de Bytes de Integridad", 0);
    user.set("Detectar Low Power", true);
    user.set("Detectar Power On Reset", true);
    user.choose("Perfil de Usuario Actual", "2 Experto");
    user.choose("Ajustes de Producción", "Forzar Ajustes");
    user.prompts.reply(Prompts::Answer::Ok);
    user.apply();
    EXPECT_THAT(user.prompts.asked.last().toStdString(), testing::HasSubstr("BOOTLOADER"));
    EXPECT_TRUE(user.workbench.compila.Monitor);
    EXPECT_EQ(user.sistema[cell::startDelay], u"5000");
    EXPECT_EQ(user.sistema[cell::coldStartFlag], u"FRIO");
    EXPECT_EQ(user.sistema[cell::integrityBytes], u"LP");
    EXPECT_EQ(user.sistema.Interfaz(0, row::adjustments), u"1 FORZAR AJUSTES");
    EXPECT_EQ(user["Ajustes de Producción"].text, u"OCULTOS");
    EXPECT_EQ(user.bench.settings.value(u"Options/Zelvatronic Perfil_Usuario"_s).toString(),
              u"2 Experto");

    user.set("Cantidad de Bytes de Integridad", 16);
    user.set("Detectar Low Power", false);
    user.type("Prefijo de la Bandera de Arranque", "");
    user.accept();
    EXPECT_EQ(user.sistema[cell::integrityBytes], u"16P");
    EXPECT_EQ(user.sistema[cell::coldStartFlag], u"ARRANQUE") << "the chip's default";
}

TEST(GeneralSettings, UnifyingTheMemoryAsksForANewBuildAlsoWithoutAccepting) {
    DialogDriver user;
    user.workbench.open.programa.marks = {};
    user.open("GENCONFIG");
    user.set("Unificar Memoria Directa y Extendida", true);
    user.apply();
    user.cancel();
    EXPECT_TRUE(user.workbench.open.programa.marks.Compilable);
}

TEST(GeneralSettings, ALowVoltagePinGetsAGroupWithIt) {
    DialogDriver user;
    user.open("HARDWARE");
    user.choose("Combodlg_1", "PORTD3_D3");
    EXPECT_EQ(user["Tarea de Barrido Bajo Voltaje"].text, groupCaption(user.sistema, normalGroup));
    user.accept();
    EXPECT_EQ(user.sistema[cell::lowVoltageBit], u"D3");
}

TEST(GeneralSettings, OneGroupWatchesTheLowVoltagePin) {
    DialogDriver user;
    const Cell fast{group::inputPorts, row::fastGroup}, normal{group::inputPorts, row::normalGroup};
    const auto giveTo = [&](int group) {
        user.prompts.reply(QStringList{groupCaption(user.sistema, group)});
        user.press("Tarea de Barrido Bajo Voltaje");
        user.apply();
        return QStringList{user.sistema[cell::lowVoltageBit], user.sistema[fast],
                           user.sistema[normal]}
            .join(u'|');
    };
    user.sistema.set(fast, u"Z,A"_s);
    user.sistema.set(normal, u"B"_s);
    user.open("HARDWARE");
    user.choose("Combodlg_1", "PINIRQ_IRQ");
    EXPECT_EQ(giveTo(normalGroup), u"IRQ|A|B,Z");
    EXPECT_EQ(user["Combodlg_1"].number, 0);
    user.choose("Combodlg_1", "PORTD3_D3");
    EXPECT_EQ(giveTo(fastGroup), u"D3|A,Z|B");
    EXPECT_EQ(user["Combodlg_1"].text, u"PORTD3_D3");
    EXPECT_EQ(giveTo(noGroup), u"|A|B");
    EXPECT_EQ(giveTo(fastGroup), u"|A|B") << "there is no pin to watch";
}

} // namespace
