#include "grid/page_binding.h"

#include "build/resources/chip_defaults.h"
#include "build/resources/clocks.h"
#include "build/resources/data_sheets.h"
#include "build/resources/pins.h"
#include "build/resources/prepared.h"
#include "build/resources/routine_titles.h"
#include "build/resources/scan_tasks.h"
#include "build/resources/serial.h"
#include "build/resources/state_machines.h"
#include "build/resources/tables.h"
#include "build/resources/vectors.h"
#include "grid/cell_kinds.h"
#include "grid/page_keys.h"
#include "model/configuration/adjustments.h"
#include "model/configuration/environment_options.h"
#include "model/program/editable_devices.h"

#include <algorithm>

namespace {

constexpr int freeTextRows[] = {row::flashVectors + 1,     row::flashVectors + 3,
                                row::moreFlashVectors + 1, row::moreFlashVectors + 3,
                                row::displayFormats,       row::displayFormats + 1,
                                row::terminalFrames};

/// A text of the grid as the table holds it.
QString storedForm(const GridPage &page, int row, int column, const NamePlace &bound) {
    const bool headsTable = pageKey::hasTables(page.key) && row < gridRow::firstTableValue;
    const bool isFree = std::ranges::count(freeTextRows, bound.place.row) > 0;
    return headsTable || isFree ? page.text(row, column) : upper(page.text(row, column));
}

void settleTableWidths(Sistema61 &sistema, const Paginaconfiguracion::Block &tables) {
    for (int row = tables.firstRow; row < tables.firstRow + tables.count; ++row)
        if (sistema.Interfaz(user_table::width, row) != wordWidth)
            sistema.Interfaz(user_table::width, row, byteWidth);
}

void preparePage(BuildContext &build, QStringView key) {
    Sistema61 &sistema = build.sistema;
    if (key == pageKey::hardware) {
        Calculafrecuencias(sistema, build.prompts); // without an oscillator it shows what it has
    } else if (key == pageKey::groups) {
        Armarutinas(sistema, build.programa);
        Organizaseriales(sistema);
    } else if (key == pageKey::states) {
        tidyStates(sistema);
    } else if (key == pageKey::tasks) {
        countTasks(sistema);
        refreshSlots(sistema);
    } else if (key == pageKey::adjustments) {
        Controlajustes::revisa(sistema);
    } else if (key == pageKey::converter) {
        Conformaanalogos(sistema);
    } else if (key == pageKey::pins) {
        Conformapuertos(sistema);
    } else if (key == pageKey::ramFields) {
        Prepared ignored;
        Organizavectores(sistema, ignored);
    } else if (key == pageKey::special) {
        Cargavariables(sistema, build.libraries);
    } else if (key == pageKey::components) {
        Dispositivosvariables(build.programa, sistema, build.folders, build.prompts);
    } else if (key == pageKey::environment) {
        sistema.set(cell::programmerType, build.board.label);
    } else if (pageKey::hasTables(key)) {
        settleTableWidths(sistema, layoutOf(key).blocks.first());
    }
}

/// An entry is its name: the type goes with it.
GridPage withoutNamelessTypes(GridPage page) {
    const Paginaconfiguracion &layout = layoutOf(page.key);
    for (int row = layout.Primerafila; row <= layout.Ultimafila; ++row)
        for (int type = layout.Primeracolumna(); type < layout.Ultimacolumna(); type += 2)
            if (page.text(row, type + 1).isEmpty())
                page.set(row, type, {});
    return page;
}

} // namespace

void Setconfigura(BuildContext &build, GridPage &page, QStringView key) {
    const Paginaconfiguracion &layout = layoutOf(key);
    if (layout.columns.isEmpty())
        return;
    preparePage(build, key);
    const int row = std::clamp(page.Fila, layout.Primerafila, layout.Ultimafila);
    const int column = std::clamp(page.Columna, layout.Primeracolumna(), layout.Ultimacolumna());
    // One row more than is shown: it takes the name that an insertion pushes out of the tasks.
    page = {.key = layout.key,
            .cells = QList<QStringList>(layout.Ultimafila + 2, QStringList(layout.columns.size()))};
    page.moveTo(row, column);
    Arraytogrid(build.sistema, page);
}

void Arraytogrid(const Sistema61 &sistema, GridPage &page) {
    const Paginaconfiguracion &layout = layoutOf(page.key);
    for (int row = 0; row <= layout.Ultimafila; ++row)
        for (int column = 0; column <= layout.Ultimacolumna(); ++column) {
            if (const auto bound = boundPlace(layout, row, column)) {
                if (const QString text = textAt(sistema, *bound);
                    text != storedForm(page, row, column, *bound))
                    page.set(row, column, text);
            } else if (kindOfCell(sistema, layout, row, column) == CellKind::Label) {
                page.set(row, column, labelAt(sistema, layout, row, column));
            }
        }
    if (page.key == pageKey::states)
        showSequences(sistema, page);
    else if (page.key == pageKey::dataSheets)
        showDataSheets(sistema, page);
}

void Gridtoarray(Sistema61 &sistema, const GridPage &page) {
    if (page.key == pageKey::dataSheets)
        return storeDataSheets(sistema, withoutNamelessTypes(page));
    const Paginaconfiguracion &layout = layoutOf(page.key);
    for (int row = 0; row <= layout.Ultimafila; ++row)
        for (int column = 0; column <= layout.Ultimacolumna(); ++column)
            if (const auto bound = boundPlace(layout, row, column);
                bound && textAt(sistema, *bound) != page.text(row, column))
                setTextAt(sistema, *bound, storedForm(page, row, column, *bound));
}

void storePage(BuildContext &build, GridPage &page) {
    Sistema61 &sistema = build.sistema;
    Gridtoarray(sistema, page);
    if (page.key == pageKey::hardware) {
        updateBusFrequency(sistema);
    } else if (page.key == pageKey::groups) {
        Organizaseriales(sistema); // the tree offers the page of each port in use
        countTasks(sistema);
        if (const Cell place = currentTableCell(page);
            place.row != row::fastGroup || place.cell == group::frequency)
            layOutSlots(sistema);
    } else if (page.key == pageKey::states) {
        storeSequences(sistema, page);
    } else if (page.key == pageKey::variables) {
        build.prepared.trace = {};
    } else if (page.key == pageKey::environment) {
        Opcionesentorno(sistema, build.settings, EnvironmentStep::Store);
    } else if (pageKey::hasTables(page.key)) {
        Conformatablas(sistema);
    }
    Arraytogrid(sistema, page);
}
