#pragma once

#include <QString>

#include <functional>

/// An operand that is worked out from names: "{{:TABLA:} + !3}", "OP(TOPE) + (MARGEN)".
bool isExpression(const QString &operand);

/// The same with what `change` makes of each name that it is worked out from; of the operand itself
/// when it is worked out from none.
QString withOperands(const QString &value, const std::function<QString(const QString &)> &change);

/// The operand itself, or those that it is worked out from.
QStringList namesIn(const QString &value);

/// Length of "LV[", "MK[" or "LB[", which take something of the name that they enclose; 0: the
/// operand begins with none of them.
qsizetype enclosureLength(const QString &operand);
