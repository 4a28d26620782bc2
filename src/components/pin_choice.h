#pragma once

#include "components/pasting.h"

// Which pin of the program a name of the component gets.

/// The pin that it had in its own program, or where that has gone in this one. -1: none.
int ownPinOf(const Pasting &paste, const Registroconfiguracion &name);

/// Where a new name goes: to its own pin, or to one that the user picks, when this chip lacks that,
/// when the program uses it in another way, and when he wants a name of his own where the pin has
/// one. Cell -1: he has picked none.
Cell choosePlace(const Pasting &paste, const Registroconfiguracion &record, const QString &name);

/// The program has something else there, so that the name has been given another pin.
bool isTakenFrom(const Pasting &paste, const Registroconfiguracion &name, int pin);
