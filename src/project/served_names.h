#pragma once

#include "project/program_document.h"

#include <QStringList>

// Blocks that worked with another configuration, `other`, find the same names here.

/// Those among their operands that are something else to them: constants, arrays and tables of
/// another value or length, clocks and pulses of another time, registers of timers, inputs and
/// outputs that lose pulses or count bounces, since a slower group writes them or their port has
/// another filter, outputs that start in 1 in one of both programs, measures of another scale, and
/// codes of other keys. What else a service does with them: see ReliedServices.
QStringList namesOfOtherMeaning(const QStringList &operands, const Sistema61 &sistema,
                                const Sistema61 &other);

/// The inputs among them that are read no longer: nobody releases the output on their pin.
QStringList heldInputs(const QStringList &operands, const Sistema61 &sistema,
                       const Sistema61 &other);
inline constexpr QStringView heldInputsTitle =
    u"Estas Entradas No se Leen, Porque su Pin También es una Salida. Agregue su Puerto a los "
    "Puertos Compartidos, en la Página RECURSOS";
