#pragma once

#include "model/configuration/sistema61.h"
#include "platform/prompts.h"

inline constexpr double lowestOscillator = 100'000; ///< hertz
inline const QString oscillatorRule =
    QStringLiteral("Va desde 100000 Hertz: el Cristal, que Puede Ser Más Lento, se Escribe Aparte");

/// Works out bus clock, PLL and timer registers. Asks for the oscillator when it is missing; false:
/// the user gives none, and nothing changed.
bool Calculafrecuencias(Sistema61 &sistema, Prompts &prompts);
/// Only the bus clock, without a question: what reckons with it shall not wait for a build.
void updateBusFrequency(Sistema61 &sistema);
/// Also before the first build. 0: it cannot be known.
int busFrequencyOf(const Sistema61 &sistema);

/// The counter of a software clock, 2 to 7, as the blocks call it. Empty: the clock does not run,
/// or it is one of several without a name, whose counters nobody could tell apart.
QString counterOfClock(const Sistema61 &sistema, int clock);

/// Nearest time base that the clock allows, in hertz; stores its divider. Empty: none was asked
/// for.
QString Calculatbm(Sistema61 &sistema, const QString &frequency);

/// Nearest I2C rate that the bus clock allows, in hertz; stores it and its divider. An empty
/// frequency stands for the one that was asked for last.
QString Calculai2c(Sistema61 &sistema, const QString &frequency);
