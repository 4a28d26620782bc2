#pragma once

#include "source_lines.h"

/// The catalogue of the devices: one line for each, with everything that the sheets and the palette
/// need to draw it. blocks/devices.txt tells how the source is written.
QStringList writeOutDevices(const PlacedLines &lines, Faults &faults);
