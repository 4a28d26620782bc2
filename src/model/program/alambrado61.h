#pragma once

#include "model/program/programa61.h"

#include <QList>
#include <QString>

/// Measures of the task sheet, in twips.
namespace sheet {

inline constexpr int scale = 50; ///< a unit of the blocks' drawings
inline constexpr int rowHeight = 2 * scale;
inline constexpr int columnWidth = 16 * scale; ///< of an even column and the one behind it

/// Left edge of an even column, and of the blocks whose level it is.
constexpr int columnLeft(int column) {
    return column * columnWidth / 2 - columnWidth / 4;
}
constexpr int rowMiddle(int row) {
    return row * rowHeight;
}
constexpr int rowAt(int y) {
    return (y + scale) / rowHeight;
}

inline constexpr int firstRow = 2; ///< of the grid that holds a block
inline constexpr int margin = 100; ///< left of it the mouse selects lines
inline constexpr int blockWidth = 13 * scale;
inline constexpr int firstBracket = 400, bracketStep = 50, lastBracket = 550;
inline constexpr int inputNames = 650;
inline constexpr int outputNames = 6250, outputEnd = 8550;
inline constexpr int comments = 9500;

} // namespace sheet

/// The drawing grid of the task sheet: what stands where when the rows of a segment are laid out as
/// lines of blocks with their wires. Clicks are read from its cells, the sheet is painted from its
/// lists; both come from the same run.
///
/// Cells are addressed (column, row). A block of program row N fills its level's column and the one
/// behind it with "NNNN:", and its top left cell holds "NNNN|", its glyphs and ":". An operand
/// fills the cells that its wire passes with its value and its three-character type code.
class Alambrado61 {
public:
    static constexpr int Columnas = 22; ///< last column
    static constexpr int Filas = 150;   ///< last row, unless a window shows more

    struct Block {
        int row;  ///< of the program, as in all these lists
        int x, y; ///< where its glyphs are drawn from
        int height;
    };
    /// The blocks that stand behind each other.
    struct Line {
        int firstRow, lastRow; ///< of the program
        int top, bottom;       ///< rows of the grid
    };
    struct Wire {
        /// A link drops from an output's wire, and then runs on to its block.
        enum Part { Input, Output, Drop, Link };
        int row, operand; ///< operand 0 to 5
        int x1, y1, x2, y2;
        Part part;
    };
    /// Names stand on their wires, at the left end.
    struct Name {
        int row, operand;
        int x, y; ///< left end, middle
        QString text;
    };
    struct Comment {
        int row;
        int x, y; ///< left end, middle
        QString text;
    };
    /// Joins the opening block of a condition or selector to its alternative or its end.
    struct Bracket {
        int x, y1, y2;
    };

    /// An empty grid.
    Alambrado61() = default;
    /// Lays out the current segment from its top row shown, as far as the grid reaches.
    /// `visibleRows` of the grid fit the window.
    explicit Alambrado61(const Programa61 &programa, int visibleRows = Filas);
    /// The same for any segment, from the line that begins with the program row `topRow`.
    Alambrado61(const Programa61 &programa, int segment, int topRow, int visibleRows);

    /// Rows of the grid that the line which begins with a program row takes.
    static int lineHeight(const Programa61 &programa, int segment, int row);
    /// The program row of the block on whose output that of another row hangs. 0: on none.
    static int hangsOn(const Programa61 &programa, int segment, int row);

    QString Dibujo(int column, int row) const { return m_cells(column, row); }
    int Maxpant() const { return m_visibleRows; } ///< rows that fit the window

    /// The line at a height of the sheet. Null: that is below them all.
    const Line *lineAt(int y) const;
    /// The line and the block of a program row. Null: it is not laid out.
    const Line *lineOf(int row) const;
    const Block *blockOf(int row) const;
    const Block *blockAt(int x, int y) const; ///< whose body is there

    const QList<Line> &lines() const { return m_lines; }
    const QList<Block> &blocks() const { return m_blocks; }
    const QList<Wire> &wires() const { return m_wires; }
    const QList<Name> &names() const { return m_names; }
    const QList<Comment> &comments() const { return m_comments; }
    const QList<Bracket> &brackets() const { return m_brackets; }

private:
    struct OpenLine;
    const Line &addLine(const Programa61 &programa, int row, int lastRow, int top);
    void addBlock(const Programa61 &programa, int row, OpenLine &line);
    void fill(int firstColumn, int lastColumn, int row, const QString &text);
    void addBrackets(const Programa61 &programa, int segment);

    TextTable m_cells{Columnas + 1, Filas + 1};
    int m_visibleRows = Filas;
    QList<Line> m_lines;
    QList<Block> m_blocks;
    QList<Wire> m_wires;
    QList<Name> m_names;
    QList<Comment> m_comments;
    QList<Bracket> m_brackets;
};
