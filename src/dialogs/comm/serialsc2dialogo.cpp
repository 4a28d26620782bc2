#include "dialogs/comm/serialsc2dialogo.h"

#include "dialogs/comm/service_flags.h"
#include "dialogs/framework/optional_choice.h"
#include "dialogs/operands/scan_group_row.h"
#include "model/configuration/repeated_names.h"
#include "names/flags.h"
#include "names/memory.h"
#include "platform/numbers.h"
#include "tasks/tareabarrido.h"

#include <algorithm>

bool Serialsc2dialogo::load() {
    m_port = readSecondSerialPort(sistema());
    return true;
}

bool Serialsc2dialogo::store() {
    if (m_port.mode != SerialSettings::Mode::Off)
        tellIfStaysOff(workbench(), group::communication, m_port.group);
    writeSecondSerialPort(sistema(), prompts(), m_port);
    return true;
}

void Serialsc2dialogo::describe(Dialogo61 &) {
    describePages(m_port, {.caption = u"Configuración Segundo Puerto Serial"_s,
                           .rateRegister = cell::serial2Divider,
                           .errorNote = 21,
                           .exchangeBox = 2,
                           .sharedPinBox = 3});
}

void Serialsc2dialogo::describeCharacters(DialogPage &page) {
    page.combo(4, u"Bandera de cambio ASCII"_s, orNone(Listabanderas(sistema())), m_port.modeFlag);
    describeCharacterRange(page, m_port);
}

void Serialsc2dialogo::describeBuffers(DialogPage &page) {
    const QStringList vectors = Listavectores(sistema(), VectorsListed::Declared);
    page.frame();
    page.button(0, u"Agregar Vectores de Recepción, Transmisión y la Bandera RX"_s,
                [this] { declareBuffersAndFlag(); });
    page.combo(6, u"Nombre Buffer RXD"_s, vectors, m_port.receiveBuffer);
    page.text(3, u"Nombre Contador RXD"_s, m_port.receiveCounter);
    page.combo(5, u"Nombre Bandera RXD"_s, Listabanderas(sistema()), m_port.receiveFlag);

    page.frame();
    page.combo(7, u"Nombre Buffer TXD"_s, vectors, m_port.transmitBuffer);
    page.text(6, u"Nombre Cantidad TXD"_s, m_port.transmitCount);
    page.text(7, u"Nombre Contador TXD"_s, m_port.transmitCounter);
}

void Serialsc2dialogo::declareBuffersAndFlag() {
    if (m_port.mode == SerialSettings::Mode::Off || m_port.group == noGroup)
        return tell(u"Debe Configurar el Puerto Serial SC2, primero"_s);
    const Prompts::Message question{
        u"Desea Declarar Vectores Independientes De Recepción y Transmisión?"_s,
        Prompts::Buttons::YesNo};
    if (prompts().message(question) == Prompts::Answer::Yes) {
        declareBuffer(u"BUFFER_RXD_SC2"_s, u"Recepción"_s);
        declareBuffer(u"BUFFER_TXD_SC2"_s, u"Transmisión"_s);
    } else {
        declareBuffer(u"BUFFER_RTXD_SC2"_s, u"Recepción/Transmisión"_s);
    }
    declareServiceFlags(workbench(), {u"RX_FLAG_SC2"_s}, u"Las Banderas de SC2 ya Existen"_s);
}

void Serialsc2dialogo::declareBuffer(const QString &name, const QString &purpose) {
    constexpr int shortest = 4, usual = 32, longest = 32767;
    if (Repetidos(sistema(), name, prompts()))
        return;
    const std::optional<QString> answer =
        prompts().input({u"Digite la Longitud del Buffer de "_s + purpose, decimal(usual)});
    const int length = std::clamp(wholeNumber(answer.value_or(QString())), shortest, longest);
    if (!Buscareemplazo(sistema(), SymbolArea::Vectors, {name, decimal(length)}))
        tell(noRoomForSymbol.toString());
}
