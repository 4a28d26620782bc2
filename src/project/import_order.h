#pragma once

#include "project/import_selection.h"

/// Tasks with a line that works before one that it follows in the other program, where one of the
/// two has come, in the rows `brought`, and it matters to them: "PARO, Detrás de LAVADO". Within
/// a task: "PARO_N, ORDEN en MANDO, Detrás de MARCHA_N, ORDEN".
QStringList tasksInOtherOrder(const Import &import, const ProgramDocument &program,
                              const QList<int> &brought);

/// Tasks that have come beside one of the program's with the same blocks, as after a change of its
/// name or its group: "LLENADO y LLENAR".
QStringList tasksTwice(const Import &import, const ProgramDocument &program);
