#pragma once

#include "model/configuration/grid_page.h"
#include "model/configuration/sistema61.h"

#include <optional>

/// The 24 tables of constants that the user defines, each a row of the configuration. The grid
/// shows them on the pages "F1", "F2" and "F5", one in each column.
namespace user_table {

inline constexpr int count = 24;
inline constexpr int valueCount = 32;

constexpr int rowOf(int table) {
    constexpr int inFirstBlock = 16;
    return table < inFirstBlock ? row::romTables + table
                                : row::moreRomTables + table - inFirstBlock;
}

/// The row of table 0 to 23 in the order in which they are filled: the second page of the grid
/// comes before the first.
constexpr int rowInOrder(int position) {
    constexpr int perPage = 8;
    return rowOf(position < 2 * perPage ? position ^ perPage : position);
}
/// Where the next one goes. Nothing: all are taken.
std::optional<int> freeRow(const Sistema61 &sistema);

/// Nothing: the user has no such table.
std::optional<int> rowNamed(const Sistema61 &sistema, const QString &name);

inline bool holdsWords(const Sistema61 &sistema, int row) {
    return sistema.Interfaz(width, row) != u"8 Bits";
}

} // namespace user_table

// Values may be given as one text: a character stands for its code, "\1F" for a byte, and "@"
// leaves a value as it is. A word takes two of them, the high byte first.

/// Applies the texts that stand behind the names of tables, "SEG:\3F\06", to their values.
void Conformatablas(Sistema61 &sistema);

/// Takes such a text out of the name of the table in this row, and puts it into its values.
void Conformatablas(Sistema61 &sistema, int row);

/// Takes such a text out of the name that was just edited, and puts it into the column below.
void Conformatablas(GridPage &page);

/// Puts a text into the column of a table, from the current cell down.
void Conformatablas(GridPage &page, const QString &text, bool words);

// The clipboard holds numbers and names, separated by nearly anything. "&H1F" and "$1F" are
// hexadecimal, "%101" is binary, "!" may stand in front of a name.

/// The first figure on the clipboard that would not arrive as it stands: it is not whole, or has a
/// mark for its thousands, or is too large. Empty: there is none.
QString unfitFigure(const QString &clipboard, bool words);

/// The first word between figures, such as the heading of a column. A table finds the name that it
/// stands for; data in the flash take its letters. Empty: there is none, or there are no figures.
QString textAmongFigures(const QString &clipboard);

/// Puts the values on the clipboard into the column of a table, from the current cell down. Answers
/// how many found no place.
int Importatablas(GridPage &page, const QString &clipboard, bool words);

/// Writes the values on the clipboard into the current cell, as the data of a flash buffer:
/// "2:\01\2C", and "2::\00\01\01\2C" for words.
void importFlashData(GridPage &page, const QString &clipboard, bool words);
