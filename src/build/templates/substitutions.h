#pragma once

#include "build/resources/build_context.h"

/// What an ordinary line of the template becomes in the generated text: its expression in brackets
/// gives way to its value, a range repeats the line, a bit constant, a data table and the version
/// are written out, and a comment that begins with "'" is gone. Each line is closed by CR LF.
QString generatedLines(BuildContext &context, const QString &line);
