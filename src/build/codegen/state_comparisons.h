#pragma once

#include "build/resources/build_context.h"

/// The instruction code of a block. One that compares states takes bytes or words as the form of
/// their sequence wants it, which may have changed since the block was drawn.
QString codeForStates(const BuildContext &context, int row);
