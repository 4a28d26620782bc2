#pragma once

#include "build/codegen/code_writer.h"

/// Writes what a chunk of the chip template asks for: the code of the program's segments, tables of
/// states, routines ... False: the chunk is nothing but text.
bool placeCode(const QString &chunk, BuildContext &context, GeneratorState &state,
               CodeWriter &writer);
