#pragma once

#include "tree/program_search.h"

struct Workbench;

// Looking through the blocks of all sheets. A hit gets the cursor, and its sheet opens. Behind the
// last one the search says so and leaves no cursor, so that the next step starts from the top.

/// From the start of the program. An empty text ends the search that was under way.
void Buscar(Workbench &workbench, SearchKind kind, const QString &text);
/// The same for a text that the user is asked for.
void askAndSearch(Workbench &workbench, SearchKind kind);
/// The same for a device of the catalogue. The tools of the palette cannot be searched for.
void searchDevice(Workbench &workbench, int device);
bool canSearchDevice(int device);

/// "Nueva Búsqueda": goes on behind the cursor.
void searchAgain(Workbench &workbench);
/// The same with the comment that was searched for last.
void searchCommentAgain(Workbench &workbench);
SearchKind Tipobusqueda(const Workbench &workbench);
