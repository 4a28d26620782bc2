#pragma once

#include "components/pasting.h"

// Which scan group reads or writes the port of a name that is pasted.

/// Answers the group that serves the name. Several may read a port, each for its own tasks, but
/// who writes one stays the same.
int servePort(Pasting &paste, Cell name, const Registroconfiguracion *pin, bool isNew);

/// Puts the port of a pin, "PORTB3_B3", into a scan group's list of ports.
void scanPortOf(Sistema61 &sistema, const QString &pin, Cell list);
