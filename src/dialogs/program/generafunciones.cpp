#include "dialogs/program/generafunciones.h"

#include "model/configuration/grid_page.h"
#include "platform/numbers.h"
#include "workbench/grid_editing.h"
#include "workbench/workbench.h"

Generafunciones::GridCell Generafunciones::currentCell() const {
    const GridPage &grid = *workbench().page;
    return {grid.key, grid.Fila, grid.Columna};
}

bool Generafunciones::load() {
    m_cell = currentCell();
    return true;
}

void Generafunciones::describe(Dialogo61 &dialogo) {
    const QString unit = m_function <= TableFunction::Tangent ? u"Grados"_s : u"Unidades"_s;
    DialogPage &page = dialogo.page(u"Generador de Funciones"_s);
    page.combo(0, u"Función"_s, {u"Seno"_s, u"Coseno"_s, u"Tangente"_s, u"Inversa"_s, u"Lineal"_s},
               m_function);
    page.text(0, u"Cantidad de Puntos"_s, m_count);
    page.text(1, u"Entrada Inicial"_s, m_start).note(0, unit);
    page.text(2, u"Resolución"_s, m_step).note(1, unit);
    page.text(3, u"Factor de Salida"_s, m_factor);
    page.option(0, u"8 Bits"_s, m_bytes, 1);
    page.option(1, u"16 Bits"_s, m_bytes, 2).beside();
}

bool Generafunciones::store() {
    const auto typed = [](QString text) { return number(text.replace(u',', u'.')); };
    const FunctionTable table{.function = m_function,
                              .count = typed(m_count),
                              .start = typed(m_start),
                              .step = typed(m_step),
                              .factor = typed(m_factor),
                              .bytes = m_bytes};
    // Keys and menus stay in reach while a dialog is open, and they move in the grid or leave it.
    if (currentCell() != m_cell) {
        tell(u"La casilla cambió mientras se definía la función"_s);
    } else if (table.step == 0) {
        tell(u"Falla en la Resolución"_s);
    } else if (rounded(table.count) == 0) {
        tell(u"Falla en la Cantidad"_s);
    } else if (rounded(table.factor) == 0) {
        tell(u"Falla en el Factor"_s);
    } else if (const std::optional<QString> text = functionTableText(table)) {
        changePage(workbench(), [&] { workbench().page->setCurrent(*text); });
    } else {
        tell(u"Error Matemático. Operación No Realizada"_s);
    }
    return true;
}
