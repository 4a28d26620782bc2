#pragma once

#include <QString>

struct KnownFile;
struct ProgramDocument;
struct Workbench;

/// A file as it is now.
KnownFile presentFile(const QString &path);
/// What another run of the program, or another person, has written meanwhile is not written over
/// unasked.
bool mayWriteOver(Workbench &workbench, const KnownFile &known);

// Writing a file and saying so. Name and marks of what is open stay. False: nothing was written,
// and the user has been told.

bool writeAssembly(Workbench &workbench, const QString &path);
/// Today becomes the date of its last change.
bool writeProgram(Workbench &workbench, ProgramDocument &program, const QString &path);
