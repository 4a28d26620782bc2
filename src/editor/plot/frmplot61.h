#pragma once

#include "project/servicios61.h"
#include "target/trace/recording.h"

#include <QDialog>
#include <QPointer>

#include <functional>
#include <memory>

class Plot;
class PlotPane;
class QLabel;
class QPushButton;
class QScrollArea;
class QWindow;
class Terminal;
struct Workbench;

/// The window of the plotter, the grapher and the terminal. The project tree opens it for one of
/// them, who has the port until it closes.
class frmPlot61 : public QDialog {
    Q_OBJECT
public:
    static constexpr int terminalHelp = 1093;

    frmPlot61(Workbench &workbench, QWidget *owner);
    ~frmPlot61() override;

    void reject() override;

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    void openAt(const Place &place);
    QWidget *buildPlotter();
    QWidget *buildGrapher();
    QWidget *buildTerminal();
    PlotPane *buildPlotPane(std::unique_ptr<Plot> plot);
    void showPortSettings();
    void followFocus(QWindow *focused);
    void closeTerminal();

    Workbench &m_workbench;
    PortOwner Operacion = PortOwner::Nobody;
    std::unique_ptr<Plot> m_plot;
    Recording m_lastSamples; ///< closing the window does not lose them; only "Iniciar" does
    std::unique_ptr<Terminal> m_terminal;
    QWidget *m_pane = nullptr;
    QLabel *Labelcomm;
    QPushButton *Commandcomm, *Commandclr;
    QScrollArea *m_scroll; ///< around the pane, which a small screen cannot hold
    std::function<void()> m_adjustPort, m_clear;
    QPointer<QWindow> m_focused; ///< the window of this program that had the keys last
    bool m_hasPlotted = false;
};
