#pragma once

#include <QElapsedTimer>
#include <QObject>
#include <QPoint>

class QMenu;

/// The first click of a double click may pop up a menu at the pointer. The second one was not meant
/// for it, and must not choose the item that has come there.
class SecondClick : public QObject {
public:
    explicit SecondClick(QMenu &menu);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QPoint m_place;
    QElapsedTimer m_sinceFirst;
    bool m_isHeld = false; ///< its button
};
