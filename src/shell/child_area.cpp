#include "shell/child_area.h"

#include "platform/aplicacion.h"

#include <QGuiApplication>
#include <QIcon>
#include <QPainter>

ChildArea::ChildArea(QWidget *parent) : QMdiArea(parent) {
    setBackground(palette().mid());
}

void ChildArea::paintEvent(QPaintEvent *event) {
    QMdiArea::paintEvent(event);
    if (!subWindowList().isEmpty())
        return;

    constexpr int iconSize = 128, gap = 16;
    constexpr qreal titleScale = 1.5;
    QRect place(0, 0, iconSize, iconSize);
    place.moveCenter(viewport()->rect().center());
    QPainter painter(viewport());
    QGuiApplication::windowIcon().paint(&painter, place);

    QFont font = painter.font();
    font.setPointSizeF(font.pointSizeF() * titleScale);
    painter.setFont(font);
    painter.setPen(palette().color(QPalette::WindowText));
    const QRect below = viewport()->rect().adjusted(0, place.bottom() + gap, 0, 0);
    painter.drawText(below, Qt::AlignHCenter | Qt::AlignTop,
                     Aplicacion::programName + u' ' + Aplicacion::version);
}
