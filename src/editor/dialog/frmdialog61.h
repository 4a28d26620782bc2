#pragma once

#include "dialogs/framework/dialogo61.h"
#include "editor/dialog/control_view.h"

#include <QDialog>

class PageView;
class QHBoxLayout;
class QLabel;
class QPushButton;
class QTabWidget;

/// The one window of all dialogs. It has no border of the desktop's, and a click into the work
/// behind it closes it.
class frmDialog61 : public QDialog {
    Q_OBJECT
public:
    frmDialog61(Workbench &workbench, QList<DialogEntry> codes, QWidget *owner);
    ~frmDialog61() override;

    void accept() override;
    void reject() override;

    Dialogo61 mobjDialogo;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    void makeButtons();
    void Frmopendlg();
    void Visualizarcontroles();
    void showPages();
    void showCommands(const DialogPage &page);
    QList<QWidget *> tabStops() const;
    void takeCommandKeys();
    QWidget *firstField() const;
    void orderTabKey();
    void discardCommands();
    void Quitarcontroles();
    void fitScreen(QSize least, QPoint centre);
    bool coverWork();
    bool finishTyping();
    bool isElsewhere(const QWidget &pressed) const;
    PageView *view(int page) const;

    QLabel *m_caption;
    QTabWidget *m_tabs;
    QHBoxLayout *m_commandLine;
    QPushButton *m_accept = nullptr, *m_cancel = nullptr;
    std::vector<ControlView> m_commands;
};
