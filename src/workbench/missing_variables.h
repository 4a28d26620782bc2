#pragma once

#include <QStringList>

class Sistema61;
struct ProgramDocument;
struct Workbench;

/// Names the variables that these rows of the open program use, and that only the program has in
/// which they worked before. With their lengths, and with those that a block uses as one together,
/// as they have to be declared.
QString textOnMissingVariables(const Workbench &workbench, const QList<int> &rows,
                               const ProgramDocument &origin);
/// The flags, too: their byte may have no free bit for them. In a register each has its own.
QStringList textsOnMissingFlags(const Workbench &workbench, const QList<int> &rows,
                                const Sistema61 &origin);
