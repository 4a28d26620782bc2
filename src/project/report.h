#pragma once

#include "model/configuration/sistema61.h"

class Prompts;

/// Writes the whole configuration as table text; a failure is shown to the user.
bool Guardareporte(const QString &path, const Sistema61 &sistema, Prompts &prompts);
