#include "grid/cell_commit.h"

#include "build/resources/tables.h"
#include "grid/cell_cursor.h"
#include "grid/cell_kinds.h"
#include "grid/cell_rules.h"
#include "grid/list_entries.h"
#include "grid/page_binding.h"
#include "grid/page_keys.h"
#include "model/configuration/defaults.h"
#include "platform/numbers.h"

#include <QScopedValueRollback>

namespace {

bool isDefinedOn(QStringView key, const std::optional<NamePlace> &name) {
    const Paginaconfiguracion &layout = layoutOf(key);
    for (int row = layout.Primerafila; row <= layout.Ultimafila; ++row)
        for (int column = layout.Primeracolumna(); column <= layout.Ultimacolumna(); ++column)
            if (name && boundPlace(layout, row, column) == name)
                return true;
    return false;
}

/// Such as what a display shows. It gives nobody a name.
bool isPlainText(const GridPage &page) {
    return layoutOf(page.key).Minusculas.contains(page.Columna);
}

/// A cell that refers to a name takes it typed, too; but a constant would need its parentheses. On
/// two pages any name may be typed.
bool refersToName(const Sistema61 &sistema, const GridPage &page, const QString &text) {
    if (page.key == pageKey::adjustments || page.key == pageKey::special || isPlainText(page))
        return true;
    const CellKind kind = currentKind(sistema, page);
    return kind != CellKind::Constant && !sourceOf(kind).isEmpty()
           && isDefinedOn(sourceOf(kind), findName(sistema, text));
}

/// The user is told.
bool repeatsName(BuildContext &build, const GridPage &page, const QString &text) {
    if (upper(trim(text)) == trim(page.current()) || refersToName(build.sistema, page, text))
        return false;
    const auto own = boundPlace(layoutOf(page.key), page.Fila, page.Columna);
    return findName(build.sistema, text) != own && Repetidos(build.sistema, text, build.prompts);
}

/// A table gets a name with its first value, and takes the values that are typed behind its name.
void completeTable(GridPage &page) {
    if (page.Fila >= gridRow::firstTableValue
        && page.text(gridRow::tableName, page.Columna).isEmpty()) {
        const int before = page.key == pageKey::tablesB ? 0 : page.key == pageKey::tablesC ? 1 : 2;
        const int table = before * layoutOf(page.key).Ultimacolumna() + page.Columna;
        page.set(gridRow::tableName, page.Columna, u"TABLA_"_s + zeroPadded(table, 2));
    }
    Conformatablas(page);
}

} // namespace

bool isOnlyShown(const GridPage &page) {
    return page.key == pageKey::information || page.key == pageKey::components
           || currentTableCell(page) == cell::programmerType;
}

bool commitCell(BuildContext &build, GridPage &page, const QString &typed) {
    if (isOnlyShown(page))
        return false;
    const Cell place = currentTableCell(page);
    QString text = Celdafija(build.libraries, place).value_or(oneLine(typed));
    if (place.row == row::terminalComments && !text.startsWith(u';'))
        text.prepend(u';');
    if (!isPlainText(page) && !text.contains(u':')) // "SALUDO:Hola " has a blank to show
        text = trim(text);
    if (repeatsName(build, page, text))
        return false;

    const bool closesUp = page.key == pageKey::variables
                          || (page.key == pageKey::adjustments && place != adjustmentsForced);
    if (text.isEmpty() && closesUp)
        return deleteEntry(build, page);

    text = acceptedText(build, page, text);
    // "SALUDO:Hola" is a name and a text.
    const qsizetype name = pageKey::hasTables(page.key) ? text.indexOf(u':') : -1;
    page.setCurrent(isPlainText(page) ? text
                    : name > 0        ? upper(text.first(name)) + text.sliced(name)
                                      : upper(text));
    if (pageKey::hasTables(page.key))
        completeTable(page);
    return true;
}

bool isErasable(const Sistema61 &sistema, const GridPage &page) {
    const bool isWidth = pageKey::hasTables(page.key) && page.Fila == gridRow::tableWidth;
    return !isWidth && !isOnlyShown(page) && currentKind(sistema, page) != CellKind::Label;
}

void clearSelection(BuildContext &build, GridPage &page) {
    const bool guardsPlaces = page.key == pageKey::groups || page.key == pageKey::states
                              || page.key == pageKey::tasks || page.key == pageKey::modules
                              || page.key == pageKey::formats || page.key == pageKey::ramFields;
    const QScopedValueRollback cursor(page.Fila);
    // From the last one up, since a name may have to stay for the one behind it.
    for (page.Fila = page.Ultimasel; page.Fila >= page.Primerasel; --page.Fila) {
        if (!isErasable(build.sistema, page) || mustKeepText(build, page))
            continue;
        page.setCurrent(guardsPlaces ? acceptedText(build, page, {}) : QString());
        Gridtoarray(build.sistema, page);
    }
}

QString oneLine(QString text) {
    return text.removeIf([](QChar c) { return c == u'\t' || c == u'\r' || c == u'\n'; });
}
