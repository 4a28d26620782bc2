#pragma once

#include "shell/desk.h"

#include <QKeySequence>
#include <QList>
#include <QString>

// What the menus and the toolbar of the main window offer, as data. The window shows it and asks
// again whenever the program changes.

struct Command {
    QString name; ///< of its control; empty: a separator
    QString text = {};
    void (*run)(Desk &) = nullptr;
    bool (*enabled)(const Desk &) = nullptr; ///< none: always, but for long commands under way
    QKeySequence keys = {};
    bool (*checked)(const Desk &) = nullptr; ///< none: the item has no check mark
};

struct Menu {
    QString name, caption;
    QList<Command> commands;
};
const QList<Menu> &menuTable();

/// A command of the toolbar is known by its key, and shows its text as a hint.
struct ToolbarButton {
    Command command;
    QString icon;
};
const QList<ToolbarButton> &toolbarTable();
