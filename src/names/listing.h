#pragma once

#include "model/configuration/sistema61.h"

#include <QStringList>

#include <initializer_list>

// What all catalogues are made with. A catalogue lists the names of one kind of operand, each as it
// stands in a block: those of the system in square brackets.

QString bracketed(const QString &name);

/// The texts of `count` cells of a row, up to the first empty one.
QStringList namesUpToGap(const Sistema61 &sistema, Cell first, int count);
/// The same, but empty cells are passed over.
QStringList namesPastGaps(const Sistema61 &sistema, Cell first, int count);

/// A list that goes on in the next row, up to its first gap.
QStringList namesInTwoRows(const Sistema61 &sistema, int firstRow);

/// The names that these cells hold, in square brackets and each with `ending`.
QStringList systemNamesIn(const Sistema61 &sistema, std::initializer_list<Cell> cells,
                          const QString &ending = {});
QStringList systemNamesIn(const Sistema61 &sistema, int row, std::initializer_list<int> cells);
