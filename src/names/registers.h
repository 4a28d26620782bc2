#pragma once

#include "model/configuration/sistema61.h"

#include <QStringList>

/// The registers of the processor and the internal ones, then the ports of the chip.
QStringList Listaregistros(const Sistema61 &sistema);

/// The registers of the serial ports, the display and the timers that are in use.
QStringList Listaperifericos(const Sistema61 &sistema);

/// The bytes that the operating system keeps for what is configured, or those whose bits the user
/// can give names to.
enum class SystemBytesListed { Variables, WithFlags };
QStringList Listavarsistema(const Sistema61 &sistema,
                            SystemBytesListed which = SystemBytesListed::Variables);
