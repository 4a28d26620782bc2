#include "names/system_bits.h"

#include "names/in_use.h"

namespace {

/// A flag of the start-up has a twin, whose name has a word in front.
QStringList withTwin(const QString &flag, const QString &twin) {
    return flag.isEmpty() ? QStringList() : QStringList{bracketed(flag), bracketed(twin + flag)};
}

QStringList serialPortFlags(const Sistema61 &sistema) {
    const auto frameFlags = {21, 24}; // received, sent
    return systemNamesIn(sistema,
                         {cell::serialParityFlag, cell::serialNinthReceived, cell::serialNinthSent})
           << u"[COMFLAG]"_s << systemNamesIn(sistema, row::serialPort, frameFlags);
}

/// `vector`: the interrupt of channel 0; that of channel 1 is the next.
QStringList timerFlags(const Sistema61 &sistema, int row, int vector) {
    const auto overflowPauseAndRestart = {7, 8, 9};
    QStringList names = systemNamesIn(sistema, row, overflowPauseAndRestart);
    for (const TimerChannelCells &channel : timerChannelCells) {
        const QString routine = sistema.Interfaz(vector++, row::interruptVectors);
        if (!usesChannel(sistema, row, channel))
            continue;
        names += systemNamesIn(sistema, row, {channel.event});
        if (!routine.startsWith(u"__NO"))
            names += bracketed(sistema.Interfaz(channel.event, row) + u"_ENAB"_s);
        names += systemNamesIn(sistema, row, {channel.maximum, channel.toggle});
    }
    return names;
}

QStringList busFlags(const Sistema61 &sistema) {
    const auto synchronousFlags = {2, 3, 5, 6, 7, 8, 9, 10, 11, 12};
    const auto secondSerialFlags = {6, 7, 8};
    const auto i2cFlags = {9, 10, 12, 13, 15, 16, 17, 18, 19, 20, 21, 22};

    QStringList names;
    if (usesSynchronousPort(sistema))
        names += systemNamesIn(sistema, row::synchronousPort, synchronousFlags);
    if (usesSoftwareI2c(sistema))
        names += systemNamesIn(sistema, {cell::softwareI2cWrite, cell::softwareI2cRead});
    if (usesSecondSerialPort(sistema))
        names += systemNamesIn(sistema, row::secondSerialPort, secondSerialFlags);
    if (usesI2cPort(sistema))
        names += systemNamesIn(sistema, row::i2cPort, i2cFlags);
    return names;
}

} // namespace

QStringList Listatimsistema(const Sistema61 &sistema, TimesListed which) {
    constexpr int clockCount = 7, pulsesAndTicks = 16;
    QStringList names;
    for (int clock = 1; clock <= clockCount && usesClocks(sistema); ++clock)
        if (const QString name = sistema[inRows(cell::firstClock, clock - 1)]; !name.isEmpty())
            names += which == TimesListed::Flags ? bracketed(name)
                                                 : bracketed(name) + u" / "_s + decimal(clock);
    if (which == TimesListed::Flags && usesPulses(sistema))
        for (int i = 0; i < pulsesAndTicks; ++i)
            names += systemNamesIn(sistema, {inPairs(cell::squarePulses, i)});
    return names;
}

QStringList Listabolsistema(const Sistema61 &sistema) {
    constexpr struct { int row, firstVector; } timers[] = {{row::timers, 4}, {row::timers + 1, 7}};

    QStringList names = systemNamesIn(sistema, {cell::overflowBit})
                        + withTwin(sistema[cell::coldStartFlag], u"FRIO_"_s)
                        + withTwin(sistema[cell::lowVoltageFlag], u"PULSO_"_s);
    if (number(sistema.Interfaz(timer::timeBase, row::timers)) > 0)
        names << u"[ TBM_FLAG ]"_s << u"[ TBM_ACKN ]"_s;
    names += systemNamesIn(sistema, {cell::flashErasedBit, cell::flashWrittenBit});
    if (usesDisplayTexts(sistema))
        names += u"[ DIGTXT_FLG ]"_s;
    if (usesSerialPort(sistema))
        names += serialPortFlags(sistema);
    if (usesDisplay(sistema))
        names += decimalPoints(sistema);
    for (const auto &[row, firstVector] : timers)
        if (usesTimer(sistema, row))
            names += timerFlags(sistema, row, firstVector);
    return names + busFlags(sistema);
}
