#pragma once

#include "build/codegen/others_changes.h"

/// What a sheet keeps on the processor's stack covers the address to which it returns. Answers a
/// block that, on some way through its sheet, takes what is not there, or puts what nobody takes
/// back. `program` is all that the program's blocks have become.
std::optional<CompileFailure> checkStack(const BuildContext &context,
                                         const std::vector<SheetCode> &program);
