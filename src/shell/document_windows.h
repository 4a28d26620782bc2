#pragma once

#include "shell/desk.h"

class frmDoc61;

/// Opens the document editor and the development record whenever their places are chosen.
void connectDocumentWindows(Desk &desk);

/// The editor as the whole working area of assembly mode.
void showAssemblyText(Desk &desk);

frmDoc61 *activeEditor(const Desk &desk); ///< null: another window is the active one
/// One of the two holds something that the program has not got yet.
bool hasUnstoredText(const Desk &desk);
/// Before the run ends. False: the editor holds a text that its file did not take, and shows it.
bool leaveEditor(Desk &desk);
