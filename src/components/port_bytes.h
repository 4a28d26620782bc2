#pragma once

#include "build/resources/whole_ports.h"
#include "components/pasting.h"

/// Those of the component that have other pins in the program: "[SALIDA_B]: con BOMBA, sin LUZ en
/// B0". And those of the program to which the component has added pins.
QStringList changedPortBytes(const Pasting &paste);
