#pragma once

#include "model/configuration/sistema61.h"
#include "platform/numbers.h"
#include "platform/text.h"

/// Rows of the groups of tasks, the fastest first.
inline constexpr int scanGroups[] = {row::fastGroup, row::normalGroup, row::slowGroup};
inline constexpr QStringView groupNames[] = {u"Rápido", u"Normal", u"Lento"}; ///< for the user

/// The fast group always runs, the others when they have a frequency, and the slow one only under a
/// normal one. One that has been switched off keeps its marks.
inline bool isRunning(const Sistema61 &sistema, int groupRow) {
    for (const int each : {row::normalGroup, row::slowGroup})
        if (each <= groupRow && number(sistema.Interfaz(group::frequency, each)) <= 0)
            return false;
    return true;
}

/// What the name of an input ends with when a group reads it: "_N".
inline QString groupSuffix(int group) {
    return group == row::normalGroup ? u"_N"_s : group == row::slowGroup ? u"_L"_s : u"_R"_s;
}

/// The texts that the scan groups hold in the same cell, the fast group's first.
inline QString ofAllGroups(const Sistema61 &sistema, int cell) {
    QString text;
    for (const int group : scanGroups)
        text += sistema.Interfaz(cell, group);
    return text;
}

/// Some group has a number above 0 as its mark in this cell.
inline bool someGroupServes(const Sistema61 &sistema, int cell) {
    for (const int group : scanGroups)
        if (number(sistema.Interfaz(cell, group)) > 0)
            return true;
    return false;
}
