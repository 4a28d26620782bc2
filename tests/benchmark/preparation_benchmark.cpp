#include "build/resources/clocks.h"
#include "build/resources/converter.h"
#include "build/resources/data_sheets.h"
#include "build/resources/display.h"
#include "build/resources/pins.h"
#include "build/resources/routine_titles.h"
#include "build/resources/scan_tasks.h"
#include "build/resources/serial.h"
#include "build/resources/state_machines.h"
#include "build/resources/tables.h"
#include "build/resources/timers.h"
#include "build/resources/trace_map.h"
#include "build/resources/vectors.h"
#include "platform/numbers.h"
#include "support/test_workbench.h"

#include <QElapsedTimer>

#include <cstdio>
#include <cstdlib>

// What it takes to work out clocks, ports, pins, tasks, states, vectors, tables, display and
// converter for a compile, in a configuration without an empty place.

namespace {

void fillRow(Sistema61 &sistema, int row, const QString &text) {
    for (int item = 0; item < 32; ++item)
        sistema.Interfaz(item, row, text + decimal(item));
}

/// The values of the tables and of the data sheets are names that have to be looked up.
void fillTables(Sistema61 &sistema) {
    for (int table = 0; table < user_table::count; ++table) {
        const int row = user_table::rowOf(table);
        for (int i = 0; i < user_table::valueCount; ++i)
            sistema.Interfaz(user_table::firstValue + i, row, u"VARIABLE_"_s + decimal(i));
        sistema.Interfaz(user_table::name, row, u"TABLA"_s);
    }
    for (int sheet = 0; sheet < 8; ++sheet)
        fillRow(sistema, row::dataSheets + sheet, u"01VARIABLE_"_s);
    for (const int row : {row::displayFormats, row::displayFormats + 1})
        fillRow(sistema, row, u"VALOR=(##.#) (@@@@) (0000) "_s);
    sistema.Interfaz(1, row::display + 1, u"80"_s);
    for (const int row : {row::converter, row::converter + 1})
        fillRow(sistema, row, u"2"_s);
    for (const int row : {row::hardware, row::hardware + 1})
        for (int channel = 0; channel < 4; ++channel)
            sistema.Interfaz(cell::converterChannels.cell + channel, row, u"1"_s);
}

Sistema61 fullConfiguration() {
    Sistema61 sistema;
    fillTables(sistema);
    for (const int row : {row::fastTasks, row::normalTasks, row::slowTasks, row::ramVectors,
                          row::ramVectors + 2, row::flags})
        fillRow(sistema, row, u"NOMBRE_"_s);
    for (int list = 0; list < 4; ++list)
        fillRow(sistema, row::ramVariables + list, u"4: VARIABLE_"_s);
    for (int port = 0; port < 6; ++port)
        sistema.Interfaz(cell::portBits.cell + port, cell::portBits.row, u"0,1,2,3,4,5,6,7"_s);
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence) {
        sistema.Interfaz(group::sequences + sequence, row::fastGroup, u"SECUENCIA"_s);
        for (int state = 0; state < segment::statesPerSequence; ++state)
            sistema.Interface(state, sequence, u"ESTADO_"_s + decimal(state));
    }
    const std::pair<int, QString> frequencies[] = {
        {row::fastGroup, u"1000"_s}, {row::normalGroup, u"100"_s}, {row::slowGroup, u"10"_s}};
    for (const auto &[groupRow, frequency] : frequencies) {
        sistema.Interfaz(group::frequency, groupRow, frequency);
        sistema.Interfaz(group::inputPorts, groupRow, u"A,B,C,D,E,F,Z"_s);
        sistema.Interfaz(group::communication, groupRow, u"C,I,S"_s);
    }
    sistema.set(cell::communicationPorts, u"CIS"_s);
    sistema.set(cell::serialModule, u"64"_s);
    sistema.set(cell::serialRate, u"9600"_s);
    sistema.set(cell::oscillator, u"4915200"_s);
    sistema.set(cell::crystal, u"4000000"_s);
    sistema.set(cell::clockOptions, u"PLL_11"_s);
    return sistema;
}

/// As many rows as a program can have, in tasks of different sizes, and many routines.
Programa61 fullProgram() {
    Programa61 programa;
    for (int task = 0; task < 2 * segment::scanTasksPerGroup; ++task)
        programa.Mapa(Programa61::RowCount, segment::normalTasks + task, task % 8 * 17);
    for (int routine = 0; routine < 200; ++routine)
        programa.Rutinas += u"       ***\r\nRUTINA"_s + decimal(routine) + u":\r\n"_s
                            + u"        NOP\r\n"_s.repeated(50);
    return programa;
}

/// In the order of a compile.
void prepare(BuildContext &context) {
    Sistema61 &sistema = context.sistema;
    const Programa61 &programa = context.programa;
    Prepared &prepared = context.prepared;
    Prompts &prompts = context.prompts;
    Organizaseriales(sistema);
    Calculai2c(sistema, {});
    fillStateTemplateCells(sistema);
    sistema.set(cell::serialRate,
                Calculabaudios(sistema, sistema[cell::serialRate], cell::serialDivider, prompts));
    Organizavectores(sistema, prepared);
    countTasks(sistema);
    layOutSlots(sistema);
    Calculafrecuencias(sistema, prompts);
    Calculatbm(sistema, u"100"_s);
    spreadTasks(sistema, programa, prepared.tasks);
    for (const int timerRow : {row::timers, row::timers + 1}) {
        Modotimer(sistema, {timer::captureEdge0, timerRow}, timer::mode0);
        Modotimer(sistema, {timer::captureEdge1, timerRow}, timer::mode1);
    }
    Conformapuertos(sistema);
    Armarutinas(sistema, programa);
    tidyStates(sistema);
    Cuentalongvariables(sistema);
    Armaplantillas(sistema);
    Armaparametrosadc(context);
    dataSheetCode(sistema, prepared.aliases);
    completeTraceMap(sistema, prepared.trace);
}

} // namespace

int main() {
    TestWorkbench test;
    BuildContext &context = test.workbench.build;
    context.sistema = fullConfiguration();
    context.programa = fullProgram();
    for (int i = 0; i < 32; ++i)
        context.prepared.aliases.add(u"VARIABLE_"_s + decimal(i), u"DAT00_"_s);

    QElapsedTimer timer;
    timer.start();
    prepare(context);
    std::printf("a full configuration prepared in %.2f ms\n", double(timer.nsecsElapsed()) / 1e6);
    return context.prepared.Errorconfigura.isEmpty() ? EXIT_SUCCESS : EXIT_FAILURE;
}
