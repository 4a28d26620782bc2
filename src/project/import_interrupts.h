#pragma once

#include <QList>
#include <QString>
#include <QStringList>

class Sistema61;

/// An interrupt calls a single routine.
struct TakenInterrupt {
    QString theirs; ///< the routine that it calls in the other program
    QString own;    ///< what it is for in this one
};
QList<TakenInterrupt> interruptsOfOthers(const Sistema61 &sistema, const Sistema61 &other);

/// Routines, by their names in capitals, that an interrupt calls in the other program only.
QStringList routinesWithoutInterrupt(const Sistema61 &sistema, const Sistema61 &other);

/// Routines that an interrupt calls in both programs, but at another frequency, or in this one
/// another interrupt calls them, too.
QStringList routinesCalledOtherwise(const Sistema61 &sistema, const Sistema61 &other);
