#pragma once

#include <QString>

#include <functional>

/// An operand that is worked out from names: "{{:TABLA:} + !3}", "OP(TOPE) + (MARGEN)".
bool isExpression(const QString &operand);

/// The same expression with what `change` makes of each of its operands.
QString withOperands(const QString &expression,
                     const std::function<QString(const QString &)> &change);

/// The operand itself, or those that it is worked out from.
QStringList namesIn(const QString &operand);

/// Length of "LV[", "MK[" or "LB[", which take something of the name that they enclose; 0: the
/// operand begins with none of them.
qsizetype enclosureLength(const QString &operand);
