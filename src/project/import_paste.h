#pragma once

#include "project/import_selection.h"

class UndoRing;

struct ImportResult {
    bool isWhole = true;    ///< every part has found its place
    QList<int> brought;     ///< the program's rows that came from the other one, in ascending order
    QStringList notes = {}; ///< what the user has to look at

    explicit operator bool() const { return isWhole; }
};

/// Takes the parts that have a mode over into the program. What doesn't fit is told to the user and
/// leaves its place as it was.
ImportResult Procesaimportacion(const Import &import, ProgramDocument &program, UndoRing &undo,
                                Prompts &prompts);
