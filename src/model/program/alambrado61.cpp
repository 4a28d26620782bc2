#include "model/program/alambrado61.h"

#include "model/program/rows.h"
#include "model/program/scrolling.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

constexpr int firstGridColumn = 2, lastWireColumn = 21;
constexpr qsizetype typeLength = 3;
constexpr int unitsPerRow = sheet::rowHeight / sheet::scale;

int hexDigit(QStringView text, qsizetype position) {
    return hexadecimalNumber(mid(text, position, 1));
}

struct Operand {
    int index;
    QString type, value;
    int row; ///< below the top of its block

    QChar kind() const { return type[1]; }
    bool isInput() const { return QStringView(u"EIH").contains(type.back()); }
    bool isOutput() const { return QStringView(u"QS").contains(type.back()); }
    bool canBeLinked() const { return type.back() == u'S'; }
    QString cell() const { return value + type; }
    /// A condition or a range that goes on from a block has no wire of its own until it is named.
    bool isPlainLink() const {
        return isInput() && QStringView(u"AP").contains(kind()) && trim(value).isEmpty();
    }
};

/// An output that a later block of its line can go on from.
struct Source {
    QChar kind;
    int row; ///< of the grid

    bool fits(const Operand &input) const {
        if (input.isPlainLink())
            return kind == input.kind();
        return (input.value == lastBitName && QStringView(u"BC").contains(kind))
               || (input.value == lastDataName && QStringView(u"FGVW").contains(kind));
    }
};

/// The operands of a block that have a place at it, by the way their wires go.
struct Operands {
    QList<Operand> inputs, outputs; ///< from and to the margins
    std::optional<Operand> link;    ///< the first input, when it hangs on a block of its line ...
    Source source{};                ///< ... and the output that it hangs on

    Operands(const Programa61 &programa, int row, int height, const QList<Source> &sources) {
        for (int i = 0; i < Programa61::operandCount; ++i) {
            const QString &type = programa.Main(Programa61::OperandType + i, row);
            const QString &placement = programa.Main(Programa61::OperandPlacement + i, row);
            const int place = hexDigit(placement, 2) / unitsPerRow;
            if (type.size() == typeLength && place > 0 && place <= height)
                add({i, type, programa.Main(Programa61::OperandValue + i, row), place}, sources);
        }
    }

private:
    void add(const Operand &operand, const QList<Source> &sources) {
        if (operand.isOutput())
            outputs.append(operand);
        if (!operand.isInput())
            return;
        const auto nearest = std::find_if(sources.crbegin(), sources.crend(),
                                          [&](const Source &s) { return s.fits(operand); });
        if (!link && inputs.isEmpty() && nearest != sources.crend()) {
            link = operand;
            source = *nearest;
        } else if (!operand.isPlainLink()) {
            inputs.append(operand);
        }
    }
};

} // namespace

/// The blocks of one line, from left to right. Each later one stands below the outputs of those
/// before it, which run on to the right margin, and its own inputs pass below those blocks.
struct Alambrado61::OpenLine {
    explicit OpenLine(int firstRow) : top(firstRow) {}

    int top;
    int column = level::first; ///< of the next block
    int bottom = 0;
    int lastInput = 0, lastOutput = 0; ///< rows of the lowest wires to the margins, 0: none
    QList<Source> sources;

    int topFor(const QList<Operand> &inputs) const {
        if (column == level::first)
            return top;
        int row = lastOutput > 0 ? lastOutput + 2 : top;
        if (!inputs.isEmpty()) {
            const int first = std::ranges::min(inputs, {}, &Operand::row).row;
            row = std::max({row, bottom + 1 - first, lastInput + 2 - first});
        }
        return row;
    }
};

Alambrado61::Alambrado61(const Programa61 &programa, int visibleRows)
    : Alambrado61(programa, programa.Tarea, topRowOf(programa, programa.Tarea), visibleRows) {}

Alambrado61::Alambrado61(const Programa61 &programa, int segment, int topRow, int visibleRows)
    : m_cells(Columnas + 1, std::max(Filas, visibleRows) + 1), m_visibleRows(visibleRows) {
    const int last = programa.Mapa(Programa61::LastRow, segment);
    for (int row = topRow, top = sheet::firstRow; row <= last && top < m_cells.rows();) {
        const Line &line = addLine(programa, row, last, top);
        row = line.lastRow + 1;
        top = line.bottom + 1;
    }
    addBrackets(programa, segment);
}

int Alambrado61::lineHeight(const Programa61 &programa, int segment, int row) {
    const int last = programa.Mapa(Programa61::LastRow, segment);
    return Alambrado61().addLine(programa, row, last, 1).bottom;
}

int Alambrado61::hangsOn(const Programa61 &programa, int segment, int row) {
    Alambrado61 sheet;
    sheet.addLine(programa, lineStart(programa, row, segment),
                  programa.Mapa(Programa61::LastRow, segment), 1);
    const auto drop = std::ranges::find_if(sheet.m_wires, [row](const Wire &wire) {
        return wire.row == row && wire.part == Wire::Drop;
    });
    if (drop == sheet.m_wires.end())
        return 0;
    const auto output = std::ranges::find_if(sheet.m_wires, [&drop](const Wire &wire) {
        return wire.part == Wire::Output && wire.y1 == drop->y1;
    });
    return output->row;
}

const Alambrado61::Line *Alambrado61::lineAt(int y) const {
    const auto line = std::ranges::lower_bound(m_lines, sheet::rowAt(y), {}, &Line::bottom);
    return line == m_lines.end() ? nullptr : &*line;
}

const Alambrado61::Line *Alambrado61::lineOf(int row) const {
    const auto line = std::ranges::lower_bound(m_lines, row, {}, &Line::lastRow);
    return line == m_lines.end() || line->firstRow > row ? nullptr : &*line;
}

const Alambrado61::Block *Alambrado61::blockOf(int row) const {
    return lineOf(row) ? &m_blocks[row - m_blocks.first().row] : nullptr;
}

const Alambrado61::Block *Alambrado61::blockAt(int x, int y) const {
    const auto block = std::ranges::find_if(m_blocks, [&](const Block &each) {
        return x >= each.x && x <= each.x + sheet::blockWidth && y >= each.y - sheet::scale
               && y < each.y + each.height + sheet::scale;
    });
    return block == m_blocks.end() ? nullptr : &*block;
}

const Alambrado61::Line &Alambrado61::addLine(const Programa61 &programa, int row, int lastRow,
                                              int top) {
    const int firstRow = row;
    OpenLine line(top);
    do
        addBlock(programa, row++, line);
    while (row <= lastRow && line.column <= level::last && levelOf(programa, row) > level::first);
    m_lines.append({firstRow, row - 1, top, line.bottom});
    return m_lines.last();
}

void Alambrado61::addBlock(const Programa61 &programa, int row, OpenLine &line) {
    const int column = line.column;
    const int height = (hexDigit(programa.Main(Programa61::Position, row), 1) + 1) / unitsPerRow;
    const Operands operands(programa, row, height, line.sources);
    const int top = line.topFor(operands.inputs);
    const int left = sheet::columnLeft(column), right = left + sheet::blockWidth;

    const QString number = zeroPadded(row, 4);
    for (int r = top; r <= top + height; ++r)
        fill(column, column + 1, r, number + u':');
    fill(column, column, top, number + u'|' + programa.Main(Programa61::Glyphs, row) + u':');
    m_blocks.append({row, left, sheet::rowMiddle(top), height * sheet::rowHeight});

    if (const std::optional<Operand> &link = operands.link) {
        const int r = top + link->row, y = sheet::rowMiddle(r);
        const int x = left - (sheet::columnWidth - sheet::blockWidth) / 2;
        if (!link->isPlainLink())
            fill(column, column, r, link->cell());
        m_wires.append(
            {row, link->index, x, sheet::rowMiddle(operands.source.row), x, y, Wire::Drop});
        m_wires.append({row, link->index, x, y, left, y, Wire::Link});
    }
    for (const Operand &input : operands.inputs) {
        const int r = top + input.row, y = sheet::rowMiddle(r);
        fill(firstGridColumn, column, r, input.cell());
        m_wires.append({row, input.index, sheet::inputNames, y, left, y, Wire::Input});
        m_names.append({row, input.index, sheet::inputNames, y, input.value});
        line.lastInput = std::max(line.lastInput, r);
    }
    for (const Operand &output : operands.outputs) {
        const int r = top + output.row, y = sheet::rowMiddle(r);
        fill(column + 1, lastWireColumn, r, output.cell());
        m_wires.append({row, output.index, right, y, sheet::outputEnd, y, Wire::Output});
        m_names.append({row, output.index, sheet::outputNames, y, output.value});
        line.lastOutput = std::max(line.lastOutput, r);
        if (output.canBeLinked())
            line.sources.append({output.kind(), r});
    }
    const QString &comment = programa.Main(Programa61::RowComment, row);
    if (column == level::first && !comment.isEmpty())
        m_comments.append({row, sheet::comments, sheet::rowMiddle(top + 1), comment});

    line.bottom = std::max(line.bottom, top + height);
    line.column += level::step;
}

void Alambrado61::fill(int firstColumn, int lastColumn, int row, const QString &text) {
    for (int column = firstColumn; column <= lastColumn; ++column)
        m_cells.set(column, row, text);
}

void Alambrado61::addBrackets(const Programa61 &programa, int segment) {
    if (m_blocks.isEmpty())
        return;
    const int firstShown = m_blocks.first().row, lastShown = m_blocks.last().row;
    const auto heightOf = [&](int row) {
        if (row < firstShown)
            return 0;
        return row > lastShown ? sheet::rowMiddle(m_cells.rows() - 1)
                               : m_blocks[row - firstShown].y + sheet::rowHeight;
    };

    QList<int> open; // rows that the next bracket of each depth begins at
    for (int row = programa.Mapa(Programa61::FirstRow, segment);
         row <= programa.Mapa(Programa61::LastRow, segment); ++row) {
        const Structure structure = structureOf(programa, row);
        if (structure == Structure::Condition || structure == Structure::Selector)
            open.append(row);
        if (open.isEmpty() || (structure != Structure::Alternative && structure != Structure::End))
            continue;
        const int x = sheet::firstBracket + sheet::bracketStep * int(open.size() - 1);
        const int start = std::exchange(open.last(), row);
        if (x <= sheet::lastBracket && row >= firstShown && start <= lastShown)
            m_brackets.append({x, heightOf(start), heightOf(row)});
        if (structure == Structure::End)
            open.removeLast();
    }
}
