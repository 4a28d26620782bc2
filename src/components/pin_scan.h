#pragma once

#include "build/resources/ports.h"
#include "build/resources/scan_groups.h"

// Which scan group reads or writes a port. A group is named by its row.

/// The cell of the groups that lists the ports for the names of a row: inputs, edges or outputs.
constexpr int portListOf(int namesRow) {
    return namesRow == row::outputs ? group::outputPorts : group::inputPorts;
}

constexpr bool isGroupRow(int row) {
    return row >= row::fastGroup && row <= row::slowGroup;
}

/// The group itself, or where it does not run the slowest that does.
int runningGroupFor(const Sistema61 &sistema, int group);
