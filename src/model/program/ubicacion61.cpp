#include "model/program/ubicacion61.h"

#include "model/program/alambrado61.h"
#include "model/program/componentes62.h"
#include "model/program/rows.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <algorithm>

namespace {

constexpr qsizetype rowDigits = 4;
constexpr int operandTypes = 4; ///< of a device that tell whether it can take a block's place

bool isBlock(const QString &cell) {
    return cell.endsWith(u':');
}
bool isInput(const QString &cell) {
    return cell.endsWith(u'E') || cell.endsWith(u'I') || cell.endsWith(u'H');
}
bool isOutput(const QString &cell) {
    return cell.endsWith(u'Q') || cell.endsWith(u'S');
}
/// An output that a block behind it can go on from.
bool isLinkable(const QString &cell) {
    return cell.endsWith(u'S');
}
/// Program row of the block that a cell belongs to, 0 for other cells.
int rowOf(const QString &cell) {
    return isBlock(cell) ? wholeNumber(left(cell, rowDigits)) : 0;
}

Hit hitOperand(Ubicacion61 &ubicacion, const Alambrado61 &alambrado, int clickedColumn, int column,
               int row) {
    ubicacion.Tipovariable = alambrado.Dibujo(column, row);
    ubicacion.Indicevar = wholeNumber(left(right(ubicacion.Tipovariable, 3), 1));
    ubicacion.Puntero = rowOf(alambrado.Dibujo(column, row - 1));
    ubicacion.Posicion = clickedColumn;
    return Hit::Operand;
}

/// The wire of an input runs from the left margin to its block.
Hit hitInput(Ubicacion61 &ubicacion, const Alambrado61 &alambrado, int column, int row) {
    constexpr int lastColumn = level::first - 1;
    if (isInput(alambrado.Dibujo(lastColumn, row + 1)))
        ++row;
    const QString &input = alambrado.Dibujo(lastColumn, row);
    if (!isInput(input))
        return Hit::Nothing;
    int block = level::first;
    while (block <= level::last && alambrado.Dibujo(block + 1, row) == input)
        block += level::step;
    return hitOperand(ubicacion, alambrado, column, block, row);
}

/// The wire of an output runs from its block to the right margin.
Hit hitOutput(Ubicacion61 &ubicacion, const Alambrado61 &alambrado, int column, int row) {
    if (isOutput(alambrado.Dibujo(column, row + 1)))
        ++row;
    if (!isOutput(alambrado.Dibujo(column, row)))
        return Hit::Nothing;
    int start = column - 1;
    while (start >= level::first && isOutput(alambrado.Dibujo(start - 1, row)))
        start -= level::step;
    return hitOperand(ubicacion, alambrado, column, start, row);
}

/// The selected device can be placed at a block that is alone on its line, or whose operands are
/// the same.
bool fits(const Programa61 &programa, const Componentes62 &componentes, int row) {
    if (levelOf(programa, row) == level::first
        && levelOf(programa, row + 1) < level::first + level::step)
        return true;
    for (int i = 0; i < operandTypes; ++i)
        if (left(programa.Main(Programa61::OperandType + i, row), 2)
            != left(componentes.Device(Componentes62::OperandType + i, componentes.Dispositivo), 2))
            return false;
    return true;
}

/// On the wire of an output that the selected device can go on from: the level behind the output's
/// block, and that block becomes the current one. 0: there is none.
int levelBehindOutput(Ubicacion61 &ubicacion, const Alambrado61 &alambrado,
                      const QString &firstOperand, int column, int row) {
    if (column == level::first || firstOperand.endsWith(u'I'))
        return 0;
    const auto hasOutput = [&](int candidate) {
        return isLinkable(alambrado.Dibujo(column, candidate));
    };
    if (!hasOutput(row))
        row += hasOutput(row + 1) ? 1 : -1;
    const QString &output = alambrado.Dibujo(column, row);
    if (!isLinkable(output) || left(right(output, 2), 1) != mid(firstOperand, 2, 1))
        return 0;
    for (int block = column - level::step; block >= level::first; block -= level::step)
        if (isBlock(alambrado.Dibujo(block, row)) || isBlock(alambrado.Dibujo(block, row - 1))) {
            ubicacion.Puntero = rowOf(alambrado.Dibujo(block + 1, row - 1));
            return block + level::step;
        }
    return 0;
}

Hit hitBlocks(Ubicacion61 &ubicacion, const Alambrado61 &alambrado,
              const Componentes62 &componentes, const Programa61 &programa, PlaceAt placeAt,
              int column, int row) {
    const int device = componentes.Dispositivo;
    const QString &here = alambrado.Dibujo(column, row), &above = alambrado.Dibujo(column, row - 1);
    bool found = false;
    ubicacion.Blanco = here.isEmpty();

    if (const int block = isBlock(here) ? rowOf(here) : rowOf(above); block > 0) {
        ubicacion.Puntero = block;
        found = placeAt == PlaceAt::AnyBlock || device == Componentes62::Eraser
                || fits(programa, componentes, block);
        if (found)
            ubicacion.Posicion = column;
    } else if (column == level::first && here.isEmpty() && above.isEmpty()
               && device < Componentes62::NoDevice) {
        ubicacion.Puntero = programa.Mapa(Programa61::LastRow, programa.Tarea) + 1;
        ubicacion.Posicion = column;
        return Hit::Append;
    }

    const QString firstOperand = componentes.Device(Componentes62::OperandType, device);
    if (const int behind = levelBehindOutput(ubicacion, alambrado, firstOperand, column, row)) {
        ubicacion.Posicion = behind;
        found = true;
    }
    return found && device < Componentes62::Nothing ? Hit::Place : Hit::Nothing;
}

/// A comment belongs to the line whose first block begins at the same height or above.
Hit hitComment(Ubicacion61 &ubicacion, const Alambrado61 &alambrado, int row) {
    constexpr int highestLine = 32;
    if (!isBlock(alambrado.Dibujo(level::first, row - 1))
        && !isBlock(alambrado.Dibujo(level::first, row - 2)))
        return Hit::Nothing;
    for (int top = row; top >= std::max(row - highestLine, 0); --top) {
        const QString &cell = alambrado.Dibujo(level::first, top);
        if (isBlock(cell) && cell.indexOf(u'|') == rowDigits) {
            ubicacion.Puntero = rowOf(cell);
            return Hit::Comment;
        }
    }
    return Hit::Nothing;
}

} // namespace

Hit Ubica(Ubicacion61 &ubicacion, const Alambrado61 &alambrado, Componentes62 &componentes,
          const Programa61 &programa, PlaceAt placeAt) {
    constexpr int firstColumn = 2, lastOutput = 20, comments = 24;
    const int column =
        std::clamp((ubicacion.Coordenadax - sheet::columnLeft(0)) / sheet::columnWidth * 2,
                   firstColumn, comments);
    const int row = std::max((ubicacion.Coordenaday + sheet::scale) / sheet::rowHeight, 2);
    ubicacion.Posicionx = column;
    ubicacion.Posicion = 0;
    ubicacion.Blanco = false;

    if (column < level::first || (column > level::last && column <= lastOutput))
        componentes.Dispositivo = Componentes62::NoDevice;
    if (column < level::first)
        return hitInput(ubicacion, alambrado, column, row);
    if (column <= level::last)
        return hitBlocks(ubicacion, alambrado, componentes, programa, placeAt, column, row);
    if (column < comments)
        return hitOutput(ubicacion, alambrado, column, row);
    return hitComment(ubicacion, alambrado, row);
}
