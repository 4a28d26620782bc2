#pragma once

#include <QSplitter>

class FrmWork61;
class QSettings;
struct Workbench;

/// The explorer at the left of the child windows, and the separator between them.
class ExplorerSplitter : public QSplitter {
    Q_OBJECT
public:
    ExplorerSplitter(Workbench &workbench, QWidget *childWindows);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void Ajustaformatos();
    void keepWidth(int position);

    QSettings &m_settings;
    FrmWork61 *m_explorer;
    /// In twips. A main window that is too narrow for it does not change what the user wants.
    int m_wanted;
};
