#include "editor/explorer/frmwork61.h"

#include "editor/explorer/node_looks.h"
#include "editor/explorer/tree_view.h"
#include "menus/shared_keys.h"
#include "menus/tree_menu.h"
#include "target/programmer/programmer_search.h"
#include "tree/explorer_state.h"
#include "workbench/component_commands.h"
#include "workbench/navigation.h"
#include "workbench/watch_commands.h"
#include "workbench/workbench.h"

#include <QKeyEvent>
#include <QLabel>
#include <QStyleOptionTab>
#include <QStylePainter>
#include <QTabBar>
#include <QToolButton>
#include <QVBoxLayout>

#include <utility>

namespace {

const struct {
    QString hint, title; ///< the title stands at the root of its tree
    NodeImage image;
} explorerTabs[]{
    {u"Desarrollo del Proyecto"_s, u"DESARROLLO"_s, NodeImage::RecordGroup},
    {u"Configuración del Sistema Operativo"_s, u"CONFIGURACIONES"_s, NodeImage::System},
    {u"Programa de Aplicación"_s, u"PROGRAMA"_s, NodeImage::SheetGroup},
    {u"Documentos del Proyecto"_s, u"DOCUMENTOS"_s, NodeImage::Document},
    {u"Herramientas de Depuración"_s, u"DEPURACION"_s, NodeImage::DebugGroup},
};

int indexOfTab(Tab tab) {
    return int(tab) - int(Tab::Desarrollo);
}
Tab tabOfIndex(int index) {
    return Tab(index + int(Tab::Desarrollo));
}

/// All tabs are in sight however narrow the explorer is.
class EvenTabs : public QTabBar {
protected:
    QSize tabSizeHint(int index) const override {
        return {iconSize().width(), QTabBar::tabSizeHint(index).height()};
    }
    QSize minimumTabSizeHint(int index) const override { return tabSizeHint(index); }

    /// Styles put an icon beside the text, which these tabs do not have.
    void paintEvent(QPaintEvent *) override {
        QStylePainter painter(this);
        for (int index = 0; index < count(); ++index) {
            QStyleOptionTab tab;
            initStyleOption(&tab, index);
            const QIcon icon = std::exchange(tab.icon, {});
            painter.drawControl(QStyle::CE_TabBarTab, tab);
            icon.paint(&painter, QStyle::alignedRect(layoutDirection(), Qt::AlignCenter, iconSize(),
                                                     tab.rect.adjusted(0, 2, 0, 0)));
        }
    }
};

} // namespace

FrmWork61::FrmWork61(Workbench &workbench, QWidget *parent)
    : QWidget(parent), m_workbench(workbench), m_tabs(new EvenTabs), m_tree(new TreeView) {
    setObjectName(u"FrmWork61"_s);
    buildTabs();
    QSizePolicy keepsRoom = m_tree->sizePolicy();
    keepsRoom.setRetainSizeWhenHidden(true);
    m_tree->setSizePolicy(keepsRoom);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    layout->addWidget(buildCaption());
    layout->addWidget(m_tabs);
    layout->addWidget(m_tree, 1);

    for (QWidget *part : std::initializer_list<QWidget *>{m_tabs, m_tree, m_tree->viewport()})
        part->installEventFilter(this);
    connect(m_tree, &TreeView::nodePressed, this, &FrmWork61::enter);
    connect(m_tree, &TreeView::nodeChosen, this, &FrmWork61::openNode);
    connect(m_tree, &TreeView::nodeCollapsed, this, &FrmWork61::noteCollapse);
    connect(m_tree, &TreeView::menuRequested, this,
            [this](const QString &key) { Activar_Tipoproparbol(m_workbench, key); });

    const Servicios61 *servicios = &workbench.servicios;
    connect(servicios, &Servicios61::explorerChanged, this, &FrmWork61::refresh);
    connect(servicios, &Servicios61::programReplaced, m_tree, &TreeView::forgetPlace);
    connect(servicios, &Servicios61::changed, this, &FrmWork61::followMode);
    connect(servicios, &Servicios61::showTool, this, [this](Tool tool) {
        if (tool == Tool::Explorer)
            Frmopenwrk();
    });
    refresh();
    followMode();
}

QWidget *FrmWork61::buildCaption() {
    auto *title = new QLabel(u" Explorador"_s);
    title->setObjectName(u"Labelquit"_s);
    QFont bold;
    bold.setBold(true);
    title->setFont(bold);

    auto *quit = new QToolButton;
    quit->setObjectName(u"Commandquit"_s);
    quit->setText(u"X"_s);
    quit->setIcon(explorerIcon(u"close"_s));
    quit->setToolTip(u"Ocultar el Explorador"_s);
    quit->setAccessibleName(quit->toolTip());
    quit->setAutoRaise(true);
    quit->setFocusPolicy(Qt::NoFocus); // or it inherits the focus of a window that closes
    connect(quit, &QToolButton::clicked, this, [this] { dismiss(!editsComponent(m_workbench)); });

    auto *caption = new QWidget;
    auto *layout = new QHBoxLayout(caption);
    layout->setContentsMargins(2, 1, 1, 1);
    layout->addWidget(title, 1);
    layout->addWidget(quit);
    return caption;
}

void FrmWork61::buildTabs() {
    const int side = m_tree->iconSize().width() * 5 / 4;
    m_tabs->setObjectName(u"TabStripxpl"_s);
    m_tabs->setAccessibleName(u"Partes del proyecto"_s);
    m_tabs->setIconSize({side, side});
    m_tabs->setUsesScrollButtons(false);
    for (const auto &tab : explorerTabs) {
        const int index = m_tabs->addTab(nodeIcon(tab.image), {});
        m_tabs->setTabToolTip(index, tab.hint);
        m_tabs->setAccessibleTabName(index, tab.hint);
    }
    connect(m_tabs, &QTabBar::currentChanged, this, [this](int index) {
        enter();
        selectTab(m_workbench, tabOfIndex(index));
    });
}

void FrmWork61::Frmopenwrk() {
    if (m_assemblyMode)
        return;
    dismiss(false);
    m_tree->setFocus();
}

void FrmWork61::dismiss(bool dismissed) {
    m_workbench.explorer->dismissed = dismissed;
    setHidden(dismissed);
}

QSize FrmWork61::sizeHint() const {
    return {m_tree->comfortableWidth(), QWidget::sizeHint().height()};
}

// --- Showing where the user is

void FrmWork61::refresh() {
    const ExplorerState &state = *m_workbench.explorer;
    const int index = indexOfTab(state.Tabselec);
    const QSignalBlocker silence(m_tabs);
    m_tabs->setCurrentIndex(index);
    m_tabs->setHidden(editsComponent(m_workbench)); // only the configuration serves for that
    m_tree->Armagrupos(state.tree, state.Tabselec, explorerTabs[index].title);
    m_tree->Treecolor(state.marked);
    m_tree->setVisible(!m_workbench.open.sistema[cell::scanFrequency].isEmpty());
}

/// An assembler text has no tree.
void FrmWork61::followMode() {
    const bool assemblyMode = m_workbench.servicios.assemblyMode;
    if (std::exchange(m_assemblyMode, assemblyMode) != assemblyMode)
        dismiss(assemblyMode);
}

// --- What he does

/// A burn or a search lets input through while it waits, and a menu or a question would hold it up.
bool FrmWork61::eventFilter(QObject *, QEvent *event) {
    return event->isInputEvent() && m_workbench.busy.held();
}

/// Whoever turns to the explorer is done with the open dialog.
void FrmWork61::enter() {
    stopTrace(m_workbench);
    emit m_workbench.servicios.placeLeft(Place::Kind::Plot);
    emit m_workbench.servicios.closeDialog();
    Newfirmware(*m_workbench.programmer);
}

void FrmWork61::openNode(const QString &key) {
    reopenPendingGroup();
    if (key != treeKey::root)
        Seleccionamenu(m_workbench, key);
    m_workbench.servicios.tutorialContext = u"TRE_"_s + key;
}

void FrmWork61::noteCollapse(const QString &key) {
    if (projectTree(m_workbench).Consultanodo(key).Relativo == treeKey::system)
        m_pending = key;
}

void FrmWork61::reopenPendingGroup() {
    const QString group = std::exchange(m_pending, {});
    if (group.isEmpty())
        return;
    if (projectTree(m_workbench).Consultanodo(group).tab == m_workbench.explorer->Tabselec)
        m_tree->expandNode(group);
    else
        m_workbench.prompts.message({.text = u"Falla"_s});
}

/// Gets the keys that neither tree nor tabs have a use for.
void FrmWork61::keyPressEvent(QKeyEvent *event) {
    Teclas(m_workbench, event->key(), event->modifiers() & ~Qt::KeypadModifier);
}
