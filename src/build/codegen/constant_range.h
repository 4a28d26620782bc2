#pragma once

#include <QString>

struct RealOperand;

/// What to say of an operand whose constant is missing.
QString missingConstant(const RealOperand &operand);

/// What is wrong with a constant that an operand of this kind has no room for. Empty: it fits, or
/// it is an expression, which the assembler works out.
QString checkRange(const QString &constant, QChar kind);

/// A number as the byte or the word holds it, without a sign; any other operand as it is.
QString withoutSign(const QString &constant, QChar kind);
