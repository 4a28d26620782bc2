#pragma once

#include "project/import_selection.h"

/// The parts of another program that can be taken over, group after group.
QList<ImportRow> importList(const ProgramDocument &other);
