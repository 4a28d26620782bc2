#pragma once

#include <QList>
#include <QMap>

struct Pasting;
struct ProgramDocument;

// Blocks may go on from a variable into those behind it, which then have to stay there.

/// Tells for each variable of a program whether a block goes on from it.
QList<bool> joinedVariables(const ProgramDocument &source);

/// The variables of a component from which a block goes on, and those behind them, by their
/// records. Asked before these are bound.
QMap<int, int> joinedRecords(const Pasting &paste);
