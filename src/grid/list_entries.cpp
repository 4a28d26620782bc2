#include "grid/list_entries.h"

#include "grid/page_binding.h"
#include "grid/page_keys.h"
#include "grid/page_layout.h"
#include "model/configuration/adjustments.h"

namespace {

/// A list as the grid shows it: down one column, and on at the top of the next.
struct ShownList {
    int firstColumn;
    int columns = 1, columnStep = 1;
    int width = 1; ///< 2: a value stands beside each name
    int firstRow = 1, rows = listLength;
    std::optional<int> firstSegment = {}; ///< its 32 entries have blocks
    QStringView refusal = {};             ///< when such an entry is to be deleted

    int size() const { return columns * rows; }
    int rowOf(int entry) const { return firstRow + entry % rows; }
    int columnOf(int entry) const { return firstColumn + entry / rows * columnStep; }
    int entryAt(const GridPage &page) const {
        return (page.Columna - firstColumn) / columnStep * rows + page.Fila - firstRow;
    }
    int besideName(const GridPage &page) const { return page.Columna - columnOf(entryAt(page)); }
};

std::optional<ShownList> listOfColumn(const GridPage &page) {
    const QString &key = page.key;
    const int column = page.Columna, tableRow = currentTableCell(page).row;
    if (pageKey::hasConstants(key))
        return ShownList{.firstColumn = 0, .columns = 2, .columnStep = 3, .width = 2};
    if (key == pageKey::ramFields || pageKey::hasFlashFields(key) || key == pageKey::definitions)
        return ShownList{.firstColumn = layoutOf(key).Primeracolumna(),
                         .columns = 2,
                         .columnStep = 2,
                         .width = 2};
    if (key == pageKey::variables || key == pageKey::adjustments)
        return ShownList{.firstColumn = 1, .columns = layoutOf(key).Ultimacolumna()};
    if (pageKey::hasTables(key))
        return ShownList{.firstColumn = column, .firstRow = gridRow::firstTableValue};
    if (key == pageKey::states)
        return ShownList{.firstColumn = column,
                         .firstSegment = segment::firstState(column - 1),
                         .refusal = u"Debe Quitar los Dispositivos del Estado"};
    if (key == pageKey::modules)
        return ShownList{.firstColumn = column,
                         .firstSegment = segment::module((column - 1) * listLength),
                         .refusal = u"Debe Quitar los Dispositivos del Módulo Funcional"};
    if (tableRow == row::normalTasks || tableRow == row::slowTasks)
        return ShownList{.firstColumn = column,
                         .rows = listLength + 1, // with the spare row below the page
                         .firstSegment = tableRow == row::normalTasks ? segment::normalTasks
                                                                      : segment::slowTasks,
                         .refusal = u"Debe Quitar los Dispositivos de la Tarea"};
    return {};
}

std::optional<ShownList> listAtCursor(const GridPage &page) {
    const std::optional<ShownList> list = listOfColumn(page);
    if (!list || page.Columna < list->firstColumn || page.Fila < list->firstRow
        || page.Fila >= list->firstRow + list->rows)
        return {};
    return list;
}

/// The first page of the constants goes on in the second, which only the table has.
int entriesOf(const GridPage &page, const ShownList &list) {
    return page.key == pageKey::constants ? Capacidadsimbolos(SymbolArea::Constants) : list.size();
}

QList<Symbol> readEntries(const Sistema61 &sistema, const GridPage &page, const ShownList &list) {
    QList<Symbol> entries;
    for (int entry = 0; entry < entriesOf(page, list); ++entry) {
        const int row = list.rowOf(entry), column = list.columnOf(entry);
        entries += entry < list.size() ? Symbol{page.text(row, column), page.text(row, column + 1)}
                                       : symbolAt(sistema, SymbolArea::Constants, entry);
    }
    return entries;
}

void writeEntries(Sistema61 &sistema, GridPage &page, const ShownList &list,
                  const QList<Symbol> &entries) {
    for (int entry = 0; entry < entriesOf(page, list); ++entry) {
        const Symbol symbol = entries.value(entry);
        if (entry >= list.size()) {
            setSymbol(sistema, SymbolArea::Constants, entry, symbol);
            continue;
        }
        page.set(list.rowOf(entry), list.columnOf(entry), symbol.name);
        if (list.width == 2)
            page.set(list.rowOf(entry), list.columnOf(entry) + 1, symbol.companion);
    }
}

bool holdsBlocks(const Programa61 &programa, const ShownList &list, int entry) {
    return list.firstSegment && programa.Mapa(Programa61::RowCount, *list.firstSegment + entry) > 0;
}

/// An empty segment takes another place in its list, and those between close up. Their rows stay
/// where they are: only the row counts say whose they are.
void moveEmptySegment(Programa61 &programa, const ShownList &list, int from, int to) {
    if (!list.firstSegment)
        return;
    NumberTable map = programa.Arrmapa();
    const int step = from < to ? 1 : -1;
    for (int segment = *list.firstSegment + from; segment != *list.firstSegment + to;
         segment += step)
        for (const int field : {Programa61::Carried, Programa61::TopRow, Programa61::RowCount,
                                Programa61::Reserved}) {
            const int value = map(field, segment);
            map.set(field, segment, map(field, segment + step));
            map.set(field, segment + step, value);
        }
    programa.Arrmapa(map);
}

constexpr int lastEntry = listLength - 1;

QStringList namesOn(const GridPage &page, const ShownList &list) {
    QStringList names;
    for (int entry = 0; entry < list.size(); ++entry)
        names += trim(page.text(list.rowOf(entry), list.columnOf(entry)));
    return names;
}

/// Where an entry has gone. `edited` may have got another name besides; -1: none has.
qsizetype entryNow(const QStringList &before, const QStringList &now, int entry, int edited) {
    QStringList others = now;
    if (edited >= 0)
        others[edited] = before[edited];
    if (others == before)
        return entry; // nothing has moved
    if (const QString &name = before[entry]; !name.isEmpty()) {
        if (now.contains(name))
            return now.indexOf(name);
        if (entry != edited)
            return entry; // it was renamed with the other one
    }
    if (entry == edited)
        for (const QString &name : now)
            if (!name.isEmpty() && !before.contains(name))
                return now.indexOf(name);
    return now[entry].isEmpty() ? entry : now.indexOf(QString());
}

bool isEndOfColumn(const GridPage &page, const ShownList &list, Direction direction) {
    const bool isOnward = direction == Direction::Onward;
    const bool valueFollows = isOnward && list.width == 2 && list.besideName(page) == 0;
    return (isOnward || direction == Direction::Down) && !valueFollows
           && page.Fila == std::min(list.firstRow + list.rows - 1, layoutOf(page.key).Ultimafila);
}

std::optional<GridPlace> topOfNextColumn(const GridPage &page, const ShownList &list,
                                         Direction direction) {
    const int entry = list.entryAt(page), next = list.columnOf(entry + 1);
    if (next == list.columnOf(entry) || next == list.columnOf(list.size()))
        return {};
    return GridPlace{list.firstRow,
                     direction == Direction::Onward ? next : next + list.besideName(page)};
}

} // namespace

GridPlace placeNow(const GridPage &before, const GridPage &now, GridPlace place) {
    GridPage there = before;
    there.moveTo(place.row, place.column);
    const std::optional<ShownList> list = listAtCursor(there), editedList = listAtCursor(before);
    if (!list || pageKey::hasTables(now.key)) // whose values may repeat, and stay
        return place;
    const bool isEdited = editedList && editedList->firstColumn == list->firstColumn;
    const int entry = list->entryAt(there), edited = isEdited ? list->entryAt(before) : -1;
    const qsizetype is = entryNow(namesOn(before, *list), namesOn(now, *list), entry, edited);
    if (is < 0) // the list is full
        return place;
    return {list->rowOf(int(is)), list->columnOf(int(is)) + list->besideName(there)};
}

void showTable(const Sistema61 &sistema, GridPage &page) {
    GridPage shown = page;
    shown.moveTo(-1, 0); // its own entry has not been edited either
    Arraytogrid(sistema, page);
    const GridPlace cursor{page.Fila, page.Columna}, now = placeNow(shown, page, cursor);
    if (now != cursor)
        page.moveTo(now.row, now.column);
}

std::optional<GridPlace> placeToTypeOn(const Sistema61 &sistema, GridPage page,
                                       Direction direction) {
    const std::optional<ShownList> list = listAtCursor(page);
    if (direction == Direction::Right && list && list->width == 2)
        direction = Direction::Onward; // the pair on the right is an older one
    if (list && isEndOfColumn(page, *list, direction))
        return topOfNextColumn(page, *list, direction);
    return moveCursor(sistema, page, direction) ? std::optional(GridPlace{page.Fila, page.Columna})
                                                : std::nullopt;
}

bool insertEntry(BuildContext &build, GridPage &page) {
    const std::optional<ShownList> list = listAtCursor(page);
    if (!list || page.key == pageKey::adjustments || holdsBlocks(build.programa, *list, lastEntry))
        return false;
    const int entry = list->entryAt(page);
    QList<Symbol> entries = readEntries(build.sistema, page, *list);
    if (page.key == pageKey::states && (entry == lastEntry || !entries.last().name.isEmpty()))
        return false;
    entries.insert(entry, {});
    Controlajustes::followValues(build.sistema, currentTableCell(page), 1);
    writeEntries(build.sistema, page, *list, entries);
    moveEmptySegment(build.programa, *list, lastEntry, entry);
    return true;
}

bool deleteEntry(BuildContext &build, GridPage &page) {
    const std::optional<ShownList> list = listAtCursor(page);
    const Cell place = currentTableCell(page);
    const bool secondListFollows =
        place.row == row::modules && !build.sistema[moduleName(listLength)].isEmpty();
    if (!list || place == adjustmentsForced || secondListFollows)
        return false;
    const int entry = list->entryAt(page);
    if (holdsBlocks(build.programa, *list, entry)) {
        build.prompts.message({.text = list->refusal.toString()});
        return false;
    }
    QList<Symbol> entries = readEntries(build.sistema, page, *list);
    entries.removeAt(entry);
    Controlajustes::followValues(build.sistema, place, -1);
    writeEntries(build.sistema, page, *list, entries);
    moveEmptySegment(build.programa, *list, entry, lastEntry);
    return true;
}

std::optional<SymbolArea> areaEndingAtGap(QStringView key) {
    if (key == pageKey::variables)
        return SymbolArea::Variables;
    if (pageKey::hasConstants(key))
        return SymbolArea::Constants;
    if (key == pageKey::ramFields)
        return SymbolArea::Vectors;
    if (pageKey::hasFlashFields(key))
        return SymbolArea::Flash;
    return key == pageKey::definitions ? std::optional(SymbolArea::Definitions) : std::nullopt;
}

std::optional<int> segmentOfName(const GridPage &page) {
    const std::optional<ShownList> list = listAtCursor(page);
    if (!list || !list->firstSegment)
        return {};
    return *list->firstSegment + list->entryAt(page);
}
