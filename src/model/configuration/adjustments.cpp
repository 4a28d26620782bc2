#include "model/configuration/adjustments.h"

#include "model/configuration/symbol_areas.h"
#include "platform/numbers.h"

#include <algorithm>
#include <functional>
#include <optional>

namespace {

constexpr int slotCount = 64; ///< the first one tells whether adjustments are forced

constexpr Cell slotCell(int slot) {
    return inRows({0, row::adjustments}, slot);
}

/// A page shows equal lists side by side, each with its names and what belongs to them.
struct AdjustablePage {
    QStringView key, kind;
    int firstNames;    ///< row of the configuration with the names of the first list
    int firstColumn;   ///< of the grid
    int columns, rows; ///< of each list, in the grid and in the configuration
};

constexpr QStringView constant = u"KV", flashVector = u"FL", tableValue = u"RV", wholeTable = u"RT";

constexpr AdjustablePage pages[] = {
    {u"D2", constant, row::constants, 0, 3, 2},
    {u"D5", constant, row::moreConstants, 0, 3, 2},
    {u"F4", flashVector, row::flashVectors, 0, 2, 2},
    {u"F6", flashVector, row::moreFlashVectors, 0, 2, 2},
    {u"F1", tableValue, row::romTables, 1, 1, 1},
    {u"F2", tableValue, row::romTables + 8, 1, 1, 1},
    {u"F5", tableValue, row::moreRomTables, 1, 1, 1},
};

/// Kind and place of the current cell as a mark holds them; nothing when it cannot be marked.
std::optional<std::pair<QStringView, QString>> currentPlace(const GridPage &grid) {
    const auto *page = std::ranges::find(pages, QStringView(grid.key), &AdjustablePage::key);
    if (page == std::end(pages) || grid.Columna < page->firstColumn)
        return {};
    // Above their values, tables have their name and then their width; other lists have a heading.
    constexpr int tableName = 0, tableWidth = 1, heading = 0;
    const bool isTable = page->kind == tableValue;
    if (grid.Fila == (isTable ? tableWidth : heading))
        return {};
    const bool isWholeTable = isTable && grid.Fila == tableName;
    const int names =
        page->firstNames + (grid.Columna - page->firstColumn) / page->columns * page->rows;
    return std::pair{isWholeTable ? wholeTable : page->kind,
                     zeroPadded(grid.Fila, 2) + zeroPadded(names, 3)};
}

QString placeIn(const QString &mark) {
    return mid(mark, 5, 5);
}

/// Of a constant or a flash vector. The grid counts its rows from 1.
QString placeOfName(Cell name) {
    return zeroPadded(name.cell + 1, 2) + zeroPadded(name.row, 3);
}

/// Of the constant or flash vector that is marked. Nothing for tables.
std::optional<Cell> nameCellOf(const QString &mark) {
    const QString kind = mid(mark, 2, 2), place = placeIn(mark);
    if (kind != constant && kind != flashVector)
        return {};
    return Cell{wholeNumber(left(place, 2)) - 1, wholeNumber(mid(place, 3))};
}

/// Of the table that is marked, or one of its values.
std::optional<Cell> tableCellOf(const QString &mark) {
    const QString kind = mid(mark, 2, 2);
    if (kind != tableValue && kind != wholeTable)
        return {};
    return Cell{0, wholeNumber(mid(placeIn(mark), 3))};
}

/// Another one may come in its place. A table that only lost its name still has its values.
bool isErased(const Sistema61 &sistema, const QString &mark) {
    if (const std::optional<Cell> table = tableCellOf(mark))
        return sistema[*table].isEmpty() && sistema.Interfaz(1, table->row).isEmpty();
    const std::optional<Cell> name = nameCellOf(mark);
    return name && sistema[*name].isEmpty();
}

/// Empty: there is no such table.
QString rowOfTable(const Sistema61 &sistema, const QString &name) {
    constexpr int tablesOfPage = 8;
    for (const AdjustablePage &page : pages)
        for (int table = 0; page.kind == tableValue && table < tablesOfPage; ++table)
            if (sistema.Interfaz(0, page.firstNames + table) == name)
                return zeroPadded(page.firstNames + table, 3);
    return {};
}

/// Of the constant, the flash vector or the table that a mark belongs to. Empty: it is gone.
QString placeNow(const QString &mark, const Sistema61 &sistema, const QString &name) {
    if (tableCellOf(mark)) {
        const QString row = rowOfTable(sistema, name);
        return row.isEmpty() ? row : left(placeIn(mark), 2) + row;
    }
    const SymbolArea area = mid(mark, 2, 2) == constant ? SymbolArea::Constants : SymbolArea::Flash;
    const std::optional<int> entry = findSymbol(sistema, area, name);
    return entry ? placeOfName(symbolCell(area, *entry)) : QString();
}

QString followedMark(const QString &mark, const Sistema61 &sistema, const Sistema61 &before) {
    const std::optional<Cell> table = tableCellOf(mark), name = table ? table : nameCellOf(mark);
    if (!name || sistema[*name] == before[*name])
        return mark;
    const QString place = placeIn(mark), now = before[*name].isEmpty()
                                                   ? QString()
                                                   : placeNow(mark, sistema, before[*name]);
    return now.isEmpty() ? now : QString(mark).replace(mark.indexOf(place), place.size(), now);
}

/// `follow` answers each mark as it is now, or nothing when what it belongs to has gone.
void followMarks(Sistema61 &sistema, const std::function<QString(const QString &)> &follow) {
    bool dropped = false;
    for (int slot = 1; slot < slotCount; ++slot)
        if (const QString mark = sistema[slotCell(slot)]; !mark.isEmpty()) {
            sistema.set(slotCell(slot), follow(mark));
            dropped |= sistema[slotCell(slot)].isEmpty();
        }
    if (dropped)
        Controlajustes::revisa(sistema);
}

} // namespace

bool Controlajustes::areShown(const Sistema61 &sistema) {
    return sistema[cell::adjustmentsShown] == u"VISIBLES";
}

void Controlajustes::setShown(Sistema61 &sistema, bool shown) {
    sistema.set(cell::adjustmentsShown, shown ? u"VISIBLES"_s : u"OCULTOS"_s);
}

bool Controlajustes::areForced(const Sistema61 &sistema) {
    return wholeNumber(sistema[slotCell(0)]) == 1;
}

void Controlajustes::setForced(Sistema61 &sistema, bool forced) {
    sistema.set(slotCell(0), forced ? u"1 FORZAR AJUSTES"_s : u"0 NO FORZAR AJUSTE"_s);
}

QList<Registroajuste> Controlajustes::listed(const Sistema61 &sistema) {
    QList<Registroajuste> records;
    for (int slot = 1; slot < slotCount; ++slot)
        if (const QString mark = sistema[slotCell(slot)]; !mark.isEmpty())
            records.append(Registroajuste::parse(slot, mark));
    return records;
}

void Controlajustes::revisa(Sistema61 &sistema) {
    setForced(sistema, areForced(sistema));
    int next = 1;
    for (int slot = 1; slot < slotCount; ++slot) {
        const QString mark = sistema[slotCell(slot)];
        sistema.set(slotCell(slot), {});
        if (mark.startsWith(u'<') && !isErased(sistema, mark))
            sistema.set(slotCell(next++), mark);
    }
}

void Controlajustes::followNames(Sistema61 &sistema, const Sistema61 &before) {
    followMarks(sistema, [&](const QString &mark) { return followedMark(mark, sistema, before); });
}

void Controlajustes::followValues(Sistema61 &sistema, Cell place, int step) {
    followMarks(sistema, [&](const QString &mark) {
        const Cell value = Registroajuste::parse(0, mark).place;
        if (mid(mark, 2, 2) != tableValue || value.row != place.row || value.cell < place.cell)
            return mark;
        const bool isGone = (step < 0 && value == place) || value.cell + step > listLength;
        return isGone ? QString()
                      : QString(mark).replace(4, 2, zeroPadded(value.cell + 1 + step, 2));
    });
}

void Controlajustes::agregar(Sistema61 &sistema, const GridPage &page, Prompts &prompts) {
    int slot = 1;
    while (slot < slotCount && !sistema[slotCell(slot)].isEmpty())
        ++slot;
    if (slot == slotCount) {
        prompts.message({.text = u"No se Pueden Agregar más Ajustes"_s});
        return;
    }
    const QString text = page.text(page.Fila, page.Columna);
    const auto place = currentPlace(page);
    if (text.isEmpty() || !place)
        return;
    const QString description =
        prompts
            .input({.prompt = u"Digite la descripción de la Configuración Seleccionada"_s,
                    .proposal = text})
            .value_or(QString());
    if (description.isEmpty())
        return;
    for (int other = 1; other < slotCount; ++other)
        if (placeIn(sistema[slotCell(other)]) == place->second) {
            prompts.message({.text = u"Ya ha Sido Seleccionada la Variable Correspondiente"_s});
            return;
        }
    sistema.set(slotCell(slot), u"<%1:%2>%3"_s.arg(place->first, place->second, description));
}
