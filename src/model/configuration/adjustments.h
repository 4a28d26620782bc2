#pragma once

#include "model/configuration/grid_page.h"
#include "model/configuration/registroajuste.h"
#include "model/configuration/sistema61.h"
#include "platform/prompts.h"

/// Values of the configuration that the user marks so that they can be set anew for each chip that
/// is produced. The list tells where each one stands and what it is for:
/// "<KV:05031>Velocidad del motor" is the entry of grid row 5 whose name stands in row 31.
namespace Controlajustes {

/// While they are shown, their window lies over the program.
bool areShown(const Sistema61 &sistema);
void setShown(Sistema61 &sistema, bool shown);
/// Forced ones are shown whenever the program is opened.
bool areForced(const Sistema61 &sistema);
void setForced(Sistema61 &sistema, bool forced);

QList<Registroajuste> listed(const Sistema61 &sistema);

/// Puts the list in order after the user edited it or a name: no gaps, nothing that is no mark, and
/// no mark that would pass to what comes in the place of an erased constant, vector or table.
void revisa(Sistema61 &sistema);

/// Constants, flash vectors or tables have moved: each mark goes where its name has gone, or away
/// with it.
void followNames(Sistema61 &sistema, const Sistema61 &before);

/// The values of a table from `place` on move by `step`: 1, or -1 over the first of them.
void followValues(Sistema61 &sistema, Cell place, int step);

/// Marks the current cell of a page of constants, flash vectors or tables, unless it is empty. Asks
/// the user what it is for; he is told when the list is full or has the cell already.
void agregar(Sistema61 &sistema, const GridPage &page, Prompts &prompts);

} // namespace Controlajustes
