#pragma once

#include <QString>

#include <optional>

struct Workbench;

// What can stand in an operand of the cursor's block. Each answers the operand; nothing: it stays.
// The menus also add, rename and remove, and tell those changes themselves.

std::optional<QString> chooseSequence(Workbench &workbench);
std::optional<QString> chooseState(Workbench &workbench);
std::optional<QString> chooseComparedState(Workbench &workbench);

// For the menus of sheet and tree.

/// The sequence of the active window, else the one that the cursor's block names.
int currentSequence(const Workbench &workbench);
/// The sequence that the cursor's block names, else that of the active window: a state may wait for
/// another sequence, or start it.
int sequenceAtCursor(const Workbench &workbench);

/// Asks for a new state, and answers its name.
std::optional<QString> addState(Workbench &workbench, int sequence);
/// Asks for the state's new name.
void renameState(Workbench &workbench, const QString &state);
/// Pops up the states of a sequence, and renames the one that is picked.
void renamePickedState(Workbench &workbench, int sequence);
