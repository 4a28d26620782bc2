#pragma once

#include <QHash>
#include <QString>

#include <array>

/// The real operand behind every name of the program and of the libraries.
using AliasTable = QHash<QString, QString>;

/// For each slot of the scan, normal slots first, the two-digit numbers of the tasks that run in
/// it.
using TaskGroups = std::array<QString, 64>;

/// The variables that a running target can show.
struct TraceMap {
    QString text; ///< "||", slot, kind, "=", name, "//", source, "_" ...; "X" when there is none
    int count = 0;
};

/// Worked out by every compile; tracing and value editing read it afterwards.
struct Prepared {
    AliasTable aliases;
    TaskGroups tasks;
    TraceMap trace;
    QString interrupts, configurationError;
};
