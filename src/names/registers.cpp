#include "names/registers.h"

#include "build/resources/ports.h"
#include "names/in_use.h"

namespace {

/// Names that stand for two registers, that of the receiver and that of the transmitter.
QStringList inBothDirections(const Sistema61 &sistema, std::initializer_list<int> cells) {
    QStringList names;
    for (const int cell : cells)
        for (const QString &direction : {u"_RXD"_s, u"_TXD"_s})
            names += systemNamesIn(sistema, {Cell{cell, row::serialPort}}, direction);
    return names;
}

QStringList serialPortRegisters(const Sistema61 &sistema) {
    constexpr int firstModeWithoutFrames = 4;
    const auto counters = {20, 23};
    const auto frameFields = {26, 27, 28}; // count of data, function, address

    QStringList names = inBothDirections(sistema, {cell::serialCounter.cell})
                        + systemNamesIn(sistema, row::serialPort, counters);
    if (number(ofAllGroups(sistema, group::serialPort)) < firstModeWithoutFrames)
        names += inBothDirections(sistema, frameFields);
    return names;
}

QStringList timerRegisters(const Sistema61 &sistema, int row) {
    const auto counterAndModulo = {2, 3, 4, 5};
    QStringList names = systemNamesIn(sistema, row, counterAndModulo);
    for (const TimerChannelCells &channel : timerChannelCells)
        if (usesChannel(sistema, row, channel))
            names << systemNamesIn(sistema, row, {channel.high, channel.low})
                  << systemNamesIn(sistema, {Cell{channel.event, row}}, u"_CTRL"_s);
    return names;
}

} // namespace

QStringList Listaregistros(const Sistema61 &sistema) {
    QStringList names{
        u"[[A]].[_ACUMULADOR_]"_s, u"[[X]].[_INDICE_BAJO_]"_s, u"[[H]].[_INDICE_ALTO_]"_s,
        u"[[D]].[_INDICE_HX_]"_s,  u"[REG_1_INTERNO]"_s,       u"[REG_2_INTERNO]"_s,
        u"[REG_3_INTERNO]"_s,      u"[REG_4_INTERNO]"_s,       u"[ RESET_FLAGS ]"_s};
    int ports = 0;
    while (ports < portCount && !sistema[inPairs(cell::portSuffixes, ports)].isEmpty())
        ++ports;
    // These have a port more than the configuration has cells for.
    if (sistema[cell::chip] == u"68HC908GT60" || sistema[cell::chip] == u"68HC908GB60")
        ++ports;
    for (int port = 0; port < ports; ++port)
        names += u"[PUERTO_%1]"_s.arg(QChar(u'A' + port));
    return names;
}

QStringList Listaperifericos(const Sistema61 &sistema) {
    QStringList names;
    if (usesSerialPort(sistema))
        names += serialPortRegisters(sistema);
    if (ofAllGroups(sistema, group::communication).contains(u'C')) {
        const auto counters = {20, 21, 22};
        names += systemNamesIn(sistema, row::secondSerialPort, counters);
    }
    if (usesDisplay(sistema) && !sistema[cell::firstDisplayFormat].isEmpty()) {
        names += systemNamesIn(sistema, {cell::formatPointer, cell::displayCounter});
        if (!decimalPoints(sistema).isEmpty())
            names += u"[PUNTOS_DISPLAY]"_s;
    }
    for (const int row : {row::timers, row::timers + 1})
        if (usesTimer(sistema, row))
            names += timerRegisters(sistema, row);
    return names;
}
