#pragma once

#include <QWidget>

class QTabBar;
class TreeView;
struct Workbench;

/// The explorer: five tabs, and the part of the project tree that belongs to the selected one.
class FrmWork61 : public QWidget {
    Q_OBJECT
public:
    explicit FrmWork61(Workbench &workbench, QWidget *parent = nullptr);

    void Frmopenwrk(); ///< shows it and gives it the keyboard
    QSize sizeHint() const override;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    QWidget *buildCaption();
    void buildTabs();
    void dismiss(bool dismissed);
    void refresh();
    void followMode();
    void enter();
    void openNode(const QString &key);
    void noteCollapse(const QString &key);
    void reopenPendingGroup();

    Workbench &m_workbench;
    QTabBar *m_tabs;
    TreeView *m_tree;
    QString m_pending; ///< a group of pages that stays closed until the next click only
    bool m_assemblyMode = false;
};
