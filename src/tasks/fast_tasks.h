#pragma once

#include "model/configuration/tareaveloz.h"
#include "tasks/service_routines.h"

// Fast tasks run in the interrupts of the timers, beside the scan groups. Each has one of the
// slots of `Tareaveloz`.

/// Whether the chip has the timer and the channel of a slot. The time base is not a timer.
bool hasTimerFor(const Sistema61 &sistema, int slot);

struct TimerCount {
    int prescaler = 1, modulo = 0;
    bool operator==(const TimerCount &) const = default;
};
/// The smallest prescaler with which one period takes fewer counts than `limit`, if any does.
std::optional<TimerCount> Calculaprescaler(const Sistema61 &sistema, const QString &frequency,
                                           int limit);

struct FastTaskWish {
    QString frequency; ///< hertz
    bool fromCounter = false;
    ServiceRoutine routine;
    bool resetsTimer = false; ///< the user knows that it is set up
};
enum class FastTaskResult {
    Declared,
    NoSuchInterrupt,
    NoRoomForRoutine,
    BadFrequency,
    TimerPaces,
    TimerInUse, ///< its channel, or the timer at another frequency
    TimerIsSet  ///< for another frequency, though nobody is known to need it: see resetsTimer
};

/// Sets the slot's timer up and lets the routine serve it. When refused, nothing changed. Tasks on
/// one timer share its prescaler: the finest that one of them asks for. A timer that works for
/// others too stays as it is.
FastTaskResult declareFastTask(Sistema61 &sistema, int slot, const FastTaskWish &wish);

/// Those that were not there before came from another program, where their timer had other work:
/// they are declared as the user would do it here, as far as that goes.
void declareNewFastTasks(Sistema61 &sistema, const Sistema61 &before);

/// Frees slot and interrupt. The timer's settings and the routine stay.
void removeFastTask(Sistema61 &sistema, int slot);
