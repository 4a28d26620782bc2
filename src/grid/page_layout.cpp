#include "grid/page_layout.h"

#include "build/resources/ports.h"
#include "build/resources/tables.h"
#include "grid/page_keys.h"

#include <algorithm>

namespace {

using PageColumns = QList<Paginaconfiguracion::Column>;

constexpr int listsPerPage = 8, flagRows = 36;

Paginaconfiguracion settingsPage(const QString &key, int labels, int row, const QString &title) {
    return {key, labels, {{1, row}}, {{50, title}, {50, u"VALOR DEL PARAMETRO"_s}}};
}

Paginaconfiguracion pairsPage(const QString &key, int labels, int row, const QString &title) {
    return {key,
            labels,
            {{1, row, 2}},
            {{50, title},
             {25, u"VALOR DEL PRIMER PARAMETRO"_s},
             {25, u"VALOR DEL SEGUNDO PARAMETRO"_s}}};
}

Paginaconfiguracion constantsPage(const QString &key, int row) {
    const PageColumns list{
        {34, u"NOMBRE DE LA CONSTANTE"_s}, {14, u"VALOR        "_s}, {2, u"#"_s}};
    return {key, 0, {{0, row, 2}, {3, row + 2, 2}}, list + list};
}

Paginaconfiguracion flashPage(const QString &key, int row) {
    const PageColumns list{{10, u"CAMPO FLASH"_s},
                           {40, uR"(LONGITUD: CADENA ASCII PARA LLENADO (\XX PARA HEX))"_s}};
    return {key, 0, {{0, row, 4}}, list + list, 1, listLength, {1, 3}};
}

/// `corner` labels row 0, and marks its cells as the caption of any other row does.
PageColumns eightLists(const QString &corner) {
    return PageColumns{{4, corner}} + PageColumns(listsPerPage, {12});
}

Paginaconfiguracion tablesPage(const QString &key, int row) {
    return {key,
            26,
            {{1, row, listsPerPage}},
            eightLists(u">>>>> !********"_s),
            0,
            gridRow::firstTableValue + user_table::valueCount - 1};
}

PageColumns dataSheetColumns() {
    PageColumns columns{{4, u"#"_s}};
    for (int list = 0; list < listsPerPage; ++list)
        columns += PageColumns{{3, u"T."_s}, {9, u"ITEM PLLA"_s}};
    return columns;
}

NamePlace placeInSequence(int sequence, int row) {
    if (row == gridRow::sequenceName)
        return {sequenceNameCell(sequence)};
    if (row == gridRow::stateCalls)
        return {stateCallsOf(sequence)};
    return {{row - 1, sequence}, true};
}

int cellOfTable(int row) {
    if (row == gridRow::tableName)
        return user_table::name;
    return row == gridRow::tableWidth ? user_table::width
                                      : user_table::firstValue + row - gridRow::firstTableValue;
}

} // namespace

bool Paginaconfiguracion::showsLists() const {
    constexpr int countingLabels[] = {0, 11, 12, 13, 15, 16, 17, 24, 26};
    return std::ranges::count(countingLabels, labels) != 0;
}

const QList<Paginaconfiguracion> &configurationPages() {
    // clang-format off
    static const QList<Paginaconfiguracion> pages{
        {u"B1"_s, 1, {{1, row::hardware, 2}},
         {{50, u"PARAMETRO DE CONFIGURACION DEL HARDWARE"_s}, {20, u"VALOR DEL PRIMER PARAMETRO"_s},
          {30, u"VALOR DEL SEGUNDO PARAMETRO"_s}}},
        {u"B2"_s, 20, {{1, row::interruptVectors}},
         {{50, u"CONFIGURACION DE LAS INTERRUPCIONES"_s},
          {50, u"NOMBRE DE LA RUTINA DE SERVICIO"_s}}},
        pairsPage(u"C1"_s, 2, row::system, u"PARAMETRO DE CONFIGURACION DEL SISTEMA"_s),
        {u"C2"_s, 3, {{1, row::fastGroup, 3}},
         {{40, u"PARAMETROS DE LAS TAREAS"_s}, {20, u"GRUPO RAPIDO"_s}, {20, u"GRUPO NORMAL"_s},
          {20, u"GRUPO LENTO"_s}}},
        {u"C3"_s, 15, {{1, 0, Sistema61::sequenceCount}},
         eightLists(u"STD      !********"_s), 0, gridRow::stateCalls},
        {u"C4"_s, 17, {{1, row::fastTasks}, {3, row::normalTasks, 2}},
         {{12, u"Nro TAREA"_s}, {25, u"NOMBRE DE TAREA RAPIDA"_s}, {13, u"Nro TAREA"_s},
          {25, u"NOMBRE DE TAREA NORMAL"_s}, {25, u"NOMBRE DE TAREA LENTA"_s}}},
        {u"C5"_s, 24, {{1, row::modules}, {2, row::moreModules}},
         {{35, u"DECLARACION DE MODULOS FUNCIONALES"_s}, {35, u"NOMBRE DEL MODULO FUNCIONAL"_s},
          {30, u"NOMBRE DEL MODULO FUNCIONAL"_s}}},
        {u"C6"_s, 11, {{1, row::adjustments, 2}},
         {{6, u" # "_s}, {47, u"AJUSTES DE VARIABLES DE PRODUCCION (0 ... 31)"_s},
          {47, u"AJUSTES DE VARIABLES DE PRODUCCION  (32 ... 63)"_s}}, 1, listLength, {1}},
        {u"D1"_s, 11, {{1, row::ramVariables, 4}},
         {{4, u"#"_s}, {24, u"VARIABLES 0 .. 31"_s}, {24, u"VARIABLES 32 .. 63"_s},
          {24, u"VARIABLES 64 .. 95"_s}, {24, u"VARIABLES 96 .. 127"_s}}},
        constantsPage(u"D2"_s, row::constants),
        {u"D3"_s, 12, {{1, row::flags, 4}, {5, row::moreFlags, 4}},
         eightLists(u" !$$$$$$$$"_s), 0, flagRows - 1},
        {u"D4"_s, 0, {{0, row::ramVectors, 4}},
         {{40, u"CAMPO DE MEMORIA RAM"_s}, {10, u"LONGITUD"_s}, {40, u"CAMPO DE MEMORIA RAM"_s},
          {10, u"LONGITUD"_s}}},
        constantsPage(u"D5"_s, row::moreConstants),
        {u"E1"_s, 7, {{1, row::timers, 2}},
         {{44, u"PARAMETROS DE LOS TEMPORIZADORES"_s}, {28, u"PRIMER TEMPORIZADOR"_s},
          {28, u"SEGUNDO TEMPORIZADOR"_s}}},
        {u"E2"_s, 4, {{1, row::display, 2}},
         {{44, u"PARAMETRO DE CONFIGURACION DEL DISPLAY"_s}, {28, u"VALOR DEL PRIMER PARAMETRO"_s},
          {28, u"VALOR DEL SEGUNDO PARAMETRO"_s}}},
        {u"E3"_s, 5, {{1, row::keypad}},
         {{50, u"PARAMETRO DE CONFIGURACION DEL TECLADO"_s},
          {50, u"VALOR DEL PARAMETRO DEL TECLADO"_s}}},
        {u"E4"_s, 6, {{1, row::serialPort}, {3, row::serialReceive, 2}},
         {{31, u"CONFIGURACION DEL PUERTO SCI"_s}, {24, u"VALOR DEL PARAMETRO"_s}, {1},
          {22, u"TABLA DE RECEPCION"_s}, {22, u"TABLA DE TRANSMISION"_s}}},
        {u"E5"_s, 14, {{1, row::converter, 2}},
         {{44, u"PARAMETROS DE CONFIGURACION DE CADA ADC"_s},
          {28, u"VALOR DEL PUNTO ALTO  ( ... 255 )"_s},
          {28, u"VALOR DEL PUNTO BAJO  ( 0 ... )"_s}}},
        {u"E6"_s, 13, {{1, row::inputLevels, 6}},
         {{10, u"PUERTO"_s}, {16, u"ENTRADA"_s}, {16, u"ASCENDE."_s}, {16, u"DESCEND."_s},
          {16, u"SALIDA"_s}, {12, u"VAL/IN/OUT"_s}, {14, u"NATURALEZA"_s}}, 1, Port::mostPins},
        settingsPage(u"E7"_s, 8, row::synchronousPort,
                     u"CONFIGURACION DEL PUERTO SERIAL SINCRONICO"_s),
        pairsPage(u"E8"_s, 9, row::special, u"PARAMETRO DE CONFIGURACIONES ESPECIALES"_s),
        settingsPage(u"E9"_s, 18, row::inverter, u"CONFIGURACION DEL ONDULADOR MULTIPLE"_s),
        settingsPage(u"E10"_s, 19, row::usbPort, u"CONFIGURACION DEL PUERTO SERIAL USB"_s),
        settingsPage(u"E11"_s, 22, row::i2cPort, u"CONFIGURACION DEL PUERTO SERIAL I2C"_s),
        settingsPage(u"E12"_s, 23, row::secondSerialPort, u"CONFIGURACION DEL PUERTO SERIAL SC2"_s),
        tablesPage(u"F1"_s, row::romTables),
        tablesPage(u"F2"_s, row::romTables + listsPerPage),
        {u"F3"_s, 16, {{1, row::displayFormats, 2}},
         {{12, u"FORMATOS"_s}, {44, u"FORMATOS DE VISUALIZACION PARA EL DISPLAY"_s},
          {44, u"FORMATOS DE VISUALIZACION PARA EL DISPLAY"_s}}, 1, listLength, {1, 2}},
        flashPage(u"F4"_s, row::flashVectors),
        tablesPage(u"F5"_s, row::moreRomTables),
        flashPage(u"F6"_s, row::moreFlashVectors),
        {u"F7"_s, 11, {}, dataSheetColumns()},
        {u"G1"_s, 11, {{1, row::editableComponents, 2}},
         {{6, u" # "_s}, {47, u"COMPONENTES EDITABLES EN LA LIBRERIA (0 ... 31)"_s},
          {47, u"COMPONENTES EDITABLES EN LA LIBRERIA (32 ... 63)"_s}}, 1, listLength, {1}},
        {u"G2"_s, 11, {{1, row::terminalFrames, 2}},
         {{5, u" # "_s}, {45, u"TRAMAS DE COMUNICACION SERIAL TIPO TERMINAL "_s},
          {50, u"COMENTARIO EXPLICATIVO DE LA TRAMA"_s}}, 1, listLength, {1}},
        {u"G3"_s, 11, {{1, row::definitions, 4}},
         {{6, u" #"_s}, {30, u"NOMBRE DE LA VARIABLE A DEFINIR "_s}, {17, u"DEFINICION "_s},
          {30, u"NOMBRE DE LA VARIABLE A DEFINIR "_s}, {17, u"DEFINICION"_s}}},
        pairsPage(u"G4"_s, 21, row::project, u"PARAMETROS DE INFORMACION DEL PROYECTO"_s),
        {u"X1"_s, 25, {{1, row::environment}},
         {{50, u"CONFIGURACION DE LAS VARIABLES DEL ENTORNO"_s}, {50, u"VALOR DE LA VARIABLE"_s}}},
    };
    // clang-format on
    return pages;
}

const Paginaconfiguracion &layoutOf(QStringView key) {
    static const Paginaconfiguracion none{{}, 0, {}, {}, 0, -1};
    const auto &pages = configurationPages();
    const auto found =
        std::ranges::find_if(pages, [key](const auto &page) { return page.key == key; });
    return found == pages.end() ? none : *found;
}

std::optional<NamePlace> boundPlace(const Paginaconfiguracion &layout, int row, int column) {
    if (row < layout.Primerafila || row > layout.Ultimafila)
        return {};
    for (const auto &[firstColumn, firstRow, count] : layout.blocks) {
        if (column < firstColumn || column >= firstColumn + count)
            continue;
        const int tableRow = firstRow + column - firstColumn;
        if (layout.key == pageKey::states)
            return placeInSequence(tableRow, row);
        const int cell =
            pageKey::hasTables(layout.key) ? cellOfTable(row) : row - layout.Primerafila;
        return NamePlace{{cell, tableRow}};
    }
    return {};
}

Cell currentTableCell(const GridPage &page) {
    const auto bound = boundPlace(layoutOf(page.key), page.Fila, page.Columna);
    return bound && !bound->isState ? bound->place : Cell{-1, -1};
}

void setShownCell(GridPage &page, Cell place, const QString &text) {
    const Paginaconfiguracion &layout = layoutOf(page.key);
    for (int row = 0; row <= layout.Ultimafila; ++row)
        for (int column = 0; column <= layout.Ultimacolumna(); ++column)
            if (boundPlace(layout, row, column) == NamePlace{place})
                page.set(row, column, text);
}
