#pragma once

#include "build/codegen/code_writer.h"

#include <optional>

/// The first block that needs a service, a clock or a pin which the configuration does not give it.
std::optional<CompileFailure> checkServicesOfBlocks(BuildContext &context);
