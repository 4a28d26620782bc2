#pragma once

#include <QString>

#include <optional>

class Prompts;

/// Lets the user edit the assembler expression around an operand's symbol, as a formula in which
/// "#" stands for the symbol: "# + 5" makes "{{:VAR:} + !5}" of "VAR". Answers the operand's new
/// value; nothing: it stays as it is.
std::optional<QString> Crearexpresion(const QString &value, Prompts &prompts);
