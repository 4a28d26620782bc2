#pragma once

#include "components/pasting.h"

/// Gives a new flag the bit that its record names, or a free one, of the variable that the record
/// refers to, or of one that the user chooses. Answers how blocks name it.
QString declareFlag(Pasting &paste, const Registroconfiguracion &record, const QString &name);
