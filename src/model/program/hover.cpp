#include "model/program/hover.h"

#include "model/program/alambrado61.h"
#include "model/program/rows.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <algorithm>

QString Detectavariables(int x, int y, const Alambrado61 &alambrado, const Programa61 &programa) {
    constexpr int typeLength = 3, rowDigits = 4, rowsSearched = 4;
    const int column =
        std::max((x - sheet::columnLeft(0)) / sheet::columnWidth * 2, level::first - level::step);
    const int row = (y + sheet::scale) / sheet::rowHeight;
    const QString below = alambrado.Dibujo(column, row + 1);
    if (below.isEmpty() || below.startsWith(u':'))
        return {};
    if (column < level::first || column > level::last)
        return left(below, below.size() - typeLength);

    for (int step = 0; step < rowsSearched; ++step)
        if (const QString cell = alambrado.Dibujo(column, row + step); cell.endsWith(u':')) {
            const int block = wholeNumber(left(cell, rowDigits));
            return block > programa.Cantidadmain() ? QString()
                                                   : programa.Main(Programa61::BlockComment, block);
        }
    return {};
}
