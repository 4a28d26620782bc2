#include "model/configuration/symbol_areas.h"
#include "names/flags.h"
#include "names/memory.h"
#include "platform/numbers.h"
#include "support/dialog_driver.h"
#include "support/printers.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

class CommunicationDialogs : public testing::Test, public DialogDriver {
protected:
    static constexpr const char *mode = "Modo de Operación";

    QString ofGroups(int cell) const {
        return u"%1|%2|%3"_s.arg(sistema.Interfaz(cell, row::fastGroup),
                                 sistema.Interfaz(cell, row::normalGroup),
                                 sistema.Interfaz(cell, row::slowGroup));
    }
    void chooseNormalGroup() {
        prompts.reply(QStringList{u"Grupo de 100 Hertz (Normal)"_s});
        press("Velocidad de Barrido");
    }
    QString table(int row) const {
        return sistema.Interfaz(0, row) + u'|' + sistema.Interfaz(1, row) + u'|'
               + sistema.Interfaz(2, row);
    }
};

TEST_F(CommunicationDialogs, TheFirstPortIsMarkedInItsGroup) {
    open("SERIALSC1");
    choose(mode, "Sólamente Recibe");
    apply();
    EXPECT_EQ(ofGroups(group::serialPort), u"||") << "no group was chosen";
    EXPECT_TRUE(workbench.servicios.Mensaje().contains(u"ASIGNE LA VELOCIDAD DE BARRIDO"));

    const char *const marks[] = {"||0", "|5|0", "|6|0", "|7|0", "|7|1"};
    for (int chosen = 0; chosen < std::ssize(marks); ++chosen) {
        set(mode, chosen);
        chooseNormalGroup();
        apply();
        EXPECT_EQ(ofGroups(group::serialPort) + sistema[cell::serialDuplex],
                  QString::fromLatin1(marks[chosen]));
        EXPECT_EQ((*this)[mode].number, chosen);
    }
}

TEST_F(CommunicationDialogs, FreeFramesKeepTheirCharactersInTheTables) {
    open("SERIALSC1");
    choose(mode, "Recibe y Transmite");
    chooseNormalGroup();
    apply();
    EXPECT_EQ(table(row::serialReceive), u"0 {ASCII}|255 {ASCII}|FF FINAL DE TRAMA");
    EXPECT_EQ(table(row::serialTransmit), u"FF FINAL DE TRAMA||");
    EXPECT_EQ((*this)["Textvaldlg_5"].number, 255);

    set("Textvaldlg_5", 13);
    EXPECT_TRUE((*this)["Checkdlg_2"].number) << "which it has with any character";
    EXPECT_EQ((*this)["Textvaldlg_5"].noteText, u"CR ");
    set("Checkdlg_4", true);
    set("Longitud del Buffer RXD", 500);
    choose("Pin de Control TXD", "PORTB3_B3");
    set("Convertir a ASCII", true);
    set("XON / XOFF", true);
    apply();
    EXPECT_EQ(table(row::serialTransmit), u"13 {ASCII}|FF FINAL DE TRAMA|");
    EXPECT_EQ(sistema[cell::serialTransmitLength], u"127");
    EXPECT_EQ(sistema[cell::serialMode], u"1");
    EXPECT_EQ(sistema[cell::serialControlPin], u"B3");
    EXPECT_FALSE((*this)["Checkdlg_5"].isEnabled) << "this chip cannot share its pin";

    set("Pin de Control TXD", 0);
    accept();
    EXPECT_EQ(sistema[cell::serialControlPin], u"");
}

TEST_F(CommunicationDialogs, TableFramesOutliveAPortThatIsSwitchedOff) {
    sistema.Interfaz(group::serialPort, row::fastGroup, u"3"_s);
    sistema.Interfaz(0, row::serialReceive, u"06 DATOS RTX"_s);
    open("SERIALSC1");
    choose(mode, "Desactivado");
    accept();
    open("SERIALSC1");
    choose(mode, "Sólamente Recibe");
    chooseNormalGroup();
    accept();
    EXPECT_EQ(ofGroups(group::serialPort), u"|1|");
    EXPECT_EQ(table(row::serialReceive), u"06 DATOS RTX||");

    // The next program has none.
    sistema.Interfaz(group::serialPort, row::normalGroup, {});
    sistema.Interfaz(0, row::serialReceive, {});
    open("SERIALSC1");
    choose(mode, "Sólamente Recibe");
    chooseNormalGroup();
    accept();
    EXPECT_EQ(ofGroups(group::serialPort), u"|5|");
}

TEST_F(CommunicationDialogs, TablesThatAreTypedForAPortWithFreeFramesTakeTheirPlace) {
    open("SERIALSC1");
    choose(mode, "Recibe y Transmite");
    chooseNormalGroup();
    accept();
    EXPECT_EQ(ofGroups(group::serialPort), u"|7|");
    for (const int row : {row::serialReceive, row::serialTransmit}) {
        sistema.Interfaz(0, row, u"04 Cantidad Datos"_s);
        sistema.Interfaz(1, row, u"06 Datos RTX"_s);
        sistema.Interfaz(2, row, u"FF Final de Trama"_s);
    }
    open("SERIALSC1");
    accept();
    EXPECT_EQ(ofGroups(group::serialPort), u"|3|");
    for (const int row : {row::serialReceive, row::serialTransmit})
        EXPECT_EQ(table(row), u"04 Cantidad Datos|06 Datos RTX|FF Final de Trama");

    open("SERIALSC1");
    set("Tramas con las Tablas de la Página Serial_SCI", false);
    accept();
    EXPECT_EQ(ofGroups(group::serialPort), u"|7|");
    EXPECT_EQ(table(row::serialReceive), u"0 {ASCII}|255 {ASCII}|FF FINAL DE TRAMA");
    EXPECT_EQ(table(row::serialTransmit), u"FF FINAL DE TRAMA||");
}

TEST_F(CommunicationDialogs, ParityComesBackWithAFlagOfItsOwn) {
    open("SERIALSC1");
    for (const char *parity : {"Par", "Ninguna", "Impar"}) {
        choose("Tipo de Paridad", parity);
        apply();
        EXPECT_EQ((*this)["Tipo de Paridad"].text, QString::fromLatin1(parity));
    }
    EXPECT_EQ(sistema[cell::serialParityFlag], u"PARIDAD_SC1");
}

TEST_F(CommunicationDialogs, ARateShowsItsErrorAtOnce) {
    const QString before = sistema[cell::serialRate];
    open("SERIALSC1");
    type("Tasa de Baudios", "57600 baudios");
    EXPECT_EQ((*this)["Tasa de Baudios"].text, u"57600");
    EXPECT_EQ((*this)["Tasa de Baudios"].noteText, u"  33 %");
    cancel();
    EXPECT_EQ(sistema[cell::serialRate], before);
    EXPECT_EQ(sistema[cell::serialDivider], u"0");
}

TEST_F(CommunicationDialogs, TheSecondPortLeavesTheLettersOfTheOthers) {
    sistema.Interfaz(group::communication, row::fastGroup, u"C,S"_s);
    sistema.Interfaz(group::communication, row::normalGroup, u"I"_s);
    open("SERIALSC2");
    EXPECT_EQ((*this)["Tipo de Paridad"].text, u"");
    choose(mode, "Recibe y Transmite simultáneo");
    choose("Tipo de Paridad", "Impar");
    chooseNormalGroup();
    apply();
    EXPECT_EQ(ofGroups(group::communication), u"S|I,C|");
    EXPECT_EQ(sistema[cell::serial2Mode] + sistema[cell::serial2Parity], u"42");
    choose(mode, "Desactivado");
    accept();
    EXPECT_EQ(ofGroups(group::communication), u"S|I|");
}

TEST_F(CommunicationDialogs, TheSecondPortDeclaresItsBuffersAndItsFlag) {
    open("SERIALSC2");
    prompts.reply(Prompts::Answer::Ok);
    press("Ordendlg_0");
    EXPECT_THAT(prompts.asked, ElementsAre(u"Debe Configurar el Puerto Serial SC2, primero"_s));

    choose(mode, "Recibe y Transmite");
    chooseNormalGroup();
    prompts.reply(Prompts::Answer::Yes);
    for (const QString &answer : {u"2"_s, u"99999"_s, u"avisos"_s})
        prompts.reply(answer);
    press("Ordendlg_0");
    EXPECT_THAT(
        symbolsOf(sistema, SymbolArea::Vectors),
        ElementsAre(Symbol{u"BUFFER_RXD_SC2"_s, u"4"_s}, Symbol{u"BUFFER_TXD_SC2"_s, u"32767"_s}));
    EXPECT_THAT((*this)["Nombre Bandera RXD"].items, ElementsAre(u"RX_FLAG_SC2"_s));
    EXPECT_TRUE(Listavariables(sistema).contains(u"AVISOS"_s));
    EXPECT_EQ((*this)[mode].text, u"Recibe y Transmite") << "chosen, and not applied yet";

    prompts.reply(Prompts::Answer::No);
    prompts.reply(u"16"_s).reply(Prompts::Answer::Ok);
    press("Ordendlg_0");
    EXPECT_EQ(Listavectores(sistema).last(), u"BUFFER_RTXD_SC2");
    EXPECT_EQ(prompts.asked.last(), u"Las Banderas de SC2 ya Existen");
}

TEST_F(CommunicationDialogs, FlagsOfTheBusTakeFreeBitsOrSayWhyNot) {
    const auto add = [this](const QString &variable) {
        prompts.reply(variable).reply(Prompts::Answer::Ok);
        press("Ordendlg_1");
        return prompts.asked.last();
    };
    for (int variable = 0;
         Buscareemplazo(sistema, SymbolArea::Variables, {u"1: V"_s + decimal(variable)});)
        ++variable;
    ASSERT_TRUE(storeFlags(sistema, u"V0"_s, u"A,B,C,D,E,F,G,"_s.split(u',')));
    ASSERT_TRUE(storeFlags(sistema, u"V1"_s, {{}, u"H"_s}));
    open("BUSIICSOFT");
    EXPECT_TRUE(add(u"NUEVA"_s).startsWith(u"No es Posible Asignar más Variables"_s));
    EXPECT_TRUE(add(u"V0"_s).startsWith(u"Esta Variable No Tiene Bits Libres"_s));
    EXPECT_TRUE(add(u"H"_s).contains(u"Repetida"_s));
    EXPECT_THAT(flagBytes(sistema), ElementsAre(u"V0"_s, u"V1"_s));
    choose("Puerto de Datos - Pin SDA", "PORTA2_A2");
    prompts.reply(u"v1"_s);
    press("Ordendlg_1");
    EXPECT_EQ((*this)["Puerto de Datos - Pin SDA"].text, u"PORTA2_A2");
    EXPECT_THAT(flagsOf(sistema, u"V1"_s).first(3),
                ElementsAre(u"RD_I2C_FINAL"_s, u"H"_s, u"WR_I2C_FINAL"_s));
}

TEST_F(CommunicationDialogs, ABusThatIsSwitchedOffKeepsItsDataPin) {
    open("BUSIICSOFT");
    choose(mode, "RAM Extendida / Bus Simple");
    choose("Puerto de Datos - Pin SDA", "PORTA2_A2");
    prompts.reply(Prompts::Answer::Ok);
    EXPECT_FALSE(accept()) << "without its clock it would be off again";
    EXPECT_EQ((*this)[mode].text, u"RAM Extendida / Bus Simple");
    choose("Puerto de Reloj - Pin SCL", "PORTA3_A3");
    apply();
    EXPECT_EQ(sistema[cell::softwareI2cMode], u"2 RAM EXTENSA / DIR CORTA");
    EXPECT_EQ((*this)[mode].text, u"RAM Extendida / Bus Simple");
    choose(mode, "Desactivado");
    accept();
    EXPECT_EQ(sistema[cell::softwareI2cData] + sistema[cell::softwareI2cClock]
                  + sistema[cell::softwareI2cMode],
              u"A2");
}

TEST_F(CommunicationDialogs, ExternalAddressesLeaveFlashVectorsAlone) {
    ASSERT_TRUE(storeFlashEntry(sistema, u"CURVA"_s, u"3:ABC"_s));
    open("BUSIICSOFT");
    prompts.reply(u"sensor"_s);
    press("Ordendlg_0");
    set("Valor de la Dirección Externa", 65535);
    apply();
    for (const char *typed : {"rele", "pantalla"}) { // one behind the other
        type("Nombre de la Dirección Externa", typed);
        set("Valor de la Dirección Externa", 8);
        press("Ordendlg_0");
    }
    EXPECT_EQ(readFlashEntry(sistema, u"RELE"_s).length, u"8");
    EXPECT_EQ(readFlashEntry(sistema, u"PANTALLA"_s).length, u"8");
    for (int entry = 3; entry > 1; --entry)
        setSymbol(sistema, SymbolArea::Flash, entry, {});
    choose("Direcciones Externas de I2C", "SENSOR");
    EXPECT_EQ((*this)["Valor de la Dirección Externa"].number, 65535);
    set("Valor de la Dirección Externa", 72);
    apply();
    type("Nombre de la Dirección Externa", "curva");
    prompts.reply(Prompts::Answer::Ok);
    apply();
    EXPECT_THAT(symbolsOf(sistema, SymbolArea::Flash),
                ElementsAre(Symbol{u"CURVA"_s, u"3:ABC"_s}, Symbol{u"SENSOR"_s, u"(0048):"_s}));
}

} // namespace
