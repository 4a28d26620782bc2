#include "peripherals/display_settings.h"

#include "build/resources/display.h"
#include "build/resources/scan_groups.h"
#include "peripherals/wiring.h"
#include "platform/numbers.h"
#include "tasks/tareabarrido.h"

#include <algorithm>

namespace {

using Wire = QString DisplayWiring::*;

constexpr struct {
    Wire wire;
    Cell bit;
} displayPins[] = {{&DisplayWiring::selectPin, cell::displaySelectBit},
                   {&DisplayWiring::modePin, cell::displayModeBit},
                   {&DisplayWiring::clockPin, cell::displayClockBit},
                   {&DisplayWiring::dataPin, cell::displaySerialBit},
                   {&DisplayWiring::enablePin, cell::displayEnableBit}};

constexpr struct {
    Wire wire;
    Cell place;
} displayTexts[] = {{&DisplayWiring::dataPort, cell::displayDataPort},
                    {&DisplayWiring::dataBits, cell::displayDataBits},
                    {&DisplayWiring::scanPort, cell::displayScanPort},
                    {&DisplayWiring::scanBits, cell::displayScanBits},
                    {&DisplayWiring::variable, cell::displayVariable}};

/// How a kind is stored.
struct StoredKind {
    Tipodisplay kind;
    DisplayType type; ///< of a character display: that of one line
    QList<Wire> wires;
    QString panelLetter = {};
};

const QList<StoredKind> &storedKinds() {
    using enum Tipodisplay;
    using Type = DisplayType;
    using W = DisplayWiring;
    static const QList<StoredKind> kinds = {
        {None, Type::None, {}},
        {Lcd, Type::Lcd1, {&W::selectPin, &W::modePin, &W::dataPort, &W::dataBits}},
        {Spi, Type::Spi, {&W::dataPin, &W::clockPin}},
        {Sci, Type::Sci, {&W::dataPin}},
        {Variable, Type::Variable, {&W::variable}},
        {Segments, Type::Segments, {&W::dataPort, &W::dataBits, &W::scanPort, &W::scanBits}},
        {Decoder, Type::Decoder, {&W::dataPort, &W::dataBits, &W::scanPort, &W::scanBits}},
        {SerialSegments,
         Type::SerialSegments,
         {&W::clockPin, &W::dataPin, &W::enablePin, &W::scanPort, &W::scanBits}},
        {DoubleSerialSegments,
         Type::DoubleSerialSegments,
         {&W::clockPin, &W::dataPin, &W::enablePin, &W::scanBits}},
        {Routine, Type::Routine, {}},
        {EskUlt, Type::Lcd1, {&W::dataPin, &W::clockPin}, u"R"_s},
        {EskSpi, Type::Lcd1, {&W::dataPin, &W::clockPin, &W::selectPin}, u"T"_s},
        {EskOnewire, Type::Lcd1, {&W::dataPin}, u"U"_s},
    };
    return kinds;
}

Cell portOfPin(Cell bit) {
    return {bit.cell, bit.row + 1};
}

Tipodisplay kindOfDisplay(const Sistema61 &sistema, const ChosenDisplay &display) {
    if (display.isLcd()) {
        const Tipodisplay panel = displayPanel(sistema);
        return panel == Tipodisplay::None ? Tipodisplay::Lcd : panel;
    }
    return std::ranges::find(storedKinds(), display.type, &StoredKind::type)->kind;
}

DisplayGeometry geometryOf(const Sistema61 &sistema, const ChosenDisplay &display) {
    constexpr int mostCharacters = 250;
    const int length =
        display.hasDigits() ? std::min(display.length, ChosenDisplay::mostDigits) : display.length;
    if (display.type == DisplayType::None || length > mostCharacters)
        return {};
    const int lines = display.linesIn(sistema);
    return {lines, std::max(1, length / lines)};
}

void writeDisplayWiring(Sistema61 &sistema, const StoredKind &stored, const DisplayWiring &wiring) {
    for (const auto &[wire, bit] : displayPins)
        if (stored.wires.contains(wire)) {
            const QString pin = pinOfText(wiring.*wire);
            sistema.set(portOfPin(bit), left(pin, 1));
            sistema.set(bit, right(pin, 1));
        }
    for (const auto &[wire, place] : displayTexts)
        if (stored.wires.contains(wire))
            sistema.set(place, wiring.*wire);

    sistema.set(cell::displayDataLogic, logicText(wiring.negatesData));
    if (stored.kind == Tipodisplay::Lcd)
        sistema.set(cell::displayRefresh, decimal(int(wiring.refreshes)));
    else
        sistema.set(cell::displayScanLogic, logicText(wiring.negatesScan));
    if (stored.kind != Tipodisplay::EskSpi)
        sistema.set(cell::displayRoutine, wiring.routine);
    sistema.set(cell::displayRoutineChange, wiring.routineFlag);
}

/// The mark also says whether the data sheets are placed, which only the grid sets. A display that
/// was off has lost it, but not its sheets.
QString displayMark(const Sistema61 &sistema) {
    for (const int row : scanGroups)
        if (const QString mark = sistema.Interfaz(group::display, row); number(mark) > 0)
            return mark;
    return sistema[cell::dataSheet].isEmpty() ? u"1 VISUALIZACION CON FORMATOS"_s
                                              : u"2 VISUALIZACION CON PLANILLAS"_s;
}

} // namespace

bool Sietesegmentos(Tipodisplay kind) {
    return kind >= Tipodisplay::Segments && kind <= Tipodisplay::DoubleSerialSegments;
}

bool offersNegation(Tipodisplay kind) {
    return kind == Tipodisplay::Lcd || kind == Tipodisplay::Spi || Sietesegmentos(kind);
}

DisplayGeometry DisplayGeometry::within(int lines, int perLine) {
    return {std::clamp(lines, 1, mostLines), std::clamp(perLine, 1, longestLine)};
}

Tipodisplay displayPanel(const Sistema61 &sistema) {
    const QString letter = sistema[cell::displayEnablePort];
    const auto found = std::ranges::find(storedKinds(), letter, &StoredKind::panelLetter);
    return found == storedKinds().end() ? Tipodisplay::None : found->kind;
}

DisplaySettings Calculadisplay(const Sistema61 &sistema) {
    const auto display = ChosenDisplay::of(sistema); // also while it is off
    return {Tareabarrido::buscar(sistema, group::display), kindOfDisplay(sistema, display),
            geometryOf(sistema, display), readDisplayWiring(sistema)};
}

DisplayWiring readDisplayWiring(const Sistema61 &sistema) {
    DisplayWiring wiring;
    for (const auto &[wire, bit] : displayPins)
        wiring.*wire = pinText(pinOfText(sistema[portOfPin(bit)] + sistema[bit]));
    if (displayPanel(sistema) != Tipodisplay::None) // its letter stands where that pin's port would
        wiring.enablePin.clear();
    for (const auto &[wire, place] : displayTexts)
        wiring.*wire = sistema[place];
    wiring.routine = sistema[cell::displayRoutine];
    wiring.routineFlag = sistema[cell::displayRoutineChange];
    wiring.negatesData = isNegatedLogic(sistema[cell::displayDataLogic]);
    wiring.negatesScan = isNegatedLogic(sistema[cell::displayScanLogic]);
    wiring.refreshes = wholeNumber(sistema[cell::displayRefresh]) % 2 != 0;
    return wiring;
}

void writeDisplay(Sistema61 &sistema, const DisplaySettings &display) {
    const bool exists = display.kind != Tipodisplay::None;
    markOnlyGroup(sistema, group::display, exists ? display.group : noGroup, displayMark(sistema));
    for (int entry = 0; entry < 2 * listLength; ++entry)
        sistema.set(inRows(cell::displayLengths, entry), {});

    const DisplayGeometry &geometry = display.geometry;
    const StoredKind &stored = *std::ranges::find(storedKinds(), display.kind, &StoredKind::kind);
    const int type = stored.type == DisplayType::Lcd1 ? geometry.Cantidadlineas : int(stored.type);
    sistema.set(cell::displayLines, decimal(geometry.Cantidadlineas));
    sistema.set(cell::displayEnablePort, stored.panelLetter);
    if (stored.type != DisplayType::None)
        sistema.set(ChosenDisplay::lengthCell(DisplayType(type)),
                    decimal(geometry.Cantidadcaracteres()));
    writeDisplayWiring(sistema, stored, display.wiring);
}
