#pragma once

#include "components/archivocomponente.h"

#include <QMap>
#include <QStringList>

/// What the fields of a record can be changed to. Each list begins with what the field is now.
struct RecordChoices {
    QStringList types, modes, references;
    QStringList fields; ///< empty: any text
};

RecordChoices choicesOf(const Registroconfiguracion &record);

/// What a field can be told: a number that it has room for, or what it holds.
bool isFieldOf(const Registroconfiguracion &record, const QString &typed);

/// The user knows the records that an input has for several groups as one name. A new one goes
/// wherever the component has the old one.
void storeEdited(Archivocomponente &component, const Registroconfiguracion &before,
                 const Registroconfiguracion &edited);

/// What becomes of a record that the user has edited: each kind keeps what a paste depends on.
Registroconfiguracion Objetopropiedades(const Registroconfiguracion &before,
                                        Registroconfiguracion edited);
