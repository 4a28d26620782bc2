#include "components/port_bytes.h"

#include "components/new_pins.h"
#include "components/pin_records.h"
#include "components/pin_scan.h"
#include "model/program/name_uses.h"
#include "names/pins.h"
#include "peripherals/wiring.h"

namespace {

QString changeOf(const Pasting &paste, const PortByte &byte) {
    const QStringList pins = Listapines(paste.target.sistema);
    QSet<int> own;
    QStringList missing;
    for (const Registroconfiguracion &name : paste.component.Configobjetos) {
        const QString pin = paste.valueOf(name.pin());
        if (name.kind != recordKind::digital || name.mode != Registroconfiguracion::Mode::Pin
            || !byte.concerns(namesRowOf(name)) || !pinOfText(pin).startsWith(byte.port.suffix))
            continue;
        const int place = placeOfPin(paste, name);
        if (place >= 0 && pins.value(place) == pin)
            own += place;
        else
            missing += paste.valueOf(name.number) + u" en "_s + pinOfText(pin);
    }
    const QStringList others =
        namesIn(paste.before, byte, [&own](Cell place) { return !own.contains(place.cell); });

    return changeOfPins(others, missing);
}

} // namespace

QStringList changedPortBytes(const Pasting &paste) {
    QStringList bytes;
    for (const Registroconfiguracion &record : paste.component.Configobjetos) {
        if (record.kind != recordKind::system)
            continue;
        const std::optional<PortByte> byte = findPortByte(paste.target.sistema, record.value);
        if (const QString change = byte ? changeOf(paste, *byte) : QString(); !change.isEmpty())
            bytes += record.value + u": "_s + change;
    }
    bytes +=
        widenedPortBytes(operandsInBlocks(paste.blocksBefore), paste.target.sistema, paste.before);
    bytes.removeDuplicates();
    return bytes;
}
