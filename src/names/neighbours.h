#pragma once

#include "build/resources/alias_table.h"

#include <QStringList>

class Programa61;
class Sistema61;

// Variables stand one behind the other, and a block may use several as one array.

/// For each byte of the user's direct RAM the variable that it belongs to.
QStringList ownersOfBytes(const Sistema61 &sistema);

/// They may be the lengths of arrays.
AliasTable constantsOf(const Sistema61 &sistema);

/// The name in an operand, and the variables behind it that the block uses as one array with it.
QStringList namesInOperand(const Sistema61 &sistema, const Programa61 &programa, int row,
                           int index);
