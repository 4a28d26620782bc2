#pragma once

#include <QObject>
#include <QPoint>

/// Knows where the user is looking when a menu pops up: at the pointer, or, while he works with the
/// keys, at the cursor of the control that has them (`Qt::ImCursorRectangle`).
class MenuPlace : public QObject {
public:
    MenuPlace();

    QPoint onScreen() const;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    bool m_byKeys = false;
};
