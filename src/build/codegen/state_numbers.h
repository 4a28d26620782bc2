#pragma once

#include "build/resources/build_context.h"

/// The register of a sequence also tells, above the number of its state, when that begins and ends.
/// A block that takes the number, as for the row of a table, gets a copy without that. Answers the
/// code that makes the copy, and changes the operand; nothing: the block needs none.
QString takeStateNumber(const BuildContext &context, int row, int index, QString &operand);
