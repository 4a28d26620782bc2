#pragma once

#include "model/configuration/sistema61.h"

/// A direct-RAM variable carries its length in front of its name: "2: TOTAL". A name without one is
/// a single byte.
namespace Longvariables {
/// `size` begins with the digit: "2 Bytes".
QString asigna(const QString &variable, const QString &size);
/// The variable under another name; empty when there is none.
QString modifica(const QString &variable, const QString &name);
QString presenta(const QString &text);     ///< the bare name
inline const QString lowByte = u"_BAJO"_s; ///< behind the name of a word
/// The names of the bytes of a variable whose bytes are separate, the highest first.
QStringList separadas(const QString &name, int bytes);
/// Gives every variable the length of one byte, which programs once stored without it.
void actualiza(Sistema61 &sistema);
} // namespace Longvariables

/// A functional module carries the registers of its three arguments in front of its name:
/// "ANN:PROMEDIO". "N" is none; a name without registers has three of them.
namespace Propfunciones {
/// `argument` 1 to 3.
QString asigna(const QString &module, int argument, QChar letter);
/// The module under another name; empty when there is none.
QString modifica(const QString &module, const QString &name);
QString presenta(const QString &text); ///< the bare name
QString presfunc(const QString &text); ///< as lists show it: "PROMEDIO:ANN", or the name alone
QString presasig(const QString &text); ///< the bare name of what a list shows
} // namespace Propfunciones

/// What the names of a sequence (0 to 7) and of its states may end with: "_SEC_1".
QString sequenceSuffix(int sequence);
/// A name without the suffix of whichever sequence.
QString Quitasecuencia(const QString &name);

/// A name without the brackets around it, when it begins with this one.
QString Quitamarca(const QString &text, QChar bracket);
