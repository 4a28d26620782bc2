#pragma once

#include "build/codegen/block.h"
#include "model/configuration/sistema61.h"
#include "model/program/programa61.h"

/// What a sheet keeps on the processor's stack covers the address to which it returns. Answers a
/// block that takes what the sheet has not put there, or puts what it never takes back.
std::optional<CompileFailure> checkStack(const Sistema61 &sistema, const Programa61 &programa,
                                         int segment);
