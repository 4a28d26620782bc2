#pragma once

#include "build/resources/build_context.h"

#include <optional>

/// What an ordinary line of the template becomes in the generated text: its expression in brackets
/// gives way to its value, a range repeats the line, a bit constant, a data table and the version
/// are written out, and a comment that begins with "'" is gone. Each line is closed by CR LF.
QString generatedLines(BuildContext &context, const QString &line);

/// The same for a line that the user has written as assembly, of which only what is meant so is
/// worked out. Nothing: it has something in brackets that cannot be.
std::optional<QString> assemblyLines(BuildContext &context, const QString &line);
