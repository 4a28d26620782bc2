#pragma once

#include "components/pasting.h"

// Records that name their own cell: the settings of a peripheral, and the system's resources.

/// What a setting says in this program.
QString textOfSetting(const Pasting &paste, const Registroconfiguracion &record);

/// Writes a setting. What a scan group serves is merged with what the groups serve already.
void writeFixedCell(Pasting &paste, Cell place, const QString &text);

/// The name that the record's cell holds; an empty one gets the record's.
QString linkedName(Pasting &paste, const Registroconfiguracion &record);
