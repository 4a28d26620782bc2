#pragma once

#include "project/import_selection.h"

class UndoRing;

/// Takes the parts that have a mode over into the program. What doesn't fit is told to the user and
/// leaves its place as it was. False: there was such a part.
bool Procesaimportacion(const Import &import, ProgramDocument &program, UndoRing &undo,
                        Prompts &prompts);
