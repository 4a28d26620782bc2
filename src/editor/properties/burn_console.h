#pragma once

#include <QDialog>

#include <array>

class QComboBox;
class QLabel;
class QPlainTextEdit;
class QProgressBar;
class QPushButton;
struct Workbench;
enum class ConsoleMode;

/// Shows what a burn does, and has the buttons that start and stop one. The burn commands open it.
class BurnConsole : public QDialog {
    Q_OBJECT
public:
    BurnConsole(Workbench &workbench, QWidget *parent);

    /// "Salir", Esc and the frame's button. A burn is asked to stop instead: its last word has to
    /// be read.
    void reject() override;

private:
    enum Button { Burn, UpdateOrTest, Restart, Stop, Exit, ButtonCount };

    void openFor(ConsoleMode mode);
    void Comandoprog_Click(Button button);
    void refresh();
    bool isWorking() const;

    Workbench &m_workbench;
    ConsoleMode m_mode;
    std::array<QPushButton *, ButtonCount> Comandoprog{};
    QLabel *Labelfirmware;
    QComboBox *Combofirmware;
    QPlainTextEdit *Textoprog;
    QProgressBar *Progress_proc;
};
