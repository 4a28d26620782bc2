#pragma once

#include "platform/table.h"

#include <QString>
#include <QStringView>

class Prompts;

// Table text: a line for each row, a TAB behind each cell, CR LF behind each line. A TextTable
// gives its cells as they stand, a NumberTable as numbers with a blank or "-" in front.

/// First and last column and row, the last ones included.
struct CellRange {
    int firstColumn = 0, lastColumn = 0;
    int firstRow = 0, lastRow = 0;
};

template<typename Value>
QString Arraytostring(const Table<Value> &table, const CellRange &range);

/// Fills the range line by line. Only a TAB closes a cell and only LF a line: what is not closed is
/// not read, and cells that the text does not reach keep what they hold. Lines shorter than
/// `shortestLine`, their CR counted, are passed over and use up no row.
template<typename Value>
void Stringtoarray(QStringView text, Table<Value> &table, const CellRange &range,
                   int shortestLine = 0);

/// Table text as a whole file; a failure is shown to the user.
bool Guardaarreglo(const QString &path, const TextTable &table, const CellRange &range,
                   Prompts &prompts);
