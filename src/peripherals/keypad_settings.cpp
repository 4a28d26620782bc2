#include "peripherals/keypad_settings.h"

#include "build/resources/bit_lists.h"
#include "build/resources/scan_groups.h"
#include "names/memory.h"
#include "names/pins.h"
#include "peripherals/wiring.h"
#include "platform/numbers.h"
#include "tasks/tareabarrido.h"

#include <tuple>

namespace {

constexpr Cell firstKeyRegisters[] = {cell::keyStates, cell::keyPresses, cell::keyReleases};

const QString codedMark = u"X"_s; ///< in the place of the scan port
const QString usualRows = u"4,5,6,7"_s;
const QString everyRow = u"4,5,6,7,0,1,2,3"_s; ///< in the order in which a keypad takes them

Tipoteclado typeOfKeypad(const Sistema61 &sistema) {
    using enum Tipoteclado;
    if (ofAllGroups(sistema, group::keypad).isEmpty())
        return None;
    for (const Tipoteclado type : {EskUlt, EskSpi, EskOnewire})
        if (panelOf(type) == displayPanel(sistema))
            return type;
    if (!sistema[cell::keyRoutine].isEmpty())
        return sistema[cell::keyScanPort] == codedMark ? CodedRoutine : DecodedRoutine;
    if (!sistema[cell::keySerialPins].isEmpty())
        return SerialShift;
    return sistema[cell::keyScanPort].isEmpty() ? None : Matrix;
}

int rowsOn(const QString &scanBits) {
    return int(listedDigits(scanBits.isEmpty() ? usualRows : scanBits).size());
}

/// Of a keypad whose rows have no pins.
QString numberedRows(int rows) {
    return left(u"0,1,2,3,4,5,6,7", 2 * rows - 1);
}

/// Without those that a panel has left, of which nothing else is stored.
QString scanBits(const Sistema61 &sistema) {
    const bool isWired = !sistema[cell::keyScanPort].isEmpty()
                         || !sistema[cell::keySerialPins].isEmpty()
                         || !sistema[cell::keyRoutine].isEmpty();
    return isWired || typeOfKeypad(sistema) != Tipoteclado::None ? sistema[cell::keyScanBits]
                                                                 : QString();
}

/// Where the rows are only numbered, those that a matrix would take.
QString scanPins(const Sistema61 &sistema) {
    const QString port = sistema[cell::keyScanPort], bits = scanBits(sistema);
    const bool arePins =
        !port.isEmpty() && port != codedMark && sistema[cell::keySerialPins].isEmpty();
    return arePins ? bits : left(everyRow, 2 * rowsOn(bits) - 1);
}

QString orUsual(const QString &chosen, const QString &usual) {
    return chosen.isEmpty() ? usual : chosen;
}

void writeMatrix(Sistema61 &sistema, const KeypadSettings &keypad) {
    const QStringList ports = Listapuertosbus(sistema);
    sistema.set(cell::keyScanPort, ports.contains(keypad.scanPort) ? keypad.scanPort : u"A"_s);
    sistema.set(cell::keyReturnPort,
                ports.contains(keypad.returnPort) ? keypad.returnPort : u"C"_s);
    sistema.set(cell::keyScanBits, orUsual(keypad.scanBits, usualRows));
    sistema.set(cell::keyReturnBits, orUsual(keypad.returnBits, u"0,1,2,3"_s));
}

void writeShiftPins(Sistema61 &sistema, const KeypadSettings &keypad) {
    const QString data = pinOfText(keypad.dataPin), clock = pinOfText(keypad.clockPin);
    sistema.set(cell::keySerialPins,
                data.isEmpty() || clock.isEmpty() ? u"A4,A5"_s : data + u',' + clock);
    sistema.set(cell::keySerialSelect, orUsual(pinOfText(keypad.selectPin), u"A6"_s));
    sistema.set(cell::keySerialReturn, orUsual(pinOfText(keypad.returnPin), u"A7"_s));
}

void writeKeypadWiring(Sistema61 &sistema, const KeypadSettings &keypad) {
    using enum Tipoteclado;
    for (int place = cell::keyRoutine.cell; place <= cell::keyReturnLogic.cell; ++place)
        sistema.Interfaz(place, row::keypad, {});
    if (keypad.type == Matrix) {
        writeMatrix(sistema, keypad);
    } else if (keypad.type == SerialShift) {
        writeShiftPins(sistema, keypad);
        sistema.set(cell::keyScanBits, numberedRows(keypad.rows));
    } else {
        sistema.set(cell::keyRoutine, keypad.routine);
        sistema.set(cell::keyScanPort, keypad.type == CodedRoutine ? codedMark : QString());
        sistema.set(cell::keyScanBits, panelOf(keypad.type) == Tipodisplay::None
                                           ? numberedRows(keypad.rows)
                                       : keypad.type == EskSpi ? u"0"_s
                                                               : usualRows);
    }
    sistema.set(cell::keyScanLogic, logicText(keypad.negatesScan));
    sistema.set(cell::keyReturnPullUps, decimal(int(keypad.pullsUp)));
    sistema.set(cell::keyReturnLogic, logicText(keypad.negatesReturn));
}

/// The variables or the vectors, whichever have this name; else nothing.
QStringList catalogueWith(const Sistema61 &sistema, const QString &name) {
    for (const QStringList &names : {Listavariables(sistema), Listavectores(sistema)})
        if (names.contains(name))
            return names;
    return {};
}

} // namespace

Tipodisplay panelOf(Tipoteclado type) {
    return type == Tipoteclado::EskUlt       ? Tipodisplay::EskUlt
           : type == Tipoteclado::EskSpi     ? Tipodisplay::EskSpi
           : type == Tipoteclado::EskOnewire ? Tipodisplay::EskOnewire
                                             : Tipodisplay::None;
}

KeypadSettings readKeypad(const Sistema61 &sistema) {
    const auto pin = [](const QString &text) { return pinText(pinOfText(text)); };
    const auto code = !sistema[cell::keyCodeFalling].isEmpty()  ? KeypadSettings::OnRelease
                      : !sistema[cell::keyCodeRising].isEmpty() ? KeypadSettings::OnPress
                                                                : KeypadSettings::OfState;
    const QString scanPort = sistema[cell::keyScanPort];
    return {.group = Tareabarrido::buscar(sistema, group::keypad),
            .type = typeOfKeypad(sistema),
            .rows = rowsOn(scanBits(sistema)),
            .registers = readKeyRegisters(sistema),
            .codeRegisters = {sistema[cell::keyCode], sistema[cell::keyCodeRising],
                              sistema[cell::keyCodeFalling]},
            .code = code,
            .scanPort = scanPort == codedMark ? u"A"_s : scanPort,
            .scanBits = scanPins(sistema),
            .returnPort = sistema[cell::keyReturnPort],
            .returnBits = sistema[cell::keyReturnBits],
            .everyScanBit = scanPins(sistema),
            .selectPin = pin(sistema[cell::keySerialSelect]),
            .clockPin = pin(sistema[cell::keySerialPins]),
            .dataPin = pin(left(sistema[cell::keySerialPins], 2)),
            .returnPin = pin(sistema[cell::keySerialReturn]),
            .routine = sistema[cell::keyRoutine],
            .pullsUp = wholeNumber(sistema[cell::keyReturnPullUps]) % 2 != 0,
            .negatesScan = isNegatedLogic(sistema[cell::keyScanLogic]),
            .negatesReturn = isNegatedLogic(sistema[cell::keyReturnLogic]),
            .delay = wholeNumber(sistema[cell::keyDelay]),
            .idleTurns = wholeNumber(sistema[cell::keyFrequency]),
            .codes = sistema[cell::keyCodes],
            .clearCode = sistema[cell::keyClearCode],
            .firstKeyFlag = sistema[cell::firstKeyFlag],
            .texts = sistema[cell::keyTexts]};
}

void chooseKeyCode(KeypadSettings &keypad, KeypadSettings::Code code) {
    if (std::ranges::count(keypad.codeRegisters, QString()) == 2
        && keypad.codeRegisters[code].isEmpty())
        keypad.codeRegisters[code].swap(keypad.codeRegister());
    keypad.code = code;
}

void resizeKeypad(KeypadSettings &keypad, int rows) {
    QStringList bits;
    for (const int bit : listedDigits(orUsual(keypad.everyScanBit, usualRows)))
        bits += decimal(bit);
    for (const QString &bit : everyRow.split(u','))
        if (!bits.contains(bit))
            bits += bit;
    keypad.everyScanBit = bits.join(u',');
    keypad.scanBits = bits.first(rows).join(u',');
    keypad.rows = rows;
}

void scanKeypadBy(KeypadSettings &keypad, const QString &scanBits) {
    keypad.scanBits = keypad.everyScanBit = scanBits;
    keypad.rows = rowsOn(scanBits);
}

void recallPins(KeypadSettings &keypad, const KeypadSettings &typed) {
    const auto ofMatrix = [](auto &settings) {
        return std::tie(settings.scanPort, settings.returnPort, settings.returnBits);
    };
    const auto ofShiftRegisters = [](auto &settings) {
        return std::tie(settings.selectPin, settings.clockPin, settings.dataPin,
                        settings.returnPin);
    };
    keypad.everyScanBit = typed.everyScanBit;
    if (keypad.type != Tipoteclado::Matrix) {
        ofMatrix(keypad) = ofMatrix(typed);
        resizeKeypad(keypad, keypad.type == Tipoteclado::None ? typed.rows : keypad.rows);
    }
    if (keypad.type != Tipoteclado::SerialShift)
        ofShiftRegisters(keypad) = ofShiftRegisters(typed);
}

void writeKeypad(Sistema61 &sistema, const KeypadSettings &keypad) {
    const bool exists = keypad.type != Tipoteclado::None;
    markOnlyGroup(sistema, group::keypad, exists ? keypad.group : noGroup, u"1"_s);
    if (!exists)
        return;
    for (std::size_t kind = 0; kind < keypad.registers.size(); ++kind)
        for (int number = 0; const QString &name : keypad.registers[kind])
            sistema.set(inRows(firstKeyRegisters[kind], number++), name);
    sistema.set(cell::keyCode, keypad.codeRegisters[KeypadSettings::OfState]);
    sistema.set(cell::keyCodeRising, keypad.codeRegisters[KeypadSettings::OnPress]);
    sistema.set(cell::keyCodeFalling, keypad.codeRegisters[KeypadSettings::OnRelease]);
    sistema.set(cell::keyCodes, keypad.codes);
    sistema.set(cell::keyClearCode, keypad.clearCode);
    sistema.set(cell::firstKeyFlag, keypad.firstKeyFlag);
    sistema.set(cell::keyTexts, keypad.texts);
    sistema.set(cell::keyDelay, decimal(keypad.delay));
    sistema.set(cell::keyFrequency, decimal(keypad.idleTurns));
    writeKeypadWiring(sistema, keypad);
}

std::array<KeyRegisters, 3> readKeyRegisters(const Sistema61 &sistema) {
    const QStringList known = Listavariables(sistema) + Listavectores(sistema);
    std::array<KeyRegisters, 3> registers;
    for (std::size_t kind = 0; kind < registers.size(); ++kind)
        for (int number = 0; QString & name : registers[kind])
            if (const QString stored = sistema[inRows(firstKeyRegisters[kind], number++)];
                known.contains(stored))
                name = stored;
    return registers;
}

void chooseKeyRegister(const Sistema61 &sistema, KeyRegisters &registers, int inUse, int number,
                       const QString &name) {
    const QStringList catalogue = catalogueWith(sistema, name);
    for (int each = 0; each < std::ssize(registers); ++each) {
        QString &entry = registers[std::size_t(each)];
        if (each >= inUse || (!name.isEmpty() && each < number && !catalogue.contains(entry)))
            entry.clear();
        else if (each >= number)
            entry = catalogue.value(catalogue.indexOf(name) + each - number);
    }
}
