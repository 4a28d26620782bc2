#include "components/peripheral_settings.h"

#include "build/resources/display.h"
#include "components/pin_scan.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/peripheral_options.h"
#include "model/configuration/repeated_names.h"
#include "model/configuration/sistema61.h"
#include "platform/numbers.h"
#include "platform/prompts.h"

#include <algorithm>

namespace {

using SettingEntries = QList<PeripheralSettings::Entry>;
using enum PeripheralSettings::Content;

/// A letter for each cell of a row.
struct RowMask {
    int row;
    QStringView letters;
};

constexpr QStringView allValues = u"AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA";
constexpr RowMask serialMask{row::serialPort, u"ANPAAXAXXADAAAAAVVVASSSSSSNNNDDA"};
constexpr RowMask keypadMask{row::keypad, u"DDDDDDDDDDDDDDDXCBXAARXPPAAAAAAA"};

/// The last one is for all other types.
constexpr struct DisplayMasks {
    int firstType, lastType;
    QStringView first, second;
} displayMasks[] = {
    {5, 5, u"AAAAAAABDNNNAANNANNNAANBBXXXXBXN", u"AAADAARVCNNNAANDNNNNAVVBBXXXXVVN"},
    {6, 6, u"AAAAAAABDNNNNANNANNNAANBBXXXXBXN", u"AAADAARVCNNNNANDNNNNNVVBBXXXXVVN"},
    {7, 8, u"AAAAAAABDNNNNNNNANNNNANBBXXXXBXN", u"AAADAARVCNNNNNNDANNNNVVBBXXXXVVN"},
    {9, 10, u"AAAAAAABDNNNNNNNAAAAAAABBXXXXBXN", u"AAADAARVCNNNNNNDNANNAVVBBXXXXVVN"},
    {11, 12, u"AAAAAAABDNNNAAANANNAAAABBXXXXBXN", u"AAADAARVCNNNAAADNANNAVVBBXXXXVVN"},
    {0, 0, u"AAAAAAABDAAANNNNAAANAANBBXXXXBXN", u"AAADAARVCAAANNNDANNNNVVBBXXXXVVN"},
};

SettingEntries maskedCells(std::initializer_list<RowMask> masks) {
    SettingEntries entries;
    for (int cell = 0; cell < listLength; ++cell)
        for (const auto &[row, letters] : masks)
            entries += {{cell, row}, PeripheralSettings::Content(letters[cell].unicode())};
    return entries;
}

SettingEntries optionsOf(int row) {
    SettingEntries entries;
    for (const Cell option : peripheralOptions)
        if (option.row == row)
            entries += {option, option == cell::scalingFlag ? Flag : Value};
    return entries;
}

SettingEntries converterCells(const Sistema61 &sistema) {
    constexpr int cellsOfChannel = 4, upper = row::converter, lower = row::converter + 1;
    SettingEntries entries = optionsOf(upper);
    for (int first = 0; first < listLength; first += cellsOfChannel) {
        if (sistema.Interfaz(first, upper).isEmpty())
            continue;
        const bool isWord = wholeNumber(left(sistema.Interfaz(first + 1, lower), 1)) > 1;
        entries += {{{first, upper}, Variable, isWord}, {{first, lower}, FlashVector}};
        for (int cell = first + 1; cell < first + cellsOfChannel; ++cell)
            entries += {{{cell, upper}, Value}, {{cell, lower}, Value}};
    }
    return entries;
}

SettingEntries displayCells(int type) {
    const DisplayMasks *masks = std::find_if(
        std::begin(displayMasks), std::end(displayMasks) - 1,
        [type](const DisplayMasks &own) { return type >= own.firstType && type <= own.lastType; });
    return maskedCells({{row::display, masks->first}, {row::display + 1, masks->second}})
           + optionsOf(row::display);
}

bool holdsName(PeripheralSettings::Content content) {
    return std::ranges::count(std::array{Variable, Flag, Routine, FlashVector, Constant}, content);
}

/// The frames of the serial port list variables, so a value may be a name too.
bool namesSymbol(const Sistema61 &sistema, const PeripheralSettings::Entry &entry) {
    const bool inFrame =
        entry.place.row == row::serialReceive || entry.place.row == row::serialTransmit;
    return (holdsName(entry.content) || inFrame)
           && findName(sistema, Quitamarca(sistema[entry.place], u'('));
}

/// The record that writes into a cell.
const Registroconfiguracion *settingOf(const Archivocomponente &component, Cell place) {
    for (const Registroconfiguracion &record : component.Configobjetos)
        if (record.mode == Registroconfiguracion::Mode::Fixed
            && record.field == Registroconfiguracion::fieldOf(place))
            return &record;
    return nullptr;
}

} // namespace

PeripheralSettings settingsOf(const Sistema61 &sistema, ComponentPeripheral peripheral, int group) {
    const auto mark = [group](int cell) { return SettingEntries{{{cell, group}, Value}}; };
    const QString operandsOf = u"Primero Debe Pegar los Operandos Utilizados en "_s;
    switch (peripheral) {
    case ComponentPeripheral::Converter:
        return {mark(group::converter) + converterCells(sistema), operandsOf + u"el ADC"_s};
    case ComponentPeripheral::SerialPort:
        return {mark(group::serialPort) + optionsOf(row::serialPort)
                    + maskedCells({serialMask,
                                   {row::serialReceive, allValues},
                                   {row::serialTransmit, allValues}}),
                operandsOf + u"la Comunicación Serial"_s};
    case ComponentPeripheral::Display:
        return {mark(group::display) + displayCells(int(ChosenDisplay::of(sistema).type))
                    + (ChosenDisplay::isOnSerialPort(sistema)
                           ? SettingEntries{{cell::serialRate, Value}}
                           : SettingEntries()),
                operandsOf + u"el Display"_s};
    case ComponentPeripheral::Keypad:
        return {mark(group::keypad) + maskedCells({keypadMask}), operandsOf + u"el Teclado"_s};
    case ComponentPeripheral::Flash:
        return {mark(group::flash)
                + SettingEntries{{cell::flashErasedBit, SystemName},
                                 {cell::flashWrittenBit, SystemName},
                                 {cell::flashEraseCycles, Value},
                                 {cell::flashWriteCycles, Value}}};
    case ComponentPeripheral::I2c:
        break;
    }
    return {{{cell::softwareI2cData, Pin},
             {cell::softwareI2cClock, Pin},
             {cell::softwareI2cMode, OwnText},
             {cell::softwareI2cWrite, Flag},
             {cell::softwareI2cRead, Flag}},
            u"Primero Debe Pegar los Booleanos del Puerto I2C"_s};
}

QString captionOf(ComponentPeripheral peripheral) {
    constexpr QStringView captions[] = {
        u"Entradas Análogo - Digitales",    u"Puerto Serial SC1",
        u"Display de Visualización",        u"Teclados Lineales y Matriciales",
        u"Almacenamiento en Memoria Flash", u"Bus externo I2C"};
    return captions[int(peripheral)].toString();
}

bool areDeclared(const Sistema61 &sistema, const PeripheralSettings &settings) {
    return std::ranges::all_of(settings.entries, [&](const PeripheralSettings::Entry &entry) {
        const QString text = sistema[entry.place];
        return !holdsName(entry.content) || text.isEmpty() || isNumber(text)
               || namesSymbol(sistema, entry);
    });
}

bool isSetOtherwise(const Archivocomponente &component, const Sistema61 &sistema,
                    const PeripheralSettings::Entry &entry) {
    const QString text = sistema[entry.place];
    const Registroconfiguracion *present = settingOf(component, entry.place);
    return present && !text.isEmpty() && present->value != text
           && present->value != referringMark + Quitamarca(text, u'(');
}

void Registracelda(ComponentBuilder::Draft &draft, const Sistema61 &sistema,
                   const PeripheralSettings::Entry &entry) {
    using Record = Registroconfiguracion;
    const QString text = sistema[entry.place];
    Record record{.mode = Record::Mode::Fixed,
                  .kind = entry.content == Pin ? recordKind::pin : recordKind::setting,
                  .field = Record::fieldOf(entry.place),
                  .value = text};
    if (text.isEmpty() || entry.content == Nothing || settingOf(draft.component, entry.place))
        return;

    if (namesSymbol(sistema, entry))
        record.reference = draft.copier.recordOf(text);
    else if (entry.content == SystemName)
        record.reference = draft.writer.literal(text, Record::Mode::Bracketed);
    else if (entry.content == Value || entry.content == Pin)
        record.reference = draft.writer.literal(text);
    if (entry.isWord)
        draft.copier.addSecondByte(text);

    if (record.reference)
        record.value = referringMark + Quitamarca(text, u'(');
    if (record.reference && entry.content == Constant)
        record.kind = recordKind::constant;
    draft.writer.add(RecordFamily::Settings, record);
}

void offerFormats(RecordWriter &writer, const Sistema61 &sistema, Prompts &prompts) {
    for (const int row : {row::displayFormats, row::displayFormats + 1})
        for (Cell place{0, row}; place.cell < listLength && !sistema[place].isEmpty();
             ++place.cell) {
            const Prompts::Answer answer =
                prompts.message({.text = u"Desea Agregar el Formato "_s + sistema[place],
                                 .buttons = Prompts::Buttons::YesNoCancel,
                                 .icon = Prompts::Icon::Question});
            if (answer == Prompts::Answer::Cancel)
                break;
            if (answer == Prompts::Answer::Yes)
                writer.nameIn(place);
        }
}

bool isPeripheralCell(Cell place) {
    constexpr int rows[] = {row::serialPort,  row::serialReceive, row::serialTransmit,
                            row::converter,   row::converter + 1, row::keypad,
                            row::system,      row::system + 1,    row::display,
                            row::display + 1, row::special,       row::special + 1};
    constexpr Cell others[] = {cell::flashErasedBit, cell::flashWrittenBit, cell::flashEraseCycles,
                               cell::flashWriteCycles};
    if (isGroupRow(place.row))
        return place.cell >= group::inputPorts && place.cell <= group::flash;
    const bool isSetting = (place.cell >= 0 && place.cell < listLength)
                           || std::ranges::count(peripheralOptions, place);
    return std::ranges::count(others, place) || (isSetting && std::ranges::count(rows, place.row));
}
