#include "widgets/second_click.h"

#include <QApplication>
#include <QCursor>
#include <QMenu>
#include <QMouseEvent>

#include <utility>

SecondClick::SecondClick(QMenu &menu) : m_place(QCursor::pos()) {
    m_sinceFirst.start();
    menu.installEventFilter(this);
}

bool SecondClick::eventFilter(QObject *, QEvent *event) {
    if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick) {
        const QPoint moved =
            static_cast<QMouseEvent *>(event)->globalPosition().toPoint() - m_place;
        m_isHeld = !m_sinceFirst.hasExpired(QApplication::doubleClickInterval())
                   && moved.manhattanLength() < QApplication::startDragDistance();
        return m_isHeld;
    }
    return event->type() == QEvent::MouseButtonRelease && std::exchange(m_isHeld, false);
}
