#include "model/program/rows.h"

#include "model/configuration/sistema61.h"
#include "model/program/comments.h"
#include "model/program/structure_check.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace {
constexpr qsizetype sizeAndDevice = 5; ///< characters before the level
} // namespace

int levelOf(const Programa61 &programa, int row) {
    return wholeNumber(mid(programa.Main(Programa61::Position, row), sizeAndDevice + 1, 2));
}

void setLevel(Programa61 &programa, int row, int level) {
    const QString &position = programa.Main(Programa61::Position, row);
    if (position.size() >= sizeAndDevice)
        programa.Main(Programa61::Position, row,
                      left(position, sizeAndDevice) + zeroPadded(level, 2));
}

int deviceOf(const Programa61 &programa, int row) {
    return wholeNumber(right(left(programa.Main(Programa61::Position, row), sizeAndDevice), 3));
}

bool isPlaceholder(const Programa61 &programa, int row) {
    return row == 1 && programa.Main(Programa61::Instruction, row) == u"MEAXNNNN_"
           && programa.Main(Programa61::OperandValue + 1, row) == noOperation;
}

bool isUndrawn(const Programa61 &programa) {
    return programa.Cantidadmain() == (isPlaceholder(programa, 1) ? 1 : 0);
}

int lineStart(const Programa61 &programa, int row) {
    return lineStart(programa, row, programa.Tarea);
}

int lineStart(const Programa61 &programa, int row, int segment) {
    const int first = programa.Mapa(Programa61::FirstRow, segment);
    const int last = programa.Mapa(Programa61::LastRow, segment);
    while (row > first && row <= last && levelOf(programa, row) > level::first)
        --row;
    return row;
}

int lastOfLine(const Programa61 &programa, int row, int segment) {
    while (isInSegment(programa, row + 1, segment) && levelOf(programa, row + 1) > level::first)
        ++row;
    return row;
}

bool isInSegment(const Programa61 &programa, int row, int segment) {
    return row >= std::max(programa.Mapa(Programa61::FirstRow, segment), 1)
           && row <= programa.Mapa(Programa61::LastRow, segment);
}

int segmentOfRow(const Programa61 &programa, int row) {
    for (int segment = 0; segment < Programa61::Cantidadtareas; ++segment)
        if (isInSegment(programa, row, segment))
            return segment;
    return -1;
}

bool canOpenRows(const Programa61 &programa, int row, int count, int segment) {
    const int first = programa.Mapa(Programa61::FirstRow, segment);
    return first > 0 && row >= first && row <= programa.Mapa(Programa61::LastRow, segment) + 1
           && count > 0 && programa.Cantidadmain() + count < Programa61::Entradas;
}

void addRows(Programa61 &programa, int segment, int count) {
    programa.Mapa(Programa61::RowCount, segment,
                  programa.Mapa(Programa61::RowCount, segment) + count);
}

bool Borrarsegmento(Programa61 &programa, int first, int last, int segment) {
    if (first > last || first < programa.Mapa(Programa61::FirstRow, segment)
        || last > programa.Mapa(Programa61::LastRow, segment) || first < 1)
        return false;
    const int count = last - first + 1;
    handSharedOperandOn(programa, first - 1, first, last + 1);
    for (int i = 0; i < count; ++i)
        programa.removeRow(first);
    addRows(programa, segment, -count);
    Actualizable(programa.marks, u"MEC");
    return true;
}

bool Insertarsegmento(Programa61 &programa, const TextTable &rows, int row, int segment) {
    if (!canOpenRows(programa, row, rows.rows(), segment))
        return false;
    for (int i = 0; i < rows.rows(); ++i) {
        programa.insertRow(row + i);
        for (int column = 0; column < Programa61::Campos; ++column)
            programa.Main(column, row + i, rows(column, i));
    }
    addRows(programa, segment, rows.rows());
    handSharedOperandOn(programa, row - 1, row + rows.rows(), row);
    Actualizable(programa.marks, u"MEC");
    return true;
}

void Marcaversiones(Programa61 &programa, const Sistema61 &sistema, int row) {
    if (sistema[cell::markVersions] != u"1")
        return;
    RowComment comment = RowComment::of(programa, row);
    comment.tag = sistema[cell::versionTag];
    programa.Main(Programa61::RowComment, row, comment.stored());
}

void Actualizamain(Programa61 &programa) {
    constexpr int state = Programa61::OperandValue + 1;
    for (int row = 0; row <= programa.Cantidadmain(); ++row)
        if (programa.Main(Programa61::Instruction, row) == u"SEMANNNN_"
            && programa.Main(state, row).isEmpty())
            programa.Main(state, row, u"SEL ESTADO"_s);
}
