#include "peripherals/serial_settings.h"

#include "build/resources/scan_groups.h"
#include "build/resources/serial.h"
#include "model/configuration/repeated_names.h"
#include "platform/numbers.h"
#include "tasks/tareabarrido.h"

#include <algorithm>

namespace {

using SerialMode = SerialSettings::Mode;
using SerialParity = SerialSettings::Parity;

constexpr int lastCharacter = 255;
const QString endOfFrame = u"FF FINAL DE TRAMA"_s;

/// Where a port keeps what both have.
struct SerialCells {
    Cell rate, divider, restoreCycles, dataBits, controlPin, characters, pinSharable, pinShared;
    Cell receiveBuffer, receiveCounter, receiveFlag, transmitBuffer, transmitCount;
    Cell xon, xoff, modeCharacter, smallest, largest;
};

constexpr SerialCells firstPortCells{
    cell::serialRate,           cell::serialDivider,     cell::serialRestoreCycles,
    cell::serialDataBits,       cell::serialControlPin,  cell::serialMode,
    cell::serialPinSharable,    cell::serialPinShared,   cell::serialReceiveBuffer,
    cell::serialReceiveCounter, cell::serialReceiveFlag, cell::serialTransmitBuffer,
    cell::serialTransmitCount,  cell::serialXon,         cell::serialXoff,
    cell::serialModeCharacter,  cell::serialSmallest,    cell::serialLargest};

constexpr SerialCells secondPortCells{
    cell::serial2Rate,           cell::serial2Divider,     cell::serial2RestoreCycles,
    cell::serial2DataBits,       cell::serial2ControlPin,  cell::serial2Characters,
    cell::serial2PinSharable,    cell::serial2PinShared,   cell::serial2ReceiveBuffer,
    cell::serial2ReceiveCounter, cell::serial2ReceiveFlag, cell::serial2TransmitBuffer,
    cell::serial2TransmitCount,  cell::serial2Xon,         cell::serial2Xoff,
    cell::serial2ModeCharacter,  cell::serial2Smallest,    cell::serial2Largest};

/// What is stored as it is typed.
constexpr struct {
    QString SerialSettings::*member;
    Cell SerialCells::*place;
} serialTexts[] = {
    {&SerialSettings::restoreCycles, &SerialCells::restoreCycles},
    {&SerialSettings::dataBits, &SerialCells::dataBits},
    {&SerialSettings::controlPin, &SerialCells::controlPin},
    {&SerialSettings::receiveBuffer, &SerialCells::receiveBuffer},
    {&SerialSettings::receiveCounter, &SerialCells::receiveCounter},
    {&SerialSettings::receiveFlag, &SerialCells::receiveFlag},
    {&SerialSettings::transmitBuffer, &SerialCells::transmitBuffer},
    {&SerialSettings::transmitCount, &SerialCells::transmitCount},
};

const QString asCharacter = u" {ASCII}"_s;

QString storedCharacter(int code) {
    return decimal(code) + asCharacter;
}

void takeRate(SerialSettings &port, const QString &rateAndError) {
    constexpr int errorLength = 6;
    port.rate = decimal(number(rateAndError));
    // The library's rate has no error until it is worked out.
    port.rateError = rateAndError.contains(u':') || rateAndError == u"1"
                         ? right(rateAndError, errorLength)
                         : QString();
}

void readSerialPort(const Sistema61 &sistema, const SerialCells &cells, SerialSettings &port) {
    const auto value = [&](Cell place) { return wholeNumber(sistema[place]); };
    for (const auto &[member, place] : serialTexts)
        port.*member = sistema[cells.*place];
    takeRate(port, sistema[cells.rate]);
    port.convertsToAscii = value(cells.characters) < serial::binary;
    port.controlsFlow = value(cells.characters) & serial::flowControl;
    port.exchanged = value(cell::serialPortsExchanged) & 1;
    port.pinSharable = value(cells.pinSharable) == 1;
    port.pinShared = value(cells.pinShared) != 0;
    port.xon = value(cells.xon);
    port.xoff = value(cells.xoff);
    port.modeCharacter = value(cells.modeCharacter);
}

void takeCharacterRange(SerialSettings &port, const QString &smallest, const QString &largest) {
    port.smallest = wholeNumber(smallest);
    port.largest = wholeNumber(largest) == 0 ? lastCharacter : wholeNumber(largest);
}

void writeSerialPort(Sistema61 &sistema, Prompts &prompts, const SerialCells &cells,
                     const SerialSettings &port) {
    for (const auto &[member, place] : serialTexts)
        sistema.set(cells.*place, port.*member);
    sistema.set(cells.rate, Calculabaudios(sistema, port.rate, cells.divider, prompts));
    sistema.set(cells.characters, decimal((port.convertsToAscii ? 0 : serial::binary)
                                          + (port.controlsFlow ? serial::flowControl : 0)));
    sistema.set(cell::serialPortsExchanged, decimal(port.exchanged));
    sistema.set(cells.pinShared, decimal(port.pinShared && port.pinSharable
                                         && port.mode != SerialMode::Simultaneous));
    sistema.set(cells.xon, storedCharacter(port.xon));
    sistema.set(cells.xoff, storedCharacter(port.xoff));
    sistema.set(cells.modeCharacter, storedCharacter(port.modeCharacter));
}

void writeCharacterRange(Sistema61 &sistema, const SerialCells &cells, const SerialSettings &port) {
    sistema.set(cells.smallest, storedCharacter(port.smallest));
    sistema.set(cells.largest, storedCharacter(port.largest));
}

void markFirstPort(Sistema61 &sistema, const FirstSerialSettings &port) {
    for (const int row : scanGroups)
        sistema.Interfaz(group::serialPort, row, {});
    sistema.set(cell::serialDuplex, decimal(port.mode == SerialMode::Simultaneous));
    const int mark = int(std::min(port.mode, SerialMode::Both));
    if (mark > 0 && port.group != noGroup)
        sistema.Interfaz(group::serialPort, groupRow(port.group),
                         decimal(mark + (port.hasFrameTables ? 0 : serial::freeFrames)));
}

/// Parity is on while its flag has a name.
void writeFirstParity(Sistema61 &sistema, Prompts &prompts, SerialParity parity) {
    if (parity <= SerialParity::None)
        return sistema.set(cell::serialParityFlag, {});
    sistema.set(cell::serialParity, parity == SerialParity::Even ? u"1"_s : QString());
    const QString flag = u"PARIDAD_SC1"_s;
    if (sistema[cell::serialParityFlag].isEmpty() && !Repetidos(sistema, flag, prompts))
        sistema.set(cell::serialParityFlag, flag);
}

void readFreeFrames(const Sistema61 &sistema, FirstSerialSettings &port) {
    const QStringList range = serial::frameEntries(sistema, row::serialReceive);
    takeCharacterRange(port, range.value(0), range.value(1));
    const QString last = serial::frameEntries(sistema, row::serialTransmit).value(0);
    port.hasFinalCharacter = !last.isEmpty();
    port.finalCharacter = port.hasFinalCharacter ? wholeNumber(last) : lastCharacter;
}

void writeFreeFrames(Sistema61 &sistema, const FirstSerialSettings &port) {
    for (const int row : {row::serialReceive, row::serialTransmit})
        for (int item = 0; item < listLength; ++item)
            sistema.Interfaz(item, row, {});
    writeCharacterRange(sistema, firstPortCells, port);
    sistema.set(inRows(cell::serialLargest, 1), endOfFrame);
    if (port.hasFinalCharacter)
        sistema.set(cell::serialFinalCharacter, storedCharacter(port.finalCharacter));
    sistema.set(inRows(cell::serialFinalCharacter, port.hasFinalCharacter), endOfFrame);
}

/// The letters of a group's ports, with or without that of the second serial port.
QString Marcabarrido(const QString &letters, bool servesSecondPort) {
    QStringList ports = letters.split(u',', Qt::SkipEmptyParts);
    ports.removeAll(u"C"_s);
    if (servesSecondPort)
        ports.insert(ports.startsWith(u"I"_s) ? 1 : 0, u"C"_s);
    return ports.join(u',');
}

} // namespace

FirstSerialSettings readFirstSerialPort(const Sistema61 &sistema) {
    FirstSerialSettings port;
    port.hasFrameTables = serial::hasFrameTables(sistema);
    readSerialPort(sistema, firstPortCells, port);
    port.group = Tareabarrido::buscar(sistema, group::serialPort);
    if (port.group != noGroup) {
        const int mark = wholeNumber(sistema.Interfaz(group::serialPort, groupRow(port.group)));
        port.hasFrameTables |= !(mark & serial::freeFrames);
        port.mode = SerialMode(mark & (serial::receives | serial::sends));
        if (port.mode == SerialMode::Both && sistema[cell::serialDuplex] == u"1")
            port.mode = SerialMode::Simultaneous;
    }
    if (!sistema[cell::serialParityFlag].isEmpty())
        port.parity =
            number(sistema[cell::serialParity]) > 0 ? SerialParity::Even : SerialParity::Odd;
    port.sharesBuffer = number(sistema[cell::serialSharedBuffer]) != 0;
    port.receiveLength = wholeNumber(sistema[cell::serialReceiveLength]);
    port.transmitLength = wholeNumber(sistema[cell::serialTransmitLength]);
    port.transmitFlag = sistema[cell::serialTransmitFlag];
    if (!port.hasFrameTables)
        readFreeFrames(sistema, port);
    return port;
}

void writeFirstSerialPort(Sistema61 &sistema, Prompts &prompts, const FirstSerialSettings &port) {
    markFirstPort(sistema, port);
    writeSerialPort(sistema, prompts, firstPortCells, port);
    writeFirstParity(sistema, prompts, port.parity);
    sistema.set(cell::serialTransmitFlag, port.transmitFlag);
    sistema.set(cell::serialSharedBuffer, decimal(port.sharesBuffer));
    sistema.set(cell::serialReceiveLength, decimal(port.receiveLength));
    sistema.set(cell::serialTransmitLength,
                decimal(port.sharesBuffer ? port.receiveLength : port.transmitLength));
    if (!port.hasFrameTables)
        writeFreeFrames(sistema, port);
}

SecondSerialSettings readSecondSerialPort(const Sistema61 &sistema) {
    SecondSerialSettings port;
    readSerialPort(sistema, secondPortCells, port);
    takeCharacterRange(port, sistema[cell::serial2Smallest], sistema[cell::serial2Largest]);
    port.group = Tareabarrido::buscar(sistema, group::communication);
    if (port.group != noGroup)
        port.mode = SerialMode(wholeNumber(sistema[cell::serial2Mode]));
    const QString parity = sistema[cell::serial2Parity];
    port.parity = parity.isEmpty() ? SerialParity::Unchosen : SerialParity(wholeNumber(parity));
    port.transmitCounter = sistema[cell::serial2TransmitCounter];
    port.modeFlag = sistema[cell::serial2ModeFlag];
    return port;
}

void writeSecondSerialPort(Sistema61 &sistema, Prompts &prompts, const SecondSerialSettings &port) {
    for (int each = fastGroup; each <= slowGroup; ++each) {
        const Cell ports{group::communication, groupRow(each)};
        sistema.set(
            ports, Marcabarrido(sistema[ports], each == port.group && port.mode > SerialMode::Off));
    }
    sistema.set(cell::serial2Mode, decimal(int(port.mode)));
    writeSerialPort(sistema, prompts, secondPortCells, port);
    writeCharacterRange(sistema, secondPortCells, port);
    sistema.set(cell::serial2Parity,
                port.parity > SerialParity::None ? decimal(int(port.parity)) : QString());
    sistema.set(cell::serial2TransmitCounter, port.transmitCounter);
    sistema.set(cell::serial2ModeFlag, port.modeFlag);
}

void workOutRate(Sistema61 &sistema, Prompts &prompts, SerialSettings &port, Cell registerValue) {
    takeRate(port, Calculabaudios(sistema, port.rate, registerValue, prompts));
}
