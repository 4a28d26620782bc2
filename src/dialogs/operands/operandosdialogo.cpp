#include "dialogs/operands/operandosdialogo.h"

#include "build/resources/tables.h"
#include "dialogs/operands/declarations.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/input_boxes.h"
#include "model/program/renaming.h"
#include "names/values.h"
#include "platform/codepage.h"
#include "platform/numbers.h"
#include "workbench/edited.h"
#include "workbench/workbench.h"

#include <algorithm>

namespace {

constexpr int tablesShown = 6;
/// The lines of a table's column.
constexpr int widthLine = 0, nameLine = 1, firstValueLine = 2;

/// Names with their companions, in two columns: 32 on the left, the next 32 on the right, and so
/// on.
GridContent namesInPairs(const Sistema61 &sistema, SymbolArea area, const QString &names,
                         const QString &companions, int nameWidth) {
    constexpr int halfWidth = 50;
    GridContent grid{
        .headings = {names, companions, names, companions},
        .widths = {nameWidth, halfWidth - nameWidth, nameWidth, halfWidth - nameWidth}};
    for (int first = 0; first < Capacidadsimbolos(area); first += 2 * listLength) {
        for (int entry = first; entry < first + listLength; ++entry) {
            const Symbol onLeft = symbolAt(sistema, area, entry);
            const Symbol onRight = symbolAt(sistema, area, entry + listLength);
            grid.rows.append({onLeft.name, onLeft.companion, onRight.name, onRight.companion});
        }
    }
    return grid;
}

GridContent variableGrid(const Sistema61 &sistema) {
    GridContent grid{.headings = {u"#"_s}, .widths = {4, 24, 24, 24, 24}, .fixedColumns = 1};
    for (int line = 0; line < listLength; ++line)
        grid.rows.append({decimal(line)});
    for (int first = 0; first < Capacidadsimbolos(SymbolArea::Variables); first += listLength) {
        grid.headings += u"Variables %1 ... %2"_s.arg(first).arg(first + listLength - 1);
        for (int line = 0; line < listLength; ++line)
            grid.rows[line] += symbolAt(sistema, SymbolArea::Variables, first + line).name;
    }
    return grid;
}

Cell tableCellAt(int row, int line) {
    return {line == widthLine ? user_table::width : line - nameLine + user_table::name, row};
}

GridContent tableGrid(const Sistema61 &sistema, int firstTable) {
    GridContent grid{.headings = {u"#"_s}, .widths = {4}, .fixedColumns = 1};
    for (int line = 0; line < firstValueLine + user_table::valueCount; ++line)
        grid.rows.append({line < firstValueLine ? QString() : decimal(line - firstValueLine)});
    for (int table = firstTable; table < firstTable + tablesShown; ++table) {
        grid.headings += decimal(table + 1);
        grid.widths += 16;
        for (int line = 0; line < grid.rows.size(); ++line)
            grid.rows[line] += sistema[tableCellAt(user_table::rowInOrder(table), line)];
    }
    return grid;
}

} // namespace

void Operandosdialogo::describe(Dialogo61 &dialogo) {
    int index = 0;
    const auto page = [&](const QString &tab, const GridContent &content, auto declare) {
        dialogo.page(tab, u"Edición de "_s + tab)
            .grid(index++, tab, content, [this, declare](int, int) { declare(workbench()); });
    };
    page(
        u"Constantes y Literales"_s,
        namesInPairs(sistema(), SymbolArea::Constants, u"Nombre de la Constante"_s, u"Valor"_s, 32),
        declareConstant);
    page(u"Variables de RAM Directa"_s, variableGrid(sistema()), declareVariable);
    page(u"Vectores de RAM Extendida"_s,
         namesInPairs(sistema(), SymbolArea::Vectors, u"Vector de Memoria Extendida"_s,
                      u"Longitud"_s, 38),
         declareVector);
    page(u"Vectores de Memoria Flash"_s,
         namesInPairs(sistema(), SymbolArea::Flash, u"Nombre del Vector"_s,
                      u"Longitud:Cadena de Datos Iniciales"_s, 17),
         declareFlashVector);
    describeTables(dialogo.page(tablesTab, u"Edición de Tablas de Datos en ROM"_s), index);
}

void Operandosdialogo::describeTables(DialogPage &page, int gridIndex) {
    int &first = driver().Primeratabla;
    page.button(0, u"Buscar la Primera Tabla"_s, [&first] { first = 0; }).enabled(first > 0);
    page.button(1, u"Buscar Tabla Anterior"_s, [&first] { --first; }).enabled(first > 0).beside();
    page.button(2, u"Buscar Tabla Siguiente"_s, [&first] { ++first; })
        .enabled(first + tablesShown < user_table::count)
        .beside();
    page.grid(gridIndex, tablesTab, tableGrid(sistema(), first),
              [this, first](int line, int column) {
                  const int row = user_table::rowInOrder(first + std::max(column - 1, 0));
                  if (line < firstValueLine)
                      nameTable(row);
                  else if (!sistema()[tableCellAt(row, line - 1)].isEmpty()) // A table has no gaps.
                      fillTable(tableCellAt(row, line));
              });
}

void Operandosdialogo::nameTable(int row) {
    const Cell name = tableCellAt(row, nameLine), width = tableCellAt(row, widthLine);
    const InputAnswer answer =
        askName(workbench(), {.mode = InputMode::TBN,
                              .prompt = u"Digite el Nombre de la Nueva Tabla"_s,
                              .proposal = sistema()[name],
                              .value = sistema()[width] == u"16 Bits"});
    if (answer.text.isEmpty())
        return;
    const QString oldName = sistema()[name];
    sistema().set(name, answer.text);
    sistema().set(width, answer.value ? u"16 Bits"_s : u"8 Bits"_s);
    Conformatablas(sistema(), row);
    if (!oldName.isEmpty())
        carryName(workbench().open.programa, sistema(), workbench().undo, oldName, sistema()[name]);
    edited(workbench(), Edit::Configuration);
}

/// With a number, or with the codes of a text from this cell on.
void Operandosdialogo::fillTable(Cell place) {
    const QString present = sistema()[place], constant = constantValue(sistema(), present);
    const InputQuestion question{.mode = InputMode::TAB,
                                 .prompt = u"Digite la Cadena a Ubicar en la Tabla"_s,
                                 .value = writtenNumber(constant.isEmpty() ? present : constant)};
    const InputAnswer answer =
        Inputstr(prompts(), sistema(), workbench().open.programa.marks, question);
    // How it is written, such as by a constant's name, stays unless the user gives another value.
    if (!answer.accepted
        || (answer.text.isEmpty() && !present.isEmpty() && answer.value == question.value))
        return;
    if (answer.text.isEmpty())
        sistema().set(place, decimal(answer.value));
    const int room = user_table::firstValue + user_table::valueCount - place.cell;
    for (const char code : toCodePage(answer.text.left(room)))
        sistema().Interfaz(place.cell++, place.row, decimal(int(quint8(code))));
    edited(workbench(), Edit::Configuration);
}
