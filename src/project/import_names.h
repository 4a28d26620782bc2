#pragma once

#include "project/import_selection.h"

#include <QStringList>

struct NamedImport {
    Import import;
    /// In the tables that come, the states and constants that are something else in this program.
    QStringList otherThings;
};

/// The import, with settings that call the sequences of the other program and their states as they
/// will be called in this one: a table of states leads to the same ones.
NamedImport withNamesOfHere(Import import, const ProgramDocument &program);
