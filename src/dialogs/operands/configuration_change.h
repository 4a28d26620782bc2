#pragma once

#include "model/program/input_boxes.h"
#include "platform/prompts.h"

#include <functional>

struct Workbench;

// What the menus of tasks, states and modules share.

/// Runs a dialogue with the user. When it has written a cell, however it ended, the change is told.
void changeConfiguration(Workbench &workbench, const std::function<void()> &dialogue);
/// A menu item that runs such a dialogue.
Prompts::Item changingItem(Workbench &workbench, const QString &text,
                           const std::function<void()> &dialogue, bool shown = true);

/// The input box; the text comes without the blanks around it.
InputAnswer askFor(Workbench &workbench, const InputQuestion &question);

/// Whether a name can be given. The user is told when it is taken, not when it is empty.
bool isNewName(Workbench &workbench, const QString &name);
