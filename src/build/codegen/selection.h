#pragma once

#include "build/codegen/block.h"
#include "build/codegen/generator_state.h"
#include "build/resources/build_context.h"

/// Code that looks up what a selector chooses. The items in the rows behind it do the same with
/// different operands, so they are gathered in one block, which gets the chosen operand in a
/// register and is compiled in the place of the first item.
QString Armaseleccion(BuildContext &context, GeneratorState &state, Block &block);
