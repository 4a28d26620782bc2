#pragma once

#include "build/codegen/block.h"
#include "build/codegen/generator_state.h"
#include "build/resources/build_context.h"
#include "build/templates/template_server.h"

/// Runs the routine of a block line by line, and leaves the block's code in it, its lines joined by
/// CR LF. A routine that cannot serve the block leaves a message instead.
void runRoutine(BuildContext &context, GeneratorState &state, TemplateServer &server, Block &block,
                QStringView routine);
