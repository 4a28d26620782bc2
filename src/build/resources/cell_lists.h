#pragma once

#include "model/configuration/sistema61.h"

/// Lists that stand two by two: one entry in a cell, the next one in the cell below it.
constexpr Cell inPairs(Cell first, int index) {
    return {first.cell + index / 2, first.row + index % 2};
}

inline constexpr int scanGroups[] = {row::fastGroup, row::normalGroup, row::slowGroup};

/// The texts that the scan groups hold in the same cell, the fast group's first.
inline QString ofAllGroups(const Sistema61 &sistema, int cell) {
    QString text;
    for (const int group : scanGroups)
        text += sistema.Interfaz(cell, group);
    return text;
}
