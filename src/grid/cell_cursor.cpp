#include "grid/cell_cursor.h"

#include "grid/cell_kinds.h"
#include "grid/cell_pickers.h"
#include "grid/page_keys.h"
#include "model/configuration/name_marks.h"
#include "platform/numbers.h"

namespace {

/// How far a column lies from the names of its list of pairs; nothing on other pages.
std::optional<int> placeInPair(QStringView key, int column) {
    if (pageKey::hasConstants(key))
        return column % 3;
    if (pageKey::hasFlashFields(key) || key == pageKey::ramFields)
        return column % 2;
    if (key == pageKey::definitions)
        return (column - 1) % 2;
    return {};
}

int wrapped(int position, int first, int last) {
    return position < first ? last : position > last ? first : position;
}

bool stopsAt(const Sistema61 &sistema, const GridPage &page, int row, int column, Stops stops) {
    const Paginaconfiguracion &layout = layoutOf(page.key);
    const CellKind kind = kindOfCell(sistema, layout, row, column);
    if (stops == Stops::Everywhere)
        return kind != CellKind::Label;
    const bool isWidth =
        pageKey::hasTables(page.key) && row == gridRow::tableWidth; // a menu has it
    return (kind == CellKind::Plain || kind == CellKind::Button) && !isWidth
           && !page.text(row, column).contains(u"{ASCII}")
           && boundPlace(layout, row, column) != NamePlace{cell::startDelay};
}

} // namespace

bool moveCursor(const Sistema61 &sistema, GridPage &page, Direction direction, Stops stops) {
    const Paginaconfiguracion &layout = layoutOf(page.key);
    int row = page.Fila, column = page.Columna;
    if (direction == Direction::Onward) {
        const std::optional<int> place = placeInPair(page.key, column);
        direction = place == 0 ? Direction::Right : Direction::Down;
        column -= place.value_or(0);
    }
    const int down = (direction == Direction::Down) - (direction == Direction::Up);
    const int across = (direction == Direction::Right) - (direction == Direction::Left);
    const auto isNextName = [&](int to) { // the names of a row follow one another
        return across != 0 && kindOfCell(sistema, layout, page.Fila, page.Columna) == CellKind::Name
               && kindOfCell(sistema, layout, page.Fila, to) == CellKind::Name;
    };
    // Who types with his eyes on a list does not overwrite what he began the row or the page with.
    const bool changesRow = across != 0 && stops == Stops::WhereTyped;
    const int rows = layout.Ultimafila - layout.Primerafila + 1,
              columns = layout.Ultimacolumna() - layout.Primeracolumna() + 1;
    const int lap = (down ? rows : changesRow ? rows * columns : columns) - 1;
    for (int step = 0; step < lap; ++step) {
        const int next = column + across;
        column = wrapped(next, layout.Primeracolumna(), layout.Ultimacolumna());
        row += down + (changesRow && column != next ? across : 0);
        if (row > layout.Ultimafila && stops == Stops::WhereTyped)
            return false;
        row = wrapped(row, layout.Primerafila, layout.Ultimafila);
        const bool isPicked = changesRow
                              && (kindOfCell(sistema, layout, row, column) == CellKind::Button
                                  || pickerOf(page.key, row, column) != Picker::None);
        if ((!isPicked && stopsAt(sistema, page, row, column, stops)) || isNextName(column)) {
            page.moveTo(row, column);
            return true;
        }
    }
    return false;
}

QString editableText(const GridPage &page) {
    const QString text = page.current();
    const Cell place = currentTableCell(page);
    if (place == cell::serialRate || place == cell::serial2Rate)
        return decimal(number(text)); // without its error
    if (page.key == pageKey::variables)
        return Longvariables::presenta(text);
    if (page.key == pageKey::modules)
        return Propfunciones::presenta(text);
    if (page.key == pageKey::adjustments && place != adjustmentsForced)
        return text.mid(adjustmentMarkLength);
    return text;
}
