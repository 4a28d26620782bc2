#pragma once

#include "model/configuration/sistema61.h"

#include <QStringList>

/// The places that the display's formats take their numbers from. Lays the formats out first.
QStringList Listavisualizadores(Sistema61 &sistema);

/// "[03] TEMP ###": every format with its number, also those whose place is free.
QStringList Listaformatos(const Sistema61 &sistema);
/// "[FORMATO_3]": the formats in use, as the tables that they are in ROM.
QStringList formatTables(const Sistema61 &sistema);
