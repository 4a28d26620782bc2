#include "shell/mdifrmppal61.h"

#include "platform/aplicacion.h"
#include "shell/child_area.h"
#include "widgets/twips.h"
#include "workbench/workbench.h"

#include <QAction>
#include <QCloseEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMenuBar>
#include <QStatusBar>
#include <QToolBar>

namespace {

constexpr int pathWidth = 6500; // twips

/// The path box shows the end of a long path, where the name is.
QString shownPath(const QString &path) {
    constexpr int shownCharacters = 75;
    return path.isEmpty() ? QString() : u" ... "_s + lower(right(path, shownCharacters));
}

} // namespace

MDIfrmPpal61::MDIfrmPpal61(Workbench &workbench)
    : m_workbench(workbench), m_area(new ChildArea(this)) {
    setObjectName(u"MDIfrmPpal61"_s);
    setCentralWidget(m_area);
    buildMenus();
    buildToolbar();
    buildStatusBar();
    connect(&m_workbench.servicios, &Servicios61::changed, this, &MDIfrmPpal61::refresh);
    refresh();
}

void MDIfrmPpal61::buildMenus() {
    const auto addMenu = [this](const QString &name, const QString &caption) {
        QMenu *menu = menuBar()->addMenu(caption);
        menu->setObjectName(name);
        return menu;
    };
    QMenu *file = addMenu(u"Archivo"_s, u"&Archivo"_s);
    QAction *exit = file->addAction(u"Salir"_s, QKeySequence::Quit, this, &QWidget::close);
    exit->setObjectName(u"Salir"_s);

    QMenu *help = addMenu(u"Ayuda"_s, u"A&yuda"_s);
    QAction *about = help->addAction(u"Acerca  de..."_s, this, &MDIfrmPpal61::showAbout);
    about->setObjectName(u"Acercade"_s);
}

void MDIfrmPpal61::buildToolbar() {
    QToolBar *toolbar = addToolBar(u"Barra de herramientas"_s);
    toolbar->setObjectName(u"Toolbar1"_s);
    toolbar->setMovable(false);
    m_path = new QLineEdit(toolbar);
    m_path->setObjectName(u"Textpath_0"_s);
    m_path->setReadOnly(true);
    m_path->setFocusPolicy(Qt::NoFocus);
    m_path->setFixedWidth(pixels(pathWidth));
    m_path->setPlaceholderText(u"Programa sin guardar"_s);
    toolbar->addWidget(m_path);
}

void MDIfrmPpal61::buildStatusBar() {
    statusBar()->setObjectName(u"StatusBar1"_s);
    m_message = new QLabel;
    m_message->setObjectName(u"StatusBar1_4"_s);
    m_message->setToolTip(u"Mensajes del programa"_s);
    statusBar()->addWidget(m_message, 1);
}

void MDIfrmPpal61::refresh() {
    const QString &path = m_workbench.servicios.path;
    setWindowTitle(path.isEmpty() ? Aplicacion::Aplicacion
                                  : Aplicacion::Aplicacion + u"    [ "_s + path + u" ]"_s);
    m_path->setText(shownPath(path));
    m_message->setText(m_workbench.servicios.Mensaje());
}

void MDIfrmPpal61::showAbout() {
    m_workbench.prompts.message(
        {.text = Aplicacion::programName + u"\nVersión   "_s + Aplicacion::version,
         .icon = Prompts::Icon::Information,
         .caption = u"Acerca de "_s + Aplicacion::Aplicacion});
}

void MDIfrmPpal61::closeEvent(QCloseEvent *event) {
    const bool leave = !m_workbench.busy.held()
                       && m_workbench.prompts.message({.text = u"Desea Salir del Programa ?"_s,
                                                       .buttons = Prompts::Buttons::OkCancel,
                                                       .icon = Prompts::Icon::Question,
                                                       .caption = Aplicacion::Aplicacion})
                              == Prompts::Answer::Ok;
    event->setAccepted(leave);
}
