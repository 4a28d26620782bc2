#pragma once

#include <QMainWindow>

class ChildArea;
class QLabel;
class QLineEdit;
struct Workbench;

/// The main window: menus, toolbar, status bar and the area of the child windows.
class MDIfrmPpal61 : public QMainWindow {
    Q_OBJECT
public:
    explicit MDIfrmPpal61(Workbench &workbench);

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    void buildMenus();
    void buildToolbar();
    void buildStatusBar();
    void refresh(); ///< caption, path box and status bar, from the state of the program
    void showAbout();

    Workbench &m_workbench;
    ChildArea *m_area;
    QLineEdit *m_path = nullptr;
    QLabel *m_message = nullptr;
};
