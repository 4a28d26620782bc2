#pragma once

#include "build/resources/timer_plan.h"

#include <array>

/// The clocks that a scan group counts, each dividing the one before it, and the square pulses and
/// ticks that follow one of them. Clocks and pulses count from 1; their lists begin with the first.
struct TimeBaseSettings {
    int group = 0;
    std::array<QString, clockCount> clocks = {};
    std::array<int, clockCount> divisors = {}; ///< 0: not in use; the first clock has none
    int clockOfPulses = 0;                     ///< 0: there are no pulses
    std::array<QString, pulseCount> pulses = {}, ticks = {};
    QString clockRegister = {}, counterPrefix = {}, pulseRegister = {}, tickRegister = {};

    /// What the pulses can follow: nothing, and the clocks up to the first one without a name.
    QStringList pulseSources() const;
};

TimeBaseSettings readTimeBase(const Sistema61 &sistema);
/// Names are stored in capitals.
void writeTimeBase(Sistema61 &sistema, const TimeBaseSettings &timeBase);

/// The divisors that a clock may take, and what each would make of it.
struct DivisorList {
    QList<int> divisors = {};
    QStringList captions = {}; ///< "10.000 Hertz...    0.100 Seg...    Div =  10"
};
/// For a clock behind one of `frequency` hertz. The divisor that it has is among them.
DivisorList Listadivisores(float frequency, int present);

/// How fast clocks and pulses run, in words.
struct TimeBaseRates {
    std::array<DivisorList, clockCount> choices = {};
    /// "  ( 0.200 Seg. )"; empty when it is not known.
    std::array<QString, pulseCount> pulsePeriods = {};
};
TimeBaseRates ratesOf(const Sistema61 &sistema, const TimeBaseSettings &timeBase);
