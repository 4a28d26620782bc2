#include "editor/painting/printing.h"

#include "drawing/looks.h"
#include "editor/painting/canvas.h"
#include "editor/painting/planilla61.h"
#include "platform/aplicacion.h"
#include "platform/numbers.h"
#include "project/program_document.h"

#include <QGuiApplication>
#include <QPagedPaintDevice>

#include <algorithm>

namespace {

constexpr int headingHeight = 400, footHeight = 400; ///< twips of the drawing

/// Four fifths of the sheet's own size, or less where the comments would have no room.
Zoom paperZoom(const QPaintDevice &paper) {
    constexpr qreal twipsPerInch = 1440, paperScale = 40, leastWidth = 13500;
    return {std::min(paper.logicalDpiX() / twipsPerInch * paperScale / sheet::scale,
                     paper.width() / leastWidth)};
}

/// The last row of the last line that is whole on the page. A page takes one line at least.
int lastRowOnPage(const Alambrado61 &page) {
    int row = page.lines().first().lastRow;
    for (const Alambrado61::Line &line : page.lines())
        if (line.bottom <= page.Maxpant())
            row = line.lastRow;
    return row;
}

void printFrame(Canvas &canvas, QSize size, const QString &title, int page) {
    constexpr int points = 9, baseline = 200, rule = 280, thin = 10;
    const QColor ink = canvas.colours().ink(hue::structure);
    const QString number = u"Página "_s + decimal(page);
    canvas.setTextSize(points);
    canvas.text({0, baseline}, title, canvas.colours().ink(hue::text));
    canvas.text({size.width() - canvas.textWidth(number), baseline}, number, ink);
    canvas.line({0, rule}, {size.width(), rule}, thin, ink);
    canvas.text({0, size.height() - baseline / 2},
                Aplicacion::programName + u": dibuje su programa"_s, ink);
}

} // namespace

bool printSheet(QPagedPaintDevice &paper, const ProgramDocument &document, int segment,
                const QString &title) {
    QPainter painter;
    if (!painter.begin(&paper))
        return false;
    painter.setFont(QGuiApplication::font());
    const Programa61 &programa = document.programa;
    const Zoom zoom = paperZoom(paper);
    const QSize size(zoom.twips(paper.width()), zoom.twips(paper.height()));
    const int rows = (size.height() - headingHeight - footHeight) / sheet::rowHeight;

    int row = programa.Mapa(Programa61::FirstRow, segment);
    for (int page = 1; row <= programa.Mapa(Programa61::LastRow, segment); ++page) {
        if (page > 1 && !paper.newPage())
            return false;
        Canvas canvas(painter, {}, zoom);
        printFrame(canvas, size, title, page);
        painter.translate(0, zoom.dots(headingHeight));
        const Alambrado61 alambrado(programa, segment, row, rows);
        const int lastRow = lastRowOnPage(alambrado);
        Planilla61(canvas, alambrado, programa, size.width()).Pintar(document.sistema, lastRow);
        row = lastRow + 1;
    }
    return painter.end();
}
