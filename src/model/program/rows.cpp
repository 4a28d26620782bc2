#include "model/program/rows.h"

#include "model/configuration/sistema61.h"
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

int lineStart(const Programa61 &programa, int row) {
    const int first = programa.Mapa(Programa61::FirstRow, programa.Tarea);
    const int last = programa.Mapa(Programa61::LastRow, programa.Tarea);
    while (row > first && row <= last && levelOf(programa, row) > level::first)
        --row;
    return row;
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
    Actualizable(programa.marks, u"MEC");
    return true;
}

void Marcaversiones(Programa61 &programa, const Sistema61 &sistema, int row) {
    constexpr qsizetype tagLength = 8; // "_V_01_00"
    if (sistema[cell::markVersions] != u"1")
        return;
    QString comment = programa.Main(Programa61::RowComment, row);
    const bool disabled = comment.startsWith(u';');
    if (disabled)
        comment.remove(0, 1);
    if (comment.startsWith(u"_V_"))
        comment.remove(0, tagLength);
    programa.Main(Programa61::RowComment, row,
                  (disabled ? u";"_s : QString()) + sistema[cell::versionTag] + u' '
                      + trim(comment));
}

void Actualizamain(Programa61 &programa) {
    constexpr int state = Programa61::OperandValue + 1;
    for (int row = 0; row <= programa.Cantidadmain(); ++row)
        if (programa.Main(Programa61::Instruction, row) == u"SEMANNNN_"
            && programa.Main(state, row).isEmpty())
            programa.Main(state, row, u"SEL ESTADO"_s);
}
