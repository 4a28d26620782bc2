#pragma once

#include "build/resources/scan_groups.h"

#include <QList>
#include <QString>

#include <optional>

// Which scan group reads or writes a port. A group is named by its row.

/// The cell of the groups that lists the ports for the names of a row: inputs, edges or outputs.
constexpr int portListOf(int namesRow) {
    return namesRow == row::outputs ? group::outputPorts : group::inputPorts;
}

constexpr bool isGroupRow(int row) {
    return row >= row::fastGroup && row <= row::slowGroup;
}

/// In the place of a group that writes a port: a routine of the user's does, and a change reaches
/// the pin at once. So it is faster than all groups.
inline constexpr int byRoutine = row::fastGroup - 1;

/// The first of these groups that has a port in its list.
std::optional<int> groupWithPort(const Sistema61 &sistema, int list, const QString &port,
                                 const QList<int> &groups);

/// The group itself, or where it does not run the slowest that does.
int runningGroupFor(const Sistema61 &sistema, int group);
