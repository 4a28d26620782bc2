#pragma once

#include "model/configuration/sistema61.h"

#include <QStringList>

// A group of tasks is named by its row: row::fastGroup, row::normalGroup, row::slowGroup.

/// "256  Hertz": the eight rates of the time-base module, none when the chip has no such module.
QStringList Listafrecuencias(const Sistema61 &sistema);

/// The tasks of a group. They are counted first, which gives a group that runs its first one.
QStringList Listatareas(Sistema61 &sistema, int groupRow);

/// "Grupo Ausente", "50 Hertz" ...: what the normal or the slow group can run at.
QStringList Listagrupostarea(const Sistema61 &sistema, int groupRow);

/// "0 Grupo Rápido" ...: the groups that run.
QStringList Listagrupos(const Sistema61 &sistema);
