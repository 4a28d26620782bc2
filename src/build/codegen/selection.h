#pragma once

#include "build/codegen/generator_state.h"
#include "build/resources/build_context.h"

/// Code of a selection and of the items in the rows behind it, or a text that begins "MESSAGE: ".
QString Armaseleccion(BuildContext &context, GeneratorState &state, int row, int segment);
