#pragma once

#include "build/codegen/block.h"
#include "build/codegen/generator_state.h"
#include "build/resources/build_context.h"
#include "build/templates/template_server.h"

/// Runs the routine of a block line by line, and leaves the block's code in it, its lines joined by
/// CR LF. A routine that cannot serve the block leaves a message instead. Lines may end in orders:
///
///     ;DEVICE_TRIM         instructions whose results nothing takes may be left out
///     ;DEVICE_OUT=BAX      the places of the boolean and of the data; "X" if that register changed
///     ;DEVICE_FUNCTION=    calls a functional module, or writes the code of an editable device
///     ;DEVICE_END          no more lines
///     ;DEVICE_ONLY         no others: what was written before this one is dropped, too
///     ;DEVICE_NONE         no code at all
///     ;DEVICE_CLR          what was written so far is dropped; the code begins behind this
void runRoutine(BuildContext &context, GeneratorState &state, TemplateServer &server, Block &block,
                QStringView routine);
