#include "input.h"

#include "sight.h"

#include <QApplication>
#include <QTest>
#include <QWindow>

// The functions of QTest serve events after each one they send, which would play the next gesture
// inside this one; so those beneath them are called.

void Input::click(QWidget &window, QPoint place, Qt::MouseButton button,
                  Qt::KeyboardModifiers modifiers) {
    m_time += 2 * QApplication::doubleClickInterval();
    mouse(window, QEvent::MouseMove, place, Qt::NoButton);
    mouse(window, QEvent::MouseButtonPress, place, button, modifiers);
    mouse(window, QEvent::MouseButtonRelease, place, button, modifiers);
}

void Input::doubleClick(QWidget &window, QPoint place) {
    click(window, place);
    mouse(window, QEvent::MouseButtonPress, place, Qt::LeftButton);
    mouse(window, QEvent::MouseButtonRelease, place, Qt::LeftButton);
}

void Input::drag(QWidget &window, QPoint from, QPoint to) {
    m_time += 2 * QApplication::doubleClickInterval();
    mouse(window, QEvent::MouseButtonPress, from, Qt::LeftButton);
    mouse(window, QEvent::MouseMove, (from + to) / 2, Qt::LeftButton);
    mouse(window, QEvent::MouseMove, to, Qt::LeftButton);
    mouse(window, QEvent::MouseButtonRelease, to, Qt::LeftButton);
}

void Input::turnWheel(QWidget &window, QPoint place, int notches) {
    m_events.append([target = QPointer(window.windowHandle()), place, notches] {
        if (!target)
            return;
        QWheelEvent event(target->mapFromGlobal(place), place, {},
                          {0, notches * QWheelEvent::DefaultDeltasPerStep}, {}, {},
                          Qt::NoScrollPhase, false);
        QApplication::sendEvent(target, &event);
    });
}

void Input::press(QKeyCombination pressed) {
    key(pressed, pressed.key() == Qt::Key_Space ? QStringLiteral(" ") : QString());
}

void Input::type(const QString &text) {
    for (const QChar letter : text)
        key(Qt::Key(letter.toUpper().unicode()), letter);
}

void Input::mouse(QWidget &window, QEvent::Type type, QPoint place, Qt::MouseButton button,
                  Qt::KeyboardModifiers modifiers) {
    const Qt::MouseButton held = type == QEvent::MouseButtonRelease ? Qt::NoButton : button;
    const Qt::MouseButton changed = type == QEvent::MouseMove ? Qt::NoButton : button;
    m_events.append([=, target = QPointer(window.windowHandle()), time = ++m_time] {
        if (target && target->isVisible())
            qt_handleMouseEvent(target, target->mapFromGlobal(place), place, held, changed, type,
                                modifiers, time);
    });
}

void Input::key(QKeyCombination key, const QString &text) {
    for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease})
        m_events.append([=] {
            const QWidget *waiting = waitingWindow();
            if (QWindow *window = waiting ? waiting->windowHandle() : QApplication::focusWindow())
                qt_handleKeyEvent(window, type, key.key(), key.keyboardModifiers(), text);
        });
}
