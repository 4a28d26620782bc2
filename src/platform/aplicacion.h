#pragma once

#include "platform/text.h"

/// What is built into the program.
namespace Aplicacion {

/// Caption of most message boxes.
inline const QString Aplicacion = u"_Zelvatronic Plus_"_s;

/// Name of the settings store, and caption of the boxes that are given none.
inline const QString programName = u"Zvd Plus"_s;
/// Stamped into every saved program.
inline const QString version = u"2.04.06"_s;

} // namespace Aplicacion
