#pragma once

#include "build/codegen/code_writer.h"

#include <optional>

/// The first block, or else a setting, that uses a name with two meanings. One that nothing uses
/// does no harm.
std::optional<CompileFailure> checkNames(const BuildContext &context);
