#pragma once

#include <QWidget>

class QAction;
class QLabel;
class QPlainTextEdit;
struct Workbench;

/// Stands in the main window as long as no other window does: says which program is open, what its
/// author tells about it, and what can be done next.
class StartPage : public QWidget {
    Q_OBJECT
public:
    explicit StartPage(const QList<QAction *> &nextSteps);

    void refresh(const Workbench &workbench);
    void showProgram(const Workbench &workbench); ///< another one is open

private:
    QLabel *m_name, *m_chip;
    QPlainTextEdit *m_guide;
};
