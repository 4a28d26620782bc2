#pragma once

#include "build/codegen/program_flow.h"
#include "build/resources/build_context.h"

/// What a display or entry block lacks, or an empty text.
QString checkHmiBlock(const BuildContext &context, int row, Runners runners);
