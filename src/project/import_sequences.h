#pragma once

#include "project/import_selection.h"

#include <QMap>

#include <optional>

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

/// The states that a sequence has stay where they are, and new ones stand behind them. Where it
/// begins in another one than the `first` that came: "CICLO_SEC_1: en REPOSO_SEC_1, y no en
/// BUSCA_SEC_1".
std::optional<QString> keptBeginning(const ProgramDocument &target, int sequence,
                                     const QString &first);
inline const QString keptBeginnings = u"Estas Secuencias Siguen Empezando como Antes, y No en su "
                                      u"Nuevo Primer Estado. Para Cambiarlo, "
                                      "Coloque un Cambio de Estado en 000=Inicializa"_s;
