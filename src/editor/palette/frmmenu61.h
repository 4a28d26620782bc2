#pragma once

#include <QDockWidget>
#include <QList>

class DeviceIcon;
class QMainWindow;
class QPushButton;
class QScrollArea;
class QVBoxLayout;
struct Workbench;

/// The device palette: a button for each group, and under that of the open one its devices. It
/// stands at the right edge of the main window, where it hides nothing, until the user drags it
/// off.
class frmMenu61 : public QDockWidget {
    Q_OBJECT
public:
    frmMenu61(Workbench &workbench, QMainWindow &window);
    ~frmMenu61() override;

    void bringBack(); ///< to its place in the main window

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    QLayout *buildScrollButtons();
    QWidget *buildGroups();
    void recallPlace();
    void refresh();
    void followMode();

    Workbench &m_workbench;
    QList<QPushButton *> m_buttons; ///< by group
    QList<DeviceIcon *> m_icons;
    QWidget *m_page = nullptr; ///< of the icons
    QVBoxLayout *m_column = nullptr;
    QScrollArea *m_scroll = nullptr;
    int m_openGroup = -1;
    bool m_assemblyMode = false;
};
