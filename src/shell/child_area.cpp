#include "shell/child_area.h"

#include "platform/aplicacion.h"

#include <QGuiApplication>
#include <QIcon>
#include <QMdiSubWindow>
#include <QPainter>

ChildArea::ChildArea(QWidget *parent) : QMdiArea(parent) {
    setObjectName(u"Ventanas"_s);
    setBackground(QBrush(Qt::NoBrush));
    connect(this, &QMdiArea::subWindowActivated, this, &ChildArea::activeChildChanged);
}

void ChildArea::open(QWidget *window) {
    constexpr qreal share = 0.85; // of the area
    QMdiSubWindow *frame = addSubWindow(window);
    frame->resize((QSizeF(size()) * share).toSize());
    frame->show();
    window->setFocus();
}

void ChildArea::openWhole(QWidget *window) {
    addSubWindow(window, Qt::FramelessWindowHint)->showMaximized();
    window->setFocus();
}

QWidget *ChildArea::activeChild() const {
    const QMdiSubWindow *frame = currentSubWindow();
    return frame ? frame->widget() : nullptr;
}

void ChildArea::Cierraventanas(const QString &name, int kept) {
    QList<QMdiSubWindow *> frames;
    for (QMdiSubWindow *frame : subWindowList(CreationOrder))
        if (frame->widget() && frame->widget()->objectName() == name)
            frames.append(frame);
    for (qsizetype i = 0; i < frames.size() - kept; ++i)
        frames[i]->close();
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
