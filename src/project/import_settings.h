#pragma once

#include "project/import_selection.h"

/// The pages that come. Formats come first: other pages name them by their numbers.
QList<ImportRow> pagesOf(const Import &import);

/// Takes over rows of another program's configuration, with the options of the peripherals and no
/// others. Names that lead to blocks of this program stay, and so do the scan groups that run them.
/// Where it is complemented, a name that it has already is left out.
void importSettings(const ProgramDocument &other, const ImportRow &item, ProgramDocument &program);
