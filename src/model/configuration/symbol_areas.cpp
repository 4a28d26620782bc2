#include "model/configuration/symbol_areas.h"

#include "model/configuration/name_marks.h"

#include <algorithm>

namespace {

constexpr struct SymbolRows {
    SymbolArea area;
    bool hasCompanions;
    int rowCount;
    int rows[4];
    int firstCell = 0, perRow = listLength;
} symbolRows[] = {
    {SymbolArea::Variables,
     false,
     4,
     {row::ramVariables, row::ramVariables + 1, row::ramVariables + 2, row::ramVariables + 3}},
    {SymbolArea::Vectors, true, 2, {row::ramVectors, row::ramVectors + 2}},
    {SymbolArea::Flash,
     true,
     4,
     {row::flashVectors, row::flashVectors + 2, row::moreFlashVectors, row::moreFlashVectors + 2}},
    {SymbolArea::Constants,
     true,
     4,
     {row::constants, row::constants + 2, row::moreConstants, row::moreConstants + 2}},
    {SymbolArea::Routines,
     false,
     3,
     {row::fastGroup, row::normalGroup, row::slowGroup},
     group::routines,
     10},
    {SymbolArea::Modules, false, 2, {row::modules, row::moreModules}},
    {SymbolArea::Definitions, true, 2, {row::definitions, row::definitions + 2}},
};

const SymbolRows &rowsOf(SymbolArea area) {
    return *std::ranges::find(symbolRows, area, &SymbolRows::area);
}

Cell companionOf(Cell name) {
    return {name.cell, name.row + 1};
}

QString withoutMark(SymbolArea area, const QString &name) {
    if (area == SymbolArea::Variables)
        return Longvariables::presenta(name);
    return area == SymbolArea::Modules ? Propfunciones::presenta(name) : name;
}

} // namespace

int Capacidadsimbolos(SymbolArea area) {
    return rowsOf(area).rowCount * rowsOf(area).perRow;
}

Cell symbolCell(SymbolArea area, int entry) {
    constexpr Cell outsideTheTable{-1, -1};
    if (entry < 0 || entry >= Capacidadsimbolos(area))
        return outsideTheTable;
    const SymbolRows &rows = rowsOf(area);
    return {rows.firstCell + entry % rows.perRow, rows.rows[entry / rows.perRow]};
}

Symbol symbolAt(const Sistema61 &sistema, SymbolArea area, int entry) {
    const Cell name = symbolCell(area, entry);
    return {sistema[name], rowsOf(area).hasCompanions ? sistema[companionOf(name)] : QString()};
}

void setSymbol(Sistema61 &sistema, SymbolArea area, int entry, const Symbol &symbol) {
    const Cell name = symbolCell(area, entry);
    sistema.set(name, symbol.name);
    if (rowsOf(area).hasCompanions)
        sistema.set(companionOf(name), symbol.companion);
}

QList<Symbol> symbolsOf(const Sistema61 &sistema, SymbolArea area) {
    QList<Symbol> symbols;
    for (int entry = 0; !sistema[symbolCell(area, entry)].isEmpty(); ++entry)
        symbols += symbolAt(sistema, area, entry);
    return symbols;
}

std::optional<int> findSymbol(const Sistema61 &sistema, SymbolArea area, const QString &name) {
    for (int entry = 0; entry < Capacidadsimbolos(area); ++entry)
        if (withoutMark(area, sistema[symbolCell(area, entry)]) == name)
            return entry;
    return {};
}

int separateBytes(const Sistema61 &sistema, int variable) {
    const auto nameAt = [&](int entry) {
        return Longvariables::presenta(sistema[symbolCell(SymbolArea::Variables, entry)]);
    };
    if (nameAt(variable).isEmpty())
        return 1;
    for (const int bytes : {4, 2}) {
        const QStringList names = Longvariables::separadas(nameAt(variable), bytes);
        int entry = variable;
        if (std::ranges::all_of(names,
                                [&](const QString &name) { return nameAt(entry++) == name; }))
            return bytes;
    }
    return 1;
}

int freeEntries(const Sistema61 &sistema, SymbolArea area) {
    int count = 0;
    for (int entry = 0; entry < Capacidadsimbolos(area); ++entry)
        count += sistema[symbolCell(area, entry)].isEmpty();
    return count;
}

bool Buscareemplazo(Sistema61 &sistema, SymbolArea area, const Symbol &symbol) {
    const std::optional<int> entry = findSymbol(sistema, area, {});
    if (entry)
        setSymbol(sistema, area, *entry, symbol);
    return entry.has_value();
}

void removeSymbol(Sistema61 &sistema, SymbolArea area, int entry) {
    for (; entry < Capacidadsimbolos(area); ++entry)
        setSymbol(sistema, area, entry, symbolAt(sistema, area, entry + 1));
}

bool removeGaps(Sistema61 &sistema, SymbolArea area) {
    bool nameFollows = false, removed = false;
    for (int entry = Capacidadsimbolos(area) - 1; entry >= 0; --entry) {
        if (!sistema[symbolCell(area, entry)].isEmpty()) {
            nameFollows = true;
        } else if (nameFollows) {
            removeSymbol(sistema, area, entry);
            removed = true;
        }
    }
    return removed;
}
