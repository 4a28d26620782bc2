#pragma once

#include "components/archivocomponente.h"

class Prompts;
struct ProgramDocument;

/// Shows the help of a component and, unless the user cancels there, pastes it. `Nombreobjeto`: by
/// it the project's documentation lists the component; empty for a module from a library, which is
/// not listed. False: nothing has changed.
bool Pegaobjetos(const Archivocomponente &component, const QString &Nombreobjeto,
                 ProgramDocument &target, int cursorRow, Prompts &prompts);
