#pragma once

#include "model/configuration/sistema61.h"

#include <QSettings>

/// The options of this computer stand in a row of the configuration table while the program runs,
/// and in the user's settings from one run to the next.
enum class EnvironmentStep { Read, Store, Reset };
void Opcionesentorno(Sistema61 &sistema, QSettings &settings, EnvironmentStep step);

/// Only writes the settings: what has just been chosen outlives the opening of another program.
void storeEnvironmentOptions(const Sistema61 &sistema, QSettings &settings);
