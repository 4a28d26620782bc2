#pragma once

#include "project/import_selection.h"

#include <QStringList>

/// The names of routines and modules of different programs are alike when they are in capitals,
/// without a module's registers.
QString bareName(const QString &stored);

struct NamedImport {
    Import import;
    /// In the tables that come, the states and constants that are something else in this program.
    QStringList otherThings;
};

/// The import, with settings that call the sequences of the other program and their states as they
/// will be called in this one: a table of states leads to the same ones. Its formats fit the
/// display.
NamedImport withNamesOfHere(Import import, const ProgramDocument &program);
