#pragma once

#include <QString>

struct KnownFile;
struct ProgramDocument;
struct Workbench;

/// A file as it is now.
KnownFile presentFile(const QString &path);

// Writing a file and saying so. Name and marks of what is open stay. False: nothing was written,
// and the user has been told.

bool writeAssembly(Workbench &workbench, const QString &path);
/// Today becomes the date of its last change.
bool writeProgram(Workbench &workbench, ProgramDocument &program, const QString &path);
