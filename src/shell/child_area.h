#pragma once

#include <QMdiArea>

/// The area of the child windows.
///
/// A child window is known by its `objectName`: "frmDoc61" for a text, "frmTarea" for a sheet.
class ChildArea : public QMdiArea {
    Q_OBJECT
public:
    explicit ChildArea(QWidget *parent);

    void open(QWidget *window);
    void openWhole(QWidget *window); ///< without a frame, over the whole area

    QWidget *activeChild() const; ///< stays while the focus is elsewhere; null: there is none
    QString activeKey() const;    ///< its key in the project tree; empty: it has none

    /// Closes the windows of this name, the oldest first, until no more than `kept` are open.
    void Cierraventanas(const QString &name, int kept = 0);

    void setBackdrop(QWidget *page); ///< to be seen as long as there are no windows

signals:
    void activeChildChanged(); ///< or its key

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    QMdiSubWindow *add(QWidget *window, Qt::WindowFlags flags = {});
    void showBackdrop();

    QWidget *m_backdrop = nullptr;
};
