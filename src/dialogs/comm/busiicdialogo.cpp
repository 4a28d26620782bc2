#include "dialogs/comm/busiicdialogo.h"

#include "dialogs/comm/pin_row.h"
#include "dialogs/comm/service_flags.h"
#include "names/flags.h"
#include "names/memory.h"
#include "platform/numbers.h"

bool Busiicdialogo::load() {
    m_bus = readI2cBus(sistema());
    return true;
}

bool Busiicdialogo::store() {
    return storeBus() && m_address.store();
}

void Busiicdialogo::describe(Dialogo61 &dialogo) {
    describeBus(dialogo.page(u"General"_s, u"Configuración del Bus I2C por Software"_s));
    describeAddresses(
        dialogo.page(u"Direcciones"_s, u"Direcciones Externas de I2C por Software"_s));
}

void Busiicdialogo::describeBus(DialogPage &page) {
    page.combo(0, u"Modo de Operación"_s,
               {u"Desactivado"_s, u"RAM Corta / Bus Simple"_s, u"RAM Corta / Bus Extendido"_s,
                u"RAM Extendida / Bus Simple"_s, u"RAM Extendida / Bus Extendido"_s},
               m_bus.mode);
    const QStringList flags = Listabanderas(sistema());
    page.combo(1, u"Bandera de Lectura"_s, flags, m_bus.readFlag);
    page.combo(2, u"Bandera de Escritura"_s, flags, m_bus.writeFlag);
    page.button(1, u"Agregar Banderas de Control del Bus I2C"_s, [this] {
        declareServiceFlags(workbench(), {u"RD_I2C_FINAL"_s, u"WR_I2C_FINAL"_s},
                            u"Las Banderas de I2C ya Existen"_s);
    });

    page.frame();
    portPinRow(page, 3, u"Puerto de Datos - Pin SDA"_s, sistema(), m_bus.dataPin);
    portPinRow(page, 4, u"Puerto de Reloj - Pin SCL"_s, sistema(), m_bus.clockPin);

    page.frame();
    page.text(0, u"Nombre Registro de Control"_s, m_bus.controlRegister);
    page.text(1, u"Nombre del Apuntador de RAM"_s, m_bus.ramPointer);
    page.text(2, u"Nombre del Apuntador de I2C"_s, m_bus.devicePointer);
    page.apply([this] {
        if (storeBus())
            load();
    });
}

/// False: without its pins the bus would stay off, and the user has been told.
bool Busiicdialogo::storeBus() {
    if (m_bus.mode > 0 && (m_bus.dataPin.isEmpty() || m_bus.clockPin.isEmpty())) {
        tell(u"Debe Asignar los Pines SDA y SCL"_s);
        return false;
    }
    writeI2cBus(sistema(), m_bus);
    return true;
}

void Busiicdialogo::describeAddresses(DialogPage &page) {
    page.combo(5, u"Direcciones Externas de I2C"_s,
               Listamemoria(sistema(), MemoryListed::ExternalAddresses), m_address.listed)
        .then([this] { m_address.showListed(); });
    page.text(3, u"Nombre de la Dirección Externa"_s, m_address.name).whenTyped([this] {
        m_address.finishName();
    });
    page.value(0, u"Valor de la Dirección Externa"_s, {0, 0xFFFF}, m_address.value);
    page.button(0, u"Agregar Dirección Externa de Dispositivos I2C"_s, [this] { m_address.add(); });
    page.apply([this] { m_address.store(); });
}
