#include "model/program/scrolling.h"

#include "model/program/alambrado61.h"
#include "model/program/rows.h"

#include <algorithm>

namespace {

int nearestLine(const Programa61 &programa, int segment, int row) {
    const int first = programa.Mapa(Programa61::FirstRow, segment);
    const int last = programa.Mapa(Programa61::LastRow, segment);
    return lineStart(programa, std::clamp(row, first, std::max(first, last)), segment);
}

} // namespace

int topRowOf(const Programa61 &programa, int segment) {
    const int stored = std::min(programa.Mapa(Programa61::TopRow, segment), Programa61::Entradas);
    return nearestLine(programa, segment,
                       programa.Mapa(Programa61::FirstRow, segment) + stored - 1);
}

void setTopRow(Programa61 &programa, int segment, int row) {
    programa.Mapa(Programa61::TopRow, segment,
                  nearestLine(programa, segment, row) - programa.Mapa(Programa61::FirstRow, segment)
                      + 1);
}

int rowLinesAway(const Programa61 &programa, int segment, int row, int count) {
    row = nearestLine(programa, segment, row);
    for (; count > 0; --count)
        row = nearestLine(programa, segment, lastOfLine(programa, row, segment) + 1);
    for (; count < 0; ++count)
        row = nearestLine(programa, segment, row - 1);
    return row;
}

int topRowShowing(const Programa61 &programa, int segment, int row, int visibleRows) {
    int top = nearestLine(programa, segment, row);
    int room = visibleRows - sheet::firstRow - Alambrado61::lineHeight(programa, segment, top);
    while (top > programa.Mapa(Programa61::FirstRow, segment)) {
        const int above = nearestLine(programa, segment, top - 1);
        room -= Alambrado61::lineHeight(programa, segment, above);
        if (room < 0)
            break;
        top = above;
    }
    return top;
}

int lastTopRow(const Programa61 &programa, int segment, int visibleRows) {
    constexpr int freeRows = 8;
    return topRowShowing(programa, segment, programa.Mapa(Programa61::LastRow, segment),
                         visibleRows - freeRows);
}

void scrollToRow(Programa61 &programa, int segment, int row, int visibleRows) {
    if (!isInSegment(programa, row, segment))
        return;
    const bool isLastLine =
        lastOfLine(programa, row, segment) == programa.Mapa(Programa61::LastRow, segment);
    const int earliest = isLastLine ? lastTopRow(programa, segment, visibleRows)
                                    : topRowShowing(programa, segment, row, visibleRows);
    setTopRow(programa, segment,
              std::clamp(topRowOf(programa, segment), earliest, lineStart(programa, row, segment)));
}
