#pragma once

#include "model/configuration/sistema61.h"

#include <QList>

#include <optional>

// The names that the user declares stand in lists of the configuration table. Some have a companion
// in the cell below their name.

enum class SymbolArea {
    Variables,  ///< in the direct RAM: "2: TOTAL"
    Vectors,    ///< in the extended RAM; companion: the length
    Flash,      ///< companion: "16:DATA" of a vector, "(00A0):" of an external address
    Constants,  ///< companion: the value
    Routines,   ///< of the scan groups
    Modules,    ///< "ANN:PROMEDIO"
    Definitions ///< companion: the text
};

struct Symbol {
    QString name; ///< as it is stored, with the mark that it may carry
    QString companion = {};
    bool operator==(const Symbol &) const = default;
};

/// Number of entries that an area has room for.
int Capacidadsimbolos(SymbolArea area);
/// Where the name of an entry stands, from entry 0 on.
Cell symbolCell(SymbolArea area, int entry);

Symbol symbolAt(const Sistema61 &sistema, SymbolArea area, int entry);
void setSymbol(Sistema61 &sistema, SymbolArea area, int entry, const Symbol &symbol);

/// The entries up to the first one without a name.
QList<Symbol> symbolsOf(const Sistema61 &sistema, SymbolArea area);
/// The first entry with this name, which is given without a mark.
std::optional<int> findSymbol(const Sistema61 &sistema, SymbolArea area, const QString &name);
/// How many entries from this one on are the bytes of one variable: TOTAL, TOTAL_BAJO.
int separateBytes(const Sistema61 &sistema, int variable);
int freeEntries(const Sistema61 &sistema, SymbolArea area);

/// Declares a symbol in the first free entry. False: there is none.
[[nodiscard]] bool Buscareemplazo(Sistema61 &sistema, SymbolArea area, const Symbol &symbol);
/// The entries behind it move up.
void removeSymbol(Sistema61 &sistema, SymbolArea area, int entry);
/// Removes the entries without a name that hide others behind them. False: there were none.
bool removeGaps(Sistema61 &sistema, SymbolArea area);

/// What the user is told when an area is full.
inline constexpr QStringView noRoomForSymbol = u"No Hay Espacio Para Más Variables";
