#include "shell/mdifrmppal61.h"

#include "dialogs/codes/dialog_codes.h"
#include "dialogs/program/adminajustes.h"
#include "editor/dialog/frmdialog61.h"
#include "editor/explorer/explorer_splitter.h"
#include "editor/palette/frmmenu61.h"
#include "editor/plot/frmplot61.h"
#include "editor/properties/burn_console.h"
#include "platform/aplicacion.h"
#include "shell/child_area.h"
#include "shell/document_windows.h"
#include "shell/frmvideo.h"
#include "shell/grid_window.h"
#include "shell/help_window.h"
#include "shell/path_box.h"
#include "shell/sheet_printer.h"
#include "shell/sheet_windows.h"
#include "shell/state_diagram.h"
#include "shell/status_bar.h"
#include "target/trace/sheet_tracer.h"
#include "widgets/device_manager.h"
#include "workbench/commands.h"
#include "workbench/component_commands.h"
#include "workbench/navigation.h"
#include "workbench/session.h"
#include "workbench/workbench.h"

#include <QAction>
#include <QApplication>
#include <QCloseEvent>
#include <QLabel>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QScopeGuard>
#include <QSessionManager>
#include <QToolBar>

MDIfrmPpal61::MDIfrmPpal61(Workbench &workbench, const QString &documents)
    : m_workbench(workbench),
      m_documents(documents),
      m_desk{workbench,
             *new ChildArea(this),
             *new HelpWindow(workbench.componentes, this),
             *this,
             *new frmMenu61(workbench, *this),
             *new SheetPrinter(workbench, *this)},
      m_status(new StatusBar(this)) {
    setObjectName(u"MDIfrmPpal61"_s);
    setCentralWidget(new ExplorerSplitter(workbench, &m_desk.area));
    setContextMenuPolicy(Qt::NoContextMenu); // it would only hide the toolbar
    buildMenus();
    buildToolbar();
    setStatusBar(m_status);
    new SheetWindows(workbench, m_desk.area);
    connectDocumentWindows(m_desk);
    new BurnConsole(workbench, this);
    new frmPlot61(workbench, this);
    new frmVideo(workbench, documents, this);
    auto *dialogs = new frmDialog61(workbench, dialogCodes(), this);
    new Adminajustes(dialogs->mobjDialogo);

    const Servicios61 &servicios = workbench.servicios;
    connect(&servicios, &Servicios61::changed, this, &MDIfrmPpal61::refresh);
    connect(&servicios, &Servicios61::programReplaced, this, &MDIfrmPpal61::showProgram);
    connect(&servicios, &Servicios61::showHelp, &m_desk.help, &HelpWindow::showPage);
    connect(&servicios, &Servicios61::showTool, this, [this](Tool tool) {
        if (tool == Tool::Devices)
            Abreadministrador(m_workbench.ports, this);
    });
    connect(&m_desk.area, &ChildArea::activeChildChanged, this, &MDIfrmPpal61::followChild);
    connect(&servicios, &Servicios61::placeChosen, this, [this](const Place &place) {
        if (place.kind == Place::Kind::StateDiagram)
            showStateDiagram(m_desk, place);
        else if (place.kind == Place::Kind::Page)
            showGridPage(m_desk, place);
    });
    connect(&servicios, &Servicios61::placeLeft, &m_desk.area, &ChildArea::closePlace);
    connect(&m_desk.area, &ChildArea::placeDismissed, this,
            [this] { leaveDismissedPlace(m_workbench); });
    connect(qApp, &QGuiApplication::commitDataRequest, this, &MDIfrmPpal61::logOff);
    connect(&servicios, &Servicios61::told, m_status, &StatusBar::keepMessage);
    connect(workbench.tracer.get(), &SheetTracer::framed, m_status, &StatusBar::showFrame);
    connect(&workbench.busy, &Busy::changed, this, &MDIfrmPpal61::showWork);
    connect(&workbench.busy, &Busy::progressed, m_status, &StatusBar::showProgress);
    connect(&workbench.busy, &Busy::announced, this,
            [this](const QString &step) { m_workbench.servicios.Mensaje(step); });
    refresh();
}

MDIfrmPpal61::~MDIfrmPpal61() {
    showWork(false);
    // Its parts close after this one is gone, and still tell what they change.
    m_desk.area.disconnect();
    m_workbench.servicios.disconnect(this);
    m_workbench.busy.disconnect(this);
}

// --- Menus and toolbar

void MDIfrmPpal61::buildMenus() {
    m_commands.fill(*menuBar());
    auto *windows = menuBar()->findChild<QMenu *>(u"mnuVentana"_s);
    connect(windows, &QMenu::aboutToShow, this, [=, this] { listWindows(windows); });
}

void MDIfrmPpal61::buildToolbar() {
    QToolBar *toolbar = addToolBar(u"Barra de herramientas"_s);
    toolbar->setObjectName(u"Toolbar1"_s);
    toolbar->setMovable(false);
    m_commands.fill(*toolbar);
    toolbar->addSeparator();

    m_path = new PathBox;
    m_pathPlace = toolbar->addWidget(m_path);

    m_banner = new QLabel;
    m_banner->setObjectName(u"Textpath_1"_s);
    m_banner->setTextFormat(Qt::PlainText);
    QFont bold;
    bold.setBold(true);
    m_banner->setFont(bold);
    m_bannerPlace = toolbar->addWidget(m_banner);
}

/// The open windows stand above the commands that arrange them.
void MDIfrmPpal61::listWindows(QMenu *menu) {
    qDeleteAll(menu->findChildren<QAction *>(u"Ventana"_s));
    QAction *first = menu->actions().constFirst();
    const QList<QMdiSubWindow *> windows = m_desk.area.subWindowList();
    for (QMdiSubWindow *window : windows) {
        auto *action = new QAction(window->widget()->windowTitle(), menu);
        action->setObjectName(u"Ventana"_s);
        action->setCheckable(true);
        action->setChecked(window == m_desk.area.currentSubWindow());
        connect(action, &QAction::triggered, window,
                [=, this] { m_desk.area.bringUp(window->widget()); });
        menu->insertAction(first, action);
    }
    if (!windows.isEmpty())
        menu->insertSeparator(first)->setObjectName(u"Ventana"_s);
}

// --- The program

void MDIfrmPpal61::refresh() {
    const Servicios61 &servicios = m_workbench.servicios;
    const QString &path = servicios.assemblyMode ? servicios.Archivoasm : servicios.path;
    setWindowTitle(path.isEmpty() ? Aplicacion::Aplicacion
                                  : Aplicacion::Aplicacion + u"    [ "_s + path + u" ]"_s);
    m_path->setPath(path);
    m_banner->setText(u"Editando Componente  [  %1  ]"_s.arg(Nombreobjeto(m_workbench)));
    m_bannerPlace->setVisible(editsComponent(m_workbench));
    m_pathPlace->setVisible(!m_bannerPlace->isVisible());
    m_status->refresh(m_desk);
    m_commands.Activabotones();
}

void MDIfrmPpal61::followChild() {
    arriveAt(m_workbench, m_desk.area.activeKey());
    refresh();
}

void MDIfrmPpal61::showProgram() {
    m_desk.area.Cierraventanas();
    if (m_workbench.servicios.assemblyMode)
        showAssemblyText(m_desk);
    refresh();
}

void MDIfrmPpal61::showWork(bool busy) {
    if (busy != m_waiting) {
        m_waiting = busy;
        busy ? QApplication::setOverrideCursor(Qt::WaitCursor)
             : QApplication::restoreOverrideCursor();
    }
    if (!busy)
        m_status->endProgress();
    refresh();
}

// --- The window itself

void MDIfrmPpal61::changeEvent(QEvent *event) {
    QMainWindow::changeEvent(event);
    if (event->type() == QEvent::WindowStateChange)
        QMetaObject::invokeMethod(this, &MDIfrmPpal61::fillScreen, Qt::QueuedConnection);
}

/// In the first two menu modes the window takes the whole screen or is out of sight.
void MDIfrmPpal61::fillScreen() {
    const QString mode = m_workbench.open.sistema[cell::menuMode];
    const bool whole = mode == u"0" || mode == u"1";
    if (whole && isVisible() && !isMinimized() && !isMaximized() && !isFullScreen())
        showMaximized();
}

/// The user is asked after the request, not within it: Qt would let a second request through then.
void MDIfrmPpal61::closeEvent(QCloseEvent *event) {
    event->setAccepted(m_left);
    if (!m_left && !std::exchange(m_asking, true))
        QMetaObject::invokeMethod(this, &MDIfrmPpal61::leave, Qt::QueuedConnection);
}

void MDIfrmPpal61::leave() {
    const auto answered = qScopeGuard([this] { m_asking = false; });
    if (m_workbench.busy.held() || !mayLeave() || !leaveEditor(m_desk))
        return;
    closeSession(m_workbench, m_documents);
    m_left = true;
    close();
}

bool MDIfrmPpal61::mayLeave() {
    emit m_workbench.servicios.aboutToRead();
    if (!m_loggingOff && !mayLeaveComponent(m_workbench))
        return false;
    if (hasChanges(m_workbench))
        return mayReplaceProgram(m_workbench);
    return m_loggingOff
           || m_workbench.prompts.message({.text = u"Desea Salir del Programa ?"_s,
                                           .buttons = Prompts::Buttons::OkCancel,
                                           .icon = Prompts::Icon::Question,
                                           .caption = Aplicacion::Aplicacion})
                  == Prompts::Answer::Ok;
}

/// The desktop asks before it closes all windows.
void MDIfrmPpal61::logOff(QSessionManager &desktop) {
    m_loggingOff = !m_workbench.busy.held()
                   && (!desktop.allowsInteraction()
                       || (leaveEditor(m_desk) && mayLeaveComponent(m_workbench)
                           && mayReplaceProgram(m_workbench)));
    if (!m_loggingOff)
        desktop.cancel();
}
