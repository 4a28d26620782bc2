#pragma once

#include "model/configuration/sistema61.h"

#include <QStringList>

/// "A0", "A1" ... "B0" ...: the ports follow each other up to the first that the chip lacks.
QStringList pinNames(const Sistema61 &sistema);

/// Lists the pins of the chip, names them on the page of the pins, and works out which ports each
/// task group reads and writes.
void Conformapuertos(Sistema61 &sistema);

/// Captions of the converter channels that the chip has.
void Conformaanalogos(Sistema61 &sistema);

/// Lists the ports whose inputs a group of tasks filters.
Cell filteredPortsOf(int groupRow);
