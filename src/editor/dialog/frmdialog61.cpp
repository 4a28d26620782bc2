#include "editor/dialog/frmdialog61.h"

#include "editor/dialog/character_cells_view.h"
#include "editor/dialog/page_view.h"
#include "widgets/entry_fields.h"
#include "widgets/labels.h"
#include "widgets/window_size.h"
#include "workbench/workbench.h"

#include <QAction>
#include <QApplication>
#include <QKeyEvent>
#include <QMainWindow>
#include <QMenuBar>
#include <QPainter>
#include <QPushButton>
#include <QRegularExpression>
#include <QStatusBar>
#include <QStyle>
#include <QTabBar>
#include <QTabWidget>
#include <QToolBar>
#include <QVBoxLayout>
#include <QWindow>

namespace {

constexpr int helpOnDialogs = 1810;

/// A widget may go within its own event, and must not report the loss of the focus as an edit. A
/// page takes its tab along.
void discardView(QWidget *widget) {
    widget->blockSignals(true);
    for (QWidget *part : widget->findChildren<QWidget *>())
        part->blockSignals(true);
    widget->setParent(nullptr);
    widget->deleteLater();
}

/// The name of the control that a widget is, or is a part of.
QString controlAround(const QWidget *widget) {
    static const QRegularExpression indexed(u"_\\d+$"_s);
    while (widget && !widget->objectName().contains(indexed))
        widget = widget->parentWidget();
    return widget ? widget->objectName() : QString();
}

} // namespace

frmDialog61::frmDialog61(Workbench &workbench, QList<DialogEntry> codes, QWidget *owner)
    : QDialog(owner, Qt::Dialog | Qt::FramelessWindowHint),
      mobjDialogo(workbench, std::move(codes)),
      m_caption(textLabel(u"Captiondlg"_s, {}, 1, true)),
      m_tabs(new QTabWidget),
      m_commandLine(new QHBoxLayout) {
    setObjectName(u"frmDialog61"_s);
    m_caption->setAutoFillBackground(true);
    m_caption->setBackgroundRole(QPalette::Highlight);
    m_caption->setForegroundRole(QPalette::HighlightedText);
    const int gap = fontMetrics().height() / 2;
    m_caption->setContentsMargins(gap + 2, gap * 3 / 4, gap, gap * 3 / 4);
    m_tabs->setObjectName(u"TabStripdlg"_s);
    m_tabs->setAccessibleName(u"Páginas"_s);
    m_tabs->setFocusPolicy(Qt::NoFocus); // until it has tabs

    auto *whole = new QVBoxLayout(this);
    whole->setContentsMargins(1, 1, 1, 1); // the outline
    whole->setSpacing(0);
    whole->setSizeConstraint(QLayout::SetNoConstraint);
    whole->addWidget(m_caption);
    auto *column = new QVBoxLayout;
    whole->addLayout(column);
    column->setContentsMargins(gap, gap, gap, gap);
    column->setSpacing(gap);
    column->addWidget(m_tabs);
    column->addLayout(m_commandLine);
    makeButtons();

    connect(&mobjDialogo, &Dialogo61::opened, this, &frmDialog61::Frmopendlg);
    connect(&mobjDialogo, &Dialogo61::described, this, &frmDialog61::Visualizarcontroles);
    connect(&mobjDialogo, &Dialogo61::closed, this, [this] {
        qApp->removeEventFilter(this);
        hide();
        Quitarcontroles();
    });
    connect(m_tabs, &QTabWidget::currentChanged, &mobjDialogo, &Dialogo61::Cambiartabulado);
}

frmDialog61::~frmDialog61() {
    // The widgets outlive the dialog that they report to.
    for (QWidget *part : findChildren<QWidget *>())
        part->blockSignals(true);
}

void frmDialog61::makeButtons() {
    m_accept = new QPushButton(u"Aceptar"_s);
    m_accept->setObjectName(u"OKButtondlg"_s);
    m_cancel = new QPushButton(u"Cancel"_s);
    m_cancel->setObjectName(u"CancelButtondlg"_s);
    m_accept->setFocusPolicy(Qt::TabFocus); // a click leaves it where the user types
    m_commandLine->addStretch();
    m_commandLine->addWidget(m_accept);
    m_commandLine->addWidget(m_cancel);
    connect(m_accept, &QPushButton::clicked, this, &frmDialog61::accept);
    connect(m_cancel, &QPushButton::clicked, this, &frmDialog61::reject);
}

// --- Showing the description

void frmDialog61::Frmopendlg() {
    Quitarcontroles();
    Visualizarcontroles();
    const QWidget *owner = parentWidget();
    fitScreen({}, owner ? owner->frameGeometry().center() : screen()->availableGeometry().center());
    show();
    raise();
    activateWindow();
    takeCommandKeys();
    firstField()->setFocus(Qt::TabFocusReason);
    m_accept->setDefault(true); // the button that closed the last dialog has kept Enter
    qApp->installEventFilter(this);
}

/// While a dialog covers the work, the toolbar stays in reach, and so do the keys of the commands.
void frmDialog61::takeCommandKeys() {
    const QWidget *main = parentWidget();
    for (QAction *command : main ? main->findChildren<QAction *>() : QList<QAction *>())
        if (mobjDialogo.coversWork() && !command->shortcut().isEmpty()
            && command->shortcut() != QKeySequence(QKeySequence::HelpContents)) // F1 is its own
            addAction(command);
        else
            removeAction(command);
}

/// No button of the page, which would take Enter from "Aceptar", and no text that is only shown.
QWidget *frmDialog61::firstField() const {
    for (QWidget *stop : tabStops()) {
        const Control *control = mobjDialogo.control(stop->objectName());
        if (stop->isEnabled() && stop->isVisible() && !qobject_cast<QPushButton *>(stop)
            && !(control && control->isReadOnly))
            return stop;
    }
    return m_accept;
}

void frmDialog61::Visualizarcontroles() {
    const QString focused = controlAround(focusWidget());
    const DialogPage &page = mobjDialogo.pages().at(size_t(mobjDialogo.Tabuladoactual()));
    setWindowTitle(page.caption);
    m_caption->setText(page.caption);
    showPages();
    showCommands(page);
    orderTabKey();
    const bool typesOn = qobject_cast<CharacterCellsView *>(focusWidget()); // it took the focus
    if (!typesOn && controlAround(focusWidget()) != focused && !focused.isEmpty())
        if (auto *again = m_tabs->currentWidget()->findChild<QWidget *>(focused))
            again->setFocus();
    if (isVisible())
        fitScreen(size(), geometry().center());
}

void frmDialog61::showPages() {
    const QSignalBlocker silent(m_tabs);
    int at = 0;
    for (const DialogPage &page : mobjDialogo.pages()) {
        if (view(at) && view(at)->fits(page)) {
            view(at)->present(page);
        } else {
            if (view(at))
                discardView(view(at));
            m_tabs->insertTab(at, new PageView(page, mobjDialogo), {});
        }
        if (const QString tab = plainCaption(page.tab); tab != m_tabs->tabText(at))
            m_tabs->setTabText(at, tab);
        ++at;
    }
    while (view(at))
        discardView(view(at));
    m_tabs->setCurrentIndex(mobjDialogo.Tabuladoactual());
    const bool tabbed = !mobjDialogo.pages().front().tab.isEmpty();
    m_tabs->setTabBarAutoHide(!tabbed);
    m_tabs->setFocusPolicy(tabbed ? Qt::TabFocus : Qt::NoFocus); // and so of its bar
    m_tabs->setDocumentMode(!tabbed);
    if (!tabbed)
        view(0)->widget()->layout()->setContentsMargins({});
}

void frmDialog61::showCommands(const DialogPage &page) {
    const auto nameOf = [](const ControlView &command) { return command.widget->objectName(); };
    if (!std::ranges::equal(m_commands, page.commands, {}, nameOf, &Control::name)) {
        discardCommands();
        for (const Control &command : page.commands) {
            m_commands.push_back(makeControlView(command, mobjDialogo));
            QWidget *button = m_commands.back().widget;
            m_commandLine->insertWidget(m_commandLine->indexOf(m_accept), button);
            button->show();
            // A button that takes no focus would leave what is being typed behind.
            connect(static_cast<QPushButton *>(button), &QPushButton::pressed, this,
                    &frmDialog61::finishTyping);
        }
    }
    for (size_t at = 0; at < m_commands.size(); ++at)
        m_commands[at].present(page.commands[at]);
}

/// Of the page that is shown, in the order of its description.
QList<QWidget *> frmDialog61::tabStops() const {
    QList<QWidget *> stops = m_tabs->currentWidget()->findChildren<QWidget *>();
    stops.removeIf([this](const QWidget *part) {
        return !(part->focusPolicy() & Qt::TabFocus) || part->focusProxy()
               || part->window() != this;
    });
    return stops;
}

void frmDialog61::orderTabKey() {
    QList<QWidget *> stops = tabStops();
    stops.prepend(m_tabs->tabBar());
    for (const ControlView &command : m_commands)
        stops.append(command.widget);
    stops << m_accept << m_cancel;
    for (qsizetype stop = 1; stop < stops.size(); ++stop)
        setTabOrder(stops[stop - 1], stops[stop]);
}

void frmDialog61::discardCommands() {
    for (const ControlView &command : std::exchange(m_commands, {}))
        discardView(command.widget);
}

void frmDialog61::Quitarcontroles() {
    const QSignalBlocker silent(m_tabs);
    while (PageView *last = view(m_tabs->count() - 1))
        discardView(last);
    discardCommands();
}

/// Large enough for every page, so that it stands still while the user goes through them.
void frmDialog61::fitScreen(QSize least, QPoint centre) {
    if (coverWork())
        return;
    for (int page = 0; page < m_tabs->count(); ++page)
        view(page)->measure();
    m_tabs->updateGeometry();
    layout()->invalidate();
    layout()->activate(); // the inner ones still know the dialog before
    const QSize room = screen()->availableSize();
    QSize wanted = sizeHint();
    if (wanted.height() > room.height())
        wanted.rwidth() += style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    const int aroundTabs = 2 * fontMetrics().height();
    wanted.rwidth() = std::max(wanted.width(), m_tabs->tabBar()->sizeHint().width() + aroundTabs);
    wanted = wanted.expandedTo(least).boundedTo(room);
    if (wanted == least)
        return;
    resize(wanted);
    moveOnScreen(*this, centre - rect().center());
}

/// Between the main window's toolbar and its status bar, if the dialog asks for that.
bool frmDialog61::coverWork() {
    const auto *main = qobject_cast<const QMainWindow *>(parentWidget());
    if (!main || !mobjDialogo.coversWork())
        return false;
    const QRect work = main->centralWidget()->geometry();
    setGeometry({main->mapToGlobal(QPoint(0, work.top())), QSize(main->width(), work.height())});
    return true;
}

PageView *frmDialog61::view(int page) const {
    return static_cast<PageView *>(m_tabs->widget(page));
}

void frmDialog61::paintEvent(QPaintEvent *) {
    QPainter painter(this);
    painter.setPen(palette().color(QPalette::Highlight));
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

// --- What the user does

bool frmDialog61::finishTyping() {
    PageView *shown = view(m_tabs->currentIndex());
    return shown && shown->finishTyping();
}

/// A click, like Enter, does not accept a number before the user has seen what came of it.
void frmDialog61::accept() {
    const bool typesNumber = qobject_cast<StepField *>(focusWidget());
    const bool becameAnother = finishTyping();
    if (!typesNumber || !becameAnother)
        mobjDialogo.Asignarcambios();
}

void frmDialog61::reject() {
    mobjDialogo.Finaldialogo();
}

void frmDialog61::keyPressEvent(QKeyEvent *event) {
    if (event->key() != Qt::Key_F1)
        return QDialog::keyPressEvent(event);
    const int context = mobjDialogo.helpContext();
    emit mobjDialogo.workbench().servicios.showHelp(context > 0 ? context : helpOnDialogs);
}

/// Sees the events of the whole program while a dialog is open.
bool frmDialog61::eventFilter(QObject *watched, QEvent *event) {
    const QEvent::Type type = event->type();
    if (watched == parent() && (type == QEvent::Move || type == QEvent::Resize))
        coverWork();
    if (!watched->isWidgetType() || (type != QEvent::KeyPress && type != QEvent::MouseButtonPress))
        return false;
    const auto *widget = static_cast<const QWidget *>(watched);
    if (mobjDialogo.workbench().busy.held()) // a burn or a search waits, and lets events through
        return widget->window() == this;
    if (type == QEvent::KeyPress) {
        // Enter accepts, unless the user has to see first what came of his typing.
        const int key = static_cast<QKeyEvent *>(event)->key();
        return (key == Qt::Key_Return || key == Qt::Key_Enter) && widget == focusWidget()
               && finishTyping();
    }
    const bool passedOn = widget->childAt(static_cast<QMouseEvent *>(event)->pos());
    if (widget == m_caption && !mobjDialogo.coversWork())
        windowHandle()->startSystemMove();
    else if (!passedOn && isElsewhere(*widget))
        mobjDialogo.dismiss();
    return false;
}

/// Sheets, grids, editors, the explorer and the palette are; menus, commands and questions are not.
bool frmDialog61::isElsewhere(const QWidget &pressed) const {
    if (pressed.window() != parentWidget() && pressed.window()->windowType() != Qt::Tool)
        return false;
    for (const QWidget *part = &pressed; part; part = part->parentWidget())
        if (part == this || qobject_cast<const QMenuBar *>(part)
            || (qobject_cast<const QToolBar *>(part) && part->parentWidget() == parentWidget())
            || qobject_cast<const QStatusBar *>(part))
            return false;
    return true;
}
