#pragma once

#include "model/configuration/sistema61.h"

#include <QStringList>

/// The user's constants: "TOPE", or "(TOPE) = 25".
enum class ConstantsListed { Names, WithValues };
QStringList Listaconstantes(const Sistema61 &sistema, ConstantsListed how = ConstantsListed::Names);
/// The constants that every program has. Those of a timer that is not set up can be left out.
enum class PredefinedListed { All, Usable };
QStringList Listapredefinidas(const Sistema61 &sistema,
                              PredefinedListed which = PredefinedListed::All);
/// The value of "(TOPE)" or of "[VALOR_DIEZ]"; empty for anything else.
QString constantValue(const Sistema61 &sistema, const QString &operand);

/// "<NAME> = text"
QStringList Listadefiniciones(const Sistema61 &sistema);

/// The operand of an entry that shows its value behind it: "(TOPE)", "<NAME>".
QString withoutValue(const QString &entry);

/// Bytes that every program has.
QStringList Listavarimplicitas(const Sistema61 &sistema);
/// Bits that every program has, for a block with this instruction code.
QStringList Listabolimplicitos(const Sistema61 &sistema, const QString &instruction = {});
/// The flags of the processor.
QStringList Listacondiciones();
