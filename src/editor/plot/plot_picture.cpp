#include "editor/plot/plot_picture.h"

#include "platform/text.h"
#include "target/trace/plot.h"
#include "widgets/dark_theme.h"

#include <QPainter>

namespace {

constexpr struct {
    QRgb curve, mark, onDark;
} channelColours[channelCount] = {{0xFF0000, 0xFF0000, 0xFF6B60},
                                  {0xC000C0, 0xC000C0, 0xE58BF0},
                                  {0x0000FF, 0x0000FF, 0x6FA8FF},
                                  {0x00C010, 0x00C000, 0x55D968}};

} // namespace

QColor Colorcanal(int channel, const QPalette &theme) {
    return isDark(theme) ? channelColours[channel].onDark : channelColours[channel].curve;
}

QColor channelMark(int channel, const QPalette &theme) {
    return isDark(theme) ? channelColours[channel].onDark : channelColours[channel].mark;
}

PlotPicture::PlotPicture(const Plot &plot) : m_plot(plot), m_scale(plot.scale()) {
    constexpr int leastLines = 16;
    setObjectName(u"Picturetrz"_s);
    setAccessibleName(u"Curvas de los canales"_s);
    setAttribute(Qt::WA_OpaquePaintEvent);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    setMinimumSize(QSize(3, 2) * fontMetrics().height() * leastLines / 2);
}

void PlotPicture::Dibujamalla() {
    m_scale = m_plot.scale();
    m_showsCurves = false;
    update();
}

void PlotPicture::Dibujacurvas() {
    Dibujamalla();
    m_showsCurves = true;
}

QRect PlotPicture::area() const {
    const int line = fontMetrics().height();
    const int widestLabel =
        fontMetrics().horizontalAdvance(u'-' + QString::number(m_scale.valueRange, 'f', 0));
    return rect().adjusted(widestLabel + line, line * 2 / 3, -line, -line * 3 / 2);
}

QPointF PlotPicture::toWidget(double x, double y) const {
    const QRect inside = area();
    return {inside.left() + x * inside.width() / PlotScale::span,
            inside.top() + y * inside.height() / PlotScale::height};
}

void PlotPicture::paintEvent(QPaintEvent *) {
    QPainter painter(this);
    painter.fillRect(rect(), palette().base());
    paintGrid(painter);
    if (m_showsCurves)
        paintCurves(painter);
}

/// Lines are one dot wide. A label that would touch the one before it is left out.
void PlotPicture::paintGrid(QPainter &painter) const {
    const QColor ink = palette().color(QPalette::Text);
    const QPen faint(isDark(palette()) ? QColor(0x50565E) : QColor(0xD0D0D0), 0);
    const QRect inside = area();
    const int line = fontMetrics().height();
    QRect taken;
    const auto draw = [&](QLine rule, QRect place, const QString &label) {
        painter.setPen(faint);
        painter.drawLine(rule);
        if (place.intersects(taken) || !rect().contains(place))
            return;
        painter.setPen(ink);
        painter.drawText(taken = place, Qt::AlignCenter, label);
    };
    for (const auto &[place, label] : m_scale.valueLines()) {
        const int y = toWidget(0, place).toPoint().y();
        const int width = fontMetrics().horizontalAdvance(label) + line / 2;
        draw({inside.left(), y, inside.right(), y},
             {inside.left() - width, y - line / 2, width, line}, label);
    }
    for (const auto &[place, label] : m_scale.timeLines()) {
        const int x = toWidget(place, 0).toPoint().x();
        const int width = fontMetrics().horizontalAdvance(label) + line / 2;
        draw({x, inside.top(), x, inside.bottom()},
             {x - width / 2, inside.bottom() + line / 2, width, line}, label);
    }
    const int zero = toWidget(0, m_scale.zero).toPoint().y();
    painter.setPen(QPen(ink, 0));
    painter.drawLine(inside.left(), zero, inside.right(), zero);
}

void PlotPicture::paintCurves(QPainter &painter) const {
    constexpr int curveWidth = 2;
    const Recording &recording = m_plot.recording();
    const QRect inside = area();
    const QPointF origin = toWidget(0, 0), unit = toWidget(1, 1) - origin;
    const auto point = [&](int sample, int channel) {
        const double y = m_scale.y(recording[sample][std::size_t(channel)]);
        return origin + QPointF(m_scale.x(sample) * unit.x(), y * unit.y());
    };
    painter.setClipRect(inside.adjusted(0, -curveWidth, 0, curveWidth));
    painter.setRenderHint(QPainter::Antialiasing);
    for (int channel = 0; channel < channelCount; ++channel) {
        if (!m_plot.isOn(channel))
            continue;
        // Line by line: the time that Qt takes for one wide path grows with its square.
        QList<QLineF> lines;
        for (int i = m_scale.first; i < recording.filled() && m_scale.x(i - 1) < PlotScale::span;
             ++i)
            lines.append({point(i - 1, channel), point(i, channel)});
        painter.setPen(QPen(Colorcanal(channel, palette()), curveWidth));
        painter.drawLines(lines);
    }
}
