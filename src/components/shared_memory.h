#pragma once

#include "components/archivocomponente.h"

class Sistema61;

/// What the new blocks of a component would share with blocks of another program, which happens to
/// have the same names: variables, arrays, flags and pins. Parts that bear or use a name which
/// `source` does not have are not from there. `source`: the program of the new ones.
QStringList sharedWithOtherPrograms(const Archivocomponente &before, const Archivocomponente &after,
                                    const Sistema61 &source);
