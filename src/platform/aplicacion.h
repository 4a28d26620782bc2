#pragma once

#include "platform/text.h"

/// What is built into the program.
namespace Aplicacion {

inline const QString Aplicacion = u"_Zelvatronic Plus_"_s; ///< caption of most message boxes
inline const QString Presentar = u"CONDICIONADO"_s;        ///< when a build reports its result
inline const QString Tipolibreria = u"ENCRIPTADO"_s;       ///< how library files are stored

inline const QString programName =
    u"Zvd Plus"_s;                           ///< of the settings store and of uncaptioned boxes
inline const QString version = u"2.04.06"_s; ///< stamped into every saved program

} // namespace Aplicacion
