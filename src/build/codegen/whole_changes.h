#pragma once

#include "build/codegen/known_values.h"
#include "build/codegen/segment_code.h"

#include <QStringList>

/// A block reads a variable, works on it and writes it back, or leaves that to one that goes on
/// with its result. What an interrupt has done to the same variable meanwhile would be lost, so it
/// waits for these few instructions. `shared` are the places that interrupts change, by the
/// operands of their instructions.
void keepChangesWhole(SegmentCode &code, const QStringList &shared, const SecondBytes &secondBytes);
