#pragma once

#include "model/configuration/sistema61.h"

#include <QList>
#include <QMap>

class Programa61;

struct TimerChannelSettings {
    enum class Mode {
        Unknown = -1, ///< its cells fit no mode, and stay as they are
        Off,
        Pwm,
        InversePwm,
        Compare,
        CompareToggles,
        CompareClears,
        CompareSets,
        CaptureRising,
        CaptureFalling,
        CaptureBoth
    };

    QString pin = {}; ///< "D4"; only told
    Mode mode = Mode::Off;
    QString registerName = {}, eventFlag = {}, maximumFlag = {}, toggleFlag = {};
};

/// One of the chip's timers. The name of a register stands for its two bytes, NAMEH and NAMEL.
struct TimerSettings {
    enum class Mode { Off, Sampler, Free, Limited };

    int number = 1;
    Mode mode = Mode::Off;
    int base = 0;           ///< position in baseFrequencies(); -1: a divider that the chip lacks
    QString frequency = {}; ///< hertz; that of a sampler is the fast group's
    QString counts = {};    ///< in a period, as it was read; empty without a frequency
    QString counterName = {}, moduloName = {};
    QString overflowFlag = {}, pauseFlag = {}, resetFlag = {};
    bool buffered = false;
    QList<TimerChannelSettings> channels = {};
};

/// Those that the chip has. They need the frequency of the bus.
QList<TimerSettings> readTimers(const Sistema61 &sistema);
/// It makes no timer the sampler: that is for `setSampler`.
void writeTimer(Sistema61 &sistema, const TimerSettings &settings);

/// What the figures depend on that the user has worked out in counts, by the numbers of the timers.
struct TimerCounts {
    QMap<int, QString> inPeriod; ///< of those that modulate pulses
    QMap<int, QString> inSecond;
};
TimerCounts timerCounts(const Sistema61 &sistema);
/// Those with whose registers blocks measure times, or set them.
QList<int> timersOfTimes(const Sistema61 &sistema, const Programa61 &programa);
/// How often a second the timer counts that many: the hertz of its pulses, to two decimals.
QString periodsPerSecond(const Sistema61 &sistema, int timer, const QString &counts);

/// In hertz: 0 for none, then the bus divided by 1, 2, 4 ... 64.
QStringList baseFrequencies(const Sistema61 &sistema);
