#pragma once

#include "components/registroconfiguracion.h"

#include <QStringList>

/// What the fields of a record can be changed to. Each list begins with what the field is now.
struct RecordChoices {
    QStringList types, modes, references;
    QStringList fields; ///< empty: any text
};

RecordChoices choicesOf(const Registroconfiguracion &record);

/// What becomes of a record that the user has edited: each kind keeps what a paste depends on.
Registroconfiguracion Objetopropiedades(const Registroconfiguracion &before,
                                        Registroconfiguracion edited);
