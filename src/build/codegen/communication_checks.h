#pragma once

#include "build/codegen/code_writer.h"

#include <optional>

/// Ports that are chosen and that conditioning would take out without a word.
QString checkChosenPorts(const Sistema61 &sistema);

/// The first block that wants more of a port or a bus than their plans give; or the routine of a
/// bus that nobody calls.
std::optional<CompileFailure> checkCommunicationOfBlocks(const BuildContext &context);
