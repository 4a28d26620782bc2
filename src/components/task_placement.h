#pragma once

#include "components/pasting.h"

/// Where the rows of a block go.
struct BlockPlace {
    int segment;
    QString name;
    std::optional<int> row = {}; ///< none: behind those that the segment has
};

/// The task of its name, or else the place where it stood in its own program; without one there, a
/// new one.
std::optional<BlockPlace> placeOfTask(Pasting &paste, const Registroconfiguracion &record);
