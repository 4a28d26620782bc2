#pragma once

#include "build/resources/ports.h"
#include "components/pasting.h"

// Blocks may read or write all pins of a port at once, by a name that every program has.

/// "[ENTRADA_N_A]", "[SALIDA_A]", or the port itself, "[PUERTO_A]".
struct PortByte {
    Port port;
    std::optional<int> names = {};        ///< row of the names that it is made for; none: any
    std::optional<int> readingGroup = {}; ///< row of the scan group that reads it
};

std::optional<PortByte> findPortByte(const Sistema61 &sistema, const QString &operand);

/// Those of the component that have other pins in the program: "[SALIDA_B]: con BOMBA, sin LUZ en
/// B0". And those of the program to which the component has added pins.
QStringList changedPortBytes(const Pasting &paste);
