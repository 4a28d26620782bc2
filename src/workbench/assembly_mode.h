#pragma once

#include <QString>

struct Workbench;

// Assembly mode: the user works on an assembler text of his own, and the file commands on its file.
// The mark "modified" belongs to the text then.

/// False: the text cannot be read, and what was open stays.
bool openAssembly(Workbench &workbench, const QString &path);

/// Starts an empty text for the chip of a template that the user picks. False: he picked none, and
/// the text that he has stays.
bool newAssembly(Workbench &workbench);

void nameAssembly(Workbench &workbench, const QString &path);

// A run begins in the mode in which the last one ended.
void rememberAssemblyMode(Workbench &workbench);
void recallAssemblyMode(Workbench &workbench);
