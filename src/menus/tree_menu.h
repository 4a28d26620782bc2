#pragma once

#include <QString>

struct Workbench;

/// Pops up the menu of a node of the project tree, and does what the user chooses.
void Activar_Tipoproparbol(Workbench &workbench, const QString &key);
