#include "components/replaced_settings.h"

#include "build/resources/converter_channel.h"
#include "build/resources/display.h"
#include "components/fixed_cells.h"
#include "components/peripheral_settings.h"
#include "components/pin_scan.h"
#include "platform/numbers.h"
#include "platform/prompts.h"

#include <algorithm>
#include <array>
#include <span>

namespace {

using Content = PeripheralSettings::Content;

struct PeripheralPlace {
    ComponentPeripheral peripheral;
    int mark; ///< cell of the scan group that serves it, or 0
    std::array<int, 3> rows;
    /// Names that it obeys. The others are only for the blocks.
    std::array<Content, 3> obeyed = {};
};
constexpr PeripheralPlace peripheralPlaces[] = {
    {ComponentPeripheral::Converter,
     group::converter,
     {row::converter, row::converter + 1},
     {Content::FlashVector}},
    {ComponentPeripheral::SerialPort,
     group::serialPort,
     {row::serialPort, row::serialReceive, row::serialTransmit},
     {Content::Variable}},
    {ComponentPeripheral::Display,
     group::display,
     {row::display, row::display + 1},
     {Content::Flag, Content::Variable, Content::Routine}},
    {ComponentPeripheral::Keypad, group::keypad, {row::keypad}, {Content::Flag, Content::Routine}},
    {ComponentPeripheral::Flash, group::flash, {row::hardware, row::hardware + 1}},
    {ComponentPeripheral::I2c, 0, {row::special, row::special + 1}}};

/// A display on the serial port has its rate.
const PeripheralPlace *peripheralAt(const Pasting &paste, Cell place) {
    if (place == cell::serialRate && ChosenDisplay::isOnSerialPort(paste.before))
        place.row = row::display;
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
    return (place.row == row::converter || place.row == row::converter + 1)
           && place.cell < listLength
           && converterChannel(sistema, place.cell / ConverterChannel::length).variable.isEmpty();
}

bool hasCalibratedChannel(const Sistema61 &sistema) {
    for (int number = 0; number < converterChannelCount; ++number)
        if (const ConverterChannel channel = converterChannel(sistema, number);
            !channel.variable.isEmpty() && !channel.flashField.isEmpty())
            return true;
    return false;
}

QList<Cell> cellsWith(const Pasting &paste, const PeripheralPlace &of,
                      std::span<const Content> contents) {
    QList<Cell> cells;
    for (const auto &[place, content, isWord] :
         settingsOf(paste.before, of.peripheral, row::fastGroup).entries)
        if (!isGroupRow(place.row) && peripheralAt(paste, place) == &of
            && std::ranges::count(contents, content))
            cells += place;
    return cells;
}

/// How the peripheral works. Empty, such a cell means something too. The channels of the converter
/// stand for themselves, but all that are calibrated obey its flag.
QList<Cell> workingCells(const Pasting &paste, const PeripheralPlace &of,
                         const Sistema61 &settings) {
    using enum PeripheralSettings::Content;
    static constexpr std::array contents{Value, Pin, Constant, OwnText, Character};
    if (of.peripheral != ComponentPeripheral::Converter)
        return cellsWith(paste, of, contents);
    QList<Cell> cells;
    for (int channel = 0; channel < converterChannelCount; ++channel)
        if (!converterChannel(settings, channel).variable.isEmpty())
            cells += Cell{channel * ConverterChannel::length, row::converter + 1};
    const bool bringsFlag = !settings[cell::scalingFlag].isEmpty();
    if (hasCalibratedChannel(bringsFlag ? paste.before : settings))
        cells += cell::scalingFlag;
    return cells;
}

/// "9600 : 0 %" is 9600, and an empty cell means 0.
QString plainSetting(const QString &text) {
    const QString first = text.section(u' ', 0, 0);
    return first == u"0" ? QString() : first;
}

/// What the component writes for the peripheral.
Sistema61 settingsIn(const Pasting &paste, const PeripheralPlace &of) {
    Sistema61 settings;
    for (const Registroconfiguracion &record : paste.component.Configobjetos)
        if (record.mode == Registroconfiguracion::Mode::Fixed
            && peripheralAt(paste, record.cell()) == &of)
            settings.set(record.cell(), textOfSetting(paste, record));
    return settings;
}

bool differs(const Pasting &paste, const PeripheralPlace &of, const Sistema61 &settings,
             const QList<Cell> &working) {
    const auto isOther = [&](Cell place) {
        return plainSetting(paste.before[place]) != plainSetting(settings[place]);
    };
    const QList<Cell> obeyed = cellsWith(paste, of, of.obeyed);
    const auto replaces = [&](const Registroconfiguracion &record) {
        const Cell place = record.cell();
        return peripheralAt(paste, place) == &of && !settings[place].isEmpty()
               && !isOfUnusedChannel(paste.before, place)
               && (!paste.before[place].isEmpty() || obeyed.contains(place)) && isOther(place);
    };
    return std::ranges::any_of(working, isOther)
           || std::ranges::any_of(paste.component.Configobjetos, replaces);
}

/// Switched off, a peripheral keeps its names. The program may use them for something else by now.
void releaseNames(Pasting &paste, const PeripheralPlace &of, const Sistema61 &settings) {
    using enum PeripheralSettings::Content;
    static constexpr std::array names{Variable, FlashVector, Flag, Routine};
    QStringList released;
    for (const Cell place : cellsWith(paste, of, names)) {
        const QString name = paste.before[place];
        paste.target.sistema.set(place, {});
        if (!name.isEmpty() && !isNumber(name) && name != settings[place])
            released += name;
    }
    released.removeDuplicates();
    if (!released.isEmpty())
        paste.released += captionOf(of.peripheral) + u": "_s + released.join(u", "_s);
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
    const PeripheralPlace *of = peripheralAt(paste, place);
    if (!of)
        return true;
    const int peripheral = int(of->peripheral);
    if (paste.setUp.contains(peripheral))
        return paste.setUp[peripheral];
    // One that only names something of the peripheral leaves it as it is.
    const Sistema61 settings = settingsIn(paste, *of);
    const bool isOn = isInUse(settings, *of), wasOn = isInUse(paste.before, *of);
    const QList<Cell> working = isOn ? workingCells(paste, *of, settings) : QList<Cell>();
    const bool isOther = wasOn && differs(paste, *of, settings, working),
               mayWrite = !isOther || wantsThoseOf(paste, of->peripheral);
    paste.hasReplacedSettings |= isOther && mayWrite;
    if (mayWrite)
        for (const Cell old : working) // those that the component leaves empty, too
            paste.target.sistema.set(old, {});
    if (isOn && !wasOn)
        releaseNames(paste, *of, settings);
    return paste.setUp[peripheral] = mayWrite;
}

Sistema61 withPeripheralsOfComponent(const Pasting &paste) {
    Sistema61 sistema = paste.target.sistema;
    for (const PeripheralPlace &of : peripheralPlaces) {
        const Sistema61 settings = settingsIn(paste, of);
        if (!isInUse(settings, of))
            continue;
        for (const PeripheralSettings::Entry &entry :
             settingsOf(paste.target.sistema, of.peripheral, row::fastGroup).entries)
            if (peripheralAt(paste, entry.place) == &of)
                sistema.set(entry.place, {});
        for (const Registroconfiguracion &record : paste.component.Configobjetos)
            if (const Cell place = record.cell(); !settings[place].isEmpty())
                sistema.set(place, settings[place]);
    }
    return sistema;
}
