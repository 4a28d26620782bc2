#include "shell/by_hand/hands.h"

#include "editor/dialog/frmdialog61.h"
#include "editor/sheet/picturetsk.h"
#include "shell/child_area.h"
#include "support/controls.h"
#include "support/no_ports.h"

#include <QAbstractButton>
#include <QApplication>
#include <QComboBox>
#include <QContextMenuEvent>
#include <QMenu>
#include <QTabBar>
#include <QTabWidget>
#include <QTest>
#include <QTreeWidget>

namespace {

[[noreturn]] void giveUp(const QString &why) {
    throw std::runtime_error(why.toStdString());
}

/// The items that lead to one; `seen` collects those that were not it.
QList<QAction *> wayTo(const QString &item, const QMenu &menu, QStringList &seen) {
    for (QAction *action : menu.actions()) {
        if (!action->isVisible() || !action->isEnabled())
            continue;
        if (const QMenu *submenu = QMenu::menuInAction(action)) {
            if (const QList<QAction *> way = wayTo(item, *submenu, seen); !way.isEmpty())
                return QList{action} + way;
        } else if (action->text().startsWith(item)) {
            return {action};
        }
        seen.append(action->text());
    }
    return {};
}

void typeOver(QWidget &field, const QString &text) {
    QTest::keyClick(&field, Qt::Key_A, Qt::ControlModifier);
    QTest::keyClicks(&field, text);
}

} // namespace

Hands::Hands() {
    if (const QString failed = fillProgramFolder(folder.path(), QStringLiteral(ZVD_DATA));
        !failed.isEmpty())
        giveUp(failed);
    workbench.assembler = QStringLiteral(ZVD_AHC08);
    unplugAll(workbench.ports, folder);
    workbench.servicios.Dirzvd = folder.path();
    window.resize(1600, 1200);
    window.show();
    m_glance.callOnTimeout([this] { answer(); });
    m_glance.start(1);
}

// --- Menus and boxes

Hands &Hands::willPick(const QString &item) {
    m_answers.append([item](QWidget &asking) {
        auto *menu = qobject_cast<QMenu *>(&asking);
        QStringList seen;
        const QList<QAction *> way = menu ? wayTo(item, *menu, seen) : QList<QAction *>();
        if (way.isEmpty())
            giveUp(u"no item %1 in %2 %3"_s.arg(item, asking.windowTitle(), seen.join(u", "_s)));
        for (QAction *action : way) {
            menu->setActiveAction(action);
            if (action != way.last())
                menu = QMenu::menuInAction(action);
        }
        QTest::keyClick(menu, Qt::Key_Return);
    });
    return *this;
}

Hands &Hands::willType(const QStringList &texts) {
    m_answers.append([texts](QWidget &box) {
        if (!box.focusWidget())
            giveUp(u"nowhere to type "_s + texts.join(u' '));
        for (const QString &text : texts) {
            if (&text != &texts.first())
                QTest::keyClick(box.focusWidget(), Qt::Key_Tab);
            typeOver(*box.focusWidget(), text);
        }
        while (QWidget *completions = QApplication::activePopupWidget())
            completions->close();
        QTest::keyClick(box.focusWidget(), Qt::Key_Return);
    });
    return *this;
}

Hands &Hands::willCancel() {
    m_answers.append([](QWidget &asking) { QTest::keyClick(&asking, Qt::Key_Escape); });
    return *this;
}

void Hands::answer() {
    QWidget *asking = QApplication::activePopupWidget();
    if (!asking && !(asking = QApplication::activeModalWidget()))
        return;
    try {
        if (m_answers.isEmpty())
            giveUp(u"nobody foresaw %1 %2 %3"_s.arg(
                QLatin1StringView(asking->metaObject()->className()), asking->windowTitle(),
                asking->property("text").toString()));
        m_answers.takeFirst()(*asking);
    } catch (const std::runtime_error &error) { // which must not pass through an event loop
        m_trouble += QString::fromStdString(error.what()) + u'\n';
        m_answers.clear();
        asking->close();
    }
}

void Hands::settle() {
    QApplication::processEvents();
    if (!m_trouble.isEmpty() || !m_answers.isEmpty())
        giveUp(u"%1%2 answers left; %3"_s.arg(m_trouble)
                   .arg(m_answers.size())
                   .arg(workbench.servicios.Mensaje()));
}

void Hands::click(QWidget &widget, QPoint place, Qt::MouseButton button) {
    if (!widget.isVisible() || !widget.isEnabled() || !widget.rect().contains(place))
        giveUp(u"out of reach: "_s + widget.objectName());
    if (button == Qt::LeftButton) {
        QTest::mouseClick(&widget, button, {}, place);
    } else {
        QContextMenuEvent request(QContextMenuEvent::Mouse, place, widget.mapToGlobal(place));
        QApplication::sendEvent(&widget, &request);
    }
    settle();
}

// --- Main window and explorer

void Hands::command(const QString &name) {
    control<QAction>(window, name).trigger();
    settle();
}

void Hands::clickTree(const QString &key, Qt::MouseButton button) {
    auto &tree = control<QTreeWidget>(window, u"TreeViewapp"_s);
    for (QTreeWidgetItemIterator node(&tree); *node; ++node)
        if ((*node)->data(0, Qt::UserRole) == key) {
            tree.scrollToItem(*node);
            return click(*tree.viewport(), tree.visualItemRect(*node).center(), button);
        }
    giveUp(u"no node "_s + key);
}

void Hands::clickNode(const QString &key) {
    clickTree(key, Qt::LeftButton);
}

void Hands::nodeMenu(const QString &key) {
    clickTree(key, Qt::RightButton);
}

// --- The dialog

QWidget &Hands::inDialog(const QString &caption) {
    for (QWidget *part : control<frmDialog61>(window, u"frmDialog61"_s).findChildren<QWidget *>()) {
        const auto *button = qobject_cast<QAbstractButton *>(part);
        if (part->isVisible()
            && (part->accessibleName().startsWith(caption)
                || (button && button->text().startsWith(caption))))
            return *part;
    }
    giveUp(u"no control "_s + caption);
}

void Hands::goToTab(const QString &caption) {
    auto &tabs = *control<QTabWidget>(window, u"TabStripdlg"_s).tabBar();
    for (int tab = 0; tab < tabs.count(); ++tab)
        if (tabs.tabText(tab) == caption)
            click(tabs, tabs.tabRect(tab).center());
}

void Hands::choose(const QString &caption, const QString &item) {
    auto &list = dynamic_cast<QComboBox &>(inDialog(caption));
    QTest::keyClick(&list, Qt::Key_Home);
    for (int steps = list.count(); steps > 0 && list.currentText() != item; --steps)
        QTest::keyClick(&list, Qt::Key_Down);
    if (list.currentText() != item)
        giveUp(u"no item "_s + item);
}

void Hands::type(const QString &caption, const QString &text) {
    typeOver(inDialog(caption), text);
}

void Hands::tick(const QString &caption) {
    if (!dynamic_cast<QAbstractButton &>(inDialog(caption)).isChecked())
        press(caption);
}

void Hands::press(const QString &caption) {
    QWidget *part = &inDialog(caption);
    if (auto *button = part->parentWidget()->findChild<QAbstractButton *>();
        !qobject_cast<QAbstractButton *>(part))
        part = button; // of a list field
    click(*part, {8, part->height() / 2});
}

// --- Palette and sheet

void Hands::clickIcon(int device, Qt::MouseButton button) {
    const auto [group, icon] = std::div(device, Componentes62::devicesPerGroup);
    QTest::mouseClick(&control<QWidget>(window, u"Command1_%1"_s.arg(group)), Qt::LeftButton);
    auto &picture = control<QWidget>(window, u"Picture1_%1"_s.arg(icon));
    click(picture, picture.rect().center(), button);
}

void Hands::iconMenu(int device) {
    clickIcon(device, Qt::RightButton);
}

Picturetsk &Hands::activeSheet() {
    return control<Picturetsk>(*control<ChildArea>(window, u"Ventanas"_s).activeChild(),
                               u"Picturetsk"_s);
}

void Hands::clickSheet(QPoint place, Qt::MouseButton button) {
    click(*activeSheet().viewport(), activeSheet().toViewport(place), button);
}

void Hands::startLine(int device) {
    clickIcon(device, Qt::LeftButton);
    const QList<Alambrado61::Line> &lines = workbench.alambrado->lines();
    clickSheet({7000, sheet::rowMiddle(lines.isEmpty() ? 5 : lines.last().bottom + 2)});
}

void Hands::continueLine(int device) {
    clickIcon(device, Qt::LeftButton);
    const Alambrado61 &drawn = *workbench.alambrado;
    for (const Alambrado61::Wire &wire : drawn.wires())
        if (wire.row == drawn.blocks().last().row && wire.part == Alambrado61::Wire::Output)
            return clickSheet({wire.x1 + 400, wire.y1});
    giveUp(u"the block has no output"_s);
}

void Hands::clickOperand(int operand) {
    const Alambrado61 &drawn = *workbench.alambrado;
    for (const Alambrado61::Name &name : drawn.names())
        if (name.row == drawn.blocks().last().row && name.operand == operand)
            return clickSheet({name.x + 200, name.y - 80});
    giveUp(u"operand %1 has no name"_s.arg(operand));
}

void Hands::blockMenu() {
    const Alambrado61::Block &block = workbench.alambrado->blocks().last();
    clickSheet({block.x + 300, block.y + 100}, Qt::RightButton);
}
