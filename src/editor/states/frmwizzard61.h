#pragma once

#include "widgets/child_window.h"

class StatePicture;
struct Workbench;

/// The window of the state diagram. It only reads the program, and follows its changes.
class frmWizzard61 : public ChildWindow {
    Q_OBJECT
public:
    static constexpr int helpPage = 1620;

    explicit frmWizzard61(Workbench &workbench);

    /// Shows the sequence of a key of the project tree.
    void Iniciamenu(const QString &key);

    /// Where its frame was when it was last closed.
    QRect storedPlace() const;

    int helpContext() const override { return helpPage; }

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    void Dibujagrupos();

    Workbench &m_workbench;
    StatePicture *m_picture;
    int m_sequence = 0;
};
