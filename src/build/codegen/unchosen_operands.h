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

struct UnchosenField {
    int format, field; ///< from 0
};

/// The first field of a format in use for which no block says what it shows. It has the first
/// variable of the program then, which may look like the last digits of the field before it.
std::optional<UnchosenField> findUnchosenField(const BuildContext &context);
