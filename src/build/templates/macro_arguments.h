#pragma once

#include "build/resources/prepared.h"

#include <QString>

/// A macro begins with a line that says what it was called with: "[[_MACRO_FUNCTION_]]", then the
/// arguments, each between TABs; one of them may be the instruction code, "[MEXABNNN_]". Keeps them
/// and answers the text behind that line. Any other text is answered as it is.
QString takeMacroArguments(MacroArguments &arguments, const QString &text);
