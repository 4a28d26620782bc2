#pragma once

#include "model/configuration/sistema61.h"

#include <QStringList>

// What a block can call and has a sheet of its own. Each list ends at its first empty cell, so that
// a name's place in it is its number.

QStringList listedRoutines(const Sistema61 &sistema);
QStringList listedModules(const Sistema61 &sistema); ///< each with its registers, "ANN:PROMEDIO"
