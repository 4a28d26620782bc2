#include "peripherals/device_names.h"

#include "build/resources/display.h"
#include "model/configuration/repeated_names.h"
#include "model/program/renaming.h"
#include "model/program/undo_ring.h"
#include "names/flags.h"
#include "names/listing.h"
#include "names/pins.h"
#include "peripherals/time_base_settings.h"
#include "peripherals/timer_settings.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

// Each list has an operand for every place that can hold a name, and an empty one while it holds
// none. So the lists of two configurations can be laid side by side.

QStringList pinOperands(const Sistema61 &sistema) {
    QStringList operands;
    for (int pin = 0, count = int(Listapines(sistema).size()); pin < count; ++pin)
        for (const int names : {row::inputLevels, row::inputRises, row::inputFalls, row::outputs})
            operands += sistema.Interfaz(pin, names);
    return operands;
}

QStringList flagOperands(const Sistema61 &sistema) {
    QStringList operands;
    for (const QString &byte : flagBytes(sistema))
        operands += flagsOf(sistema, byte);
    return operands;
}

constexpr Cell singleDeviceNames[] = {
    cell::coldStartFlag,         cell::lowVoltageFlag,       cell::flashErasedBit,
    cell::flashWrittenBit,       cell::displayCounter,       cell::formatPointer,
    cell::serialReceiveBuffer,   cell::serialReceiveCounter, cell::serialReceiveFlag,
    cell::serialTransmitBuffer,  cell::serialTransmitCount,  cell::serialTransmitFlag,
    cell::serial2ReceiveCounter, cell::serial2TransmitCount, cell::serial2TransmitCounter,
    cell::softwareI2cControl,    cell::softwareI2cPointer,   cell::softwareI2cFarPointer,
    cell::softwareI2cRead,       cell::softwareI2cWrite};

QString systemOperand(const QString &name, const QString &front = {}, const QString &back = {}) {
    return name.isEmpty() ? QString() : bracketed(front + name + back);
}

QStringList timeBaseOperands(const Sistema61 &sistema) {
    const TimeBaseSettings timeBase = readTimeBase(sistema);
    QStringList operands{systemOperand(timeBase.clockRegister),
                         systemOperand(timeBase.pulseRegister),
                         systemOperand(timeBase.tickRegister)};
    for (const QString &clock : timeBase.clocks)
        operands << systemOperand(clock) << systemOperand(clock, timeBase.counterPrefix + u'_');
    for (int at = 0; at < TimeBaseSettings::pulseCount; ++at)
        operands << systemOperand(timeBase.pulses[at]) << systemOperand(timeBase.ticks[at]);
    return operands;
}

QStringList timerOperands(const Sistema61 &sistema) {
    QStringList registers, flags, operands;
    for (const TimerSettings &timer : readTimers(sistema)) {
        registers << timer.counterName << timer.moduloName;
        flags << timer.overflowFlag << timer.pauseFlag << timer.resetFlag;
        for (const TimerChannelSettings &channel : timer.channels) {
            registers << channel.registerName;
            flags << channel.eventFlag << channel.maximumFlag << channel.toggleFlag;
            operands << systemOperand(channel.eventFlag, {}, u"_ENAB"_s)
                     << systemOperand(channel.eventFlag, {}, u"_CTRL"_s);
        }
    }
    for (const QString &name : registers)
        operands << systemOperand(name, {}, u"H"_s) << systemOperand(name, {}, u"L"_s);
    for (const QString &name : flags)
        operands << systemOperand(name);
    return operands;
}

QStringList deviceOperands(const Sistema61 &sistema) {
    QStringList operands{systemOperand(sistema[cell::coldStartFlag], u"FRIO_"_s),
                         systemOperand(sistema[cell::lowVoltageFlag], u"PULSO_"_s)};
    for (const Cell place : singleDeviceNames)
        operands += systemOperand(sistema[place]);
    for (int point = 0; point < Display::mostDigits; ++point)
        operands += systemOperand(sistema[inPairs(cell::displayPoints, point)]);
    for (int field = 0; field < visualizerCount; ++field)
        operands += systemOperand(sistema[cell::formatPointerPrefix], {}, u'_' + decimal(field));
    return operands + timeBaseOperands(sistema) + timerOperands(sistema);
}

constexpr struct {
    QStringList (*operandsOf)(const Sistema61 &);
    Named named;
} namedByDialogs[] = {
    {pinOperands, Named::Pin},
    {flagOperands, Named::Bit}, // before the devices: the I2C bus offers two flags as its own
    {deviceOperands, Named::Variable},
};

/// The name stands once in one configuration, and nowhere in the other.
bool isOnlyIn(const QString &name, const QStringList &here, const QStringList &there,
              const Sistema61 &other) {
    return !name.isEmpty() && here.count(name) == 1 && !there.contains(name)
           && (name.startsWith(u'[') || !findName(other, name));
}

} // namespace

void followRenamings(const Sistema61 &before, Sistema61 &sistema, Programa61 &programa,
                     UndoRing &undo) {
    for (const auto &[operandsOf, named] : namedByDialogs) {
        const QStringList were = operandsOf(before), are = operandsOf(sistema);
        for (int at = 0; at < std::min(were.size(), are.size()); ++at)
            if (were[at] != are[at] && isOnlyIn(were[at], were, are, sistema)
                && isOnlyIn(are[at], are, were, before))
                carryName(programa, sistema, undo, named, were[at], are[at]);
    }
}
