#pragma once

#include "platform/text.h"

#include <QString>

class Programa61;
class Sistema61;
class UndoRing;

// Blocks and constants have the number of the clock that they count by, "4,CLOCK_" and
// "25....[5 SEG.] / 4", which another program may have given to another clock.

/// A clock as another program can find it among its own.
struct CountedClock {
    QString name = {};  ///< empty: none
    double seconds = 0; ///< of a period; 0: it does not run

    static CountedClock in(const QString &operand, const Sistema61 &sistema);

    /// "5 SEG. = 5".
    static CountedClock parse(const QString &text);
    QString text() const;
};

/// Whether two times are meant to be the same: a crystal may give 1024 hertz for 1000. A clock that
/// does not run, with 0 seconds, may take any.
bool areAlike(double seconds, double others);

/// How long a clock takes, 1 to 7. 0: it does not run.
double secondsOfClock(const Sistema61 &sistema, int clock);

/// A bit that the time base sets again and again.
struct TimeBit {
    QString name;
    double seconds = 0; ///< from one time to the next
    int clock = 0;      ///< 0: a pulse or a tick
};
/// Those that run, also without a name.
QList<TimeBit> timeBits(const Sistema61 &sistema);

/// "1/10 SEG.", "PULSO_1.6SEG" or "0,5 SEG" in seconds. 0: the name tells no time, or one of
/// several parts, such as "1MIN30SEG".
double secondsToldBy(const QString &name);

/// Whether a block counts by this clock. One whose time is a constant may have another one beside
/// it, which it does not use.
bool isClockOfBlocks(const Sistema61 &sistema, const Programa61 &programa, int clock);
/// Whether a block or a constant counts by this clock.
bool isClockUsed(const Sistema61 &sistema, const Programa61 &programa, int clock);

/// Stands between the number of the clock that the pulses follow and its name.
inline const QString pulsesFromClock = u" Pulsos Desde Cada "_s;
/// The group that runs the clocks tells which one the pulses follow, with the name by which the
/// user chose it: "2 PULSOS DESDE CADA 1/10 SEG.". They go where that name has gone.
void followClockOfPulses(const Sistema61 &before, Sistema61 &sistema);

/// The user has given a clock another place, as when he puts one before it, since each divides the
/// one before. Who counts by it goes on with it. A constant still does when the clock was without a
/// name in between.
void followMovedClocks(const Sistema61 &before, Programa61 &programa, Sistema61 &sistema,
                       UndoRing &undo);

/// The group that runs the clocks has another pace than in `reference`: gives them divisors by
/// which they take as long as there, as far as there are any.
void keepTimesOfClocks(const Sistema61 &reference, Sistema61 &sistema);

/// Another program's clocks have taken the place of those that there were, or its pace. Who counts
/// by one goes on counting times that are as long.
void followReplacedClocks(const Sistema61 &before, Programa61 &programa, Sistema61 &sistema,
                          UndoRing &undo);

/// An operand, or the value of a constant, that counts by this clock in another program, as it has
/// to be in this one. A clock that is missing is added.
QString withOwnClock(Sistema61 &sistema, const QString &operand, const CountedClock &theirs);
