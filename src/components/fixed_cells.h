#pragma once

#include "components/pasting.h"

// Records that name their own cell: the settings of a peripheral, and the system's resources.

/// Writes a setting. What a scan group serves is merged with what the groups serve already.
void writeFixedCell(Pasting &paste, Cell place, const QString &text);

/// The name that the record's cell holds; an empty one gets the record's.
QString linkedName(Pasting &paste, const Registroconfiguracion &record);
