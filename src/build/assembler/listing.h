#pragma once

#include "model/configuration/sistema61.h"

#include <QHash>
#include <QList>
#include <QString>

/// What the assembler tells about a program behind its listing.
struct Listing {
    struct Area {
        int first = 0, last = 0;
    };
    QHash<QString, int> addresses; ///< of every name
    QList<Area> areas;             ///< that the program takes of the memory, in ascending order
};
Listing readListing(const QString &text);

/// Whether the image tells the processor where the program begins.
bool hasResetVector(const Listing &listing);

/// How much of the chip's memory a program takes.
struct MemoryUse {
    int flash = 0, flashSize = 0;
    int ram = 0, ramSize = 0;
    bool fits = true;
    QString text() const; ///< for the status bar
};
/// Also puts the ranges on the page of the project information.
MemoryUse reportMemory(Sistema61 &sistema, const Listing &listing);

/// The states of the program with what their sequence's register holds, as tracing needs them: 14
/// blanks, then for each state "||", its offset "00,1C,", the letter of its form, the number of
/// the sequence that counts it, and its name with the length in front; "||" at the end.
QString Estados(const Sistema61 &sistema, const Listing &listing);
/// The name of a state in that text; empty: it has none with this offset.
QString stateAt(const QString &states, QChar letter, int sequence, int offset);
