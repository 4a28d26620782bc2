#pragma once

#include "project/import_selection.h"

#include <QMap>

/// Where the sequences of another program stand in this one, and what its blocks call them and
/// their states here. The suffix of a name, "REPOSO_SEC_2", is that of the place, so that each
/// sequence can have such a state.
struct ImportedSequences {
    /// Of those that this program has, too, and of those that come. One without room has none.
    QMap<int, int> places;
    QMap<int, QString> sequences;                ///< their names here
    QList<std::pair<QString, QString>> operands; ///< theirs, and what they are here

    QString operandHere(const QString &theirs) const;
};

ImportedSequences placeSequences(const Import &import, const Sistema61 &sistema);

/// Each has states that the other one does not know, so neither completes the other.
bool areDifferentSequences(const Sistema61 &sistema, int own, const Sistema61 &other, int theirs);
