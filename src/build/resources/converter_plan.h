#pragma once

#include "build/resources/service_plan.h"

/// The channels that the converter's service reads, one a turn. Figures:
///
///     converterGroup      row of the scan group that has the service; 0: none, or no channel
///     converterChannels   how many
///     converterScales     1 unless all deliver the bare reading as a byte
///     converterFields     1 when some may take their points from the flash
///     converterTurns      until each has delivered once
///     converterEntry0     the bytes that say what to do with the first of them, as converter.txt
///                         of the chip library reads them
void planConverter(ServicePlan &plan);
