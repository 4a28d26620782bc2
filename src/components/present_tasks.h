#pragma once

#include "components/pasting.h"

// What the program had of a component's tasks before the paste. Blocks that came once more would do
// their work twice in each turn.

/// Whether the blocks of a task stand together in one that the program has, whichever its name and
/// its group. Then they don't come again, and what the user has to know of that is noted.
bool isTaskHere(Pasting &paste, const ComponentBlock &task, const TextTable &rows);

/// Tasks that have half of its blocks, or its name and work on the same things: likely those of
/// another version.
QStringList otherVersionsOf(const Pasting &paste, const ComponentBlock &task,
                            const TextTable &rows);

/// Tasks named as in the component that have all of its blocks and some more.
QStringList tasksWithMoreBlocks(const Pasting &paste);
