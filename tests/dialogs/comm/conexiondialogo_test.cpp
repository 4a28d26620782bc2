#include "platform/settings.h"
#include "support/dialog_driver.h"
#include "target/programmer/programmer_search.h"
#include "target/programmer/test_target.h"

namespace {

struct ConnectionAssistant : testing::Test, DialogDriver {
    ConnectionAssistant() { open("CONEXION"); }
    QString message() const { return workbench.servicios.Mensaje(); }
    QString stored(const QString &key) const { return setting(bench.settings, key); }

    TestTarget target{workbench, Road::NewBoard};
};

} // namespace

TEST_F(ConnectionAssistant, StoresItsPagesAndShowsThemAgain) {
    const auto edit = [this] {
        set("Activar RTS", false);
        type("Lista de Puertos a Buscar", "3,4");
        press("Ajuste Manual");
        set("Valor del Ajuste de Frecuencia", 99);
        set("Pulso Break al Programar ( mSeg )", 20);
        set("Salvar Programa Antes de Grabar MCU", true);
        choose("Modo de Programación en Línea", "2 Programa Pin Salida");
        choose("Pin de Programación en Línea", "PORTB3_B3");
        set("Apagado / Encendido en Forma Manual (No Tiempo)", true);
    };
    edit();
    cancel();
    EXPECT_EQ(sistema[cell::modemSignals], u"D,R");

    open("PUERTO");
    EXPECT_EQ(page().caption, u"Configuración del Puerto");
    edit();
    EXPECT_TRUE(accept());
    const std::pair<Cell, QString> cells[] = {{cell::modemSignals, u"D"_s},
                                              {cell::portList, u"3,4"_s},
                                              {cell::oscillatorTrim, u"99"_s},
                                              {cell::saveBeforeBurning, u"1"_s},
                                              {cell::onlineProgramming, u"2 PROGRAMA PIN SALIDA"_s},
                                              {cell::programmingPin, u"B3"_s},
                                              {cell::powerOffTime, u"0"_s}};
    for (const auto &[place, text] : cells)
        EXPECT_EQ(sistema[place], text);
    EXPECT_EQ(sistema.Params(160), u"20");

    const Sistema61 before = sistema;
    open("CONEXION");
    EXPECT_EQ((*this)["Pin de Programación en Línea"].text, u"PORTB3_B3");
    apply();
    EXPECT_EQ(sistema, before);
}

TEST_F(ConnectionAssistant, FindsSwitchesAndResetsTheBoard) {
    prompts.reply(Prompts::Answer::Ok);
    press("ON/OFF TARJETA MCU");
    EXPECT_EQ(prompts.asked, QStringList{u"Debe Establecer la Conexión Primero"_s});

    press("REINTENTAR CONEXION");
    const QString where = u"COM1 (%1)  (ZvdUlt_1)"_s.arg(target.cable->device());
    EXPECT_EQ(message(), u"SE HA DETECTADO PROGRAMADOR VALIDO EN  "_s + where);
    EXPECT_EQ((*this)["Tipo de Programador Detectado"].text, u"ZvdUlt_1");
    EXPECT_EQ((*this)["Tipo de Firmware Utilizado"].text, u"2 Firmware Integrado");

    for (const double volts : {0, 5}) {
        press("ON/OFF TARJETA MCU");
        EXPECT_EQ(target.chip.circuit().supply(), volts);
    }
    press("REINICIAR CHIP MCU");
    EXPECT_EQ(message(), u"SE HA REINICIADO EL MICROCONTROLADOR DESDE "_s + where);
    press("RECONECTAR PUERTO");
    EXPECT_EQ(message(), u"SE HA RECONECTADO EL PUERTO "_s + where);

    target.faults->silenceAfter(0);
    press("REINTENTAR CONEXION");
    EXPECT_EQ(message(), u"NO SE HA PODIDO ENCONTRAR UN PROGRAMADOR VALIDO");
    EXPECT_EQ((*this)["Tipo de Programador Detectado"].text, u"Ninguno");
}

TEST_F(ConnectionAssistant, OneRetryFindsABoardThatHasMovedToAnotherPort) {
    sistema.set(cell::portNumber, portChoice::automatic.toString());
    type("Lista de Puertos a Buscar", "1,2");
    press("REINTENTAR CONEXION");
    workbench.port.close();
    workbench.ports.setDevice(1, u"/nowhere"_s);
    workbench.ports.setDevice(2, target.cable->device());
    prompts.reply(Prompts::Answer::Ok); // "Puerto Serial No Disponible"
    press("REINTENTAR CONEXION");
    EXPECT_TRUE(message().startsWith(u"SE HA DETECTADO PROGRAMADOR VALIDO EN  COM2"))
        << qPrintable(message());
}

TEST_F(ConnectionAssistant, ChoosesThePortAtOnce) {
    const QString port = u"Puerto Serial a Utilizar COM"_s, key = u"Zelvatronic Puerto_Serial_"_s;
    set(port, 1);
    EXPECT_TRUE(workbench.board.found);
    EXPECT_EQ(stored(key), u"1");

    workbench.ports.setDevice(2, u"/nowhere"_s);
    prompts.reply(Prompts::Answer::Ok);
    set(port, 2);
    EXPECT_EQ(prompts.asked, QStringList{u"Puerto No Disponible"_s});
    EXPECT_EQ((*this)[port].text, u"Auto");

    choose(port, "No_Com");
    EXPECT_EQ((*this)[port].noteText, u"=> NO_COM");
    cancel();
    EXPECT_EQ(stored(key), u"NO_COM");
}

TEST_F(ConnectionAssistant, KeepsFirmwareTypeAndSpeedTogether) {
    choose("Tipo de Firmware Utilizado", "4 Firmware Directo");
    EXPECT_EQ((*this)["Baudios de Bootloader Directo"].text, u"38400");
    EXPECT_EQ(stored(u"Zelvatronic Ajuste_Baudios_"_s), u"38400");
    EXPECT_TRUE(workbench.open.programa.marks.Compilable);

    choose("Tipo de Programador a Buscar", "1 BootLoader Directo");
    EXPECT_EQ(sistema[cell::firmwareType], u"4 Firmware Directo");
    choose("Tipo de Programador a Buscar", "0 Búsqueda Automática");
    EXPECT_EQ(sistema[cell::firmwareType], u"1 Firmware Externo");
    choose("Tipo de Programador a Buscar", "1 BootLoader Directo");
    EXPECT_EQ(sistema[cell::firmwareType], u"3 Firmware Serial");
}
