#pragma once

#include "build/resources/service_plan.h"
#include "model/program/pin_options.h"

/// What the timers and their channels do, for the user, for the sampler and for the fast tasks,
/// whose records get the counts that hold now. Figures:
///
///     timer1Divider    0 when the timer is off
///     timer1Modulo     0 when it runs free
///     timer1Paces      1 when the fast group goes by it, or 0
///     samplerCounts    of a turn, when a channel or a variable paces the fast group
///     samplerRest      256ths of a count that a turn is longer, or shorter
///     samplerStep      1, or -1: what they add up to
///     samplerLatency   counts that it takes to set the next time
///     channel0Paces    1 or 0; the channels of timer 2 are 2 and 3
///     channel0Task     counts from one call of its fast task to the next; 0 without one
void planTimers(ServicePlan &plan);

/// How often a timer calls the routine of its interrupt; 0: that is not known.
double callsOfSlot(const Sistema61 &sistema, int slot);
/// The next call would come before the task has ended.
bool isTooFastForTask(double hertz, double busFrequency);
/// The timers' interrupts take so long together, even if their routines hardly do anything, that
/// the fast group cannot keep its frequency.
bool leaveNoTime(const Sistema61 &sistema);

/// The software clocks of the time base.
void planClocks(ServicePlan &plan);

inline constexpr QStringView clockNeedsDivider = u"EL RELOJ NECESITA UN DIVISOR ENTRE 1 Y 255";
/// Of the clocks 2 to 7; 0: the clock does not run.
double dividerOfClock(const Sistema61 &sistema, int clock);
