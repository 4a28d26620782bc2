#include "dialogs/comm/serial_dialog.h"

#include "dialogs/comm/pin_row.h"
#include "dialogs/operands/scan_group_row.h"
#include "platform/character_names.h"

void SerialDialog::describePages(SerialSettings &port, const Twin &twin) {
    DialogPage &general = driver().page(u"General"_s, twin.caption);
    describeOperation(general, port, twin);
    describeBuffers(general);
    general.apply();

    DialogPage &line = driver().page(u"Puerto"_s, twin.caption);
    describeLine(line, port, twin);
    describeCharacters(line);
    line.apply();
}

void SerialDialog::describeOperation(DialogPage &page, SerialSettings &port, const Twin &twin) {
    scanGroupRow(page, workbench(), u"Velocidad de Barrido"_s, port.group);
    page.combo(0, u"Modo de Operación"_s,
               {u"Desactivado"_s, u"Sólamente Recibe"_s, u"Sólamente Transmite"_s,
                u"Recibe y Transmite"_s, u"Recibe y Transmite simultáneo"_s},
               Bound<int>(port.mode));
    rateRow(page, port, twin);
    page.text(1, u"Tiempo de Reposicion"_s, port.restoreCycles);
    page.check(0, u"Convertir a ASCII"_s, port.convertsToAscii);
    page.check(1, u"XON / XOFF"_s, port.controlsFlow).beside();
    page.check(twin.exchangeBox, u"Intercambiar SCx"_s, port.exchanged).beside();
}

void SerialDialog::describeLine(DialogPage &page, SerialSettings &port, const Twin &twin) {
    page.text(8, u"Cantidad de Bits"_s, port.dataBits);
    page.shown(9, u"Bits de Parada"_s, u"1"_s);
    rateRow(page, port, twin);
    page.combo(2, u"Tipo de Paridad"_s, {u"Ninguna"_s, u"Par"_s, u"Impar"_s},
               Bound<int>(port.parity));
    portPinRow(page, 3, u"Pin de Control TXD"_s, sistema(), port.controlPin, PinChoice::Optional);
    page.check(twin.sharedPinBox, u"Compartir Pin TXD para Recepción y Transmisión"_s,
               port.pinShared)
        .enabled(port.pinSharable);

    page.frame();
    characterRow(page, 0, u"Caracter de XON"_s, port.xon);
    characterRow(page, 1, u"Caracter de XOFF"_s, port.xoff);
    characterRow(page, 2, u"Caracter de Cambio ASCII"_s, port.modeCharacter);
}

void SerialDialog::describeCharacterRange(DialogPage &page, SerialSettings &port) {
    page.frame();
    characterRow(page, 3, u"Mínimo Caracter a Recibir"_s, port.smallest);
    characterRow(page, 4, u"Máximo Caracter a Recibir"_s, port.largest);
}

Control &SerialDialog::characterRow(DialogPage &page, int index, const QString &label, int &code) {
    return page.value(index, label, {0, 255}, code).note(index, Chrc(code));
}

void SerialDialog::rateRow(DialogPage &page, SerialSettings &port, const Twin &twin) {
    page.text(0, u"Tasa de Baudios"_s, port.rate)
        .note(twin.errorNote, port.rateError)
        .whenTyped([this, &port, place = twin.rateRegister] {
            workOutRate(sistema(), prompts(), port, place);
        });
}
