#include "editor/sheet/sheet_view.h"

#include "drawing/looks.h"
#include "model/program/comments.h"
#include "model/program/rows.h"
#include "model/program/scrolling.h"
#include "workbench/workbench.h"

#include <QScrollBar>
#include <QWheelEvent>

#include <algorithm>
#include <utility>

SheetView::SheetView(Workbench &workbench, int segment, QWidget *parent)
    : QAbstractScrollArea(parent),
      m_workbench(workbench),
      m_segment(segment),
      m_zoom(Zoom::of(*this)) {
    constexpr int framePeriod = 33; // milliseconds
    setFrameShape(NoFrame);
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
    m_valuesDue.setSingleShot(true);
    m_valuesDue.setInterval(framePeriod);

    const Servicios61 &servicios = workbench.servicios;
    connect(&servicios, &Servicios61::sheetChanged, this, &SheetView::Pintaform);
    connect(&servicios, &Servicios61::showCursor, this, &SheetView::showCursor);
    connect(&servicios, &Servicios61::traced, this, [this] {
        if (!m_valuesDue.isActive())
            m_valuesDue.start();
    });
    connect(&m_valuesDue, &QTimer::timeout, this, &SheetView::showTracedValues);
    connect(verticalScrollBar(), &QScrollBar::actionTriggered, this, &SheetView::stepScrollBar);
}

bool SheetView::isCurrent() const {
    return m_workbench.open.programa.Tarea == m_segment && isVisibleTo(window());
}

QPoint SheetView::toSheet(QPointF place) const {
    return {m_zoom.twips(place.x() + horizontalScrollBar()->value()), m_zoom.twips(place.y())};
}

QPoint SheetView::toViewport(QPoint place) const {
    return {m_zoom.pixels(place.x()) - horizontalScrollBar()->value(), m_zoom.pixels(place.y())};
}

QRect SheetView::cursorPlace() const {
    const Alambrado61::Block *block = m_alambrado.blockOf(m_workbench.cursor.Puntero);
    if (!block)
        return {};
    const QPoint corner(block->x, block->y);
    return {toViewport(corner), toViewport(corner + QPoint(sheet::blockWidth, block->height))};
}

int SheetView::visibleRows() const {
    return m_zoom.twips(viewport()->height()) / sheet::rowHeight;
}

int SheetView::sheetWidth() const {
    return m_zoom.twips(viewport()->width() + horizontalScrollBar()->maximum());
}

// --- Laying out

void SheetView::Pintaform() {
    m_laidOut = false;
    if (isCurrent())
        layOut();
    viewport()->update();
}

const Alambrado61 &SheetView::alambrado() {
    if (!m_laidOut)
        layOut();
    return m_alambrado;
}

void SheetView::layOut() {
    const Programa61 &programa = m_workbench.open.programa;
    m_laidOut = true;
    m_zoom = Zoom::of(*this);
    setScrollRanges();
    const int top = programa.Mapa(Programa61::FirstRow, m_segment) + verticalScrollBar()->value();
    m_alambrado = Alambrado61(programa, m_segment, top, visibleRows());
    m_picture = {};
    if (isCurrent()) {
        *m_workbench.alambrado = m_alambrado;
        m_workbench.sheetTrace->record(m_alambrado, programa);
    }
    m_values = isCurrent() ? traceBoxes(m_workbench.sheetTrace->values) : QList<TraceBox>();
}

// --- Scrolling

/// Up to the values of the outputs; comments need room for a few words in a row.
int SheetView::leastWidth() const {
    constexpr int drawing = 9400, fewWords = 1100;
    const Programa61 &programa = m_workbench.open.programa;
    const int first = programa.Mapa(Programa61::FirstRow, m_segment);
    for (int row = first; row < first + programa.Mapa(Programa61::RowCount, m_segment); ++row)
        if (!RowComment::of(programa, row).text.isEmpty())
            return sheet::comments + fewWords;
    return drawing;
}

/// The bar counts the rows of the segment that are scrolled away.
void SheetView::setScrollRanges() {
    constexpr int withComments = 13000;
    const Programa61 &programa = m_workbench.open.programa;
    const int first = programa.Mapa(Programa61::FirstRow, m_segment);
    const int rows = programa.Mapa(Programa61::RowCount, m_segment);
    const int end = rows == 0 ? 0 : lastTopRow(programa, m_segment, visibleRows()) - first;

    m_adjusting = true;
    verticalScrollBar()->setRange(0, end);
    verticalScrollBar()->setPageStep(std::max(rows - end, 1));
    verticalScrollBar()->setValue(topRowOf(programa, m_segment) - first);
    const int width = viewport()->width();
    horizontalScrollBar()->setRange(
        0, width < m_zoom.pixels(leastWidth()) ? m_zoom.pixels(withComments) - width : 0);
    horizontalScrollBar()->setPageStep(width);
    horizontalScrollBar()->setSingleStep(m_zoom.pixels(sheet::columnWidth));
    m_adjusting = false;
}

void SheetView::scrollContentsBy(int, int) {
    if (!m_adjusting)
        scrollTo(m_workbench.open.programa.Mapa(Programa61::FirstRow, m_segment)
                 + verticalScrollBar()->value());
}

void SheetView::scrollTo(int row) {
    setTopRow(m_workbench.open.programa, m_segment, row);
    Pintaform();
}

/// The bar would step by rows, and so stay on a line of several blocks.
void SheetView::stepScrollBar(int action) {
    if (action == QScrollBar::SliderSingleStepAdd || action == QScrollBar::SliderSingleStepSub)
        scrollLines(action == QScrollBar::SliderSingleStepAdd ? 1 : -1);
    else if (action == QScrollBar::SliderPageStepAdd || action == QScrollBar::SliderPageStepSub)
        scrollPages(action == QScrollBar::SliderPageStepAdd ? 1 : -1);
}

void SheetView::scrollLines(int count) {
    if (!alambrado().lines().isEmpty())
        scrollTo(rowLinesAway(m_workbench.open.programa, m_segment,
                              alambrado().lines().first().firstRow, count));
}

void SheetView::scrollPages(int count) {
    const QList<Alambrado61::Line> &lines = alambrado().lines();
    if (count > 0) {
        const auto whole = [&](const auto &line) { return line.bottom < visibleRows(); };
        scrollLines(std::max(int(std::ranges::count_if(lines, whole)), 1));
    } else if (!lines.isEmpty()) {
        scrollTo(topRowShowing(m_workbench.open.programa, m_segment, lines.first().firstRow - 1,
                               visibleRows()));
    }
}

void SheetView::showCursor() {
    if (!isCurrent())
        return;
    const int row = m_workbench.cursor.Puntero;
    const Alambrado61::Line *line = alambrado().lineOf(row);
    if (isInSegment(m_workbench.open.programa, row, m_segment)
        && (!line || line->bottom >= visibleRows())) {
        scrollToRow(m_workbench.open.programa, m_segment, row, visibleRows());
        Pintaform();
    }
    viewport()->update();
}

void SheetView::wheelEvent(QWheelEvent *event) {
    constexpr int turnPerLine = QWheelEvent::DefaultDeltasPerStep / 3;
    if (event->angleDelta().y() == 0) {
        QAbstractScrollArea::wheelEvent(event);
        return;
    }
    m_wheelTurn -= event->angleDelta().y();
    if (const int lines = m_wheelTurn / turnPerLine; lines != 0)
        scrollLines(lines);
    m_wheelTurn %= turnPerLine;
}

void SheetView::resizeEvent(QResizeEvent *) {
    Pintaform();
}

void SheetView::changeEvent(QEvent *event) {
    QAbstractScrollArea::changeEvent(event);
    if (event->type() == QEvent::PaletteChange || event->type() == QEvent::FontChange)
        Pintaform();
}

// --- Painting

void SheetView::paintEvent(QPaintEvent *event) {
    if (!m_laidOut || m_zoom != Zoom::of(*this)) // another screen, perhaps
        layOut();
    if (m_picture.isNull())
        paintPicture();
    QPainter painter(viewport());
    painter.drawPixmap(0, 0, m_picture);
    if (isCurrent())
        paintOverlay(painter, event->region());
}

void SheetView::paintPicture() {
    const SheetColours colours(palette());
    m_picture = QPixmap(viewport()->size() * m_zoom.dotsPerPixel + QSize(1, 1));
    m_picture.setDevicePixelRatio(m_zoom.dotsPerPixel);
    m_picture.fill(colours.ground());
    QPainter painter(&m_picture);
    painter.setFont(font());
    painter.translate(-horizontalScrollBar()->value(), 0);
    Canvas canvas(painter, colours, m_zoom);
    Planilla61 planilla(canvas, m_alambrado, m_workbench.open.programa, sheetWidth());
    planilla.Pintar(m_workbench.open.sistema);
    if (m_alambrado.lines().isEmpty())
        planilla.paintInvitation();
}

void SheetView::paintOverlay(QPainter &painter, const QRegion &region) {
    const Ubicacion61 &cursor = m_workbench.cursor;
    painter.translate(-horizontalScrollBar()->value(), 0);
    Canvas canvas(painter, SheetColours(palette()), m_zoom);
    Planilla61 planilla(canvas, m_alambrado, m_workbench.open.programa, sheetWidth());
    QList<TraceBox> values = m_values;
    values.removeIf([&](const TraceBox &value) { return !region.intersects(placeOf(value)); });
    Pintatrazado(canvas, values);
    if (cursor.Inisel > 0) // until the button comes up, the selection ends at the cursor
        planilla.paintSelection(cursor.Inisel,
                                cursor.Finsel > 0 ? cursor.Finsel
                                                  : std::max(cursor.Puntero, cursor.Inisel),
                                palette().color(QPalette::Active, QPalette::Highlight));
    planilla.paintCursor(cursor);
}

/// Only the boxes that differ are painted again.
void SheetView::showTracedValues() {
    const QList<TraceBox> before = std::exchange(
        m_values, isCurrent() ? traceBoxes(m_workbench.sheetTrace->values) : QList<TraceBox>());
    for (qsizetype i = 0; i < std::max(before.size(), m_values.size()); ++i)
        if (before.value(i) != m_values.value(i))
            for (const TraceBox &value : {before.value(i), m_values.value(i)})
                viewport()->update(placeOf(value));
}

QRect SheetView::placeOf(const TraceBox &value) const {
    return m_zoom.pixels(value.box).translated(-horizontalScrollBar()->value(), 0);
}
