#pragma once

#include "model/configuration/sistema61.h"

#include <QStringList>

/// What a block can call. A module that takes arguments shows their registers: "PROMEDIO:ANN";
/// Propfunciones::presasig() makes the operand of such an entry.
enum class RoutinesListed {
    Drawn,               ///< routines and modules
    WithAssembler,       ///< and the user's assembler routines
    Modules,             ///< no routines
    ModulesWithArguments ///< and of the modules only these
};
QStringList Listarutinas(const Sistema61 &sistema, RoutinesListed which = RoutinesListed::Drawn);

/// The routines of the operating system: those that come with a setting, and those that the last
/// generated text offers.
QStringList Listarutinassistema(const Sistema61 &sistema, const QString &assembly);

/// The user's own devices.
QStringList Listadispositivos(const Sistema61 &sistema);
