#pragma once

#include "build/codegen/program_flow.h"
#include "build/resources/build_context.h"

/// All I2C readings share one flag, which tells that one has ended, and all writings another. Where
/// there are several, a block that looks at the flag below a transfer means that one: its code asks
/// for a bit of that transfer's own. Finds these bits, `Prepared::ownEnds`, and what is to be
/// told of such blocks, `Prepared::transferFaults`.
void markTransferEnds(BuildContext &context, const ProgramFlow &flow);
/// Whether a bit of `ownEnds` stays on until it is switched off. Empty: the flag itself does.
bool endStays(const QString &bit);
