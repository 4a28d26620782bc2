#pragma once

#include <QString>

struct Workbench;

/// The setting with the chip library that the user worked with last.
inline const QString lastChipKey = QStringLiteral("Zelvatronic System");

/// Loads the libraries that the program names, and gives it all that follows from them: defaults,
/// captions, the user's own devices, the catalogue.
void loadLibraries(Workbench &workbench);

/// Cursor, page, undo, trace map and the places visited belong to the program that was open
/// before.
void forgetPrevious(Workbench &workbench);

/// The name as that of a chip library. Names come from documents and texts of others: what is none
/// becomes the standard library.
QString chipLibraryName(const QString &name);

/// Name of the chip library that an assembler text was written for.
QString Fijamculib(QStringView assemblyText);

/// "SE TRABAJARA CON EL SISTEMA OPERATIVO ...": tells the user which chip he works for.
void announceChip(Workbench &workbench);
