#pragma once

#include "components/pasting.h"

/// Gives a pin the name of an input, an edge or an output, and sees that a scan group serves its
/// port. A pin that has such a name keeps it, and the record takes that.
/// Where the component has several names for the pin, a new one waits.
BoundRecord declarePinName(Pasting &paste, const Registroconfiguracion &record,
                           const QString &name);
/// Gives those their pins: what was one switch in the component stays one, whichever of its names
/// the program has already.
void placeFollowingPinNames(Pasting &paste);

/// Where the pin of a bound name is in the program; -1: it has none.
int placeOfPin(const Pasting &paste, const Registroconfiguracion &name);

/// How the program has connected what has this name, where the component does it otherwise: "B0, y
/// en el Componente B0 Negado". Empty: alike, or elsewhere for want of the component's pin.
QString otherWiring(const Pasting &paste, const Registroconfiguracion &record, const QString &name);
