#pragma once

#include <QList>
#include <QMap>
#include <QString>

#include <optional>

struct Pasting;
struct ProgramDocument;
struct Registroconfiguracion;

// Blocks may go on from a variable into those behind it, which then have to stay there.

/// Tells for each variable of a program whether a block goes on from it.
QList<bool> joinedVariables(const ProgramDocument &source);

/// The variables of a component from which a block goes on, and those behind them, by their
/// records. Asked before these are bound; how many a block takes may depend on constants, which
/// the user may give other values.
QMap<int, int> joinedRecords(const Pasting &paste);

/// TOTAL_BAJO goes by the name that its word, TOTAL, has in the program. Nothing: it is no part of
/// one.
std::optional<QString> nameAfterItsWord(const Pasting &paste, const Registroconfiguracion &record);
