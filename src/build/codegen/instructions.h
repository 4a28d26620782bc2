#pragma once

#include "platform/text.h"

#include <QStringList>

// What the parts of the code generator write, and how they speak of places that have no name.

/// The bit that blocks leave their result in, and the one that tells of an overflow.
inline const QString resultBit = u"0,FLAG0_"_s, overflowBit = u"2,FLAG1_"_s;
/// What "[VERDADERO]" stands for.
inline const QString alwaysTrue = u"[TRUE]"_s;

/// The text with the operands in the places of %1 to %9.
QString withOperands(QStringView text, const QStringList &operands);

/// Lines of assembly from their short form: "LDA %1; STA ,X" gives two lines with their TABs,
/// joined by CR LF, with the first operand in the place of %1. An instruction behind "~" is there
/// for a negated operand only, one behind "+" for a plain one only.
QString instructions(const QString &brief, const QStringList &operands = {}, bool negated = false);

/// Pieces of code, some of them empty, one behind the other.
QString joinLines(QStringList pieces);

/// An expression that came to stand inside another one's braces gets parentheses.
void nestBraces(QString &code);

/// The operand begins with a digit: a plain number, or a bit's number in front of its variable.
bool isNumeric(const QString &operand);

/// A constant as the assembler takes it: a number gets the mark of decimal ones, a name none.
QString asDecimal(const QString &constant);

/// The second byte of a variable: "{TOTAL + 1}".
QString byteBehind(const QString &operand);

/// The operand that stands for a register, a processor condition or the work cell: "[[A]]".
QString placeholder(QChar place);
bool isPlaceholder(const QString &operand);
/// The letter of a placeholder; none for an operand in memory.
QChar placeOf(const QString &operand);

/// The branch that is taken while a condition does not hold. Each condition has a letter; the small
/// letter is its opposite. Empty for a letter that is no condition.
QString branchUnless(QChar condition);

/// The branch that is taken when this one is not; empty: there is none.
QString oppositeBranch(QStringView mnemonic);

/// The same letter in the other case: the opposite condition.
QChar opposite(QChar condition);
