#pragma once

#include <QEvent>
#include <QKeyCombination>
#include <QList>
#include <QPointer>
#include <QWidget>

#include <functional>

/// Mouse and keyboard as the window system reports them, so that Qt finds the receiver, the
/// shortcut and the double click. A gesture is queued and played one event at a time, since any of
/// them may open a menu or a box that waits for the next ones.
class Input {
public:
    /// Places are those on the screen.
    void click(QWidget &window, QPoint place, Qt::MouseButton button = Qt::LeftButton,
               Qt::KeyboardModifiers modifiers = {});
    void doubleClick(QWidget &window, QPoint place);
    void drag(QWidget &window, QPoint from, QPoint to);
    void turnWheel(QWidget &window, QPoint place, int notches);
    void press(QKeyCombination key);
    void type(const QString &text);

    bool isIdle() const { return m_events.isEmpty(); }
    void playNext() { m_events.takeFirst()(); }
    void forget() { m_events.clear(); }

private:
    void mouse(QWidget &window, QEvent::Type type, QPoint place, Qt::MouseButton button,
               Qt::KeyboardModifiers modifiers = {});
    void key(QKeyCombination key, const QString &text);

    QList<std::function<void()>> m_events;
    int m_time = 0; ///< in milliseconds; only the clicks of a double click are close in it
};
