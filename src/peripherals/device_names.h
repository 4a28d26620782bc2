#pragma once

#include "model/configuration/sistema61.h"

#include <QList>

struct BuildContext;
class UndoRing;

// The names that things got in a change of the configuration are carried into the blocks and the
// settings that use them. A name that has only moved, say to another pin, is left to its blocks,
// and so is one that was taken away or replaced by a name in use.

/// Those of clocks, pulses, sequences, states, routines, the registers of devices, and the texts of
/// formats.
void followSystemNames(const Sistema61 &before, const BuildContext &build, UndoRing &undo);
/// Those of pins and flags, and of clocks and pulses that have moved, too: what the steps of a
/// dialog have made of them, as new_names.h tells. A name that blocks have already was another
/// pin's, which has lost it: two signals would become one. Answers the first configuration with the
/// names by which the blocks know its clocks now.
Sistema61 followRenamings(const QList<Sistema61> &steps, const BuildContext &build, UndoRing &undo);
