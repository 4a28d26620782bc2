#pragma once

#include <QStringList>

/// The user's assembler routines with those of another program behind them.
struct AddedRoutines {
    QString text;
    QStringList clashing; ///< labels of routines that were left out: others have them already
};

/// `others` is the text behind its heading. What is there already is not added again. Every new
/// program has a routine that does nothing: that makes way for one of the same name.
AddedRoutines withRoutinesOf(const QString &own, const QString &others);
