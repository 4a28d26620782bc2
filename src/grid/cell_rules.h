#pragma once

#include "build/resources/build_context.h"
#include "model/configuration/grid_page.h"

/// The text that the current cell takes for a typed one, by the rules of its page. Other cells may
/// follow from it, on the page and in the table.
QString acceptedText(BuildContext &build, GridPage &page, const QString &typed);

/// Whether the current cell keeps its text when it is emptied: without it, code would leave the
/// program, or blocks would lack a name.
bool mustKeepText(const BuildContext &build, const GridPage &page);

/// The bootloader in the chip was built with the value of this cell.
bool belongsToBootloader(Cell place);
