#include "components/fixed_cells.h"

#include "build/resources/serial.h"
#include "components/peripheral_settings.h"
#include "components/pin_scan.h"
#include "components/replaced_settings.h"
#include "model/configuration/name_marks.h"
#include "peripherals/digital_pins.h"

namespace {

void markInGroup(Sistema61 &sistema, Cell place, const QString &mark) {
    place.row = runningGroupFor(sistema, place.row);
    const QString present = sistema[place];
    if (place.cell == group::inputPorts || place.cell == group::outputPorts) {
        sistema.set(place, Organizapuertos(sistema, mark + present));
        return;
    }
    if (place.cell == group::communication) {
        sistema.set(place, mark + u',' + present);
        Organizaseriales(sistema);
        return;
    }
    // One group serves it. Converter and serial port stay with a faster one that does.
    const bool staysFaster = place.cell == group::converter || place.cell == group::serialPort;
    for (int row = row::slowGroup; row >= row::fastGroup; --row) {
        if (staysFaster && row < place.row && !sistema.Interfaz(place.cell, row).isEmpty())
            place.row = row;
        sistema.Interfaz(place.cell, row, {});
    }
    sistema.set(place, mark);
}

} // namespace

QString textOfSetting(const Pasting &paste, const Registroconfiguracion &record) {
    const QString text = record.source() ? paste.valueOf(record.source()) : record.value;
    return record.kind == recordKind::constant ? u'(' + Quitamarca(text, u'(') + u')' : text;
}

void writeFixedCell(Pasting &paste, Cell place, const QString &text) {
    if (!isPeripheralCell(place))
        paste.leftOut += text;
    else if (!mayWriteSetting(paste, place))
        return;
    else if (isGroupRow(place.row))
        markInGroup(paste.target.sistema, place, text);
    else
        paste.target.sistema.set(place, text);
}

QString linkedName(Pasting &paste, const Registroconfiguracion &record) {
    Sistema61 &sistema = paste.target.sistema;
    const Cell place = record.cell();
    const bool isVariable = record.kind == recordKind::variable && place.row >= row::ramVariables
                            && place.row < row::flags && place.cell < listLength;
    if (!sistema[place].isEmpty())
        return Longvariables::presenta(sistema[place]);
    if (isVariable)
        sistema.set(place, Longvariables::modifica({}, record.value));
    else
        writeFixedCell(paste, place, record.value);
    return record.value;
}
