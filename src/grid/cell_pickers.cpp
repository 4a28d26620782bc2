#include "grid/cell_pickers.h"

#include "build/resources/converter_channel.h"
#include "grid/page_keys.h"
#include "grid/page_layout.h"

namespace {

constexpr int wholeRow = -1;

constexpr struct {
    Picker picker;
    Cell first; ///< `wholeRow`: all its cells
    int rows = 1, cells = 1;
} pickedCells[] = {
    {Picker::OnlineProgramming, cell::onlineProgramming},
    {Picker::TracedVariable, cell::firstTraced, 2},
    {Picker::Ports, cell::filteredFastPorts, 2},
    {Picker::Ports, cell::filteredSlowPorts},
    {Picker::Ports, cell::sharedPorts},
    {Picker::StateForms, cell::stateForms},
    {Picker::Sampler, cell::sampler},
    {Picker::Slots, {group::procedures, row::normalGroup}, 2},
    {Picker::Timing, {group::timing, row::fastGroup}, 3},
    {Picker::InputPorts, {group::inputPorts, row::fastGroup}, 3},
    {Picker::Ports, {group::outputPorts, row::fastGroup}, 3},
    {Picker::SerialPorts, {group::communication, row::fastGroup}, 3},
    {Picker::Display, {group::display, row::fastGroup}, 3},
    {Picker::Flash, {group::flash, row::fastGroup}, 3},
    {Picker::Character, cell::displayFillCharacter},
    {Picker::Character, cell::displayWildcardValue},
    {Picker::Character, cell::displayBlank},
    {Picker::Character, cell::displayMaskCharacter},
    {Picker::Character, cell::segmentBase},
    {Picker::Character, cell::serialXon, 1, 3},             // XON, XOFF, change of mode
    {Picker::Character, {26, row::secondSerialPort}},       // change of mode
    {Picker::Character, {28, row::secondSerialPort}, 1, 4}, // XON, XOFF, lowest and highest
    {Picker::FrameItem, {wholeRow, row::serialReceive}, 2},
    {Picker::PinCode, {wholeRow, row::pinCodes}},
    {Picker::PinNature, {wholeRow, row::pinNatures}},
    {Picker::I2cAddressing, cell::softwareI2cMode},
    {Picker::TerminalFormat, cell::terminalFormat},
    {Picker::Firmware, cell::firmwareType},
};

} // namespace

Picker pickerOf(QStringView key, int row, int column) {
    const Paginaconfiguracion &layout = layoutOf(key);
    if (row < layout.Primerafila || column < layout.Primeracolumna())
        return Picker::None;
    if (key == pageKey::dataSheets)
        return Picker::DataSheet;
    const std::optional<NamePlace> bound = boundPlace(layout, row, column);
    if (!bound || bound->isState)
        return pageKey::hasConstants(key) ? Picker::ConstantForm : Picker::None;

    const Cell place = bound->place;
    if (place.row == row::converter + 1 && place.cell % ConverterChannel::length == 1)
        return Picker::ConverterFormat;
    for (const auto &[picker, first, rows, cells] : pickedCells)
        if (place.row >= first.row && place.row < first.row + rows
            && (first.cell == wholeRow
                || (place.cell >= first.cell && place.cell < first.cell + cells)))
            return picker;
    return Picker::None;
}
