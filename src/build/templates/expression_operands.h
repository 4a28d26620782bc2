#pragma once

#include "build/templates/expression.h"

/// The value of one operand of an expression: a cell of the configuration ("<$1245>"), the real
/// operand behind a name, an address of a port, an argument of the macro in work, a text in quotes
/// or a number.
ExpressionValue Valoroperando(BuildContext &context, QStringView operand);

/// Whether a text is written as an operand.
bool isOperand(QStringView text);
/// "<:(TOPE)>": the length of such an item at the start of a text. The name may be one in brackets
/// of its own. 0: there is none.
qsizetype namedItemLength(QStringView text);

struct PinRegisters {
    int bit, data, direction;
};
/// Where the chip has a pin such as "B3".
PinRegisters pinRegisters(const Sistema61 &sistema, const QString &name);

/// The cell that four digits name: "1245" is the cell 12 of row 45.
Cell cellAt(QStringView text, qsizetype position);

/// trim() for what is read very often: no text is copied.
QStringView withoutOuterBlanks(QStringView text);
