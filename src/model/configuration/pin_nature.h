#pragma once

#include "model/configuration/grid_page.h"

#include <QString>

/// The nature of a pin that has names as an input, as an output, both or none.
QString Naturalezapin(bool isInput, bool isOutput, bool pullUp);

/// The nature of a pin ("0 ENTRA", "4 SALIDA" ...) after one of its names was given or removed.
/// `name` 1 to 3: as an input, 4: as an output. `page` and `row`: where the user edits it, if he
/// does so on the grid.
QString Ajustanatura(int name, const QString &text, const QString &nature, GridPage *page = nullptr,
                     int row = 0);
