#pragma once

#include "model/configuration/sistema61.h"

#include <QList>
#include <QStringList>

inline constexpr int keysInRow = 4;
/// The array that leaves each key its own number as its code.
inline const QString plainKeyCodes =
    QStringLiteral("00,01,02,03,04,05,06,07,08,09,10,11,12,13,14,15");

/// The numbers of the keys in the user's array, as he wrote them; without one the plain array.
QStringList keyCodeEntries(const Sistema61 &sistema);

inline constexpr int noKeyCode = 0xFF;
/// For each key its place in the user's array, which is its code: 16 keys, or 32 for more than four
/// rows.
QList<int> codesOfKeys(const Sistema61 &sistema);

/// The user's flags of keys that were just pressed or let go.
QStringList flagsOfKeyEdges(const Sistema61 &sistema);

/// The variables and flags of both programs in which one has a key's code or state, and the other
/// that of another key, or at another time, or something of its own.
QStringList keyNamesOfOtherMeaning(const Sistema61 &sistema, const Sistema61 &other);

/// Works out what the chip template reads of the keypad: how to scan it, and which key has which
/// place in the user's list of codes.
void writeKeypadTables(Sistema61 &sistema);
