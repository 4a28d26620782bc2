#pragma once

#include "shell/command_table.h"

class QAction;
class QMenuBar;
class QToolBar;

/// The menus and the toolbar that the command table describes.
class CommandActions {
public:
    explicit CommandActions(Desk &desk) : m_desk(desk) {}

    void fill(QMenuBar &bar);
    void fill(QToolBar &toolbar);

    /// Enables, shows, checks and presses what the state of the program asks for.
    void Activabotones();

private:
    struct Control {
        QAction *action;
        const Command *command;
        const ToolbarButton *button; ///< null: a menu, or an item of one
        bool servesComponents = false;
    };

    void add(QWidget &place, const MenuEntry &entry, bool servesComponents);
    void run(const Command &command);
    void update(const Control &control);

    Desk &m_desk;
    QList<Control> m_controls;
};
