#pragma once

#include "shell/command_actions.h"
#include "shell/desk.h"

#include <QMainWindow>

class PathBox;
class QLabel;
class QSessionManager;
class StatusBar;

/// The main window: menus, toolbar, status bar and the area of the child windows.
class MDIfrmPpal61 : public QMainWindow {
    Q_OBJECT
public:
    /// `documents`: see openSession().
    explicit MDIfrmPpal61(Workbench &workbench, const QString &documents = {});
    ~MDIfrmPpal61() override;

protected:
    void changeEvent(QEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    void buildMenus();
    void buildToolbar();
    void listWindows(QMenu *menu);

    void followChild(); ///< another one is active, or shows another place
    void refresh();     ///< everything that shows the state of the program
    void showProgram(); ///< another one is open
    void showWork(bool busy);
    void fillScreen();
    void leave(); ///< when the user agrees
    bool mayLeave();
    void logOff(QSessionManager &desktop);

    Workbench &m_workbench;
    QString m_documents;
    Desk m_desk;
    StatusBar *m_status;
    CommandActions m_commands{m_desk};
    PathBox *m_path = nullptr;
    QLabel *m_banner = nullptr; ///< takes its place while a component is edited
    QAction *m_pathPlace = nullptr, *m_bannerPlace = nullptr;
    bool m_waiting = false; ///< the pointer is the hourglass
    bool m_asking = false;  ///< whether to leave
    bool m_left = false;
    bool m_loggingOff = false;
};
