#pragma once

#include "components/pasting.h"

/// Where the rows of a block go.
struct BlockPlace {
    int segment;
    QString name;
    std::optional<int> row = {}; ///< none: behind those that the segment has
};

/// Notes where the program has the component's tasks, so that the others find their places between
/// them.
void findTasks(Pasting &paste);

/// The task of its name, or else the place where it stood in its own program; without one there, a
/// new one. It runs behind the tasks that it follows in the component, and before those that follow
/// it: if need be, in the sheet of one of them.
std::optional<BlockPlace> placeOfTask(Pasting &paste, const Registroconfiguracion &task);
