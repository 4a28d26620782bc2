#pragma once

#include <QString>

#include <optional>

/// What the assembler makes of a text without names: "%101", "2 * 8 + 1", "{!12 + !1}". Unlike the
/// language of the templates, it multiplies before it adds.
std::optional<double> assembledNumber(const QString &text);
