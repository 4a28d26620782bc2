#pragma once

#include "components/archivocomponente.h"
#include "model/program/programa61.h"

#include <optional>

class Prompts;
struct ProgramDocument;

/// What works together after a paste.
struct PastedBlocks {
    Programa61 own;       ///< what the program had besides
    Programa61 component; ///< all blocks of the component, with the names that they have here
    QStringList notes;    ///< what the user has to look at
};

/// Shows the help of a component and, unless the user cancels there, pastes it. `Nombreobjeto`: by
/// it the project's documentation lists the component; empty for a module from a library, which is
/// not listed. Nothing: nothing has changed.
std::optional<PastedBlocks> Pegaobjetos(const Archivocomponente &component,
                                        const QString &Nombreobjeto, ProgramDocument &target,
                                        int cursorRow, Prompts &prompts);
