#pragma once

#include <QString>

struct RealOperand;

/// What is wrong with an operand, as it was written: its constant is missing, or a calculation in
/// it gives too much. Empty: nothing.
QString checkConstant(const RealOperand &operand, const QString &written);

/// What is wrong with a constant that an operand of this kind has no room for. Empty: it fits, or
/// it is an expression, which the assembler works out.
QString checkRange(const QString &constant, QChar kind);

/// A number as the byte or the word holds it, without a sign; any other operand as it is.
QString withoutSign(const QString &constant, QChar kind);
