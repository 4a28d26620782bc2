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

template<typename Cell>
QString Arraytostring(const Table<Cell> &table, const CellRange &range);

/// Fills the range line by line. Only a TAB closes a cell and only LF a line: what is not closed is
/// not read, and cells that the text does not reach keep what they hold. Lines shorter than
/// `shortestLine`, their CR counted, are passed over and use up no row.
template<typename Cell>
void Stringtoarray(QStringView text, Table<Cell> &table, const CellRange &range,
                   int shortestLine = 0);

/// One row as a line of table text.
template<typename Cell>
QString Vectortostring(const Table<Cell> &table, int row, int firstColumn, int lastColumn);

/// Fills one row from the text's first cells on; the line need not be closed.
template<typename Cell>
void Stringtovector(QStringView text, Table<Cell> &table, int row, int firstColumn, int lastColumn);

/// Table text as a whole file; failures are shown to the user as Guardacadena() and
/// Recuperacadena() do. A table whose file cannot be read stays as it was.
template<typename Cell>
bool Guardaarreglo(const QString &path, const Table<Cell> &table, const CellRange &range,
                   Prompts &prompts);
template<typename Cell>
bool Recuperaarreglo(const QString &path, Table<Cell> &table, const CellRange &range,
                     Prompts &prompts);
