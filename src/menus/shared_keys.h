#pragma once

#include <Qt>

struct Workbench;

/// The keys that do the same on a sheet, in the palette and in the explorer. `key` is a `Qt::Key`.
void Teclas(Workbench &workbench, int key, Qt::KeyboardModifiers modifiers = {});
