#pragma once

#include "build/resources/build_context.h"

#include <optional>

struct LostOutput {
    int row;
    QString pin; ///< its name
};

/// The first block that sets a pin for nothing: a later one of its sheet, or of another task,
/// always sets it anew before any block has looked at it.
std::optional<LostOutput> findLostOutput(const BuildContext &context);
