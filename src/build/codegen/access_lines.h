#pragma once

#include "build/codegen/generator_state.h"

/// The instructions that an access line of a routine stands for ("ALA(2,M)" and what follows).
/// `continuation` is what the source line still holds behind it; a new place of the result is put
/// at its end.
QString Expandeacceso(const QString &line, GeneratorState &state, QString &continuation);
