#pragma once

#include "build/codegen/generator_state.h"
#include "model/configuration/sistema61.h"

/// Code that calls a functional module with a block's operands, or a text that begins "ERROR: ".
QString Cargaoperandos(const Sistema61 &sistema, const Argumentos &arguments,
                       const QString &module);
