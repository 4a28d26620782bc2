#pragma once

#include <QString>

struct Workbench;

/// The menu of the right button for the current cell of the configuration grid. `clipboard`: the
/// text that is on it. False: nothing was chosen.
bool Activar_Tipofuncion(Workbench &workbench, const QString &clipboard);
