#pragma once

#include "model/configuration/sistema61.h"
#include "platform/prompts.h"

#include <optional>

// The names that the user gives (to pins, variables, flags, tables, tasks, states ...) differ from
// each other. They are stored in capitals, and compared without the marks that some carry.

/// Whether the user can give something this name; he is told why not. One that begins with a digit
/// would read as a number, and one that begins with a bracket as a name of the system's.
bool canBeName(const QString &name, Prompts &prompts);
/// Whether a name that the user wants to give is taken; he is told by what.
bool Repetidos(const Sistema61 &sistema, const QString &name, Prompts &prompts);
void tellRepeated(const QString &name, Prompts &prompts);

/// Where a name stands: in the configuration table, or in the table of the states.
struct NamePlace {
    Cell place;
    bool isState = false; ///< the place is a state (0 to 31) and its sequence (0 to 7)
    bool operator==(const NamePlace &) const = default;
};
QString textAt(const Sistema61 &sistema, const NamePlace &name);
void setTextAt(Sistema61 &sistema, const NamePlace &name, const QString &text);
std::optional<NamePlace> findName(const Sistema61 &sistema, const QString &name);

/// Whether the cell is for such a name, and some other place has this one.
bool isTakenFor(const Sistema61 &sistema, Cell place, const QString &name);

/// Where a definition stands; definitions may bear the names of others.
std::optional<Cell> findDefinition(const Sistema61 &sistema, const QString &name);

/// Tells the user of every name that is used twice, once for each place.
void reportRepeatedNames(const Sistema61 &sistema, Prompts &prompts);

/// No variable holds flags any more.
void removeFlags(Sistema61 &sistema);
