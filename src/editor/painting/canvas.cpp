#include "editor/painting/canvas.h"

#include "drawing/looks.h"
#include "editor/painting/symbols.h"
#include "model/program/alambrado61.h"
#include "platform/numbers.h"

#include <QFontInfo>
#include <QWidget>

#include <algorithm>
#include <cmath>

namespace {

constexpr int twipsPerPoint = 20;
constexpr int hairline = 10; ///< twips

int nearestDot(qreal place) {
    return wholePart(place + 0.5);
}

/// A sign that would touch the edge of its body moves to its middle height, and shrinks if it must.
QTransform signPlace(const GlyphShape &sign, QPointF offset, const QRectF &body) {
    constexpr qreal free = 0.35;
    const QRectF own = sign.lines.boundingRect() | sign.solids.boundingRect();
    const qreal reach = (own.height() + sign.lineWidth) / 2, room = body.height() / 2 - free;
    const QPointF centre = own.center() + offset;
    QTransform place;
    if (!body.contains(centre) || std::abs(centre.y() - body.center().y()) + reach <= room)
        return place.translate(offset.x(), offset.y());
    const qreal size = std::min<qreal>(room / reach, 1);
    return place.translate(centre.x(), body.center().y())
        .scale(size, size)
        .translate(-own.center().x(), -own.center().y());
}

} // namespace

Zoom Zoom::of(const QWidget &window) {
    constexpr qreal nameHeight = 8 * twipsPerPoint, leastRowPixels = 7;
    const qreal ratio = window.devicePixelRatioF();
    const qreal rowPixels = window.fontInfo().pixelSize() * sheet::rowHeight / nameHeight;
    const qreal rowDots =
        nearestDot(std::max<qreal>(nearestDot(rowPixels), leastRowPixels) * ratio);
    return {rowDots / sheet::rowHeight, ratio};
}

int Zoom::dots(int twips) const {
    return nearestDot(twips * dotsPerTwip);
}

int Zoom::pixels(int twips) const {
    return nearestDot(twips * dotsPerTwip / dotsPerPixel);
}

int Zoom::twips(qreal pixels) const {
    return rounded(pixels * dotsPerPixel / dotsPerTwip);
}

QRect Zoom::pixels(const QRect &twips) const {
    return QRect(pixels(twips.x()), pixels(twips.y()), pixels(twips.width()),
                 pixels(twips.height()))
        .adjusted(-1, -1, 1, 1);
}

Canvas::Canvas(QPainter &painter, const SheetColours &colours, Zoom zoom)
    : m_painter(painter), m_colours(colours), m_zoom(zoom) {
    painter.save();
    painter.scale(1 / zoom.dotsPerPixel, 1 / zoom.dotsPerPixel);
    painter.setRenderHint(QPainter::Antialiasing);
}

Canvas::~Canvas() {
    m_painter.restore();
}

// --- Glyphs

bool Canvas::Dibuja(QStringView glyphs, QPoint origin, int scale) {
    constexpr qsizetype glyphLength = 4;
    if (glyphs.isEmpty() || glyphs.size() % glyphLength != 0)
        return false;
    const qreal unit = scale * m_zoom.dotsPerTwip;
    const QPointF start(m_zoom.dots(origin.x()), m_zoom.dots(origin.y()));
    QRectF body; // the last one, which the signs behind it stand on
    for (; !glyphs.isEmpty(); glyphs = glyphs.sliced(glyphLength)) {
        const auto digit = [&](int i) { return hexadecimalNumber(glyphs.sliced(i, 1)); };
        const GlyphShape &symbol = shapeOf(glyphs.front());
        const QPointF offset(digit(2), digit(3));
        if (!symbol.body.isEmpty()) {
            drawBody(symbol.body, start + offset * unit, unit,
                     m_colours.fill(symbol.greyBody ? hue::structure : digit(1)));
            body = symbol.body.boundingRect().translated(offset);
        }
        const QTransform place =
            signPlace(symbol, offset, body) * QTransform(unit, 0, 0, unit, start.x(), start.y());
        const QColor ink = m_colours.ink(digit(1));
        m_painter.strokePath(
            place.map(symbol.lines),
            QPen(ink, symbol.lineWidth * place.m11(), Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        m_painter.fillPath(place.map(symbol.solids), ink);
    }
    return true;
}

/// Stretched by less than a dot, so that its outline lies on whole ones.
void Canvas::drawBody(const QPainterPath &body, QPointF anchor, qreal unit, const QColor &colour) {
    const QRectF own = body.boundingRect();
    const int outline = thickness(hairline);
    const auto snapped = [&](QPointF corner) {
        const QPointF place = anchor + corner * unit;
        return QPointF(nearestDot(place.x()), nearestDot(place.y()))
               + QPointF(outline, outline) / 2;
    };
    const QRectF box(snapped(own.topLeft()), snapped(own.bottomRight()));
    m_painter.setPen(QPen(m_colours.ink(hue::structure), outline));
    m_painter.setBrush(colour);
    m_painter.drawPath(QTransform::fromTranslate(box.x(), box.y())
                           .scale(box.width() / own.width(), box.height() / own.height())
                           .translate(-own.x(), -own.y())
                           .map(body));
}

// --- Lines and marks

int Canvas::thickness(int twips) const {
    return std::max(m_zoom.dots(twips), 1);
}

QRect Canvas::dots(const QRect &twips) const {
    return {QPoint(m_zoom.dots(twips.x()), m_zoom.dots(twips.y())),
            QPoint(m_zoom.dots(twips.x() + twips.width()) - 1,
                   m_zoom.dots(twips.y() + twips.height()) - 1)};
}

void Canvas::fill(const QRect &box, const QColor &colour) {
    m_painter.fillRect(dots(box), colour);
}

void Canvas::outline(const QRect &box, int radius, int width, const QColor &colour) {
    const qreal pen = thickness(width), corner = m_zoom.dots(radius), edge = thickness(hairline);
    m_painter.setPen(QPen(colour, pen));
    m_painter.setBrush(Qt::NoBrush);
    m_painter.drawRoundedRect(
        QRectF(dots(box)).adjusted(-pen / 2, -pen / 2, pen / 2 + edge, pen / 2 + edge), corner,
        corner);
}

void Canvas::line(QPoint from, QPoint to, int width, const QColor &colour) {
    const int pen = thickness(width);
    const QRect box = dots(QRect(from, to - QPoint(1, 1)));
    // Down, a line also fills the corners with those that it meets.
    m_painter.fillRect(from.y() == to.y()
                           ? QRect(box.x(), box.y() - pen / 2, box.width() + 1, pen)
                           : QRect(box.x() - pen / 2, box.y() - pen / 2, pen, box.height() + pen),
                       colour);
}

void Canvas::dottedLine(QPoint from, int toX, const QColor &colour) {
    constexpr int dotWidth = 15, step = 4;
    const int pen = thickness(dotWidth), y = m_zoom.dots(from.y()) - pen / 2;
    for (int x = m_zoom.dots(toX); x > m_zoom.dots(from.x()); x -= step * pen)
        m_painter.fillRect(x, y, pen, pen, colour);
}

void Canvas::mark(Mark mark, QPoint centre, int radius, int lineWidth, const QColor &colour) {
    const qreal toMiddle = thickness(lineWidth) % 2 / 2.0;
    const QPointF middle(m_zoom.dots(centre.x()) + toMiddle, m_zoom.dots(centre.y()) + toMiddle);
    const QPointF reach(m_zoom.dots(radius), m_zoom.dots(radius));
    const QRectF box(middle - reach, middle + reach);
    const bool solid = mark == Mark::Dot || mark == Mark::Arrow;
    m_painter.setPen(solid ? QPen(Qt::NoPen) : QPen(colour, thickness(hairline)));
    m_painter.setBrush(solid ? colour : m_colours.ground());
    if (mark == Mark::Square)
        m_painter.drawRect(box);
    else if (mark == Mark::Arrow)
        m_painter.drawPolygon(
            QPolygonF({box.topLeft(), {box.right(), middle.y()}, box.bottomLeft()}));
    else
        m_painter.drawEllipse(box);
}

// --- Texts

void Canvas::setTextSize(int points) {
    QFont font = m_painter.font();
    font.setBold(false);
    // As many pixels on every screen, so that a name that fits on one fits on all.
    const int size = wholePart(points * twipsPerPoint * m_zoom.dotsPerTwip / m_zoom.dotsPerPixel);
    font.setPixelSize(std::max(nearestDot(size * m_zoom.dotsPerPixel), 1));
    m_painter.setFont(font);
}

int Canvas::textWidth(const QString &text) const {
    return rounded(m_painter.fontMetrics().horizontalAdvance(text) / m_zoom.dotsPerTwip);
}

QString Canvas::shortened(const QString &text, int width, Qt::TextElideMode where) const {
    return m_painter.fontMetrics().elidedText(text, where, m_zoom.dots(width));
}

void Canvas::text(QPoint baselineStart, const QString &text, const QColor &colour) {
    m_painter.setPen(colour);
    m_painter.drawText(m_zoom.dots(baselineStart.x()), m_zoom.dots(baselineStart.y()), text);
}
