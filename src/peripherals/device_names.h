#pragma once

class Programa61;
class Sistema61;
class UndoRing;

/// Carries the new names of pins, flags, clocks and the registers of devices into the blocks and
/// the settings that use them. A name that has only moved, say to another pin, is left to its
/// blocks, and so is one that was taken away or replaced by a name in use.
void followRenamings(const Sistema61 &before, Sistema61 &sistema, Programa61 &programa,
                     UndoRing &undo);
