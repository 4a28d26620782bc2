#pragma once

#include <optional>

struct Workbench;

// The menu of the scan groups: their frequencies, their tasks, and the sampler.

/// For the project tree, with the fast tasks of the timers.
void editTaskGroups(Workbench &workbench);

/// For a dialog that asks which group serves its device: the groups head the menu. Answers the one
/// that was picked, `noGroup` to `slowGroup`. The other items change the groups at once, so their
/// captions may be others afterwards.
std::optional<int> chooseScanGroup(Workbench &workbench);
