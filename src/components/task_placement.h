#pragma once

#include "components/pasting.h"

/// Where the rows of a block go.
struct BlockPlace {
    int segment;
    QString name;
    std::optional<int> row = {}; ///< none: behind those that the segment has
};

/// The task that the program has for this one already, or else the place where it stood in its own
/// program; without one there, a new one.
std::optional<BlockPlace> placeOfTask(Pasting &paste, const Registroconfiguracion &record,
                                      const TextTable &rows);

/// Pasted a second time with the same names, the rows would do their work twice in each turn.
bool holdsRows(const Programa61 &programa, int segment, const TextTable &rows);

/// The segment is a task of that name, which was not given to it by the program, and has had blocks
/// before the paste.
bool isNamesake(const Pasting &paste, int segment, const QString &task);

/// The segment has half of the rows, or the blocks that came with the name of this task before.
bool holdsOtherVersion(const Pasting &paste, int segment, const QString &task,
                       const TextTable &rows);
