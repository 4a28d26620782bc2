#pragma once

#include "build/resources/scan_groups.h"
#include "names/listing.h"
#include "platform/numbers.h"

// What the program uses of the chip: only that has names to offer.

inline bool usesClocks(const Sistema61 &sistema) {
    return !ofAllGroups(sistema, group::timing).isEmpty();
}

inline bool usesPulses(const Sistema61 &sistema) {
    double sum = 0;
    for (const int row : scanGroups)
        sum += number(sistema.Interfaz(group::timing, row));
    return sum > 0;
}

inline bool usesDisplay(const Sistema61 &sistema) {
    return someGroupServes(sistema, group::display);
}

inline bool usesDisplayTexts(const Sistema61 &sistema) {
    return sistema[cell::displayTextsUsed] == u"1";
}

inline bool usesSerialPort(const Sistema61 &sistema) {
    return !ofAllGroups(sistema, group::serialPort).isEmpty();
}

inline bool usesSynchronousPort(const Sistema61 &sistema) {
    return sistema[cell::allCommunication].contains(u'S');
}

inline bool usesSecondSerialPort(const Sistema61 &sistema) {
    return ofAllGroups(sistema, group::communication).contains(u'C')
           && number(sistema[cell::serial2Mode]) > 0;
}

inline bool usesI2cPort(const Sistema61 &sistema) {
    return ofAllGroups(sistema, group::communication).contains(u'I')
           && number(sistema[cell::i2cMode]) > 0;
}

inline bool usesSoftwareI2c(const Sistema61 &sistema) {
    return !sistema[cell::softwareI2cData].isEmpty() && !sistema[cell::softwareI2cClock].isEmpty();
}

inline bool usesTimer(const Sistema61 &sistema, int row) {
    return !sistema.Interfaz(timer::frequency, row).isEmpty();
}

/// The cells of a timer's channel in the row of its timer.
inline constexpr struct TimerChannelCells {
    int high, low;              ///< names of its register
    int event, maximum, toggle; ///< names of its flags
    int mode;                   ///< 0: off
} timerChannelCells[] = {{11, 12, 13, 14, 15, 20}, {22, 23, 24, 25, 26, 31}};

inline bool usesChannel(const Sistema61 &sistema, int row, const TimerChannelCells &channel) {
    return number(sistema.Interfaz(channel.mode, row)) > 0;
}

/// The names of the display's decimal points, the even ones first.
inline QStringList decimalPoints(const Sistema61 &sistema) {
    const auto points = {25, 26, 27, 28};
    return systemNamesIn(sistema, row::display, points)
           + systemNamesIn(sistema, row::display + 1, points);
}
