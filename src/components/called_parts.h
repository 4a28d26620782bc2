#pragma once

#include <QList>
#include <QString>

#include <optional>

class Sistema61;
struct Cell;
struct ProgramDocument;

// Routines, modules and sequences go into a component whole. A part is known by its first segment.

/// Where the name of a routine or a module stands.
Cell nameCellOf(int routine);
std::optional<int> routineNamed(const Sistema61 &sistema, const QString &name);

/// The routines, modules and sequences that the blocks of a segment call or change.
QList<int> partsCalledIn(const ProgramDocument &source, int segment);

/// All that a part calls, and itself at last: each stands behind what it calls.
QList<int> partsInOrder(const ProgramDocument &source, int part);

/// The part, and those that it calls while they call it in turn: none of them can go into a
/// component before the others.
QList<int> partsBoundTo(const ProgramDocument &source, int part);
