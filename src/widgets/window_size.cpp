#include "widgets/window_size.h"

#include <QGuiApplication>
#include <QScreen>
#include <QWidget>

void resizeOnScreen(QWidget &window, QSize size) {
    constexpr qreal share = 0.9; // the frame needs some room too
    window.resize(size.boundedTo((QSizeF(window.screen()->availableSize()) * share).toSize()));
}

void moveOnScreen(QWidget &window, QPoint topLeft) {
    const QScreen *screen = QGuiApplication::screenAt(topLeft);
    const QRect room = (screen ? screen : window.screen())->availableGeometry();
    // A window that is not shown yet does not know its frame.
    const bool framed = !window.windowFlags().testFlag(Qt::FramelessWindowHint);
    const int title = framed ? 2 * window.fontMetrics().height() : 0;
    window.move(
        std::max(room.left(), std::min(topLeft.x(), room.right() + 1 - window.width())),
        std::max(room.top(), std::min(topLeft.y(), room.bottom() + 1 - window.height() - title)));
}
