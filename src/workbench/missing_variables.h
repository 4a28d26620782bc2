#pragma once

#include <QList>

struct ProgramDocument;
struct Workbench;

/// Names the variables that these rows of the open program use, and that only the program has in
/// which they worked before. With their lengths, and with those that a block uses as one together,
/// as they have to be declared.
QString textOnMissingVariables(const Workbench &workbench, const QList<int> &rows,
                               const ProgramDocument &origin);
