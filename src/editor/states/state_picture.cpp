#include "editor/states/state_picture.h"

#include "platform/numbers.h"
#include "platform/text.h"

#include <QEvent>
#include <QPainter>
#include <QPainterPath>

#include <algorithm>

namespace {

// The boxes keep their colours in every theme.
constexpr QColor stateFill(0xFF, 0xC0, 0xFF), stateInk(0, 0, 0), transitionInk(0x55, 0x2A, 0x55);
constexpr QColor wayBackInk(0x3B, 0x8E, 0xEA);

// In lines of text.
constexpr qreal titleHeight = 2.8, diagramMargin = 0.8;
constexpr qreal statePadding = 0.5, stateNumberWidth = 1.9, narrowestState = 9, widestState = 22;

QFont scaledFont(QFont font, qreal scale, bool bold) {
    font.setPointSizeF(QFontInfo(font).pointSizeF() * scale);
    font.setBold(bold);
    return font;
}
QFont sequenceFont(const QFont &font) {
    return scaledFont(font, 1.25, true);
}
QFont stateFont(const QFont &font) {
    return scaledFont(font, 1, true);
}
QFont transitionFont(const QFont &font) {
    return scaledFont(font, 0.85, false);
}

QString diagramLabel(const QString &name) {
    return upper(left(name, 1)) + lower(mid(name, 2));
}

QString transitionsLabel(const StateGraph::State &state) {
    QStringList marks;
    for (const int target : state.targets)
        marks += u"->"_s + zeroPadded(target, 2);
    return marks.join(u' ');
}

/// A state that was just added would otherwise seem to be lost.
QString noteOnUnreached(const StateGraph &graph, const DiagramLayout &layout) {
    QStringList lines;
    for (int state = 0; state < graph.states.size(); ++state)
        if (std::ranges::count(layout.boxes, state, &DiagramLayout::Box::state) == 0)
            lines += zeroPadded(state, 2) + u' ' + diagramLabel(graph.states[state].name);
    return lines.isEmpty() ? QString()
                           : u"Sin camino desde el estado inicial:\n"_s + lines.join(u'\n');
}

void paintArrow(QPainter &painter, const QPolygonF &points, const QColor &color, qreal unit) {
    const qreal radius = 0.45 * unit, headLength = 0.55 * unit, headWidth = 0.22 * unit;
    /// The point on the way from one to another, at this distance or half way.
    const auto towards = [](QPointF from, QPointF to, qreal distance) {
        const QLineF line(from, to);
        return line.isNull() ? from : line.pointAt(std::min(distance / line.length(), 0.5));
    };

    QPainterPath path(points.first());
    for (qsizetype i = 1; i + 1 < points.size(); ++i) {
        path.lineTo(towards(points[i], points[i - 1], radius));
        path.quadTo(points[i], towards(points[i], points[i + 1], radius));
    }
    const QPointF tip = points.last(), base = towards(tip, points[points.size() - 2], headLength);
    path.lineTo(base);
    painter.strokePath(path, QPen(color, unit / 11));

    const QLineF across = QLineF(base, tip).normalVector().unitVector();
    const QPointF wing = QPointF(across.dx(), across.dy()) * headWidth;
    painter.setPen(Qt::NoPen);
    painter.setBrush(color);
    painter.drawPolygon(QPolygonF{tip, base + wing, base - wing});
}

} // namespace

StatePicture::StatePicture(QWidget *parent) : QWidget(parent) {
    setObjectName(u"Picturewiz"_s);
    setBackgroundRole(QPalette::Base);
    setAutoFillBackground(true);
}

void StatePicture::setSequence(const QString &name, const StateGraph &graph) {
    m_name = name;
    m_graph = graph;
    layOut();

    QStringList spoken;
    for (const DiagramLayout::Box &box : std::as_const(m_layout.boxes)) {
        const StateGraph::State &state = graph.states[box.state];
        spoken += trim(zeroPadded(box.state, 2) + u' ' + diagramLabel(state.name) + u' '
                       + transitionsLabel(state));
    }
    if (!m_note.isEmpty())
        spoken += m_note.simplified();
    setAccessibleName(name);
    setAccessibleDescription(spoken.join(u"; "_s));
}

QImage StatePicture::image() const {
    constexpr int scale = 3;
    QImage image(sizeHint() * scale, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPalette paper;
    paper.setColor(QPalette::Text, Qt::black);
    QPainter painter(&image);
    painter.scale(scale, scale);
    paint(painter, paper);
    return image;
}

QSize StatePicture::sizeHint() const {
    const qreal title = QFontMetricsF(sequenceFont(font())).horizontalAdvance(m_name);
    const QSizeF note = noteSize();
    return QSizeF(std::max({m_layout.size.width(), title, note.width()})
                      + 2 * diagramMargin * unit(),
                  titleHeight * unit() + m_layout.size.height() + note.height())
        .toSize();
}

void StatePicture::paintEvent(QPaintEvent *) {
    QPainter painter(this);
    painter.translate((width() - sizeHint().width()) / 2, 0);
    paint(painter, palette());
}

void StatePicture::changeEvent(QEvent *event) {
    if (event->type() == QEvent::FontChange)
        layOut();
    QWidget::changeEvent(event);
}

void StatePicture::layOut() {
    const QFontMetricsF names(stateFont(font())), marks(transitionFont(font()));
    qreal text = 0;
    for (const StateGraph::State &state : std::as_const(m_graph.states))
        text = std::max({text, names.horizontalAdvance(diagramLabel(state.name)),
                         marks.horizontalAdvance(transitionsLabel(state))});
    const qreal width = std::clamp(text / unit() + stateNumberWidth + 3 * statePadding,
                                   narrowestState, widestState);
    m_layout = layOutDiagram(m_graph, QSizeF(width, 2 + 2 * statePadding) * unit(), unit());
    m_note = noteOnUnreached(m_graph, m_layout);
    updateGeometry();
    update();
}

void StatePicture::paint(QPainter &painter, const QPalette &colors) const {
    const QColor ink = colors.color(QPalette::Text);
    const qreal width = sizeHint().width(), title = titleHeight * unit();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setFont(sequenceFont(font()));
    painter.setPen(ink);
    painter.drawText(QRectF(0, 0, width, title), Qt::AlignCenter, m_name);
    painter.setFont(font());
    painter.drawText(QRectF(0, title + m_layout.size.height(), width, noteSize().height()),
                     Qt::AlignHCenter, m_note);

    painter.translate((width - m_layout.size.width()) / 2, title);
    for (const DiagramLayout::Arrow &arrow : m_layout.arrows)
        paintArrow(painter, arrow.points, arrow.back ? wayBackInk : ink, unit());
    for (const DiagramLayout::Box &box : m_layout.boxes) {
        paintBox(painter, box);
        if (box.state == m_graph.initial)
            paintStart(painter, box.rect, ink);
    }
}

void StatePicture::paintBox(QPainter &painter, const DiagramLayout::Box &box) const {
    const StateGraph::State &state = m_graph.states[box.state];
    const qreal padding = statePadding * unit();
    painter.setPen(QPen(stateInk, unit() / 14));
    painter.setBrush(stateFill);
    painter.drawRoundedRect(box.rect, padding, padding);

    QRectF numberRect = box.rect;
    numberRect.setWidth(stateNumberWidth * unit());
    painter.drawLine(numberRect.topRight(), numberRect.bottomRight());
    painter.setFont(font());
    painter.drawText(numberRect, Qt::AlignCenter, zeroPadded(box.state, 2));

    QRectF line(numberRect.right() + padding, box.rect.top() + padding,
                box.rect.right() - numberRect.right() - 2 * padding, unit());
    const auto write = [&](const QFont &font, const QColor &color, const QString &text) {
        painter.setFont(font);
        painter.setPen(color);
        painter.drawText(line, Qt::AlignCenter | Qt::TextDontClip,
                         QFontMetricsF(font).elidedText(text, Qt::ElideRight, line.width()));
        line.translate(0, unit());
    };
    if (state.targets.isEmpty())
        line.translate(0, unit() / 2);
    write(stateFont(font()), stateInk, diagramLabel(state.name));
    write(transitionFont(font()), transitionInk, transitionsLabel(state));
}

/// The dot from which the sequence starts.
void StatePicture::paintStart(QPainter &painter, const QRectF &box, const QColor &color) const {
    const QPointF entry(box.center().x(), box.top()), dot = entry - QPointF(0, 1.9 * unit());
    paintArrow(painter, QPolygonF{dot, entry}, color, unit());
    painter.drawEllipse(dot, 0.35 * unit(), 0.35 * unit());
}

QSizeF StatePicture::noteSize() const {
    if (m_note.isEmpty())
        return {0, 0};
    return QFontMetricsF(font()).size(0, m_note) + QSizeF(0, diagramMargin * unit());
}

qreal StatePicture::unit() const {
    return QFontMetricsF(font()).height();
}
