#include "shell/command_actions.h"

#include "shell/conditions.h"
#include "widgets/theme_icon.h"
#include "workbench/component_commands.h"
#include "workbench/link_session.h"
#include "workbench/watch_commands.h"
#include "workbench/workbench.h"

#include <QAction>
#include <QMenu>
#include <QMenuBar>
#include <QToolBar>

void CommandActions::fill(QMenuBar &bar) {
    for (const MenuEntry &menu : menuTable())
        add(bar, menu, menu.servesComponents);
    for (const MenuEntry &key : keyTable())
        add(*bar.window(), key, key.servesComponents);
}

void CommandActions::fill(QToolBar &toolbar) {
    for (const ToolbarButton &button : toolbarTable()) {
        if (button.key.isEmpty()) {
            toolbar.addSeparator();
            continue;
        }
        const Command *named = &command(button.command);
        QAction *action =
            toolbar.addAction(themeIcon(u":/images/%1.svg"_s.arg(button.icon)), button.hint);
        action->setObjectName(button.key);
        action->setCheckable(button.pressed);
        QObject::connect(action, &QAction::triggered, &toolbar, [=, this] {
            if (named->name != u"Emular")
                stopTrace(m_desk.workbench);
            if (!m_desk.workbench.busy.held())
                settleTarget(m_desk.workbench);
            run(*named);
        });
        m_controls.append({action, named, &button, button.neverLocked});
    }
    toolbar.setToolTip(u"<F1> Para Ver Ayuda"_s); // wherever there is no button
}

void CommandActions::add(QWidget &place, const MenuEntry &entry, bool servesComponents) {
    if (entry.command.isEmpty()) {
        place.addAction(QString())->setSeparator(true);
        return;
    }
    const Command *named = &command(entry.command);
    QAction *action = nullptr;
    if (entry.entries.isEmpty()) {
        action = place.addAction(named->text, named->keys);
        action->setObjectName(named->name);
        action->setCheckable(named->checked);
        QObject::connect(action, &QAction::triggered, &place, [=, this] { run(*named); });
    } else {
        auto *menu = new QMenu(named->text, &place);
        menu->setObjectName(named->name);
        for (const MenuEntry &inner : entry.entries)
            add(*menu, inner, servesComponents);
        QObject::connect(menu, &QMenu::aboutToShow, menu, [=, this] {
            if (named->run && !m_desk.workbench.busy.held())
                named->run(m_desk);
            Activabotones();
        });
        action = menu->menuAction();
        place.addAction(action);
    }
    m_controls.append({action, named, nullptr, servesComponents});
}

void CommandActions::run(const Command &command) {
    if (!m_desk.workbench.busy.held())
        emit m_desk.workbench.servicios.aboutToRead();
    command.run(m_desk);
    Activabotones();
}

void CommandActions::Activabotones() {
    for (const Control &control : std::as_const(m_controls))
        update(control);
}

void CommandActions::update(const Control &control) {
    const auto &[action, named, button, servesComponents] = control;
    const auto holds = [this](Question question) { return !question || question(m_desk); };
    const bool isMenu = QMenu::menuInAction(action);
    const bool waits =
        m_desk.workbench.busy.held() || (button && !button->neverLocked && isLocked(m_desk));
    const bool locked = !servesComponents && editsComponent(m_desk.workbench);
    action->setEnabled(!locked && (!waits || isMenu || named->whileBusy)
                       && holds(button && button->enabled ? button->enabled : named->enabled));
    if (const Question down = button ? button->pressed : named->checked)
        action->setChecked(down(m_desk));
    if (!button && named->caption)
        action->setText(named->caption(m_desk));
}
