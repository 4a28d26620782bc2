#include "editor/sheet/picturetsk.h"

#include "editor/sheet/comment_box.h"
#include "menus/block_menu.h"
#include "menus/shared_keys.h"
#include "model/program/comments.h"
#include "model/program/hover.h"
#include "model/program/rows.h"
#include "workbench/workbench.h"

#include <QKeyEvent>
#include <QToolTip>

#include <utility>

Picturetsk::Picturetsk(Workbench &workbench, int segment, OperandChooser &chooser)
    : SheetView(workbench, segment),
      m_chooser(chooser),
      m_comment(new CommentBox(workbench, viewport())) {
    setObjectName(u"Picturetsk"_s);
    setAccessibleName(u"Hoja de la tarea"_s);
    setFocusPolicy(Qt::StrongFocus);
    connect(&workbench.servicios, &Servicios61::changed, this, &Picturetsk::showPointer);
    showPointer();
}

bool Picturetsk::takesInput() const {
    return isCurrent() && hasActiveSheet(m_workbench) && !m_workbench.busy.held();
}

/// Whatever has changed may also have moved the cursor.
void Picturetsk::showPointer() {
    viewport()->setCursor(hasDeviceToPlace(m_workbench) ? Qt::CrossCursor : Qt::ArrowCursor);
    viewport()->update();
}

// --- Mouse

void Picturetsk::mousePressEvent(QMouseEvent *event) {
    if (!takesInput())
        return;
    m_comment->accept();
    m_pressed = event->button() == Qt::LeftButton;
    if (m_pressed)
        pressOnSheet(m_workbench, toSheet(event->position()));
    viewport()->update();
}

/// A drag below the window scrolls on, so that more can be selected than is in view.
void Picturetsk::mouseMoveEvent(QMouseEvent *event) {
    if (!m_pressed)
        return;
    if (event->position().y() >= viewport()->height() && m_workbench.cursor.Inisel > 0)
        scrollLines(1);
    if (dragOnSheet(m_workbench, toSheet(event->position())))
        viewport()->update();
}

void Picturetsk::mouseReleaseEvent(QMouseEvent *event) {
    if (event->button() == Qt::LeftButton && std::exchange(m_pressed, false) && takesInput()
        && releaseOnSheet(m_workbench, toSheet(event->position()), m_chooser)
               == AfterClick::EditComment)
        editComment(CommentKind::Line);
}

void Picturetsk::mouseDoubleClickEvent(QMouseEvent *event) {
    if (takesInput() && event->button() == Qt::LeftButton && !hasDeviceToPlace(m_workbench)
        && pointAt(m_workbench, toSheet(event->position())) == Pointed::Block)
        editComment(CommentKind::Block);
}

void Picturetsk::contextMenuEvent(QContextMenuEvent *event) {
    if (!takesInput())
        return;
    m_pressed = false;
    Pointed pointed = Pointed::Place;
    if (event->reason() == QContextMenuEvent::Mouse) {
        pointed = pointAt(m_workbench, toSheet(event->pos()));
    } else {
        showCursor();
        if (alambrado().blockOf(m_workbench.cursor.Puntero))
            pointed = Pointed::Block;
    }
    if (pointed == Pointed::Blank)
        emit m_workbench.servicios.showTool(Tool::Palette);
    Activar_Tipopropiedad(m_workbench, pointed, [this] { editComment(CommentKind::Block); });
}

bool Picturetsk::viewportEvent(QEvent *event) {
    if (event->type() != QEvent::ToolTip)
        return SheetView::viewportEvent(event);
    const auto *help = static_cast<QHelpEvent *>(event);
    const QString hint = hintAt(toSheet(help->pos()));
    QToolTip::showText(help->globalPos(),
                       hint.isEmpty() ? hint : Qt::convertFromPlainText(hint, Qt::WhiteSpaceNormal),
                       viewport());
    return true;
}

QString Picturetsk::hintAt(QPoint place) {
    const Programa61 &programa = m_workbench.open.programa;
    if (place.x() >= sheet::columnLeft(Alambrado61::Columnas + 2)) {
        const Alambrado61::Line *line = alambrado().lineAt(place.y());
        return line ? trim(programa.Main(Programa61::RowComment, line->firstRow)) : QString();
    }
    if (place.x() < sheet::columnLeft(level::first) || place.x() >= sheet::outputNames)
        return Detectavariables(place.x(), place.y(), alambrado(), programa);
    const Alambrado61::Block *block = alambrado().blockAt(place.x(), place.y());
    return block ? programa.Main(Programa61::BlockComment, block->row) : QString();
}

// --- Keys

/// A menu that a key opens stands below the cursor's block.
QVariant Picturetsk::inputMethodQuery(Qt::InputMethodQuery query) const {
    return query == Qt::ImCursorRectangle ? cursorPlace() : SheetView::inputMethodQuery(query);
}

void Picturetsk::keyPressEvent(QKeyEvent *event) {
    const Qt::KeyboardModifiers modifiers = event->modifiers() & ~Qt::KeypadModifier;
    if (!takesInput())
        return;
    if (event->key() == Qt::Key_F10 && modifiers == Qt::ShiftModifier) {
        QContextMenuEvent menuKey(QContextMenuEvent::Keyboard, {}, {});
        contextMenuEvent(&menuKey);
    } else if ((modifiers & ~Qt::ShiftModifier) || !takeKey(event->key())) {
        Teclas(m_workbench, event->key(), modifiers);
    }
}

/// False: it is none of the sheet's own.
bool Picturetsk::takeKey(int key) {
    static const QMap<int, CursorStep> cursorKeys{
        {Qt::Key_Up, CursorStep::Up},      {Qt::Key_Down, CursorStep::Down},
        {Qt::Key_Left, CursorStep::Left},  {Qt::Key_Right, CursorStep::Right},
        {Qt::Key_Home, CursorStep::First}, {Qt::Key_End, CursorStep::Last},
    };
    static const QMap<int, OperandStep> operandKeys{
        {Qt::Key_Return, OperandStep::First},
        {Qt::Key_Enter, OperandStep::First},
        {Qt::Key_Tab, OperandStep::Next},
        {Qt::Key_Backtab, OperandStep::Previous},
    };
    if (cursorKeys.contains(key))
        moveCursor(m_workbench, cursorKeys[key]);
    else if (operandKeys.contains(key))
        chooseOperand(m_workbench, operandKeys[key], m_chooser);
    else if (key == Qt::Key_PageUp || key == Qt::Key_PageDown)
        scrollPages(key == Qt::Key_PageUp ? -1 : 1);
    else if (key == Qt::Key_F2)
        editComment(CommentKind::Line);
    else
        return false;
    return true;
}

void Picturetsk::editComment(CommentKind kind) {
    constexpr int leastWidth = 4000, besideBlock = sheet::blockWidth + sheet::rowHeight;
    showCursor();
    const Alambrado61::Block *block = alambrado().blockOf(m_workbench.cursor.Puntero);
    if (!block)
        return;
    const QPoint start =
        kind == CommentKind::Block
            ? QPoint(block->x + besideBlock, block->y + sheet::rowHeight)
            : QPoint(sheet::comments, sheet::rowMiddle(alambrado().lineOf(block->row)->top + 1));
    const QPoint left = toViewport(start);
    const int width = toViewport(start + QPoint(leastWidth, 0)).x() - left.x();
    m_comment->open(kind, left, width);
}
