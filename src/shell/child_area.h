#pragma once

#include "project/place.h"

#include <QMdiArea>
#include <QMdiSubWindow>
#include <QPointer>

#include <functional>

class ChildWindow;

/// The area of the child windows.
///
/// A child window is known by its `objectName`: "frmDoc61" for a text, "frmTarea" for a sheet.
class ChildArea : public QMdiArea {
    Q_OBJECT
public:
    explicit ChildArea(QWidget *parent);

    QMdiSubWindow *add(QWidget *window, Qt::WindowFlags flags = {}); ///< not shown yet
    void open(QWidget *window);
    void openWhole(QWidget *window); ///< without a frame, over the whole area
    /// Makes it the active one; a window that is not open yet gets a frame that fills the area.
    void bringUp(QWidget *window);

    /// The window of a class of which there is only one; null: it is not open.
    template<typename Window>
    Window *openChild() const {
        for (const QMdiSubWindow *frame : subWindowList())
            if (auto *window = qobject_cast<Window *>(frame->widget());
                window && !frame->isHidden())
                return window;
        return nullptr;
    }

    // Qt's own arrangements leave a sheet too narrow to be read.
    void cascade();
    void tileInStrips();

    QWidget *activeChild() const; ///< stays while the focus is elsewhere; null: there is none
    QString activeKey() const; ///< its key in the project tree; empty: it has none, or is minimized

    /// Closes the windows of this name, the oldest first, until no more than `kept` are open.
    /// No name: all windows.
    void Cierraventanas(const QString &name = {}, int kept = 0);
    void closePlace(Place::Kind kind);

signals:
    void activeChildChanged(); ///< or its key
    void placeDismissed();     ///< the user has closed the window of a tab of the explorer

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    using Arrangement = std::function<QRect(int index, int count)>;
    void arrange(WindowOrder order, const Arrangement &placeOf);
    void leaveMinimized();
    void followActivation();

    QPointer<ChildWindow> m_active;
    bool m_cerrandoventanas = false; ///< it is not the user who closes them
};
