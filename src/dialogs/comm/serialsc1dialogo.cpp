#include "dialogs/comm/serialsc1dialogo.h"

#include "dialogs/operands/scan_group_row.h"

bool Serialsc1dialogo::load() {
    m_port = readFirstSerialPort(sistema());
    m_hasTables = m_port.hasFrameTables;
    return true;
}

bool Serialsc1dialogo::store() {
    if (m_port.mode != SerialSettings::Mode::Off)
        tellIfStaysOff(workbench(), group::serialPort, m_port.group);
    writeFirstSerialPort(sistema(), prompts(), m_port);
    return true;
}

void Serialsc1dialogo::describe(Dialogo61 &) {
    describePages(m_port, {.caption = u"Configuración Primer Puerto Serial"_s,
                           .rateRegister = cell::serialDivider,
                           .errorNote = 20,
                           .exchangeBox = 3,
                           .sharedPinBox = 5});
}

void Serialsc1dialogo::describeCharacters(DialogPage &page) {
    if (m_hasTables) {
        page.frame();
        page.check(6, u"Tramas con las Tablas de la Página Serial_SCI"_s, m_port.hasFrameTables);
    }
    if (m_port.hasFrameTables)
        return;
    describeCharacterRange(page, m_port);
    const QString finalCharacter = u"Caracter Final de TXD"_s;
    page.check(2, finalCharacter, m_port.hasFinalCharacter);
    characterRow(page, 5, finalCharacter, m_port.finalCharacter)
        .then([this] { m_port.hasFinalCharacter = true; }) // else it would be dropped
        .unlabelled()
        .beside();
}

void Serialsc1dialogo::describeBuffers(DialogPage &page) {
    const auto lengthRow = [&page](int index, const QString &spokenName, int &length) {
        page.value(index, spokenName, {4, 127}, length).unlabelled().beside();
    };
    page.frame();
    page.check(4, u"Compartir Memoria para Buffer de Recepción y Transmisión"_s,
               m_port.sharesBuffer);
    page.text(2, u"Nombre Buffer RXD"_s, m_port.receiveBuffer);
    lengthRow(6, u"Longitud del Buffer RXD"_s, m_port.receiveLength);
    page.text(3, u"Nombre Contador RXD"_s, m_port.receiveCounter);
    page.text(4, u"Nombre Bandera RXD"_s, m_port.receiveFlag);

    page.frame();
    page.text(5, u"Nombre Buffer TXD"_s, m_port.transmitBuffer);
    lengthRow(7, u"Longitud del Buffer TXD"_s, m_port.transmitLength);
    page.text(6, u"Nombre Cantidad TXD"_s, m_port.transmitCount);
    page.text(7, u"Nombre Bandera TXD"_s, m_port.transmitFlag);
}
