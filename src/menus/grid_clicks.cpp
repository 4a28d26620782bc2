#include "menus/grid_clicks.h"

#include "build/resources/caption_places.h"
#include "build/resources/routine_titles.h"
#include "grid/cell_commit.h"
#include "grid/cell_kinds.h"
#include "grid/list_entries.h"
#include "grid/page_binding.h"
#include "grid/page_keys.h"
#include "grid/page_layout.h"
#include "grid/reference_paste.h"
#include "menus/grid_menu.h"
#include "menus/grid_pickers.h"
#include "workbench/commands.h"
#include "workbench/component_commands.h"
#include "workbench/edited.h"
#include "workbench/grid_editing.h"
#include "workbench/workbench.h"

namespace {

bool takesValueAt(const Workbench &workbench, int row, int column) {
    return kindOfCell(workbench.open.sistema, layoutOf(workbench.page->key), row, column)
           != CellKind::Label;
}

/// Tables and flash fields take their values from wherever their menu leads.
bool fetchesValues(QStringView key) {
    return pageKey::hasTables(key) || pageKey::hasFlashFields(key);
}

void fetchValue(Workbench &workbench, const QString &clipboard) {
    GridPage &page = *workbench.page;
    edited(workbench, Edit::Configuration);
    const bool isFlashData = pageKey::hasFlashFields(page.key) && page.Columna % 2 != 0;
    if (!Activar_Tipofuncion(workbench, clipboard) && isFlashData)
        startPaste(workbench.build, page, page.key);
}

void askSlotTitle(Workbench &workbench, int slot) {
    constexpr int numbersLength = 17; // "<861> / <862>=   "
    Sistema61 &sistema = workbench.open.sistema;
    const QString title = sistema.Variables(caption::placeOf(slot), caption::routineSlots);
    const qsizetype start = title.indexOf(u'=') + 1;
    const auto answer = workbench.prompts.input(
        {.prompt = u"DIGITE EL TITULO PARA LAS VARIABLES"_s, .proposal = trim(title.mid(start))});
    // The titles are stored as one text, with ">>" behind each.
    const QString words = oneLine(answer.value_or(QString())).remove(u'>');
    if (words.isEmpty())
        return;
    changePage(workbench, [&] {
        sistema.Variables(caption::placeOf(slot), caption::routineSlots,
                          title.left(start).leftJustified(numbersLength) + words);
        sistema.set(cell::routineTitles, packedRoutineTitles(sistema));
    });
}

void openToType(Workbench &workbench) {
    workbench.page->editing = !isOnlyShown(*workbench.page);
    edited(workbench, Edit::Configuration);
}

} // namespace

void clickCell(Workbench &workbench, int clickedRow, int clickedColumn) {
    GridPage &page = *workbench.page;
    const GridPage shown = page;
    Textcfgacepta(workbench);
    const auto [row, column] = placeNow(shown, page, {clickedRow, clickedColumn});
    if (!takesValueAt(workbench, row, column))
        return;
    page.moveTo(row, column);
    if (editsComponent(workbench)) // the pages only serve to choose from
        return;
    if (!page.Anterior.isEmpty())
        return finishPaste(workbench);
    if (Pegarvariable(workbench.build, page))
        return;
    openToType(workbench);
    openCellPicker(workbench);
}

void selectCells(Workbench &workbench, int firstRow, int endRow, int clickedColumn) {
    GridPage &page = *workbench.page;
    const GridPage shown = page;
    Textcfgacepta(workbench);
    const auto [row, column] = placeNow(shown, page, {firstRow, clickedColumn});
    const int lastRow = placeNow(shown, page, {endRow, clickedColumn}).row;
    if (!takesValueAt(workbench, row, column))
        return;
    page.moveTo(row, column);
    page.Primerasel = std::min(row, lastRow);
    page.Ultimasel = std::max(row, lastRow);
}

void retitleOrClick(Workbench &workbench, int row, int column) {
    constexpr int firstTitledRow = 9;
    if (workbench.page->key != pageKey::special || column != 1 || row < firstTitledRow
        || editsComponent(workbench))
        return clickCell(workbench, row, column);
    Textcfgacepta(workbench);
    workbench.page->moveTo(row, column);
    askSlotTitle(workbench, row - 1);
}

void stepToCell(Workbench &workbench, Direction direction) {
    GridPage &page = *workbench.page;
    if (!Textcfgacepta(workbench)) // the correction belongs there
        return openToType(workbench);
    if (const auto next = placeToTypeOn(workbench.open.sistema, page, direction))
        clickCell(workbench, next->row, next->column);
    else if (layoutOf(page.key).showsLists())
        workbench.prompts.message({.text = u"No Hay Más Casillas en Esta Lista"_s});
}

void rightClickCell(Workbench &workbench, int row, int column, const QString &clipboard) {
    GridPage &page = *workbench.page;
    if (page.typed || !page.Anterior.isEmpty() || !takesValueAt(workbench, row, column))
        return;
    if (column != page.Columna || row < page.Primerasel || row > page.Ultimasel)
        page.moveTo(row, column);
    page.Fila = row;
    page.editing = false;
    if (fetchesValues(page.key) && !editsComponent(workbench))
        return fetchValue(workbench, clipboard);
    emit workbench.servicios.changed(); // the cursor shows what the menu is for
    Activar_Tipofuncion(workbench, clipboard);
}

void doubleClickEditor(Workbench &workbench, const QString &clipboard) {
    GridPage &page = *workbench.page;
    if (fetchesValues(page.key)) {
        Textcfgacepta(workbench); // the menu may be left without a choice
        cancelEditing(workbench);
        fetchValue(workbench, clipboard);
    } else if (page.key == pageKey::hardware) {
        Textcfgacepta(workbench);
        Cambiarchip(workbench);
    }
}

void cancelEditing(Workbench &workbench) {
    GridPage &page = *workbench.page;
    page.typed.reset();
    page.editing = false;
    if (!page.Anterior.isEmpty())
        returnFromSource(workbench.build, page);
}
