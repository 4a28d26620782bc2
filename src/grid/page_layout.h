#pragma once

#include "model/configuration/grid_page.h"
#include "model/configuration/repeated_names.h"

#include <QList>
#include <QStringList>

#include <optional>

/// How a page shows rows of the configuration table: side by side, each as a column of the grid.
struct Paginaconfiguracion {
    /// Rows of the table in columns that follow each other.
    struct Block {
        int firstColumn, firstRow, count = 1;
    };
    struct Column {
        int share; ///< of the width, in hundredths
        QString caption = {};
    };

    QString key;
    int labels; ///< category of the captions in column 0; 0: that column holds values too
    QList<Block> blocks;
    QList<Column> columns;
    int Primerafila = 1; ///< 0: no captions stand above the values
    int Ultimafila = listLength;
    QList<int> Minusculas = {}; ///< columns that keep the case typed

    int Primeracolumna() const { return labels == 0 ? 0 : 1; }
    int Ultimacolumna() const { return int(columns.size()) - 1; }
    /// Its rows are the entries of lists, and no settings of which each has a caption of its own.
    bool showsLists() const;
};

const QList<Paginaconfiguracion> &configurationPages();
/// A page without cells when there is none of this key.
const Paginaconfiguracion &layoutOf(QStringView key);

/// Rows of the grid that hold something else than the entries of a list.
namespace gridRow {
inline constexpr int sequenceName = 0, stateCalls = 33;
inline constexpr int tableName = 0, tableWidth = 1, firstTableValue = 2;
/// A byte, then its eight bits.
constexpr bool isFlagByte(int row) {
    return row % 9 == 0;
}
} // namespace gridRow

inline const QString byteWidth = u"8 Bits"_s, wordWidth = u"16 Bits"_s; ///< of a table

/// Where the text of a grid cell is stored: the one rule by which pages are shown and stored.
/// Nothing for labels and spacers, and for the data sheets, whose entries take two cells.
std::optional<NamePlace> boundPlace(const Paginaconfiguracion &layout, int row, int column);

/// The same of the current cell. Where that is a state or nothing: a cell outside the table.
Cell currentTableCell(const GridPage &page);
/// Writes into the grid cell that shows this cell of the table.
void setShownCell(GridPage &page, Cell place, const QString &text);
