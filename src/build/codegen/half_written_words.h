#pragma once

#include "build/resources/build_context.h"

#include <optional>

struct HalfWrittenWord {
    int row; ///< of the first block that writes it
    QString name;
};

/// A variable of two bytes that blocks of bytes write by its name, which is the high one, while
/// others read both. Nobody writes the low one, so it shows 256 times the value.
std::optional<HalfWrittenWord> findHalfWrittenWord(const BuildContext &context);
