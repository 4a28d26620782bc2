#pragma once

#include "components/pasting.h"

// What the program had of a component's tasks before the paste. Blocks that came once more would do
// their work twice in each turn.

/// The sheet that a task had in its own program. None: it goes where the cursor is.
std::optional<int> ownSheet(const Pasting &paste, const ComponentBlock &block);

/// Where the lines of a task stand together.
struct TaskPlace {
    int segment;
    qsizetype line, count;
};
/// In the order in which they run, one for each sheet that has them, whichever its name and its
/// group.
QList<TaskPlace> placesOfTask(const Pasting &paste, const Programa61 &programa,
                              const ComponentBlock &task, const TextTable &rows);

/// Whether the blocks of a task stand together in one that the program has, whichever its name and
/// its group. Then they don't come again, and what the user has to know of that is noted.
bool isTaskHere(Pasting &paste, const ComponentBlock &task, const TextTable &rows);

/// Tasks with a line that does the work of one that comes to this sheet, which is then done twice:
/// likely those of another version.
QStringList tasksWithSameWork(const Pasting &paste, int sheet, const TextTable &rows);

/// Tasks named as in the component that have all of its lines and some more.
QStringList tasksWithMoreLines(const Pasting &paste);
