#pragma once

#include "build/codegen/code_writer.h"
#include "build/codegen/program_flow.h"

/// A clock ticks for one turn of the scan group that runs the time base. This tells the template
/// who else reads the clocks: the ticks are kept for them until their own turn begins. Fails at the
/// first timer that would miss ticks all the same, since its clock is faster than its task.
std::optional<CompileFailure> markClockReaders(BuildContext &context);

/// This clock, "4,CLOCK_", or the tick of a pulse, "0,PTICKS_", can come more than once in a turn
/// of one of these groups, or between two calls by a timer's interrupt, and they see one tick.
bool isTooFastFor(Runners runners, const Sistema61 &sistema, const QString &bit);

/// By more than a timer strays, which divides the bus clock by whole numbers.
inline bool isSlower(double perSecond, double other) {
    constexpr double nearly = 0.98;
    return perSecond < other * nearly;
}

/// How often timers call the routine of their interrupt, the slowest of them; 0: that is not known.
double callsInSecond(const Sistema61 &sistema, Runners runners);

/// The flag of the start lasts for one turn of the normal group, in which most slow tasks do not
/// come. `slowStart` tells the template whether one of them reads it: 1, or 0.
void markStartReaders(BuildContext &context);
