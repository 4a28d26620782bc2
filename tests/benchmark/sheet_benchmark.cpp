#include "model/configuration/sistema61.h"
#include "model/program/alambrado61.h"
#include "model/program/structure_check.h"
#include "model/program/undo_ring.h"
#include "support/blocks.h"

#include <QElapsedTimer>

#include <cstdio>
#include <cstdlib>

// What a change on the task sheet takes when one task holds as many blocks as a program can have.

int main() {
    constexpr int rows = Programa61::Entradas - 1, changes = 50;
    const Programa61 example = exampleProgram();
    const int first = example.Mapa(Programa61::FirstRow, example.Tarea);
    const int length = example.Mapa(Programa61::RowCount, example.Tarea);

    Programa61 programa;
    programa.Tarea = example.Tarea;
    addRows(programa, programa.Tarea, rows);
    for (int row = 1; row <= rows; ++row)
        for (int column = 0; column < Programa61::Campos; ++column)
            programa.Main(column, row, example.Main(column, first + row % length));

    const Sistema61 sistema;
    UndoRing undo;
    QElapsedTimer timer;
    double saving = 0, checking = 0, drawing = 0;
    qsizetype blocks = 0;
    for (int i = 0; i < changes; ++i) {
        timer.start();
        undo.push({programa, u"U1"_s});
        programa.Main(Programa61::RowComment, 1 + i, u"CAMBIO"_s);
        saving += double(timer.nsecsElapsed());
        timer.start();
        Armacondicionales(programa, sistema, programa.Tarea);
        checking += double(timer.nsecsElapsed());
        timer.start();
        blocks += Alambrado61(programa).blocks().size();
        drawing += double(timer.nsecsElapsed());
    }
    constexpr double milliseconds = 1e6 * changes;
    std::printf("%d blocks: kept for undo in %.2f ms, checked in %.2f ms, laid out in %.2f ms\n",
                rows, saving / milliseconds, checking / milliseconds, drawing / milliseconds);
    return blocks > 0 ? EXIT_SUCCESS : EXIT_FAILURE;
}
