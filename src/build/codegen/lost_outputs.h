#pragma once

#include "build/resources/build_context.h"

#include <optional>

struct LostOutput {
    int row;
    QString pin; ///< its name
};

/// The first block that sets a pin for nothing: each time a later block of its sheet sets it anew,
/// before the port is written and before any other block has looked at it.
std::optional<LostOutput> findLostOutput(const BuildContext &context);
