#pragma once

#include "model/configuration/sistema61.h"

/// Rows of the groups of tasks, the fastest first.
inline constexpr int scanGroups[] = {row::fastGroup, row::normalGroup, row::slowGroup};

/// The texts that the scan groups hold in the same cell, the fast group's first.
inline QString ofAllGroups(const Sistema61 &sistema, int cell) {
    QString text;
    for (const int group : scanGroups)
        text += sistema.Interfaz(cell, group);
    return text;
}
