#pragma once

#include <QStringList>

class Sistema61;

/// Fills what is empty in these rows of a program with what another one has there. A name that the
/// program has is left out, and what belongs together comes together.
void complementRows(Sistema61 &sistema, const Sistema61 &other, int firstRow, int count);

/// A mere variable, whose flags may have any bits. A block that works with all of them together is
/// noticed: see usesOfOtherFlags().
bool holdsOnlyFlags(Sistema61 sistema, const QString &byte);

/// The names in these rows of the other program that are another kind of thing or another pin here,
/// or have another value or length. Its blocks will work with those.
QStringList namesOfOtherThings(const Sistema61 &sistema, const Sistema61 &other, int firstRow,
                               int count);

/// The constants, definitions, arrays and tables that are something else here, or have another
/// value or length.
QStringList namesOfOtherValue(const Sistema61 &sistema, const Sistema61 &other);
