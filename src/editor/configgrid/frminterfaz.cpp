#include "editor/configgrid/frminterfaz.h"

#include "editor/configgrid/gridifz.h"
#include "grid/cell_kinds.h"
#include "grid/list_entries.h"
#include "grid/page_keys.h"
#include "menus/grid_clicks.h"
#include "workbench/grid_editing.h"
#include "workbench/workbench.h"

#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QToolButton>
#include <QVBoxLayout>

#include <algorithm>

namespace {

std::optional<Direction> directionOfKey(int key) {
    switch (key) {
    case Qt::Key_Up:
        return Direction::Up;
    case Qt::Key_Down:
        return Direction::Down;
    case Qt::Key_Left:
    case Qt::Key_Backtab:
        return Direction::Left;
    case Qt::Key_Right:
    case Qt::Key_Tab:
        return Direction::Right;
    default:
        return {};
    }
}

bool isEnterKey(int key) {
    return key == Qt::Key_Return || key == Qt::Key_Enter;
}

QString clipboardText() {
    return QApplication::clipboard()->text();
}

} // namespace

frmInterfaz::frmInterfaz(Workbench &workbench)
    : m_workbench(workbench),
      m_page(*workbench.page),
      m_label(new QLabel),
      m_grid(new Gridifz(workbench.open.sistema, m_page)),
      m_editor(new QLineEdit(m_grid->viewport())),
      m_button(new QToolButton(m_grid->viewport())) {
    constexpr int labelMargin = 5;
    setObjectName(u"frmInterfaz"_s);
    setWindowTitle(u"Configuración"_s);
    m_label->setObjectName(u"Labelifz"_s);
    m_label->setMargin(labelMargin);
    m_label->setAutoFillBackground(true);
    m_label->setTextFormat(Qt::RichText);
    m_label->setWordWrap(true);
    m_editor->setObjectName(u"Textcfg"_s);
    m_editor->setAccessibleName(u"Valor de la casilla"_s);
    m_button->setObjectName(u"Commandcfg"_s);
    m_button->setText(u"✓"_s);
    m_button->setAccessibleName(u"Aceptar el valor"_s);
    m_button->setFocusPolicy(Qt::NoFocus);

    auto *column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(m_label);
    column->addWidget(m_grid, 1);
    setFocusProxy(m_grid);

    for (QWidget *watched : std::initializer_list<QWidget *>{m_editor, m_grid, m_grid->viewport()})
        watched->installEventFilter(this);
    connect(m_grid, &Gridifz::cellClicked, this, &frmInterfaz::click);
    connect(m_grid, &Gridifz::cellsMoved, this, &frmInterfaz::placeEditor);
    connect(m_editor, &QLineEdit::textEdited, this,
            [this](const QString &text) { m_page.typed = text; });
    connect(m_button, &QToolButton::clicked, this, &frmInterfaz::accept);
    connect(&workbench.servicios, &Servicios61::changed, this, &frmInterfaz::refresh);
    connect(&workbench.servicios, &Servicios61::aboutToRead, this, [this] {
        const bool types = m_page.typed.has_value();
        finishEditing(m_workbench);
        if (types && !m_page.isRefused)
            m_storedMidway = cursorCell();
        refresh();
    });
}

void frmInterfaz::Frmopenifz(const Place &place) {
    openPage(m_workbench, place.key);
    m_storedMidway.reset();
    m_titulo = place.caption;
    setTreeKey(place.key);
    refresh();
}

int frmInterfaz::helpPageOf(QStringView key) {
    using namespace pageKey;
    const QStringView first = hasConstants(key)     ? constants
                              : hasTables(key)      ? tablesA
                              : hasFlashFields(key) ? flashFields
                                                    : key;
    const auto &layouts = configurationPages();
    const auto found = std::ranges::find(layouts, first, &Paginaconfiguracion::key);
    return found == layouts.end() ? helpPage : helpPage + 1 + int(found - layouts.begin());
}

int frmInterfaz::helpContext() const {
    return helpPageOf(m_page.key);
}

void frmInterfaz::closeEvent(QCloseEvent *event) {
    finishEditing(m_workbench);
    m_page = {};
    m_workbench.servicios.disconnect(this); // its successor may open before it is gone
    ChildWindow::closeEvent(event);
}

// --- Mouse and keys

void frmInterfaz::act(const std::function<void()> &operation) {
    if (m_workbench.busy.held())
        return;
    m_storedMidway.reset();
    const QPointer alive(this); // a search or a failed build leads away from here
    operation();
    if (alive)
        refresh();
}

void frmInterfaz::click(int row, int column, int lastRow, Qt::KeyboardModifiers modifiers) {
    m_reachedByKeys = false;
    act([&] {
        if (modifiers == Qt::ControlModifier)
            retitleOrClick(m_workbench, row, column);
        else if (row == lastRow || !m_page.Anterior.isEmpty())
            clickCell(m_workbench, row, column);
        else
            selectCells(m_workbench, row, lastRow, column);
    });
}

void frmInterfaz::openMenu(int row, int column) {
    act([&] { rightClickCell(m_workbench, row, column, clipboardText()); });
}

void frmInterfaz::accept() {
    if (m_page.typed)
        step(Direction::Onward);
}

void frmInterfaz::step(Direction direction) {
    m_reachedByKeys = true;
    act([&] { stepToCell(m_workbench, direction); });
}

bool frmInterfaz::eventFilter(QObject *watched, QEvent *event) {
    const bool inEditor = watched == m_editor;
    if (event->type() == QEvent::KeyPress) {
        const auto &key = *static_cast<QKeyEvent *>(event);
        return sharedKey(key) || (m_page.editing ? editorKey(key) : gridKey(key));
    }
    // A click on a cell selects its text, also when the keys have opened the editor there.
    if (event->type() == QEvent::MouseButtonRelease && inEditor
        && std::exchange(m_reachedByKeys, false) && !m_page.typed && !m_editor->hasSelectedText())
        m_editor->selectAll();
    if (event->type() == QEvent::MouseButtonDblClick && inEditor)
        act([this] { doubleClickEditor(m_workbench, clipboardText()); });
    if (event->type() != QEvent::ContextMenu || (inEditor && m_page.typed))
        return false;
    if (watched != m_grid->viewport()) {
        openMenu(m_page.Fila, m_page.Columna);
    } else {
        const QModelIndex index = m_grid->indexAt(static_cast<QContextMenuEvent *>(event)->pos());
        openMenu(index.row(), index.column());
    }
    return true;
}

bool frmInterfaz::sharedKey(const QKeyEvent &key) {
    const Qt::KeyboardModifiers held = key.modifiers() & ~Qt::KeypadModifier;
    if (key.key() == Qt::Key_Escape)
        act([this] { cancelEditing(m_workbench); });
    else if (!m_page.Anterior.isEmpty())
        return false;
    else if (key.key() == Qt::Key_Insert && (!held || held == Qt::ControlModifier))
        act([this] { insertAtCursor(m_workbench); });
    else if (key.key() == Qt::Key_Delete && held == Qt::ControlModifier)
        act([this] { deleteAtCursor(m_workbench); });
    else
        return false;
    return true;
}

bool frmInterfaz::editorKey(const QKeyEvent &key) {
    const std::optional<Direction> direction = directionOfKey(key.key());
    if (isEnterKey(key.key()))
        accept();
    else if (direction && key.key() != Qt::Key_Left && key.key() != Qt::Key_Right)
        step(*direction);
    else
        return false;
    return true;
}

/// Without the editor the arrows reach every cell, Enter is a click, and typing opens the editor.
/// But a list that was saved in the middle of typing goes on with the next cell.
bool frmInterfaz::gridKey(const QKeyEvent &key) {
    const std::optional<Direction> direction = directionOfKey(key.key());
    const bool types =
        !key.text().isEmpty() && key.text().front().isPrint() && m_page.Anterior.isEmpty();
    const bool isTab = key.key() == Qt::Key_Tab || key.key() == Qt::Key_Backtab;
    if (isEnterKey(key.key()) && m_typesName)
        return true;
    m_typesName =
        !m_page.Anterior.isEmpty() && !direction && !key.text().isEmpty() && !isEnterKey(key.key());
    if ((isEnterKey(key.key()) || isTab) && m_storedMidway == cursorCell())
        step(direction.value_or(Direction::Onward));
    else if (direction && !isTab)
        act([&] { moveCursor(m_workbench.open.sistema, m_page, *direction, Stops::Everywhere); });
    else if (isEnterKey(key.key()) || key.key() == Qt::Key_F2 || types)
        act([this] { clickCell(m_workbench, m_page.Fila, m_page.Columna); });
    else
        return key.key() >= Qt::Key_Home
               && key.key() <= Qt::Key_PageDown; // the page has the cursor
    if (types && m_page.editing)
        m_editor->insert(key.text());
    m_typesName |= types && !m_page.Anterior.isEmpty(); // the key has opened the list
    return true;
}

// --- Showing the page

void frmInterfaz::refresh() {
    showTable(m_workbench.open.sistema, m_page);
    const bool pastes = !m_page.Anterior.isEmpty();
    m_typesName &= pastes;
    m_label->setText(
        u"<b>%1</b>"_s.arg(m_titulo.toHtmlEscaped())
        + (pastes ? u" &nbsp; Haga clic en lo que quiere traer. Esc regresa."_s : QString()));
    m_label->setBackgroundRole(pastes ? QPalette::Highlight : QPalette::Window);
    m_label->setForegroundRole(pastes ? QPalette::HighlightedText : QPalette::WindowText);
    m_grid->viewport()->setCursor(pastes ? Qt::PointingHandCursor : Qt::ArrowCursor);
    m_grid->showPage();
    showEditor();
}

void frmInterfaz::showEditor() {
    if (!m_page.editing && m_editor->hasFocus())
        m_grid->setFocus();
    const bool opens = m_page.editing && m_editor->isHidden();
    m_editor->setVisible(m_page.editing);
    m_button->setVisible(m_page.editing);
    if (!m_page.editing)
        return;
    const std::pair cell = cursorCell();
    const bool moves = std::exchange(m_edited, cell) != cell;
    if (const QString text = m_page.typed.value_or(editableText(m_page));
        opens || moves || text != m_editor->text()) {
        m_editor->setText(text);
        m_editor->selectAll();
    }
    placeEditor();
    if (opens || m_grid->hasFocus())
        m_editor->setFocus();
}

std::pair<int, int> frmInterfaz::cursorCell() const {
    return {m_page.Fila, m_page.Columna};
}

void frmInterfaz::placeEditor() {
    const QRect place = m_grid->currentCellRect().adjusted(-1, -1, 1, 1);
    const int side = place.height();
    m_editor->setGeometry(place.adjusted(0, 0, -side, 0));
    m_button->setGeometry(place.right() + 1 - side, place.top(), side, side);
}
