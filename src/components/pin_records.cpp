#include "components/pin_records.h"

#include "components/pin_scan.h"
#include "model/configuration/repeated_names.h"
#include "peripherals/digital_pins.h"
#include "platform/numbers.h"

#include <algorithm>
#include <array>

QString keyOfPin(const Pasting &paste, const Registroconfiguracion &name) {
    const Registroconfiguracion *pin = paste.record(name.pin());
    return paste.valueOf(name.pin()) + u' ' + decimal(pin ? boardOfPin(*pin) : 1);
}

QList<Registroconfiguracion> namesOfItsPin(const Pasting &paste,
                                           const Registroconfiguracion &name) {
    QList<Registroconfiguracion> names;
    for (const Registroconfiguracion &other : paste.component.Configobjetos)
        if (other.kind == recordKind::digital && other.mode == Registroconfiguracion::Mode::Pin
            && keyOfPin(paste, other) == keyOfPin(paste, name))
            names += other;
    return names;
}

std::optional<Cell> findPinName(const Sistema61 &sistema, const Registroconfiguracion &record,
                                const QString &name) {
    const std::optional<NamePlace> found = findName(sistema, name);
    const bool isPin = found && !found->isState && found->place.row >= row::inputLevels
                       && found->place.row <= row::outputs;
    if (isPin && portListOf(found->place.row) == portListOf(record.cell().row))
        return found->place;
    return {};
}

int namesRowOf(const Registroconfiguracion &record) {
    return std::clamp(record.cell().row, row::inputLevels, row::outputs);
}

bool isNegatedOtherwise(const Pasting &paste, const Registroconfiguracion &record, int place) {
    const Registroconfiguracion *pin = paste.record(record.pin());
    const Sistema61 &before = paste.before;
    const bool hasInput =
        std::ranges::any_of(std::array{row::inputLevels, row::inputRises, row::inputFalls},
                            [&](int names) { return !before.Interfaz(place, names).isEmpty(); });
    return pin && hasInput
           && negatesInput(before.Interfaz(place, row::pinCodes))
                  != negatesInput(paste.valueOf(pin->logic()));
}
