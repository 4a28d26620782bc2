#pragma once

#include "model/configuration/sistema61.h"
#include "platform/numbers.h"
#include "platform/text.h"

// What the chip has that can pace a task. Its timers have the numbers 1 and 2.

/// 0: the chip has no such timer.
inline int channelsOfTimer(const Sistema61 &sistema, int timer) {
    constexpr int firstTimerParameter = 12;
    return wholeNumber(sistema.Parametros(firstTimerParameter + timer - 1));
}

inline bool hasTimeBaseModule(const Sistema61 &sistema) {
    constexpr int timeBaseParameter = 14;
    return sistema.Parametros(timeBaseParameter).startsWith(u"TBM");
}

/// One of the cells in `namespace timer`.
constexpr Cell timerCell(int cell, int timer) {
    return {cell, row::timers + timer - 1};
}

/// The timer counts the bus clock, divided by this.
inline double dividerOfTimer(const Sistema61 &sistema, int timer) {
    const double divider = number(sistema[timerCell(timer::prescaler, timer)]);
    return divider == 0 ? 1 : divider;
}

/// In the place of a timer's frequency: its overflow paces the fast group.
inline const QString pacingTimer = u"SYS"_s;
/// In the same place: it counts as far as it can, for its channels.
inline const QString freeRunningTimer = u"1"_s;

/// The event that starts each turn of the fast group. The numbers are stored with the program.
enum class Sampler {
    None,
    Overflow,
    CompareTimer1,
    CompareTimer2,
    VariableTimer1,
    VariableTimer2,
    RisingEdge,
    FallingEdge,
    Device,
    BusDelay,
    Subroutine,
    TimeBase
};

inline Sampler presentSampler(const Sistema61 &sistema) {
    return Sampler(wholeNumber(sistema[cell::sampler]));
}

/// What the sampler goes by: a channel, a pin, a routine.
inline QString argumentOfSampler(const Sistema61 &sistema) {
    const QStringView mark = u"=>";
    const QString &sampler = sistema[cell::sampler];
    const qsizetype found = sampler.indexOf(mark);
    return found < 0 ? QString() : sampler.sliced(found + mark.size());
}

/// An earlier sampler may have left its mark.
inline bool hasPacingMark(const Sistema61 &sistema, int timer) {
    return sistema[timerCell(timer::frequency, timer)] == pacingTimer;
}

/// The timer whose overflow, channel or counter the sampler goes by; 0: none.
inline int timerOfSampler(const Sistema61 &sistema) {
    switch (presentSampler(sistema)) {
    case Sampler::Overflow:
        return hasPacingMark(sistema, 2) ? 2 : 1;
    case Sampler::CompareTimer1:
    case Sampler::VariableTimer1:
        return 1;
    case Sampler::CompareTimer2:
    case Sampler::VariableTimer2:
        return 2;
    default:
        return 0;
    }
}

/// The overflow of the timer paces the fast group, so that it has that frequency.
inline bool pacesByOverflow(const Sistema61 &sistema, int timer) {
    return presentSampler(sistema) == Sampler::Overflow && timerOfSampler(sistema) == timer;
}
