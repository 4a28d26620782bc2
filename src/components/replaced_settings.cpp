#include "components/replaced_settings.h"

#include "components/fixed_cells.h"
#include "components/peripheral_settings.h"
#include "components/pin_scan.h"
#include "platform/numbers.h"
#include "platform/prompts.h"

#include <algorithm>
#include <array>

namespace {

struct PeripheralPlace {
    ComponentPeripheral peripheral;
    int mark; ///< cell of the scan group that serves it, or 0
    std::array<int, 3> rows;
};
constexpr PeripheralPlace peripheralPlaces[] = {
    {ComponentPeripheral::Converter, group::converter, {row::converter, row::converter + 1}},
    {ComponentPeripheral::SerialPort,
     group::serialPort,
     {row::serialPort, row::serialReceive, row::serialTransmit}},
    {ComponentPeripheral::Display, group::display, {row::display, row::display + 1}},
    {ComponentPeripheral::Keypad, group::keypad, {row::keypad}},
    {ComponentPeripheral::Flash, group::flash, {row::hardware, row::hardware + 1}},
    {ComponentPeripheral::I2c, 0, {row::special, row::special + 1}}};

const PeripheralPlace *peripheralAt(Cell place) {
    const auto *found = std::ranges::find_if(peripheralPlaces, [place](const PeripheralPlace &of) {
        return isGroupRow(place.row) ? place.cell == of.mark
                                     : std::ranges::count(of.rows, place.row) > 0;
    });
    return found == std::end(peripheralPlaces) ? nullptr : found;
}

bool isInUse(const Sistema61 &sistema, const PeripheralPlace &of) {
    if (of.mark == 0)
        return !sistema[cell::softwareI2cData].isEmpty();
    for (int group = row::fastGroup; group <= row::slowGroup; ++group)
        if (number(sistema.Interfaz(of.mark, group)) > 0)
            return true;
    return false;
}

/// A channel of the converter that has no name has defaults, which nobody has chosen.
bool isOfUnusedChannel(const Sistema61 &sistema, Cell place) {
    constexpr int cellsOfChannel = 4;
    return (place.row == row::converter || place.row == row::converter + 1)
           && sistema.Interfaz(place.cell - place.cell % cellsOfChannel, row::converter).isEmpty();
}

bool differs(const Pasting &paste, const PeripheralPlace &of) {
    return std::ranges::any_of(
        paste.component.Configobjetos, [&](const Registroconfiguracion &record) {
            if (record.mode != Registroconfiguracion::Mode::Fixed
                || peripheralAt(record.cell()) != &of
                || isOfUnusedChannel(paste.before, record.cell()))
                return false;
            const QString present = paste.before[record.cell()];
            return !present.isEmpty() && present != textOfSetting(paste, record);
        });
}

bool wantsThoseOf(const Pasting &paste, ComponentPeripheral peripheral) {
    return paste.prompts.message(
               {.text = u"El Programa ya Usa \"%1\" con Otra Configuración. Desea Cambiarla por la "
                        "del Componente ?"_s.arg(captionOf(peripheral)),
                .buttons = Prompts::Buttons::YesNo,
                .icon = Prompts::Icon::Question,
                .cautious = true})
           == Prompts::Answer::Yes;
}

} // namespace

bool mayWriteSetting(Pasting &paste, Cell place) {
    const PeripheralPlace *of = peripheralAt(place);
    if (!of)
        return true;
    const int peripheral = int(of->peripheral);
    if (!paste.setUp.contains(peripheral))
        paste.setUp[peripheral] = !isInUse(paste.before, *of) || !differs(paste, *of)
                                  || wantsThoseOf(paste, of->peripheral);
    return paste.setUp[peripheral];
}
