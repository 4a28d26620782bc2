#include "editor/dialog/frmdialog61.h"
#include "monkey.h"
#include "platform/text.h"
#include "sight.h"

#include <QAbstractButton>
#include <QApplication>
#include <QLabel>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenu>
#include <QMenuBar>
#include <QTableView>
#include <QToolBar>
#include <QTreeWidget>

// What the monkey does with mouse and keys, and where.

namespace {

constexpr Qt::Key plainKeys[]{
    Qt::Key_Return, Qt::Key_Return,   Qt::Key_Escape, Qt::Key_Tab,       Qt::Key_Space,
    Qt::Key_Up,     Qt::Key_Down,     Qt::Key_Down,   Qt::Key_Left,      Qt::Key_Right,
    Qt::Key_Home,   Qt::Key_End,      Qt::Key_PageUp, Qt::Key_Backspace, Qt::Key_Delete,
    Qt::Key_Insert, Qt::Key_PageDown,
};
constexpr Qt::Key editingKeys[]{Qt::Key_A, Qt::Key_C, Qt::Key_V, Qt::Key_X, Qt::Key_Z};
constexpr Qt::KeyboardModifier heldKeys[]{Qt::ShiftModifier, Qt::ControlModifier};
constexpr QStringView words[]{
    u"0",
    u"1",
    u"7",
    u"-1",
    u"255",
    u"256",
    u"65536",
    u"99999999999",
    u"0.5",
    u"1e99",
    u"$FF",
    u"&H80",
    u"LUZ",
    u"Motor",
    u"A",
    u"B3",
    u"ñÿ€Ω",
    u"a,b:c",
    u"<!",
    u"%1",
    u"\"' ;#",
    u"[(*",
    u"Un_nombre_mucho_mas_largo_de_lo_que_cabe",
};

} // namespace

void Monkey::useMenu(QMenu &menu) {
    QList<QAction *> items = menu.actions();
    items.removeIf([](const QAction *item) { return !item->isEnabled() || item->isSeparator(); });
    if (items.isEmpty())
        return m_input.press(Qt::Key_Escape);
    QAction *item = anyOf(items);
    tell(u"pick "_s + item->text());
    m_input.click(menu, menu.mapToGlobal(menu.actionGeometry(item).center()));
}

/// Also the nodes that are folded away: they lead to most pages and dialogs.
void Monkey::useTree(QTreeWidget &tree) {
    const auto nodes = tree.findItems({}, Qt::MatchContains | Qt::MatchRecursive);
    if (nodes.isEmpty())
        return;
    const QTreeWidgetItem *node = anyOf(nodes);
    tell(u"node "_s + node->text(0));
    tree.scrollToItem(node);
    const QRect row = tree.visualItemRect(node) & tree.viewport()->rect();
    m_input.click(*tree.window(), tree.viewport()->mapToGlobal(row.center()),
                  chance(60) ? Qt::LeftButton : Qt::RightButton);
}

void Monkey::useMouse(QWidget &window) {
    const QWidget &control = anyControl(anyPart(window));
    const QPoint place = anyPlace(control);
    const auto told = [&](const QString &what) {
        tell(u"%1 %2,%3 %4"_s.arg(what).arg(place.x()).arg(place.y()).arg(nameOf(control)));
    };
    const bool inTable = qobject_cast<const QTableView *>(control.parent()); // its menus lead far
    if (chance(inTable ? 35 : 60)) {
        told(u"click"_s);
        m_input.click(*control.window(), place, Qt::LeftButton,
                      chance(10) ? anyOf(heldKeys) : Qt::NoModifier);
    } else if (chance(inTable ? 70 : 45)) {
        told(u"right click"_s);
        m_input.click(*control.window(), place, Qt::RightButton);
    } else if (chance(45)) {
        told(u"double click"_s);
        m_input.doubleClick(*control.window(), place);
    } else if (chance(60)) {
        told(u"drag"_s);
        m_input.drag(*control.window(), place, anyPlace(chance(70) ? control : window));
    } else {
        told(u"wheel"_s);
        m_input.turnWheel(*control.window(), place, m_random.bounded(-5, 6));
    }
}

void Monkey::useKeys() {
    if (chance(30)) {
        const QString word = anyOf(words).toString();
        tell(u"type "_s + word);
        return m_input.type(word);
    }
    QKeyCombination key = anyOf(plainKeys);
    if (chance(15))
        key = anyOf(heldKeys) | key.key();
    else if (chance(20))
        key = Qt::ControlModifier | anyOf(editingKeys);
    else if (chance(10))
        key = Qt::ControlModifier | Qt::Key(Qt::Key_A + m_random.bounded(26));
    else if (chance(15))
        key = Qt::Key(Qt::Key_F1 + m_random.bounded(12));
    tell(u"key "_s + QKeySequence(key).toString());
    m_input.press(key);
}

// --- Where

QWidget &Monkey::anyWindow() {
    if (auto *dialog = shown<frmDialog61>(m_window); dialog && chance(90))
        return *dialog;
    QList<QWidget *> others = m_window.findChildren<QWidget *>();
    others.removeIf([](const QWidget *other) {
        return !other->isWindow() || !other->isVisible() || other->windowType() == Qt::ToolTip;
    });
    if (QWidget *active = QApplication::activeWindow();
        others.contains(active) && chance(usesPort() ? 95 : 50))
        return *active;
    return others.isEmpty() || chance(90) ? m_window : *anyOf(others);
}

/// Mostly where the work is done.
QWidget &Monkey::anyPart(QWidget &window) {
    if (auto *menus = shown<QMenuBar>(window); menus && chance(5))
        return *menus;

    if (auto *area = shown<QMdiArea>(window); area && area->currentSubWindow() && chance(55))
        return *area->currentSubWindow()->widget();
    return window;
}

/// By its area, which favours the large ones, or by lot, which favours the many.
QWidget &Monkey::anyControl(QWidget &part) {
    if (chance(shown<QAbstractButton>(part) ? 30 : 90)) {
        const int x = m_random.bounded(qMax(1, part.width()));
        QWidget *hit = part.childAt(x, m_random.bounded(qMax(1, part.height())));
        return hit ? *hit : part;
    }
    const bool withToolbar = chance(30), onlyButtons = chance(30);
    QList<QWidget *> controls = part.findChildren<QWidget *>();
    controls.removeIf([&](const QWidget *control) {
        return !control->isVisible() || !control->isEnabled() || control->window() != part.window()
               || qobject_cast<const QLabel *>(control) || control->visibleRegion().isEmpty()
               || (onlyButtons && !qobject_cast<const QAbstractButton *>(control))
               || (!withToolbar && qobject_cast<QToolBar *>(control->parent()));
    });
    return controls.isEmpty() ? part : *anyOf(controls);
}

/// In a table mostly a cell that holds something.
QPoint Monkey::anyPlace(const QWidget &control) {
    const auto *table = qobject_cast<const QAbstractItemView *>(control.parent());
    const int attempts = table ? 8 : 1;
    QPoint place = anyPoint(control);
    for (int made = 1; made < attempts && table->indexAt(place).data().toString().isEmpty(); ++made)
        place = anyPoint(control);
    return control.mapToGlobal(place);
}

/// More often towards the upper left, where sheets, lists and bars have their contents.
QPoint Monkey::anyPoint(const QWidget &control) {
    QRect area = control.visibleRegion().boundingRect();
    if (!qobject_cast<const QAbstractButton *>(&control) && chance(60))
        area.setSize(area.size() / 2);
    const int x = m_random.bounded(qMax(1, area.width()));
    const int y = m_random.bounded(qMax(1, area.height()));
    return area.topLeft() + QPoint(x, y);
}
