#pragma once

#include "build/resources/build_context.h"

#include <optional>

struct UnchosenOperand {
    int row;
    QString name;
};

/// The first block that reads a name with which new blocks come, "[BITTMPA]", while nothing in the
/// program writes it: there it finds 0 for ever.
std::optional<UnchosenOperand> findUnchosenOperand(const BuildContext &context);
