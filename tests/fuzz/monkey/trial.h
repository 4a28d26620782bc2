#pragma once

#include <QString>

struct Workbench;

/// What came of building the open program and running it.
struct Trial {
    bool builds = false;
    bool runs = false; ///< to the end, on a chip that takes no fault
    QString finding;   ///< what no user can have meant; empty: nothing
};

/// Builds the open program and runs its image for a moment on a strict chip, while somebody plays
/// with the pins, each time in the same way.
Trial buildAndRun(Workbench &workbench);
