#include "build/resources/clocks.h"
#include "build/resources/ports.h"
#include "model/program/pin_options.h"
#include "names/in_use.h"
#include "names/registers.h"

namespace {

const QStringList keyboardRegisters{u"[CTRL_KEYB]"_s, u"[REG_KEYB]"_s};

QString addressOf(const Sistema61 &sistema, Cell ofFirstPort, const Port &port) {
    return sistema.Interfaz(ofFirstPort.cell + port.number, ofFirstPort.row);
}

QString portRegister(const QString &prefix, const Port &port) {
    return bracketed(prefix + u'_' + port.suffix);
}

/// Direction and pull-ups. The bits of a register beyond the direct page cannot be reached.
QStringList portControls(const Sistema61 &sistema, const Port &port, const QString &direction,
                         const QString &pullUps) {
    constexpr int directPage = 0x100, addressBits = 16;
    QStringList names;
    if (!addressOf(sistema, cell::directionAddress, port).isEmpty())
        names += portRegister(direction, port);
    const QString address = addressOf(sistema, cell::pullUpAddress, port);
    if (!address.isEmpty() && twosComplement(hexadecimalNumber(address), addressBits) < directPage)
        names += portRegister(pullUps, port);
    return names;
}

QStringList bytesWithFlags(const Sistema61 &sistema) {
    const QString temporary = sistema[cell::temporaryRegisterPrefix];
    QStringList names{bracketed(temporary + u'0'), bracketed(temporary + u'1'), u"[IRQ_CTRL]"_s,
                      u"[TMB_CTRL]"_s};
    names += keyboardRegisters;
    for (const Port &port : portsOf(sistema)) {
        if (!addressOf(sistema, cell::portAddress, port).isEmpty())
            names += portRegister(u"PORT"_s, port);
        names += portControls(sistema, port, sistema[cell::directionPrefix],
                              sistema[cell::pullUpPrefix]);
    }
    return names;
}

QStringList portBytes(const Sistema61 &sistema) {
    QStringList names;
    for (const Port &port : portsOf(sistema)) {
        for (const PortImage &image : imagesOf(sistema, port))
            names += bracketed(image.name);
        if (!port.pins.isEmpty())
            names += portControls(sistema, port, u"DDR"_s, u"PUEP"_s);
    }
    return names;
}

QStringList timeBytes(const Sistema61 &sistema) {
    constexpr int tickCount = 8;
    QStringList names;
    if (usesPulses(sistema)) {
        names += systemNamesIn(sistema, {cell::pulseRegister});
        bool hasTicks = false;
        for (int tick = 0; tick < tickCount; ++tick)
            hasTicks |= !sistema[inPairs(cell::ticks, tick)].isEmpty();
        if (hasTicks)
            names += bracketed(sistema[cell::tickRegister]);
    }
    if (usesClocks(sistema)) {
        names += systemNamesIn(sistema, {cell::clockRegister});
        for (int clock = 2; clock <= clockCount; ++clock)
            if (const QString counter = counterOfClock(sistema, clock); !counter.isEmpty())
                names += bracketed(counter);
    }
    return names;
}

QStringList stateRegisters(const Sistema61 &sistema) {
    QStringList names;
    if (!sistema.Interface(0, 0).isEmpty())
        for (const QString &sequence :
             namesPastGaps(sistema, {group::sequences, row::fastGroup}, Sistema61::sequenceCount))
            names += bracketed(sistema[cell::stateRegisterPrefix] + u'_' + sequence);
    return names;
}

QStringList systemVariables(const Sistema61 &sistema) {
    constexpr int pageWithoutBuffer = 128;
    const auto synchronousRegisters = {0, 15, 16, 22, 23};
    const auto secondSerialRegisters = {10, 11, 12, 13, 14, 15, 16, 20, 21, 22};
    const auto i2cRegisters = {3, 4, 5, 6, 7, 8, 11, 14};

    QStringList names = portBytes(sistema) + timeBytes(sistema);
    if (number(ofAllGroups(sistema, group::flash)) == 1)
        names += u"[ FLASH_CNT ]"_s;
    if (usesDisplayTexts(sistema))
        names += u"[ DIGTXT_IND ]"_s;
    names += stateRegisters(sistema);
    if (usesSynchronousPort(sistema))
        names += systemNamesIn(sistema, row::synchronousPort, synchronousRegisters);
    if (usesSynchronousPort(sistema) && !sistema[cell::spiClockPin].isEmpty())
        names += systemNamesIn(sistema, {cell::spiBitCounter});
    if (usesSoftwareI2c(sistema))
        names += systemNamesIn(sistema, {cell::softwareI2cControl, cell::softwareI2cPointer,
                                         cell::softwareI2cFarPointer});
    if (number(sistema[cell::flashPageLength]) < pageWithoutBuffer)
        names += u"[FLASH_BUFFER]"_s;
    if (usesSecondSerialPort(sistema)) {
        names += systemNamesIn(sistema, row::secondSerialPort, secondSerialRegisters);
        if (sistema[cell::serial2Check] == u"0")
            names += u"[SC2_SUMA]"_s;
    }
    if (sistema[cell::keyboardInterrupt] != u"__NOT_USED__")
        names += keyboardRegisters;
    if (usesI2cPort(sistema))
        names += systemNamesIn(sistema, row::i2cPort, i2cRegisters);
    return names;
}

} // namespace

QStringList Listavarsistema(const Sistema61 &sistema, SystemBytesListed which) {
    return which == SystemBytesListed::WithFlags ? bytesWithFlags(sistema)
                                                 : systemVariables(sistema);
}
