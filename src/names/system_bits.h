#pragma once

#include "model/configuration/sistema61.h"

#include <QStringList>

/// The clocks and the pulses; or the clocks alone, each with its number: "[1 SEG.] / 3".
enum class TimesListed { Flags, TimeBases };
QStringList Listatimsistema(const Sistema61 &sistema, TimesListed which = TimesListed::Flags);

/// The bits that the operating system and the peripherals in use have.
QStringList Listabolsistema(const Sistema61 &sistema);
