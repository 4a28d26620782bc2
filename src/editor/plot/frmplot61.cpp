#include "editor/plot/frmplot61.h"

#include "editor/plot/grapher_panels.h"
#include "editor/plot/plot_controls.h"
#include "editor/plot/plot_pane.h"
#include "editor/plot/terminal_pane.h"
#include "menus/terminal_menu.h"
#include "target/trace/serial_grapher.h"
#include "target/trace/terminal.h"
#include "target/trace/trace_plotter.h"
#include "widgets/labels.h"
#include "widgets/twips.h"
#include "widgets/window_size.h"
#include "workbench/watch_commands.h"
#include "workbench/workbench.h"

#include <QApplication>
#include <QBoxLayout>
#include <QCheckBox>
#include <QKeyEvent>
#include <QScrollArea>
#include <QWindow>

frmPlot61::frmPlot61(Workbench &workbench, QWidget *owner)
    : QDialog(owner),
      m_workbench(workbench),
      Labelcomm(textLabel(u"Labelcomm"_s, {})),
      Commandcomm(plotButton(u"Commandcomm"_s, u"..."_s, [this] { m_adjustPort(); })),
      Commandclr(plotButton(u"Commandclr"_s, u"Borrar Ventana"_s, [this] { m_clear(); })),
      m_scroll(new QScrollArea) {
    setObjectName(u"frmPlot61"_s);
    Labelcomm->setFrameShape(QFrame::StyledPanel);
    Labelcomm->setMargin(2);
    Commandcomm->setAccessibleName(u"Configurar el puerto"_s);
    Commandcomm->setToolTip(Commandcomm->accessibleName());
    Commandcomm->setFixedWidth(widthOfDigits(*this, 2));
    for (QWidget *button : {Commandcomm, Commandclr}) // a click leaves the keys to the terminal
        button->setFocusPolicy(Qt::TabFocus);
    auto *head = new QHBoxLayout;
    head->addWidget(Labelcomm);
    head->addWidget(Commandcomm);
    head->addWidget(Commandclr);
    head->addStretch();
    m_scroll->setFrameShape(QFrame::NoFrame);
    m_scroll->setFocusPolicy(Qt::NoFocus);
    m_scroll->setWidgetResizable(true);
    auto *all = new QVBoxLayout(this);
    all->addLayout(head);
    all->addWidget(m_scroll);

    const Servicios61 *servicios = &workbench.servicios;
    connect(servicios, &Servicios61::placeChosen, this, &frmPlot61::openAt);
    connect(servicios, &Servicios61::aboutToLeave, this, &frmPlot61::reject);
    connect(servicios, &Servicios61::configurationChanged, this, &frmPlot61::showPortSettings);
    connect(servicios, &Servicios61::placeLeft, this, [this](Place::Kind kind) {
        if (kind == Place::Kind::Plot)
            closeTerminal();
    });
    connect(qApp, &QGuiApplication::focusWindowChanged, this, &frmPlot61::followFocus);
}

frmPlot61::~frmPlot61() {
    qApp->disconnect(this);
    delete m_pane; // before what it shows
}

// --- Opening and closing

void frmPlot61::openAt(const Place &place) {
    constexpr int width = 15000, grapherWidth = 19500, height = 8700; // twips
    const PortOwner mode = watcherAt(place.key);
    if (place.kind != Place::Kind::Plot || mode == PortOwner::Nobody)
        return;
    reject();
    if (!Activatrazadores(m_workbench, mode))
        return;
    Operacion = mode;
    m_pane = mode == PortOwner::Terminal  ? buildTerminal()
             : mode == PortOwner::Grapher ? buildGrapher()
                                          : buildPlotter();
    m_scroll->setWidget(m_pane);
    Commandcomm->setVisible(mode != PortOwner::Plotter); // its speed is the programmer's
    showPortSettings();
    setWindowTitle(place.caption);
    setModal(mode != PortOwner::Terminal);
    resizeOnScreen(*this,
                   {pixels(mode == PortOwner::Grapher ? grapherWidth : width), pixels(height)});
    show();
    activateWindow();
    m_pane->setFocus();
    if (m_terminal)
        m_terminal->Terminalserial();
}

void frmPlot61::reject() {
    const PortOwner mode = std::exchange(Operacion, PortOwner::Nobody);
    if (mode == PortOwner::Nobody)
        return;
    Servicios61 &servicios = m_workbench.servicios;
    QDialog::reject();
    delete std::exchange(m_pane, nullptr);
    if (m_plot)
        m_lastSamples = m_plot->recording();
    m_plot.reset();
    m_terminal.reset();
    servicios.releasePort(mode);
    if (mode != PortOwner::Terminal)
        return;
    emit servicios.closeDialog();
    servicios.Mensaje(u"EL TERMINAL HA LIBERADO EL PUERTO"_s);
}

void frmPlot61::closeTerminal() {
    if (Operacion == PortOwner::Terminal)
        reject();
}

/// The terminal ends when the user goes from it to the main window, but not when the desktop hands
/// that window the keys because a dialog has closed.
void frmPlot61::followFocus(QWindow *focused) {
    if (!focused)
        return;
    const QWindow *before = std::exchange(m_focused, focused);
    if (!m_terminal || !parentWidget() || focused != parentWidget()->windowHandle())
        return;
    if (before == windowHandle())
        closeTerminal();
    else
        activateWindow();
}

void frmPlot61::keyPressEvent(QKeyEvent *event) {
    if (event->key() == Qt::Key_F1 && !isModal()) // or the help could not be touched
        emit m_workbench.servicios.showHelp(terminalHelp);
    else
        QDialog::keyPressEvent(event);
}

// --- The three modes

QWidget *frmPlot61::buildPlotter() {
    return buildPlotPane(
        std::make_unique<TracePlotter>(*m_workbench.programmer, m_workbench.prepared.trace));
}

QWidget *frmPlot61::buildGrapher() {
    auto made = std::make_unique<SerialGrapher>(*m_workbench.programmer);
    SerialGrapher &grapher = *made;
    grapher.askBaud();
    m_adjustPort = [this, &grapher] {
        grapher.askBaud();
        showPortSettings();
    };
    PlotPane *plot = buildPlotPane(std::move(made));

    auto *Checkinic = new QCheckBox(u"Asincrónico"_s);
    Checkinic->setObjectName(u"Checkinic"_s);
    connect(Checkinic, &QCheckBox::toggled, this,
            [&grapher](bool on) { grapher.isAsynchronous = on; });
    plot->addOption(Checkinic);
    auto *variables = new VariablePanel(m_workbench, grapher);
    connect(plot, &PlotPane::refreshed, variables, &VariablePanel::refresh);

    auto *pane = new QWidget;
    auto *row = new QHBoxLayout(pane);
    row->setContentsMargins({});
    row->addWidget(plot, 1);
    row->addWidget(variables);
    row->addWidget(new CommandPanel(grapher));
    return pane;
}

PlotPane *frmPlot61::buildPlotPane(std::unique_ptr<Plot> plot) {
    m_plot = std::move(plot);
    m_plot->adopt(m_lastSamples);
    if (!std::exchange(m_hasPlotted, true))
        m_plot->settings.zero = PlotScale::height / 2;
    auto *pane = new PlotPane(m_workbench, *m_plot);
    m_clear = [pane] { pane->clear(); };
    return pane;
}

QWidget *frmPlot61::buildTerminal() {
    m_terminal = std::make_unique<Terminal>(*m_workbench.programmer);
    auto *pane = new TerminalPane(m_workbench, *m_terminal);
    m_adjustPort = [this] { openTerminalSettings(m_workbench); };
    m_clear = [pane] { pane->clear(); };
    return pane;
}

void frmPlot61::showPortSettings() {
    if (m_terminal)
        Labelcomm->setText(m_workbench.open.sistema[cell::terminalSettings]);
    else if (Operacion == PortOwner::Grapher)
        Labelcomm->setText(m_plot->settings.Baudiosgraficador + u",n,8,1"_s);
    else
        Labelcomm->setText(m_workbench.port.settings());
}
