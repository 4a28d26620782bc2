#pragma once

#include "components/pasting.h"

/// Whether a task of a component has to run behind another one. Those of a group keep the order of
/// their program; where two programs had theirs at the same place, the one that was added later
/// comes later.
bool isBehind(const Registroconfiguracion &task, const Registroconfiguracion &other);

/// The tasks come first, in their order, so that those that need a new place get it behind each
/// other. The one for the cursor is the first of all: the others move the rows.
QList<ComponentBlock> inPastingOrder(const Pasting &paste);

/// Tasks that run before one that they follow in the component, and that one, where it matters to
/// their blocks.
QStringList tasksInOtherOrder(const Pasting &paste);
