#pragma once

#include <QString>

#include <functional>

struct Workbench;

// Editing the page of the configuration grid. Every change is stored and told at once, so only the
// text being typed is ever missing from the tables.

void openPage(Workbench &workbench, const QString &key);

/// The one way to change the page: `step` works on it, and then it is stored and told.
void changePage(Workbench &workbench, const std::function<void()> &step);

/// Commits a text to the current cell, by the rules of its page. False: it does not fit there, and
/// the user has been told.
bool commitText(Workbench &workbench, const QString &text);
/// Closes the editor, and commits what was typed into it. False: likewise.
bool Textcfgacepta(Workbench &workbench);
/// The same before the page is left, or the program is read; a list of names closes its gaps.
void finishEditing(Workbench &workbench);
/// No task, state, routine or module stays behind a place without a name, where no build finds it.
void closeUpSheets(Workbench &workbench);

/// Puts a value that was picked into the current cell, in capitals.
void putValue(Workbench &workbench, const QString &value);

/// Ends a paste with the current cell of its source.
void finishPaste(Workbench &workbench);

void insertAtCursor(Workbench &workbench);
void deleteAtCursor(Workbench &workbench);

/// As on the page of the states, both counted from 0. False: it has blocks, and the user is told.
bool deleteState(Workbench &workbench, int sequence, int state);
