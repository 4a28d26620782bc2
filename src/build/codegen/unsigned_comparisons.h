#pragma once

#include "build/resources/build_context.h"

#include <optional>

struct UnsignedComparison {
    int row;
    QString variable;
};

/// The first block that compares without a sign what the converter presents with one: to it, -1 is
/// more than any positive number.
std::optional<UnsignedComparison> findUnsignedComparison(const BuildContext &context);
