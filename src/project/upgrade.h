#pragma once

#include "project/program_document.h"

#include <QSettings>

class Prompts;

/// The version that saved a program, 2406 for 2.04.06; 0 when it does not say.
int documentVersion(const Sistema61 &sistema);

/// Brings a program that was just read up to this version, and reads this computer's options into
/// its configuration.
void Compatibilidad(ProgramDocument &document, QSettings &settings, Prompts &prompts);

/// What can only be done when the libraries of the program are loaded.
void Postcompatibilidad(Sistema61 &sistema);
