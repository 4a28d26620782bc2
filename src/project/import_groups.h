#pragma once

#include "project/import_selection.h"

/// Whether a group of tasks serves the peripheral that the page sets up: else it holds defaults,
/// and nothing of the user's. Nothing: it sets up none.
std::optional<bool> isPeripheralServed(const Sistema61 &sistema, const ImportRow &page);

/// The page of a peripheral does not say which group of tasks serves it, nor that of the pins which
/// one reads their ports. Where the program has none that does, it is the group of the other
/// program; where a page is replaced, always.
void serveImported(const Sistema61 &other, const ImportRow &page, Sistema61 &sistema);

/// The page of the groups has their frequencies, and those marks as well. What the program has set
/// up stays in service, and nothing is served that it has not.
void keepServices(const Sistema61 &before, ImportMode mode, Sistema61 &sistema);
