#pragma once

#include "files/libraries.h"
#include "model/configuration/sistema61.h"

#include <QSettings>

#include <optional>

/// Applies the chip library's default values: to empty cells, and to any cell that the chip fixes.
/// A name that the user has given to something else stays there. `onlyRow` leaves all other rows
/// alone.
void Pordefecto(Sistema61 &sistema, Libraries &libraries, std::optional<int> onlyRow = {});

/// Only what the chip fixes.
void restoreChipFacts(Sistema61 &sistema, Libraries &libraries);

/// What the chip fixes this cell as, which may be empty; none when the user decides.
std::optional<QString> Celdafija(Libraries &libraries, Cell place);

/// Gives the options of the option store that must not be empty their first values.
void Deflparams(Sistema61 &sistema);

/// Puts a page of the configuration back to its starting values: "X1", the options of this
/// computer, or "B2", the interrupt vectors. Other pages have none.
void Reestablece(Sistema61 &sistema, Libraries &libraries, QSettings &settings,
                 const QString &page);
