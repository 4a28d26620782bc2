#pragma once

#include "project/import_selection.h"

/// Tasks that run before one that they follow in the other program, where one of the two has come
/// and it matters to their blocks: "PARO, Detrás de LAVADO".
QStringList tasksInOtherOrder(const Import &import, const ProgramDocument &program);

/// Tasks that have come beside one of the program's with the same blocks, as after a change of its
/// name or its group: "LLENADO y LLENAR".
QStringList tasksTwice(const Import &import, const ProgramDocument &program);
