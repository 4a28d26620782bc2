#pragma once

#include "platform/busy.h"
#include "platform/folders.h"

#include <QList>
#include <QString>

/// What the assembler found wrong with a line of its source.
struct AssemblyError {
    int line = 0; ///< from 1
    QString text, source;
};

struct AssemblyResult {
    QString failure;             ///< why the assembler could not do its work; empty: it did
    QList<AssemblyError> errors; ///< of the source; without any there is an image
    bool succeeded() const { return failure.isEmpty() && errors.isEmpty(); }
};

/// Runs the assembler on a text. Its files stay in the program folder: source "X.Asm", image
/// "X.Sx", listing "X.Lst" and errors "X.Err". Without a success there is no image, not even an
/// older one.
AssemblyResult runAssembler(const QString &assembler, const QString &text, const Folders &folders,
                            Busy &busy);

QString imageFile(const Folders &folders);

/// Deletes what the last build left in the program folder: the assembler's files with one of these
/// extensions, ";" between them. Files of the user's may lie there too.
void Purgar(const Folders &folders, const QString &extensions);

/// Writes the assembler's settings files where they are missing; users copy them along with the
/// program folder.
void writeAssemblerSettings(const Folders &folders);
/// Back to the settings of a new program folder.
void resetAssemblerSettings(const Folders &folders);
