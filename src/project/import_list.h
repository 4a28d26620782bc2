#pragma once

#include "project/import_selection.h"

/// The parts of another program that can be taken over, group after group.
QList<ImportRow> importList(const ProgramDocument &other);

/// Number of application tasks in the slots of a scan group.
int tasksInSlots(const QString &slotText);
