#pragma once

#include "build/resources/build_context.h"
#include "model/configuration/grid_page.h"

// Between the tables and the page that shows them.

/// Works out what the page shows of derived values, and lays it out. Nothing is being edited or
/// pasted then; the cursor keeps its place where the page has such a cell.
void Setconfigura(BuildContext &build, GridPage &page, QStringView key);

/// Brings the page up to date with the tables.
void Arraytogrid(const Sistema61 &sistema, GridPage &page);
/// Stores the cells that differ from the tables: in capitals, unless they hold free text.
void Gridtoarray(Sistema61 &sistema, const GridPage &page);

/// The same, and what follows from the page's values; the page then shows the outcome.
void storePage(BuildContext &build, GridPage &page);
