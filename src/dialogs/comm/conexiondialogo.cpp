#include "dialogs/comm/conexiondialogo.h"

#include "dialogs/comm/link_actions.h"
#include "dialogs/comm/pin_row.h"
#include "model/configuration/environment_options.h"
#include "platform/numbers.h"
#include "target/programmer/firmware_type.h"
#include "target/programmer/grabacion61.h"
#include "target/programmer/programmer_search.h"
#include "workbench/link_session.h"
#include "workbench/workbench.h"

namespace {

constexpr int portsOffered = 16, noPortItem = portsOffered + 1;

QStringList portItems(const SerialPorts &ports) {
    QStringList items{u"Auto"_s};
    for (int number = 1; number <= portsOffered; ++number)
        items += portName(ports, number);
    return items << u"No_Com"_s;
}

int portItemOf(const QString &choice) {
    return choice == portChoice::none ? noPortItem : std::clamp(wholeNumber(choice), 0, noPortItem);
}

QString portChoiceOf(int item) {
    return item == noPortItem ? portChoice::none.toString()
           : item > 0         ? decimal(item)
                              : portChoice::automatic.toString();
}

} // namespace

bool Conexiondialogo::load() {
    m_cells.forget();
    const Sistema61 &cells = sistema();
    m_rts = cells[cell::modemSignals].contains(u'R');
    m_dtr = cells[cell::modemSignals].contains(u'D');
    m_offTime = wholeNumber(cells[cell::powerOffTime]);
    m_supplyByHand = m_offTime == 0;
    m_savesForUserMode = m_savesForMonitorMode = cells[cell::saveBeforeBurning] == u"1";
    m_trimKind = upper(cells[cell::oscillatorTrim]) == u"AUTO" ? Trim::Automatic : Trim::Manual;
    m_trim = wholeNumber(cells[cell::oscillatorTrim]);
    return true;
}

bool Conexiondialogo::store() {
    Sistema61 &cells = sistema();
    m_cells.store();
    cells.set(cell::modemSignals, m_dtr && m_rts ? u"D,R"_s
                                  : m_dtr        ? u"D"_s
                                  : m_rts        ? u"R"_s
                                                 : u""_s);
    cells.set(cell::powerOffTime, decimal(m_supplyByHand ? 0 : m_offTime));
    cells.set(cell::saveBeforeBurning,
              m_savesForUserMode || m_savesForMonitorMode ? u"1"_s : u"0"_s);
    cells.set(cell::oscillatorTrim, m_trimKind == Trim::Automatic ? u"AUTO"_s : decimal(m_trim));
    storeEnvironmentOptions(cells, workbench().settings);
    return true;
}

bool Conexiondialogo::mayClose() {
    return workbench().servicios.portOwner() != PortOwner::Programmer;
}

void Conexiondialogo::act(const std::function<void()> &action) {
    if (workbench().busy.held())
        return;
    store();
    action();
    load();
}

void Conexiondialogo::describe(Dialogo61 &dialogo) {
    describeConnection(dialogo.page(u"Conexión"_s, u"Asistente de Conexión"_s));
    describePortOptions(dialogo.page(u"Puerto"_s, u"Configuración del Puerto"_s));
    describeUserMode(dialogo.page(u"Usuario"_s, u"Configuración del Modo Usuario"_s));
    describeMonitorMode(dialogo.page(u"Monitor"_s, u"Configuración del Modo Monitor"_s));
}

void Conexiondialogo::describeConnection(DialogPage &page) {
    const Board &board = workbench().board;
    page.shown(0, u"Tipo de Programador Detectado"_s, board.found ? board.label : u"Ninguno"_s);
    page.combo(0, u"Tipo de Programador a Buscar"_s, searchKinds(),
               Bound<int>(searchesChipItself(sistema()),
                          [this](int kind) { act([&] { chooseSearchKind(workbench(), kind); }); }));
    page.combo(5, u"Tipo de Firmware Utilizado"_s, Listafirmware(),
               Bound<int>(int(firmwareTypeOf(sistema()[cell::firmwareType])), [this](int type) {
                   act([&] { chooseFirmwareType(workbench(), FirmwareType(type)); });
               }));
    describePort(page);
}

void Conexiondialogo::describePortOptions(DialogPage &page) {
    page.check(3, u"Activar RTS"_s, m_rts);
    page.check(4, u"Activar DTR"_s, m_dtr).beside();
    page.text(1, u"Lista de Puertos a Buscar"_s, m_cells[cell::portList]);
    const QStringList bauds = u"9600,14400,19200,38400,57600,115200,128000"_s.split(u',');
    const int baud = std::max(0, int(bauds.indexOf(sistema()[cell::bootloaderRate])));
    page.combo(6, u"Baudios de Bootloader Directo"_s, bauds, Bound<int>(baud, [=, this](int item) {
                   chooseBootloaderBaud(workbench(), bauds.value(item, bauds.first()));
               }));
    describePort(page);
}

void Conexiondialogo::describePort(DialogPage &page) {
    Workbench &bench = workbench();
    const QString inUse =
        bench.programmer->Portstate ? u"=>  COM"_s + decimal(bench.port.number()) : u"=> NO_COM"_s;
    page.frame();
    page.combo(4, u"Puerto Serial a Utilizar COM"_s, portItems(bench.ports),
               Bound<int>(
                   portItemOf(sistema()[cell::portNumber]),
                   [this](int item) { act([&] { choosePort(workbench(), portChoiceOf(item)); }); }))
        .note(0, inUse);
    page.check(1, u"Puerto Dedicado a Zvdplus"_s, asFlag(m_cells[cell::dedicatedPort]));
    page.check(15, u"Programación Inalámbrica"_s, asFlag(m_cells[cell::wirelessProgramming]))
        .beside();
    page.check(2, u"Puerto Serial a través de USB"_s, asFlag(m_cells[cell::forcedDelay]));
    page.button(4, u"Manejador de Dispositivos"_s,
                [&bench] { emit bench.servicios.showTool(Tool::Devices); })
        .beside();
    page.value(1, u"Retardo de Respuesta para USB"_s, {0, 1000}, asNumber(m_cells[cell::usbDelay]));

    const auto button = [&](int index, const QString &label,
                            void (*action)(Workbench &)) -> Control & {
        return page.button(index, label, [=, this] { act([&] { action(workbench()); }); });
    };
    page.frame();
    button(0, u"REINTENTAR CONEXION"_s, checkConnection);
    button(3, u"ON/OFF TARJETA MCU"_s, switchTarget).beside();
    button(1, u"REINICIAR CHIP MCU"_s, resetTarget);
    button(2, u"RECONECTAR PUERTO"_s, reconnectPort).beside();
    page.apply();
}

void Conexiondialogo::describeUserMode(DialogPage &page) {
    page.value(4, u"Valor del Ajuste de Frecuencia"_s, {0, 255}, m_trim);
    page.option(0, u"Ajuste Automático"_s, m_trimKind, int(Trim::Automatic));
    page.option(1, u"Ajuste Manual"_s, m_trimKind, int(Trim::Manual)).beside();
    page.value(5, u"Tiempo Enlace Programación"_s, {10, 5000}, asNumber(m_cells[cell::linkTime]));

    page.frame();
    page.value(6, u"Pulso Break al Programar ( mSeg )"_s, {0, 1000},
               asNumber(m_cells[cell::breakTime]));
    page.check(11, u"Mostrar Códigos de Comunicación"_s, asFlag(m_cells[cell::showLink]));
    page.check(12, u"Grabar Sólo el Programa sin Datos"_s, asFlag(m_cells[cell::burnProgramOnly]));
    page.check(13, u"Salvar Programa Antes de Grabar MCU"_s, m_savesForUserMode);
    page.check(14, u"Presentar Diálogo de Grabación Antes de Grabar"_s,
               asFlag(m_cells[cell::askBeforeBurning]));

    page.frame();
    const QStringList modes{u"0 Sin programación en Línea"_s, u"1 Programa Pin Exclusivo"_s,
                            u"2 Programa Pin Salida"_s,       u"3 Programa Exclusivo pull_Up"_s,
                            u"4 Programa Salida Pull_Up"_s,   u"5 Programa Serial Directo"_s};
    QString &mode = m_cells[cell::onlineProgramming];
    page.combo(2, u"Modo de Programación en Línea"_s, modes,
               Bound<int>(wholeNumber(mode),
                          [&mode, modes](int item) { mode = upper(modes.value(item)); }));
    portPinRow(page, 3, u"Pin de Programación en Línea"_s, sistema(), m_cells[cell::programmingPin],
               PinChoice::Optional);
    page.apply();
}

void Conexiondialogo::describeMonitorMode(DialogPage &page) {
    page.value(2, u"Frecuencia del Cristal XTAL"_s, {0, 32'000'000},
               asNumber(m_cells[cell::monitorFrequency]));
    page.value(3, u"Tiempo de Apagado Módulo mSeg."_s, {0, 5000}, m_offTime);
    page.check(5, u"Apagado / Encendido en Forma Manual (No Tiempo)"_s, m_supplyByHand);

    page.frame();
    page.check(6, u"Mostrar Códigos de Comunicación"_s, asFlag(m_cells[cell::showMonitorLink]));
    page.check(7, u"Grabar Solamente el Bootloader"_s, asFlag(m_cells[cell::burnBootloaderOnly]));
    page.check(8, u"Salvar el Programa antes de Grabar MCU"_s, m_savesForMonitorMode);

    page.frame();
    page.check(9, u"Quitar VTST del Pin IRQ"_s, asFlag(m_cells[cell::irqVoltageOff]));
    page.check(10, u"Enviar Prueba Monitor a Pin MCU"_s, asFlag(m_cells[cell::monitorToPorts]));
    portPinRow(page, 1, u"Pin de Salida Prueba monitor"_s, sistema(), m_cells[cell::monitorTestBit],
               PinChoice::Optional);
    page.apply();
}
