#pragma once

#include "source_lines.h"

/// The burning script. Between "CODIGO name address" and "FIN" its source has assembler text, and
/// the library has the bytes of that.
QStringList writeOutBurningScript(const PlacedLines &lines, Faults &faults);
