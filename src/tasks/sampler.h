#pragma once

#include "model/configuration/sistema61.h"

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

/// Those that the chip has the timers for.
QList<Sampler> offeredSamplers(const Sistema61 &sistema);
QString samplerName(Sampler sampler); ///< "SOBREFLUJO TIM"

Sampler presentSampler(const Sistema61 &sistema);
/// Its name and what it works with: "SOBREFLUJO TIM1", "RETARDO BUS=>100".
QString samplerCaption(const Sistema61 &sistema);

struct SamplerChoice {
    Sampler sampler = Sampler::None;
    /// The timer of an overflow, the channel of a compare (empty: there is just one), a pin ("D4",
    /// "IRQ"), a device, bus cycles, a routine, or the rate of the time base.
    QString argument = {};
    int timeBaseDivider = 0; ///< 0 to 7, that gives this rate
};

/// Stores the sampler and claims or releases the timers.
void setSampler(Sistema61 &sistema, const SamplerChoice &choice);
