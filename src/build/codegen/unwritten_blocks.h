#pragma once

#include "build/codegen/code_writer.h"

inline constexpr QStringView incompleteLibrary =
    u"LA LIBRERIA DEL MICROCONTROLADOR ESTA INCOMPLETA";

/// The first block that was drawn but has no place in the code: the list of names that should lead
/// to it does not. The tasks of a group that is switched off may wait.
std::optional<CompileFailure> checkAllBlocksWritten(const BuildContext &context,
                                                    const CodeWriter &writer);
