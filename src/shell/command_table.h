#pragma once

#include "shell/desk.h"

#include <QKeySequence>
#include <QList>
#include <QString>

// What the main window offers, as data. A command is defined once; menus and toolbar only name it.
// The window shows them and asks again whenever the program changes.

using Question = bool (*)(const Desk &);

/// A menu is a command too: it runs when it opens.
struct Command {
    QString name; ///< of its control
    QString text = {};
    void (*run)(Desk &) = nullptr;
    Question enabled = nullptr; ///< none: always
    QKeySequence keys = {};
    Question checked = nullptr;                 ///< none: the item has no check mark
    QString (*caption)(const Desk &) = nullptr; ///< for a text that changes
    bool whileBusy = false;                     ///< also runs during a long command
};

// The commands, a file for each subject.
QList<Command> fileCommands();
QList<Command> editCommands();
QList<Command> searchCommands();
QList<Command> drawingCommands();
QList<Command> navigationCommands();
QList<Command> toolCommands();
QList<Command> targetCommands();
QList<Command> componentCommands();
QList<Command> windowCommands();

/// The command of that name, which must exist.
const Command &command(const QString &name);

struct MenuEntry {
    QString command = {};          ///< empty: a separator
    QList<MenuEntry> entries = {}; ///< of a menu
    bool servesComponents = false; ///< of the bar: all others are locked while one is edited
};
const QList<MenuEntry> &menuTable();
/// The commands that only their keys run.
const QList<MenuEntry> &keyTable();

struct ToolbarButton {
    QString key = {}; ///< name of its control; empty: a separator
    QString command = {}, icon = {}, hint = {};
    Question enabled = nullptr; ///< none: as its command
    Question pressed = nullptr; ///< none: it never stays down
    bool neverLocked = false;   ///< by the terminal, or while a component is edited
};
const QList<ToolbarButton> &toolbarTable();
