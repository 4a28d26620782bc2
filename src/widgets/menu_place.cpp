#include "widgets/menu_place.h"

#include <QApplication>
#include <QWidget>

MenuPlace::MenuPlace() {
    qApp->installEventFilter(this);
}

QPoint MenuPlace::onScreen() const {
    const QWidget *control = QApplication::focusWidget();
    if (!m_byKeys || !control)
        return QCursor::pos();
    const QRect cursor = control->inputMethodQuery(Qt::ImCursorRectangle).toRect();
    return control->mapToGlobal(cursor.bottomLeft());
}

/// Keys within a menu do not count: the menu that follows it belongs to the same place.
bool MenuPlace::eventFilter(QObject *, QEvent *event) {
    if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonRelease)
        m_byKeys = false;
    else if (event->type() == QEvent::KeyPress && !QApplication::activePopupWidget())
        m_byKeys = true;
    return false;
}
