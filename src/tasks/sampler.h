#pragma once

#include "model/configuration/chip_timers.h"

/// Those that the chip has the timers for.
QList<Sampler> offeredSamplers(const Sistema61 &sistema);
QString samplerName(Sampler sampler); ///< "SOBREFLUJO TIM"

/// Its name and what it works with: "SOBREFLUJO TIM1", "RETARDO BUS=>100".
QString samplerCaption(const Sistema61 &sistema);

struct SamplerChoice {
    Sampler sampler = Sampler::None;
    /// The timer of an overflow, the channel of a compare (empty: there is just one), a pin ("D4",
    /// "IRQ"), a device, bus cycles, a routine, or the rate of the time base.
    QString argument = {};
    int timeBaseDivider = 0; ///< 0 to 7, that gives this rate
};

/// Lets a timer pace the fast group, and releases the one that did. False: whoever else uses it
/// needs it as it is, and nothing changed.
bool takeTimer(Sistema61 &sistema, const SamplerChoice &choice);
inline constexpr QStringView samplersTimerInUse =
    u"El Temporizador o su Canal ya Tiene Otro Uso. Desactívelo Antes, o Elija Otro Muestreador";

/// Stores the sampler too.
bool setSampler(Sistema61 &sistema, const SamplerChoice &choice);
