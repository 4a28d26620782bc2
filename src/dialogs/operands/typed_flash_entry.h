#pragma once

#include "names/memory.h"

struct Workbench;

/// Adds or changes the flash vector, or the external address, whose name was typed into a dialog.
/// Without a name there is nothing to do. False: the user has been told why it cannot be stored.
bool storeTypedFlashEntry(Workbench &workbench, MemoryListed kind, const QString &typed,
                          const QString &data);
