#pragma once

#include "components/archivocomponente.h"

// Blocks have the numbers of records. What is worked out from them has their names: items of
// arrays, calculations, and the values of constants and tables. This is the one place that knows
// how these name a record.

/// The one that such an operand names, if any.
const Registroconfiguracion *recordNamed(const QMap<int, Registroconfiguracion> &records,
                                         const QString &operand);

/// All that a block uses, by number: also what its operands are worked out from.
QMap<int, Registroconfiguracion> recordsUsedIn(const Archivocomponente &component,
                                               const ComponentBlock &block);

/// Gives one that the user has edited its new name in all that is worked out from it, and in the
/// texts of devices.
void renameInTexts(Archivocomponente &component, const Registroconfiguracion &before,
                   const Registroconfiguracion &edited);
