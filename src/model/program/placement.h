#pragma once

class Componentes62;
class Programa61;
class Sistema61;

/// What a click with a device or with the eraser did.
struct Placement {
    int row = 0;          ///< that the cursor takes; 0: the device can't start a line
    bool changed = false; ///< the state before it belongs into the undo ring
    bool refused = false; ///< a block that follows does not allow it: beep
    /// A block behind hung on the one that is gone, and has a temporary name until the user
    /// chooses.
    bool unlinked = false;
    bool operator==(const Placement &) const = default;
};

/// Places a device of the catalogue in the current segment: in the place of the block at `row` when
/// that has the same level, behind it when that has a lower one, before it when that has a higher
/// one. The row behind the segment's last one appends a block. `Componentes62::Eraser` takes the
/// block out, and those behind it on the line close the gap.
Placement Pega(Programa61 &programa, const Sistema61 &sistema, const Componentes62 &componentes,
               int device, int row, int level);

/// Places a device on a line of its own before the one with the block at `row`.
Placement insertLine(Programa61 &programa, const Sistema61 &sistema,
                     const Componentes62 &componentes, int device, int row);

/// Gives a program that Borra() has emptied the one block that every new program begins with.
/// False: the catalogue does not have it.
bool Pegardispositivo(Programa61 &programa, const Sistema61 &sistema,
                      const Componentes62 &componentes);
