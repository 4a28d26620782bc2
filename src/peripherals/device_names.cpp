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

QStringList deviceOperands(const Sistema61 &sistema) {
    QStringList operands;
    const auto add = [&](const QString &name, const QString &front = {}, const QString &back = {}) {
        operands += name.isEmpty() ? QString() : bracketed(front + name + back);
    };
    for (const Cell place : singleDeviceNames)
        add(sistema[place]);
    add(sistema[cell::coldStartFlag], u"FRIO_"_s);
    add(sistema[cell::lowVoltageFlag], u"PULSO_"_s);

    const TimeBaseSettings timeBase = readTimeBase(sistema);
    for (const QString &clock : timeBase.clocks) {
        add(clock);
        add(clock, timeBase.counterPrefix + u'_');
    }
    for (const auto &names : {timeBase.pulses, timeBase.ticks})
        std::ranges::for_each(names, add);
    for (const QString &name :
         {timeBase.clockRegister, timeBase.pulseRegister, timeBase.tickRegister})
        add(name);

    const auto addRegister = [&add](const QString &name) {
        add(name, {}, u"H"_s);
        add(name, {}, u"L"_s);
    };
    for (const TimerSettings &timer : readTimers(sistema)) {
        addRegister(timer.counterName);
        addRegister(timer.moduloName);
        for (const QString &flag : {timer.overflowFlag, timer.pauseFlag, timer.resetFlag})
            add(flag);
        for (const TimerChannelSettings &channel : timer.channels) {
            addRegister(channel.registerName);
            for (const QString &ending : {QString(), u"_ENAB"_s, u"_CTRL"_s})
                add(channel.eventFlag, {}, ending);
            add(channel.maximumFlag);
            add(channel.toggleFlag);
        }
    }

    for (int point = 0; point < Display::mostDigits; ++point)
        add(sistema[inPairs(cell::displayPoints, point)]);
    for (int field = 0; field < visualizerCount; ++field)
        add(sistema[cell::formatPointerPrefix], {}, u'_' + decimal(field));
    return operands;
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
