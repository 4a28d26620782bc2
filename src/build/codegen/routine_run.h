#pragma once

#include "build/codegen/block.h"
#include "build/codegen/generator_state.h"
#include "build/resources/build_context.h"
#include "build/templates/template_server.h"

/// Runs the routine of a block line by line and answers the block's code, its lines joined by
/// CR LF. A routine that cannot serve the block leaves a message in it.
QString runRoutine(BuildContext &context, GeneratorState &state, TemplateServer &server,
                   Block &block, QStringView routine);
