#pragma once

#include <QString>

struct Workbench;

/// Goes to a key of the project tree: the main window opens what stands behind it.
void Seleccionamenu(Workbench &workbench, const QString &key);
