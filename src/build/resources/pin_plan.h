#pragma once

#include "build/resources/service_plan.h"

/// Claims the pins that have names, and those that the sampler, the supply's watch and the tracer
/// use. Figures, masks for each port: negatedInputsA, negatedOutputsA, outputsAtOneA; and for the
/// services to mark, serviceOutputsA, which they drive, and busPinsA, whose direction they change.
void planPins(ServicePlan &plan);

/// Some scan group, or the user's own routine, reads or writes the port with this number.
bool isScannedInput(const Sistema61 &sistema, int port);
bool isScannedOutput(const Sistema61 &sistema, int port);

inline constexpr QStringView needsScannedPort =
    u"LOS FLANCOS Y LOS PINES NEGADOS NECESITAN UN GRUPO QUE BARRA SU PUERTO";
