#include "build/resources/converter_channel.h"
#include "build/resources/display.h"
#include "build/resources/keypad.h"
#include "build/resources/own_clock.h"
#include "build/resources/scan_groups.h"
#include "build/resources/tables.h"
#include "components/pin_scan.h"
#include "libraries/services/service_program.h"
#include "model/configuration/supervision.h"
#include "model/configuration/symbol_areas.h"
#include "model/configuration/tareaveloz.h"
#include "model/program/segment_lists.h"
#include "model/program/undo_ring.h"
#include "platform/codepage.h"
#include "platform/numbers.h"
#include "platform/whole_file.h"
#include "project/document_file.h"
#include "project/import_list.h"
#include "project/import_paste.h"
#include "support/blocks.h"
#include "support/test_workbench.h"

#include <gmock/gmock.h>

namespace {

class Imports : public testing::Test {
protected:
    TestWorkbench bench;
    QString path = bench.folder.filePath(u"otro.Zvd"_s);
    ProgramDocument open;

    /// A program with a normal task, a routine, and a sequence with one state.
    ProgramDocument other() {
        ProgramDocument document;
        document.programa = exampleProgram();
        addBlock(document.programa, segment::routines, {.instruction = u"MVFFNNNN_"_s});
        addBlock(document.programa, segment::firstState(0), {.instruction = u"CEMMNNNN_"_s});
        Sistema61 &sistema = document.sistema;
        sistema.set({group::frequency, row::normalGroup}, u"100"_s);
        sistema.Interfaz(0, row::normalTasks, u"Pesar"_s);
        sistema.set(routineName(0), u"SUMAR"_s);
        sistema.set({group::sequences, row::fastGroup}, u"PUERTA"_s);
        sistema.Interface(0, 0, u"ABIERTA"_s);
        sistema.Interfaz(2, row::constants, u"LIMITE"_s);
        EXPECT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
        return document;
    }
    static int rowOf(const Import &import, const QString &text) {
        for (int row = 0; row < import.rows.size(); ++row)
            if (import.rows[row].text == text)
                return row;
        ADD_FAILURE() << "not listed: " << text.toStdString();
        return -1;
    }
    /// Clicks on the row until it has the mode.
    static void choose(Import &import, const QString &text, ImportMode mode) {
        const int row = rowOf(import, text);
        for (int click = 0; click < 3 && import.rows[row].mode != mode; ++click)
            Seleccionaimportacion(import, row);
        EXPECT_EQ(import.rows[row].mode, mode);
    }
    int rows(int segment) const { return open.programa.Mapa(Programa61::RowCount, segment); }
};

TEST_F(Imports, OfferTasksThatShareASlotAndThoseNeverCompiled) {
    ProgramDocument document = other();
    document.sistema.set({group::procedures, row::normalGroup}, u"TAQ"_s);
    document.sistema.Interfaz(1, row::normalTasks, u"Llenar"_s);
    addBlock(document.programa, segment::normalTasks + 1, {.instruction = u"MVFFNNNN_"_s});
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    const auto row = std::ranges::find(import->rows, u"LLENAR"_s, &ImportRow::name);
    ASSERT_NE(row, import->rows.end());

    open.sistema.set({group::frequency, row::normalGroup}, u"100"_s);
    open.sistema.Interfaz(1, row::normalTasks, u"Llenar"_s);
    Seleccionaimportacion(*import, int(row - import->rows.begin()));
    Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts);
    EXPECT_EQ(rows(segment::normalTasks + 1), 1);
}

TEST_F(Imports, TakeOverWhatWasChosen) {
    other();
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    open.sistema.set({group::frequency, row::normalGroup}, u"50"_s);
    open.sistema.set({group::procedures, row::normalGroup}, u"AAA"_s);
    open.sistema.Interfaz(0, row::normalTasks, u"OTRA"_s);
    open.sistema.Interfaz(1, row::normalTasks, u"PESAR"_s);
    open.sistema.Interfaz(2, row::constants, u"MAXIMO"_s);
    open.sistema.set({group::sequences, row::fastGroup}, u"MOTOR"_s);

    choose(*import, u"002T_PESAR"_s, ImportMode::Reemplaza);
    choose(*import, u"130R_SUMAR"_s, ImportMode::Completa);
    choose(*import, u"066S_ABIERTA"_s, ImportMode::Sobreescribe);
    choose(*import, u"1F4F-CONSTANTES_A"_s, ImportMode::Complementa);
    Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts);

    EXPECT_EQ(rows(segment::normalTasks + 1), 5) << "the task of the same name";
    EXPECT_EQ(rows(segment::normalTasks), 0);
    EXPECT_EQ(open.sistema[routineName(0)], u"SUMAR"_s);
    EXPECT_EQ(rows(segment::routines), 1);
    EXPECT_EQ(open.sistema.Interfaz(group::sequences + 1, row::fastGroup), u"PUERTA"_s);
    EXPECT_EQ(open.sistema.Interface(0, 1), u"ABIERTA"_s);
    EXPECT_EQ(rows(segment::firstState(1)), 1);
    EXPECT_EQ(open.sistema.Interfaz(2, row::constants), u"MAXIMO"_s) << "only empty cells";
    EXPECT_TRUE(open.programa.marks.Modificado);
}

/// Each with its values and its width, wherever there is room.
TEST_F(Imports, BringTheTablesThatTheProgramLacks) {
    const auto table = [](Sistema61 &sistema, int position, const QStringList &cells) {
        const int row = user_table::rowInOrder(position);
        for (int cell = 0; cell < cells.size(); ++cell)
            sistema.Interfaz(cell, row, cells[cell]);
        sistema.Interfaz(user_table::width, row, cells.size() > 2 ? u"16 Bits"_s : u"8 Bits"_s);
    };
    const QStringList ramp{u"RAMPA"_s, u"500"_s, u"900"_s}, curve{u"CURVA"_s, u"7"_s};
    ProgramDocument document = other();
    table(document.sistema, 0, ramp);
    table(document.sistema, 2, {u"PASOS"_s, u"8"_s});
    table(document.sistema, 3, curve);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    choose(*import, u"098F-T_FIJAS_A"_s, ImportMode::Complementa);
    for (const int own : {1, 7, 8, 23}) {
        open = {};
        for (int position = 0; position < own; ++position)
            table(open.sistema, position,
                  {position == 0 ? u"PASOS"_s : u"MIA_%1"_s.arg(position), u"8"_s});
        ProgramDocument expected = open;
        table(expected.sistema, own, ramp);
        if (own + 1 < user_table::count)
            table(expected.sistema, own + 1, curve);
        EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
        for (int position = 0; position < user_table::count; ++position)
            for (int cell = 0; cell <= user_table::width; ++cell) {
                const Cell place{cell, user_table::rowInOrder(position)};
                EXPECT_EQ(open.sistema[place], expected.sistema[place]) << own << ' ' << position;
            }
    }
}

/// Blocks may go on from a variable into those behind it.
TEST_F(Imports, LeaveTheVariablesTogether) {
    ProgramDocument document = other();
    for (const QString &variable : {u"1: SUELTA"_s, u"1: ORDEN"_s, u"2: VALOR"_s})
        ASSERT_TRUE(Buscareemplazo(document.sistema, SymbolArea::Variables, {variable}));
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    choose(*import, u"174F-RAM_DIRECTA"_s, ImportMode::Complementa);

    const std::pair<QString, QString> cases[] = {
        {{}, u"1: SUELTA,1: ORDEN,2: VALOR"_s},
        {u"1: A,2: B"_s, u"1: A,2: B,1: SUELTA,1: ORDEN,2: VALOR"_s},
        {u"1: A,4: SUELTA"_s, u"1: A,4: SUELTA,1: ORDEN,2: VALOR"_s}};
    for (const auto &[own, after] : cases) {
        open = {};
        for (const QString &variable : own.split(u',', Qt::SkipEmptyParts))
            ASSERT_TRUE(Buscareemplazo(open.sistema, SymbolArea::Variables, {variable}));
        Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts);
        QStringList variables;
        for (const Symbol &variable : symbolsOf(open.sistema, SymbolArea::Variables))
            variables += variable.name;
        EXPECT_EQ(variables.join(u','), after);
    }
}

TEST_F(Imports, BringNamesWhosePlacesAreTaken) {
    const std::pair<SymbolArea, QString> pages[] = {
        {SymbolArea::Constants, u"1F4F-CONSTANTES_A"_s},
        {SymbolArea::Vectors, u"534F-RAM_VECTORES"_s},
        {SymbolArea::Flash, u"314F-T_FLASH_A"_s},
        {SymbolArea::Definitions, u"4D4F-DEFINICIONES"_s}};
    ProgramDocument document = other();
    document.sistema.Interfaz(2, row::constants, {});
    document.sistema.Interfaz(0, row::ramVariables, u"1: DATO"_s); // or a page is not offered
    for (const auto &[list, page] : pages)
        for (const QString &name : {u"PRIMERO"_s, u"SEGUNDO"_s})
            ASSERT_TRUE(
                Buscareemplazo(document.sistema, list, {name + decimal(int(list)), u"20"_s}));
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    for (const auto &[list, page] : pages) {
        choose(*import, page, ImportMode::Complementa);
        ASSERT_TRUE(Buscareemplazo(open.sistema, list, {u"MIO"_s + decimal(int(list)), u"8"_s}));
    }
    Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts);
    for (const auto &[list, page] : pages) {
        const auto first = findSymbol(open.sistema, list, u"PRIMERO"_s + decimal(int(list)));
        ASSERT_TRUE(first) << page.toStdString();
        EXPECT_EQ(symbolAt(open.sistema, list, *first).companion, u"20");
        EXPECT_EQ(symbolsOf(open.sistema, list).size(), 3);
    }
}

/// One of the bytes may be a register, or be sent as a whole.
TEST_F(Imports, LeaveTheFlagsInTheirBytes) {
    const auto flags = [](Sistema61 &sistema, int group, const QStringList &names) {
        for (int name = 0; name < names.size(); ++name)
            sistema.Interfaz(9 * group + name, row::flags, names[name]);
    };
    ProgramDocument document = other();
    document.sistema.Interfaz(0, row::ramVariables, u"1: BANDERAS"_s);
    flags(document.sistema, 0, {u"MANDOS"_s, u"LISTO"_s, u"PERMISO"_s});
    flags(document.sistema, 1, {u"BANDERAS"_s, u"ORDEN"_s, u"PARO"_s});
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    choose(*import, u"1B4F-BOOLEANOS_A"_s, ImportMode::Complementa);
    flags(open.sistema, 0, {u"BANDERAS"_s, u"MARCHA"_s});
    EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
    QStringList names;
    for (int cell = 0; cell < 18; ++cell)
        names += open.sistema.Interfaz(cell, row::flags);
    EXPECT_EQ(names.join(u' ').simplified(), u"BANDERAS MARCHA PARO MANDOS LISTO PERMISO");
}

/// A free interrupt is empty, and a timer calls its routine as often as before.
TEST_F(Imports, BringTheInterruptsWithTheirFastTasks) {
    constexpr int slot = 5;
    const Cell vector{Tareaveloz::vectors[slot], row::interruptVectors};
    const QString record = u"07:0640:000125:001000"_s;
    ProgramDocument document = other();
    document.sistema.set(vector, u"SUMAR"_s);
    setFastTask(document.sistema, slot, Tareaveloz::parse(record));
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    for (const ImportMode mode : {ImportMode::Reemplaza, ImportMode::Complementa}) {
        std::optional<Import> import = Activaimportacion(path, bench.prompts);
        ASSERT_TRUE(import);
        choose(*import, u"461F-EVENTOS"_s, mode);
        open = {};
        open.sistema.set(vector, u"__NO_SERVICE__"_s);
        EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
        EXPECT_EQ(open.sistema[vector], u"SUMAR");
        ASSERT_TRUE(fastTaskIn(open.sistema, slot));
        EXPECT_EQ(fastTaskIn(open.sistema, slot)->text(), record);
    }
}

/// A timer's routine that nobody calls would do nothing, and one that is called at another pace
/// would count other times.
TEST_F(Imports, TellWhichInterruptsDoNotCallTheirRoutineAsBefore) {
    constexpr int slot = 4;
    const Cell vector{Tareaveloz::vectors[slot], row::interruptVectors};
    const QString often = u"09:0640:000125:001000"_s, seldom = u"09:0640:012500:000010"_s;
    ProgramDocument document = other();
    document.sistema.set(vector, u"SUMAR"_s);
    setFastTask(document.sistema, slot, Tareaveloz::parse(often));
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    choose(*import, u"461F-EVENTOS"_s, ImportMode::Complementa);

    const auto toldAfterImportInto = [&](const QString &routine, const QString &record) {
        open = {};
        open.sistema.set(vector, routine);
        setFastTask(open.sistema, slot, Tareaveloz::parse(record));
        bench.prompts.asked.clear();
        Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts);
        return bench.prompts.asked.join(u'|');
    };
    bench.prompts.reply(Prompts::Answer::Ok).reply(Prompts::Answer::Ok);
    EXPECT_EQ(toldAfterImportInto(u"CONTAR"_s, often),
              u"No se Puede Pegar la Interrupción de SUMAR: en su programa es de CONTAR");
    EXPECT_TRUE(toldAfterImportInto(u"SUMAR"_s, seldom).endsWith(u"\nSUMAR"));
    EXPECT_EQ(toldAfterImportInto(u"SUMAR"_s, often), u"");
}

/// An emergency stop would never come.
TEST_F(Imports, TellWhichRoutinesNobodyCalls) {
    ProgramDocument document = other();
    document.sistema.set({1, row::interruptVectors}, u"SUMAR"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    const struct {
        ImportMode interrupts;
        QString called; ///< by a block of this program
        bool isTold;
    } cases[] = {{ImportMode::None, {}, true},
                 {ImportMode::None, u"SUMAR"_s, false},
                 {ImportMode::Complementa, {}, false}};
    bench.prompts.reply(Prompts::Answer::Ok);
    for (const auto &[interrupts, called, isTold] : cases) {
        std::optional<Import> import = Activaimportacion(path, bench.prompts);
        ASSERT_TRUE(import);
        choose(*import, u"130R_SUMAR"_s, ImportMode::Completa);
        choose(*import, u"461F-EVENTOS"_s, interrupts);
        open = {};
        addBlock(open.programa, segment::normalTasks, {.values = {called}});
        bench.prompts.asked.clear();
        EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
        EXPECT_EQ(bench.prompts.asked.join(u'|').endsWith(u":\nSUMAR"), isTold);
    }
}

/// The converter would never read its pins, and its variables would stay 0.
TEST_F(Imports, LetAGroupServeWhatAPageSetsUp) {
    ProgramDocument document = other();
    document.sistema.set({group::frequency, row::slowGroup}, u"10"_s);
    document.sistema.set({group::converter, row::slowGroup}, u"1"_s);
    document.sistema.set({group::communication, row::normalGroup}, u"S"_s);
    document.sistema.set(cell::allCommunication, u"S"_s);
    document.sistema.set({group::inputPorts, row::normalGroup}, u"AD"_s);
    document.sistema.set(cell::filteredNormalPorts, u"D"_s);
    document.sistema.set(cell::sharedPorts, u"AD"_s);
    document.sistema.Interfaz(24, row::inputFalls, u"BOTON"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    choose(*import, u"116F-E/S DIGITAL"_s, ImportMode::Complementa);
    choose(*import, u"272F-ANALOGOS"_s, ImportMode::Complementa);
    choose(*import, u"351F-SERIAL SPI"_s, ImportMode::Complementa);
    open.sistema.set({group::frequency, row::fastGroup}, u"1000"_s);
    open.sistema.set({group::frequency, row::normalGroup}, u"100"_s);
    open.sistema.Puertos(24, u"PORTD0_D0"_s);
    constexpr Cell highest{3, row::converter}, nextHighest{7, row::converter};
    for (const Cell scale : {highest, nextHighest}) {
        open.sistema.set(scale, u"255"_s); // as a build leaves it
        import->other.sistema.set(scale, u"1000"_s);
        import->other.sistema.Interfaz(scale.cell - 3, scale.row, u"PESO"_s);
    }
    const Sistema61 without = open.sistema;
    EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
    EXPECT_EQ(open.sistema[highest], u"1000");
    EXPECT_EQ(open.sistema[Cell(group::converter, row::normalGroup)], u"1") << "no group is slower";
    EXPECT_EQ(open.sistema[Cell(group::communication, row::normalGroup)], u"S");
    EXPECT_EQ(open.sistema[Cell(group::inputPorts, row::normalGroup)], u"D");
    EXPECT_EQ(open.sistema[cell::filteredNormalPorts], u"D");
    EXPECT_EQ(open.sistema[cell::sharedPorts], u"D");

    open.sistema = without; // what the program has stays with its group
    open.sistema.set({group::converter, row::fastGroup}, u"1"_s);
    open.sistema.set({group::inputPorts, row::fastGroup}, u"D"_s);
    open.sistema.Interfaz(0, row::converter, u"NIVEL"_s);
    EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
    EXPECT_EQ(open.sistema[highest], u"255");
    EXPECT_EQ(open.sistema[nextHighest], u"1000");
    EXPECT_EQ(open.sistema[Cell(group::converter, row::normalGroup)], u"");
    EXPECT_EQ(open.sistema[Cell(group::inputPorts, row::normalGroup)], u"");
    choose(*import, u"116F-E/S DIGITAL"_s, ImportMode::Reemplaza);
    EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
    EXPECT_EQ(open.sistema[Cell(group::inputPorts, row::fastGroup)], u"");
    EXPECT_EQ(open.sistema[Cell(group::inputPorts, row::normalGroup)], u"D");
}

/// Without a group that watches it, the program with the supply's pin would not build.
TEST_F(Imports, BringWhoWatchesTheSupply) {
    ProgramDocument document = other();
    watchLowVoltage(document.sistema, u"D7"_s, row::normalGroup);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    open.sistema.set({group::frequency, row::fastGroup}, u"1000"_s);
    open.sistema.set({group::frequency, row::normalGroup}, u"100"_s);
    open.sistema.set({group::inputPorts, row::normalGroup}, u"D"_s);
    for (const ImportMode mode : {ImportMode::Complementa, ImportMode::Reemplaza}) {
        choose(*import, u"372F-ESQUEMA"_s, mode);
        EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
        EXPECT_EQ(open.sistema[cell::lowVoltageBit], u"D7");
        EXPECT_EQ(open.sistema[Cell(group::inputPorts, row::normalGroup)], u"D,Z");
    }

    import->other.sistema.set(cell::lowVoltageBit, {});
    open.sistema.set({group::inputPorts, row::normalGroup}, u"ZD"_s);
    EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
    EXPECT_EQ(open.sistema[Cell(group::inputPorts, row::normalGroup)], u"D")
        << "there is no pin to watch";
}

/// His motor would start by itself after a reset, and his meter lose pulses.
TEST_F(Imports, LeaveEmptyWhatSaysHowTheUsersMachineWorks) {
    const Settings theirs{
        {cell::integrityBytes, u"8"_s},      {cell::flashLock, u"1"_s},
        {cell::tracePin, u"A0"_s},           {{group::tracing, row::normalGroup}, u"1"_s},
        {cell::filteredNormalPorts, u"D"_s}, {cell::sharedPorts, u"D"_s},
        {cell::frameInputPin, u"A1"_s}};
    ProgramDocument document = other();
    for (const auto &[place, text] : theirs)
        document.sistema.set(place, text);
    document.sistema.set(cell::softwareI2cData, u"A3"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    for (const QString &page :
         {u"372F-ESQUEMA"_s, u"293F-ESTRUCTURA"_s, u"2D2F-RECURSOS"_s, u"3D2F-ESPECIALES"_s})
        choose(*import, page, ImportMode::Complementa);
    open.sistema.set({group::inputPorts, row::normalGroup}, u"D"_s);
    open.sistema.set(cell::frameOutputPin, u"A2"_s); // counts in the same variable
    EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
    for (const auto &[place, text] : theirs)
        EXPECT_EQ(open.sistema[place], u"") << text.toStdString();
    EXPECT_EQ(open.sistema[cell::softwareI2cData], u"A3") << "he has no such port";
}

/// No group has the port then, and none gets it.
TEST_F(Imports, LeaveAPortToTheRoutineThatReadsIt) {
    constexpr Cell readByRoutine{cell::usedInputPorts.cell, cell::usedInputPorts.row + 3};
    ProgramDocument document = other();
    for (Sistema61 *sistema : {&document.sistema, &open.sistema})
        sistema->set(inPairs(cell::portSuffixes, 3), u"D"_s);
    document.sistema.set(readByRoutine, u"D"_s);
    document.sistema.Interfaz(24, row::inputLevels, u"ECO"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    choose(*import, u"116F-E/S DIGITAL"_s, ImportMode::Reemplaza);
    open.sistema.Puertos(24, u"PORTD0_D0"_s);
    EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
    EXPECT_EQ(open.sistema.Interfaz(24, row::inputLevels), u"ECO");
    EXPECT_EQ(open.sistema[readByRoutine], u"D");
}

/// A group would write its pins only once in a turn.
TEST_F(Imports, LeaveAPortToTheProgramsRoutineThatWritesIt) {
    ProgramDocument document = other();
    for (Sistema61 *sistema : {&document.sistema, &open.sistema})
        sistema->set(inPairs(cell::portSuffixes, 3), u"D"_s);
    document.sistema.Interfaz(24, row::outputs, u"MOTOR"_s);
    document.sistema.Interfaz(group::outputPorts, row::normalGroup, u"D"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    choose(*import, u"116F-E/S DIGITAL"_s, ImportMode::Complementa);
    open.sistema.Puertos(24, u"PORTD0_D0"_s);
    open.sistema.set({cell::usedOutputPorts.cell, cell::usedOutputPorts.row + 3}, u"D"_s);
    EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
    EXPECT_EQ(open.sistema.Interfaz(24, row::outputs), u"MOTOR");
    EXPECT_EQ(ofAllGroups(open.sistema, group::outputPorts), u"");
}

/// The page of the groups says, too, whom they serve.
TEST_F(Imports, KeepInServiceWhatTheProgramHas) {
    ProgramDocument document = other();
    document.sistema.set({group::display, row::normalGroup}, u"1"_s);
    document.sistema.set({group::converter, row::normalGroup}, u"1"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    for (const ImportMode mode : {ImportMode::Reemplaza, ImportMode::Complementa}) {
        std::optional<Import> import = Activaimportacion(path, bench.prompts);
        ASSERT_TRUE(import);
        choose(*import, u"293F-ESTRUCTURA"_s, mode);
        open = {};
        open.sistema.set({group::frequency, row::fastGroup}, u"1000"_s);
        open.sistema.set({group::converter, row::fastGroup}, u"1"_s);
        open.sistema.set({group::keypad, row::fastGroup}, u"1"_s);
        EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
        EXPECT_EQ(open.sistema[Cell(group::frequency, row::normalGroup)], u"100");
        for (const auto &[mark, fast] : {std::pair(group::converter, u"1"_s),
                                         {group::keypad, u"1"_s},
                                         {group::display, QString()}}) {
            EXPECT_EQ(open.sistema.Interfaz(mark, row::fastGroup), fast) << mark;
            EXPECT_EQ(open.sistema.Interfaz(mark, row::normalGroup), u"") << mark;
        }
    }
}

/// Its port would get a control pin, and its timer a channel that counts on another frequency.
TEST_F(Imports, DoNotMixTheSettingsOfAPeripheral) {
    constexpr Cell channel{timer::use1, row::timers + 1}, frequency{timer::frequency, channel.row};
    ProgramDocument document = other();
    document.sistema.set({group::serialPort, row::normalGroup}, u"3"_s);
    document.sistema.set(cell::serialControlPin, u"B3"_s);
    document.sistema.set(channel, u"2"_s);
    document.sistema.set(frequency, u"50"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    for (const bool isUsed : {false, true}) {
        std::optional<Import> import = Activaimportacion(path, bench.prompts);
        ASSERT_TRUE(import);
        choose(*import, u"234F-SERIAL SCI"_s, ImportMode::Complementa);
        choose(*import, u"2F2F-NUMERICO"_s, ImportMode::Complementa);
        open = {};
        open.sistema.set({group::frequency, row::normalGroup}, u"100"_s);
        if (isUsed) {
            open.sistema.set({group::serialPort, row::normalGroup}, u"7"_s);
            open.sistema.set(frequency, u"1000"_s);
        }
        EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
        EXPECT_EQ(open.sistema[cell::serialControlPin], isUsed ? QString() : u"B3"_s);
        EXPECT_EQ(open.sistema[channel], isUsed ? QString() : u"2"_s);
    }
}

/// The flag would no longer switch the scale of the converter.
TEST_F(Imports, BringTheOptionsOfAPeripheral) {
    ProgramDocument document = other();
    for (const int mark : {group::converter, group::display})
        document.sistema.set({mark, row::normalGroup}, u"1"_s);
    document.sistema.Interfaz(0, row::converter, u"PESO"_s);
    document.sistema.set(cell::scalingFlag, u"DE_FABRICA"_s);
    document.sistema.set(cell::displayLines, u"2"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    const struct {
        ImportMode mode;
        QString present, flag, lines; ///< in a program that uses both peripherals when it has some
    } cases[] = {{ImportMode::Reemplaza, {}, u"DE_FABRICA"_s, u"2"_s},
                 {ImportMode::Reemplaza, u"4"_s, u"DE_FABRICA"_s, u"2"_s},
                 {ImportMode::Complementa, {}, u"DE_FABRICA"_s, u"2"_s},
                 {ImportMode::Complementa, u"4"_s, u"4"_s, u"4"_s}};
    for (const auto &[mode, present, flag, lines] : cases) {
        std::optional<Import> import = Activaimportacion(path, bench.prompts);
        ASSERT_TRUE(import);
        choose(*import, u"272F-ANALOGOS"_s, mode);
        choose(*import, u"3B2F-DISPLAY"_s, mode);
        open = {};
        for (const int mark : {group::converter, group::display})
            open.sistema.set({mark, row::fastGroup}, present);
        for (const Cell option : {cell::scalingFlag, cell::displayLines})
            open.sistema.set(option, present);
        EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
        EXPECT_EQ(open.sistema[cell::scalingFlag], flag);
        EXPECT_EQ(open.sistema[cell::displayLines], lines);
    }
}

/// No group serves its port, which still has a rate.
TEST_F(Imports, ADisplayOnTheSerialPortKeepsItsRate) {
    ProgramDocument document = other();
    document.sistema.set({group::display, row::normalGroup}, u"1"_s);
    document.sistema.set(ChosenDisplay::lengthCell(DisplayType::Sci), u"8"_s);
    document.sistema.set(cell::serialRate, u"2400"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    choose(*import, u"234F-SERIAL SCI"_s, ImportMode::Reemplaza);
    EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
    EXPECT_EQ(open.sistema[cell::serialRate].left(4), u"2400");
}

/// In another form it counts its times otherwise, and a sequence without one never runs.
TEST_F(Imports, LeaveTheSequencesOfTheProgramTheirForms) {
    ProgramDocument document = other();
    document.sistema.set(cell::stateForms, u"S,N,N,N,N,N,N,N,"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    for (const auto &[own, forms] : {std::pair(u"PUERTA"_s, u"I,I,"_s), {u"MOTOR"_s, u"I,S,"_s}}) {
        std::optional<Import> import = Activaimportacion(path, bench.prompts);
        ASSERT_TRUE(import);
        choose(*import, u"066S_ABIERTA"_s, ImportMode::Sobreescribe);
        import->rows.append({.kind = ImportRow::Kind::Configuration,
                             .first = row::system,
                             .count = 2,
                             .mode = ImportMode::Reemplaza});
        open = {};
        open.sistema.set({group::sequences, row::fastGroup}, own);
        Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts);
        EXPECT_EQ(open.sistema[cell::stateForms].left(4), forms);
    }
}

/// The other program's button would start what is drawn here, and its delay would be another one.
TEST_F(Imports, TellWhichNamesMeanSomethingElseHere) {
    const auto constant = [](Sistema61 &sistema, int cell, const QString &name,
                             const QString &value) {
        sistema.Interfaz(cell, row::constants, name);
        sistema.Interfaz(cell, row::constants + 1, value);
    };
    ProgramDocument document = other();
    document.sistema.set({group::inputPorts, row::normalGroup}, u"D"_s);
    document.sistema.Interfaz(24, row::inputFalls, u"MARCHA"_s);
    document.sistema.Interfaz(25, row::inputFalls, u"PARO"_s);
    document.sistema.Interfaz(8, row::outputs, u"MOTOR"_s);
    constant(document.sistema, 0, u"SEGUNDOS"_s, u"5....[1 SEG.] / 3"_s);
    constant(document.sistema, 1, u"PIEZAS"_s, u"12"_s);
    for (Sistema61 *sistema : {&document.sistema, &open.sistema}) {
        const bool isOpen = sistema == &open.sistema;
        ASSERT_TRUE(Buscareemplazo(*sistema, SymbolArea::Definitions, {u"BASE"_s, u"$40"_s}));
        ASSERT_TRUE(Buscareemplazo(*sistema, SymbolArea::Definitions,
                                   {u"TOPE"_s, isOpen ? u"50"_s : u"5"_s}));
    }
    document.sistema.Interfaz(0, row::ramVariables, u"1: DATO"_s); // or the page is not offered
    ASSERT_TRUE(Buscareemplazo(document.sistema, SymbolArea::Vectors, {u"COLA"_s, u"20"_s}));
    const int table = user_table::rowOf(0);
    document.sistema.Interfaz(user_table::name, table, u"CURVA"_s);
    document.sistema.Interfaz(user_table::firstValue + 1, table, u"5"_s);
    document.sistema.Interfaz(user_table::name, table + 1, u"PASOS"_s);
    document.sistema.Interfaz(user_table::firstValue, table + 1, u"ABIERTA"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    choose(*import, u"116F-E/S DIGITAL"_s, ImportMode::Complementa);
    choose(*import, u"1F4F-CONSTANTES_A"_s, ImportMode::Complementa);
    choose(*import, u"534F-RAM_VECTORES"_s, ImportMode::Complementa);
    choose(*import, u"4D4F-DEFINICIONES"_s, ImportMode::Complementa);
    choose(*import, u"018F-T_FIJAS_B"_s, ImportMode::Complementa);
    open.sistema.Interfaz(16, row::inputFalls, u"MARCHA"_s);
    open.sistema.Interfaz(25, row::inputFalls, u"PARO"_s);
    open.sistema.Interfaz(1, row::flags, u"MOTOR"_s);
    constant(open.sistema, 4, u"SEGUNDOS"_s, u"5....[1 SEG.] / 4"_s);
    constant(open.sistema, 5, u"PIEZAS"_s, u"20"_s);
    ASSERT_TRUE(Buscareemplazo(open.sistema, SymbolArea::Vectors, {u"COLA"_s, u"8"_s}));
    open.sistema.Interfaz(user_table::name, table, u"CURVA"_s);
    open.sistema.set(sequenceNameCell(0), u"VALVULA"_s);
    open.sistema.Interface(0, 0, u"ABIERTA"_s);
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
    EXPECT_TRUE(bench.prompts.asked.last().endsWith(
        u"\nABIERTA, MARCHA, MOTOR, PIEZAS, COLA, CURVA, TOPE"));
}

/// A table would be read from a variable, and what is written into an array would go behind it.
TEST_F(Imports, TellWhichNamesAreAnotherKindOfThingHere) {
    const struct {
        Cell place;
        int page, rows;
    } kinds[] = {{{0, row::ramVariables}, row::ramVariables, 4},
                 {{1, row::flags}, row::flags, 4},
                 {{8, row::outputs}, row::inputLevels, 6},
                 {{0, row::constants}, row::constants, 4},
                 {{0, row::ramVectors}, row::ramVectors, 4},
                 {{user_table::name, user_table::rowOf(0)}, user_table::rowOf(0), 1},
                 {{0, row::flashVectors}, row::flashVectors, 4},
                 {routineName(0), row::fastGroup, 3},
                 {inRows(cell::firstClock, 3), row::system, 2}};
    const QString name = u"DOSIS"_s;
    QList<NamePlace> places{{{0, 0}, true}};
    for (const auto &kind : kinds)
        places += {kind.place};
    for (const auto &[place, page, rows] : kinds)
        for (const NamePlace &own : std::as_const(places)) {
            Import import{.other = {},
                          .rows = {{.kind = ImportRow::Kind::Configuration,
                                    .first = page,
                                    .count = rows,
                                    .mode = ImportMode::Complementa}}};
            import.other.sistema.set(place, name);
            open = {};
            setTextAt(open.sistema, own, name);
            bench.prompts.asked.clear();
            const bool isTold = own != NamePlace{place};
            if (isTold)
                bench.prompts.reply(Prompts::Answer::Ok);
            Procesaimportacion(import, open, bench.workbench.undo, bench.prompts);
            EXPECT_EQ(bench.prompts.asked.join(u'\n').endsWith(u"\nDOSIS"), isTold)
                << place.row << " is " << own.place.row;
        }
}

/// The corrected routine would stay behind.
TEST_F(Imports, TellWhichPartsKeepTheirOwnBlocks) {
    open = other();
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    choose(*import, u"130R_SUMAR"_s, ImportMode::Completa);
    choose(*import, u"066S_ABIERTA"_s, ImportMode::Completa);
    Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts);
    EXPECT_TRUE(bench.prompts.asked.isEmpty());

    open.programa.Main(Programa61::OperandValue,
                       open.programa.Mapa(Programa61::FirstRow, segment::routines), u"OTRO"_s);
    bench.prompts.reply(Prompts::Answer::Ok);
    Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts);
    EXPECT_TRUE(bench.prompts.asked.last().endsWith(u"\nSUMAR"));
}

TEST_F(Imports, FindTheClocksThatBlocksCountBy) {
    ProgramDocument document = other();
    document.sistema.set(inRows(cell::firstClock, 3), u"1 MIN."_s);
    document.sistema.Interfaz(0, row::constants, u"DEMORA"_s);
    document.sistema.Interfaz(0, row::constants + 1, u"2....[1 MIN.] / 4"_s);
    addBlock(document.programa, segment::routines, {.values = {u"4,CLOCK_"_s}});
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    open.sistema.set(inRows(cell::firstClock, 3), u"10 SEG."_s);
    open.sistema.set(inRows(cell::firstClock, 5), u"1 MIN."_s);
    choose(*import, u"130R_SUMAR"_s, ImportMode::Completa);
    choose(*import, u"1F4F-CONSTANTES_A"_s, ImportMode::Complementa);
    EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
    const int last = open.programa.Mapa(Programa61::LastRow, segment::routines);
    EXPECT_EQ(open.programa.Main(Programa61::OperandValue, last), u"6,CLOCK_");
    EXPECT_EQ(open.sistema.Interfaz(0, row::constants + 1), u"2....[1 MIN.] / 6");
}

using Clocks = QList<std::pair<QString, QString>>; ///< names and divisors, from the second one on

void setClocks(Sistema61 &sistema, const Clocks &clocks) {
    for (int at = 0; at < clocks.size(); ++at) {
        sistema.set(inRows(cell::firstClock, at + 1), clocks[at].first);
        sistema.set(inRows(cell::secondClockPeriod, at), clocks[at].second);
    }
}

TestBlock delay(const QString &time, const QString &count, const QString &output) {
    return {u"NDBKTFBN_"_s,
            {u"BE [VERDADERO]"_s, u"KE "_s + time, u"KT 3,CLOCK_"_s, u"FE "_s + count,
             u"BS "_s + output},
            8,
            u"_B___"_s};
}

/// Those of another program may stand in another order, be called otherwise, be too few or bear the
/// names of others. Its groups may have another pace.
TEST(ImportedClocks, LetTheBlocksCountAsLongAsBefore) {
    const struct {
        Clocks clocks;
        bool isUndone = false;
        int page = row::system, turns = 12;
    } cases[] = {{{{u"1 SEG."_s, u"6"_s}, {u"1 MIN."_s, u"60"_s}}},
                 {{{u"LENTO"_s, u"6"_s}, {u"MUY_LENTO"_s, u"60"_s}}, true},
                 {{{u"1/2 SEG."_s, u"3"_s}, {}}},
                 {{{u"1 SEG."_s, u"2"_s}, {u"LENTO"_s, u"3"_s}}},
                 {{{u"1 SEG."_s, u"2"_s}, {}}},
                 {{{u"PASO"_s, u"2"_s}, {u"1 SEG."_s, u"9"_s}}, false, row::fastGroup, 6}};
    for (const auto &[clocks, isUndone, page, turns] : cases) {
        SCOPED_TRACE(clocks.first().first.toStdString() + clocks.last().first.toStdString());
        ChipProgram program;
        const QString outputs = program.variable(u"SALIDAS"_s), first = program.variable(u"UNA"_s),
                      second = program.variable(u"OTRA"_s);
        program.set({{{0, row::flags}, outputs},
                     {{1, row::flags}, u"LUZ"_s},
                     {{2, row::flags}, u"BOMBA"_s},
                     {{0, row::constants}, u"ESPERA"_s},
                     {{0, row::constants + 1}, u"2....[1 SEG.] / 3"_s}});
        program.add(segment::normalTasks,
                    {delay(u"2"_s, first, u"LUZ"_s), delay(u"(ESPERA)"_s, second, u"BOMBA"_s)});
        Import import{.other = program.bench.workbench.open,
                      .rows = {{.kind = ImportRow::Kind::Configuration,
                                .first = page,
                                .count = page == row::system ? 2 : 3,
                                .mode = ImportMode::Reemplaza}}};
        setClocks(program.sistema, {{u"1/10 SEG."_s, u"2"_s}, {u"1 SEG."_s, u"3"_s}});
        setClocks(import.other.sistema, clocks);
        if (page == row::fastGroup)
            import.other.sistema.set({group::frequency, row::normalGroup}, u"50"_s);
        UndoRing undo;
        undo.push(ProgramSnapshot(program.programa, {}));
        EXPECT_TRUE(
            Procesaimportacion(import, program.bench.workbench.open, undo, program.bench.prompts));
        if (isUndone)
            Deshacer(program.programa, undo);

        Simulator simulator = program.run();
        const auto litAfter = [&](int more) {
            for (int turn = 0; turn < more; ++turn)
                simulator.runTo(u"CICLON_"_s);
            return simulator.byte(simulator.address(u"DAT00_"_s));
        };
        EXPECT_EQ(litAfter(turns * 3 / 4), 0);
        EXPECT_EQ(litAfter(turns / 2), 3);
    }
}

/// It finds room only on the next page of constants.
TEST(ImportedClocks, FollowAConstantToAnotherPage) {
    ChipProgram program;
    Sistema61 &sistema = program.sistema;
    Import import{.other = program.bench.workbench.open,
                  .rows = {{.kind = ImportRow::Kind::Configuration,
                            .first = row::constants,
                            .count = 4,
                            .mode = ImportMode::Complementa}}};
    setClocks(import.other.sistema, {{u"1/10 SEG."_s, u"2"_s}, {u"1 SEG."_s, u"3"_s}});
    ASSERT_TRUE(Buscareemplazo(import.other.sistema, SymbolArea::Constants,
                               {u"ESPERA"_s, u"2....[1 SEG.] / 3"_s}));
    setClocks(sistema, {{u"1 SEG."_s, u"6"_s}, {u"1 MIN."_s, u"60"_s}});
    for (const int own : {1, 2 * listLength}) {
        while (symbolsOf(sistema, SymbolArea::Constants).size() < own)
            ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Constants, {u"MIA"_s, u"8"_s}));
        Procesaimportacion(import, program.bench.workbench.open, program.bench.workbench.undo,
                           program.bench.prompts);
        const auto entry = findSymbol(sistema, SymbolArea::Constants, u"ESPERA"_s);
        ASSERT_EQ(entry, own);
        EXPECT_EQ(symbolAt(sistema, SymbolArea::Constants, *entry).companion, u"2....[1 SEG.] / 2");
        setSymbol(sistema, SymbolArea::Constants, *entry, {u"MIA"_s, u"8"_s});
    }
}

/// LARGO is a clock of both, and takes twice as long in the other one.
TEST(ImportedClocks, LetAConstantLastAsLongWhateverStoodInItsPlace) {
    ChipProgram program;
    ProgramDocument &open = program.bench.workbench.open;
    const auto add = [](Sistema61 &sistema, const QString &name, const QString &value) {
        ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Constants, {name, value}));
    };
    const auto valueOf = [&](const QString &name) {
        const auto entry = findSymbol(open.sistema, SymbolArea::Constants, name);
        return entry ? symbolAt(open.sistema, SymbolArea::Constants, *entry).companion : QString();
    };
    setClocks(open.sistema, {{u"CORTO"_s, u"2"_s}, {u"LARGO"_s, u"10"_s}});
    add(open.sistema, u"ESPERA"_s, u"2....[LARGO] / 3"_s);
    Import import{.other = open,
                  .rows = {{.kind = ImportRow::Kind::Configuration,
                            .first = row::constants,
                            .count = 4,
                            .mode = ImportMode::Reemplaza}}};
    setClocks(import.other.sistema, {{u"CORTO"_s, u"2"_s}, {u"LARGO"_s, u"20"_s}});
    Procesaimportacion(import, open, program.bench.workbench.undo, program.bench.prompts);
    const QString longer = valueOf(u"ESPERA"_s);
    EXPECT_TRUE(longer.endsWith(u"SEG] / 4")) << longer.toStdString();
    EXPECT_DOUBLE_EQ(CountedClock::in(longer, open.sistema).seconds,
                     secondsOfClock(import.other.sistema, 3));

    import.rows.first().mode = ImportMode::Complementa; // and is told nothing: it is as long
    Procesaimportacion(import, open, program.bench.workbench.undo, program.bench.prompts);
    EXPECT_EQ(valueOf(u"ESPERA"_s), longer);
    EXPECT_TRUE(program.bench.prompts.asked.isEmpty());
}

/// Each divides the one before it.
TEST(ImportedClocks, ComeOnlyWhereTheyAreAsLong) {
    const std::pair<Clocks, QString> cases[] = {
        {{{u"1/10 SEG."_s, u"10"_s}, {u"1 SEG."_s, u"10"_s}, {u"1 MIN."_s, u"60"_s}}, u"1 MIN."_s},
        {{{u"1 SEG."_s, u"100"_s}, {u"1 MIN."_s, u"60"_s}, {u"1 HORA"_s, u"60"_s}}, {}}};
    for (const auto &[clocks, fourth] : cases) {
        ChipProgram program;
        ProgramDocument &open = program.bench.workbench.open;
        Import import{.other = open,
                      .rows = {{.kind = ImportRow::Kind::Configuration,
                                .first = row::system,
                                .count = 2,
                                .mode = ImportMode::Complementa}}};
        setClocks(import.other.sistema, clocks);
        EXPECT_TRUE(
            Procesaimportacion(import, open, program.bench.workbench.undo, program.bench.prompts));
        EXPECT_EQ(open.sistema[inRows(cell::firstClock, 3)], fourth);
        EXPECT_EQ(open.sistema[inRows(cell::secondClockPeriod, 2)].isEmpty(), fourth.isEmpty());
    }
}

/// Blocks that read the bit of a clock have its name.
TEST(ImportedClocks, TellWhichOnesTakeAnotherTime) {
    for (const ImportRow &row : {ImportRow{.kind = ImportRow::Kind::Configuration,
                                .first = row::system,
                                .count = 2,
                                .mode = ImportMode::Reemplaza},
                                 ImportRow{.kind = ImportRow::Kind::Configuration,
                                 .first = row::constants,
                                 .count = 4,
                                 .mode = ImportMode::Complementa},
                                 ImportRow{.kind = ImportRow::Kind::Routine,
                                 .name = u"MIDE"_s,
                                 .first = segment::routines,
                                 .mode = ImportMode::Completa}}) {
        ChipProgram program;
        ProgramDocument &open = program.bench.workbench.open;
        setClocks(open.sistema, {{u"LENTO"_s, u"5"_s}});
        open.sistema.Interfaz(0, row::constants, u"LENTO"_s);
        open.sistema.Interfaz(0, row::constants + 1, u"2....[LENTO] / 2"_s);
        Import import{.other = open, .rows = {row}};
        setClocks(import.other.sistema, {{u"LENTO"_s, u"20"_s}});
        const QStringList read{u"[LENTO]"_s, u"[CONTADOR_LENTO]"_s};
        addBlock(import.other.programa, segment::routines, {.values = read});
        addBlock(open.programa, segment::normalTasks, {.values = read});
        program.bench.prompts.reply(Prompts::Answer::Ok);
        Procesaimportacion(import, open, program.bench.workbench.undo, program.bench.prompts);
        ASSERT_EQ(program.bench.prompts.asked.size(), 1) << row.first;
        EXPECT_TRUE(program.bench.prompts.asked.last().contains(u"\nLENTO"));
        EXPECT_EQ(program.bench.prompts.asked.last().contains(u"CONTADOR_LENTO"),
                  row.first != row::constants);
    }
}

/// A task that compares with 12 volts would compare with a reading of 12.
TEST(ImportedBlocks, TellWhichMeasuresHaveAnotherScale) {
    const ConverterChannel volts{.variable = u"VOLTIOS"_s,
                                 .measuredHigh = u"255"_s,
                                 .measuredLow = u"0"_s,
                                 .presentedHigh = u"20"_s,
                                 .presentedLow = u"0"_s};
    ConverterChannel calibrated = volts, readings = volts, fromFlash = volts;
    calibrated.measuredHigh = u"250"_s;
    calibrated.measuredLow = u"2"_s;
    readings.presentedHigh = u"255"_s;
    fromFlash.flashField = u"PUNTOS"_s;
    const struct {
        ConverterChannel channel;
        QString points;
        bool isTold;
    } cases[] = {{calibrated, {}, false},
                 {readings, {}, true},
                 {fromFlash, uR"(8:\00\FA\00\02\00\14\00\00)"_s, false},
                 {fromFlash, uR"(8:\00\FF\00\00\00\C8\00\00)"_s, true},
                 {fromFlash, uR"(8:\FF\FF\FF\FF\00\C8\00\00)"_s, false},
                 {fromFlash, u"8:"_s, false}};
    for (const auto &[channel, points, isTold] : cases) {
        ChipProgram program;
        ProgramDocument &open = program.bench.workbench.open;
        const ImportRow routine{.kind = ImportRow::Kind::Routine,
                                .name = u"VIGILA"_s,
                                .first = segment::routines,
                                .mode = ImportMode::Completa};
        Import import{.other = open, .rows = {routine}};
        setConverterChannel(import.other.sistema, 0, volts);
        setConverterChannel(open.sistema, 3, channel); // on another pin
        setSymbol(open.sistema, SymbolArea::Flash, 0, {u"PUNTOS"_s, points});
        addBlock(import.other.programa, segment::routines, {.values = {u"VOLTIOS"_s, u"12"_s}});
        if (isTold)
            program.bench.prompts.reply(Prompts::Answer::Ok);
        Procesaimportacion(import, open, program.bench.workbench.undo, program.bench.prompts);
        EXPECT_EQ(program.bench.prompts.asked.join(u'\n').endsWith(u"\nVOLTIOS"), isTold)
            << points.toStdString();
    }
}

/// One of both programs saves its variables, or both do.
TEST(ImportedBlocks, TellWhetherASavedMotorStartsAgain) {
    for (const auto &[ownSaves, othersSave] :
         {std::pair(true, false), {false, true}, {true, true}}) {
        ServiceProgram program;
        ProgramDocument &open = program.bench.workbench.open;
        Import import{.other = open,
                      .rows = {{.kind = ImportRow::Kind::Routine,
                                .name = u"ARRANCA"_s,
                                .first = segment::routines,
                                .mode = ImportMode::Completa}}};
        const PlacedBlock saving{.values = {{}, u"[RUTINA_BACKUP]"_s}},
            plain{.values = {u"MARCHA"_s}};
        addBlock(open.programa, segment::normalTasks, ownSaves ? saving : plain);
        addBlock(import.other.programa, segment::routines, othersSave ? saving : plain);
        const bool isTold = ownSaves != othersSave;
        if (isTold)
            program.bench.prompts.reply(Prompts::Answer::Ok);
        Procesaimportacion(import, open, program.bench.workbench.undo, program.bench.prompts);
        EXPECT_EQ(program.bench.prompts.asked.join(u'\n').contains(u"un Motor Podría"), isTold);
    }
}

/// What the user is told of the imported blocks; he may not be told anything.
QString notesOn(ChipProgram &program, Import &import, bool areExpected) {
    auto &prompts = program.bench.prompts;
    if (areExpected)
        prompts.reply(Prompts::Answer::Ok);
    Procesaimportacion(import, program.bench.workbench.open, program.bench.workbench.undo, prompts);
    EXPECT_EQ(!prompts.asked.isEmpty(), areExpected);
    return prompts.asked.join(u'\n');
}

/// A block that switches all lamps of a port would start a motor there.
TEST(ImportedBlocks, TellWhichWholePortsHaveOtherPins) {
    const Cell third{pinCell::d0 + 2, row::outputs}, fourth{pinCell::d0 + 3, row::outputs};
    const struct {
        QString own, operand, told;
    } cases[] = {{u"MOTOR"_s, u"[SALIDA_D]"_s, u"\n[SALIDA_D]: con MOTOR, sin LUZ en D2"_s},
                 {{}, u"[SALIDA_D]"_s, u"\n[SALIDA_D]: sin LUZ en D2"_s},
                 {u"LUZ"_s, u"[SALIDA_D]"_s, {}},
                 {u"MOTOR"_s, u"[SALIDA_A]"_s, {}}};
    for (const auto &[own, operand, told] : cases) {
        ServiceProgram program({{fourth, u"SIRENA"_s}});
        ProgramDocument &open = program.bench.workbench.open;
        Import import{.other = open,
                      .rows = {{.kind = ImportRow::Kind::Routine,
                                .name = u"ALUMBRA"_s,
                                .first = segment::routines,
                                .mode = ImportMode::Completa}}};
        import.other.sistema.set(third, u"LUZ"_s);
        open.sistema.set(third, own);
        addBlock(import.other.programa, segment::routines, {.values = {operand}});
        EXPECT_TRUE(notesOn(program, import, !told.isEmpty()).endsWith(told)) << told.toStdString();
    }
}

/// His button for all lights would start the pump, whether or not the new blocks have such a
/// button.
TEST(ImportedBlocks, TellWhichWholePortsOfTheProgramGetPins) {
    const Cell third{pinCell::d0 + 2, row::outputs};
    for (const auto &[before, isTold] :
         {std::pair(QString(), true), {u"LUZ"_s, true}, {u"BOMBA"_s, false}})
        for (const QString &operand : {u"[SALIDA_D]"_s, u"BOMBA"_s}) {
            ServiceProgram program;
            ProgramDocument &open = program.bench.workbench.open;
            Import import{.other = open,
                          .rows = {{.kind = ImportRow::Kind::Configuration,
                                    .first = row::outputs,
                                    .count = 1,
                                    .mode = ImportMode::Reemplaza},
                                   {.kind = ImportRow::Kind::Routine,
                                    .name = u"BOMBEA"_s,
                                    .first = segment::routines,
                                    .mode = ImportMode::Completa}}};
            open.sistema.set(third, before);
            import.other.sistema.set(third, u"BOMBA"_s);
            addBlock(open.programa, segment::normalTasks, {.values = {u"255"_s, u"[SALIDA_D]"_s}});
            addBlock(import.other.programa, segment::routines, {.values = {operand}});
            EXPECT_EQ(notesOn(program, import, isTold).contains(u"[SALIDA_D]: con BOMBA"), isTold)
                << before << ' ' << operand;
        }
}

/// The blocks come from a program with other settings, or the settings come to the blocks.
TEST(ImportedBlocks, TellWhatAResetAPortOrAKeypadDoesToThemHere) {
    const struct {
        Cell setting;
        QString theirs, own, told;
    } cases[] = {
        {cell::integrityBytes, {}, u"8"_s, u"un Motor Podría Arrancar Solo"_s},
        {cell::integrityBytes, u"L"_s, {}, u"Un Reinicio Borra las Variables"_s},
        {cell::integrityBytes, u"8"_s, u"P"_s, {}},
        {cell::filteredFastPorts, {}, u"D"_s, u"\nCAUDAL_R"_s},
        {cell::filteredNormalPorts, {}, u"D"_s, u"\nCAUDAL_N"_s},
        {cell::filteredNormalPorts, u"D"_s, {}, u"\nCAUDAL_N"_s},
        {cell::filteredNormalPorts, u"D"_s, u"AD"_s, {}},
        {cell::filteredFastPorts, {}, u"A"_s, {}},
        {cell::sharedPorts, u"D"_s, {}, u"Puertos Compartidos, en la Página RECURSOS:\nTECLA_N"_s},
        {cell::sharedPorts, {}, u"D"_s, {}},
        {cell::keyCodes, u"01,00"_s, {}, u"\nCODIGO"_s},
        {cell::keyCodes, plainKeyCodes, {}, {}},
        {cell::keyCode, u"CODIGO"_s, u"OTRO"_s, u"\nCODIGO"_s},
        {{group::outputPorts, row::fastGroup}, u"D"_s, {}, u"\nBOMBA"_s},
        {{group::outputPorts, row::fastGroup}, {}, u"D"_s, {}}};
    for (const auto &[setting, theirs, own, told] : cases)
        for (const bool doBlocksCome : {true, false}) {
            if (!doBlocksCome && isGroupRow(setting.row))
                continue; // its page leaves the ports where they are
            ServiceProgram program({{{pinCell::d0, row::inputFalls}, u"CAUDAL"_s},
                                    {{pinCell::d0 + 1, row::outputs}, u"BOMBA"_s},
                                    {{pinCell::d0 + 2, row::outputs}, u"LUZ"_s},
                                    {{pinCell::d0 + 2, row::inputLevels}, u"TECLA"_s},
                                    {{group::frequency, row::normalGroup}, u"100"_s},
                                    {{group::inputPorts, row::fastGroup}, u"D"_s},
                                    {{group::inputPorts, row::normalGroup}, u"D"_s},
                                    {{group::outputPorts, row::normalGroup}, u"D"_s},
                                    {{group::keypad, row::normalGroup}, u"1"_s},
                                    {cell::keyCode, u"CODIGO"_s},
                                    {{20, row::ramVariables}, u"CODIGO"_s}});
            ProgramDocument &open = program.bench.workbench.open;
            const ImportRow routine{.kind = ImportRow::Kind::Routine,
                                    .name = u"CUENTA"_s,
                                    .first = segment::routines,
                                    .mode = ImportMode::Completa},
                page{.kind = ImportRow::Kind::Configuration,
                     .first = setting.row,
                     .count = 1,
                     .mode = ImportMode::Reemplaza};
            Import import{.other = open, .rows = {doBlocksCome ? routine : page}};
            import.other.sistema.set(setting, doBlocksCome ? theirs : own);
            open.sistema.set(setting, doBlocksCome ? own : theirs);
            addBlock(
                (doBlocksCome ? import.other : open).programa, segment::routines,
                {.values = {u"CAUDAL_N"_s, u"CAUDAL_R"_s, u"BOMBA"_s, u"TECLA_N"_s, u"CODIGO"_s}});
            EXPECT_TRUE(notesOn(program, import, !told.isEmpty()).contains(told))
                << told.toStdString() << doBlocksCome;
        }
}

/// A motor would run at full speed with the counts of half of it.
TEST(ImportedTimers, BringTheChannelsWhoseCountsMeanTheSame) {
    const auto paced = [](const QString &frequency, const QString &divider) {
        return timerAt(2, frequency, divider);
    };
    const Settings pulses = channelAs(2, 1, Channel::Pwm), none{{timerCell(timer::use1, 2), {}}},
                   toggled = channelAs(2, 1, Channel::Toggle),
                   task = fastTaskOn(2, 2, u"08:0040:000125:004915"_s);
    const struct {
        Settings own, other, result;
        bool isTold;
    } cases[] = {{paced(u"100"_s, u"1"_s), paced(u"100"_s, {}) + pulses, pulses, false},
                 {paced(u"100"_s, u"64"_s), paced(u"100"_s, u"1"_s) + pulses, none, true},
                 {paced(u"1000"_s, u"1"_s) + pulses, paced(u"100"_s, u"1"_s) + pulses,
                  paced(u"1000"_s, u"1"_s), true},
                 {paced(u"1"_s, u"64"_s), paced(u"1"_s, u"4"_s) + toggled, none, true},
                 {paced(u"1"_s, u"64"_s), paced(u"1"_s, u"4"_s) + toggled + task, toggled, true},
                 {paced({}, u"64"_s), paced(u"100"_s, u"8"_s) + pulses,
                  paced(u"100"_s, u"8"_s) + pulses, false},
                 {paced(u"1"_s, u"1"_s) + toggled, paced(u"1"_s, u"1"_s) + pulses,
                  toggled + Settings{{timerCell(timer::togglesAtOverflow1, 2), {}}}, true}};
    for (const auto &[own, other, result, isTold] : cases) {
        ServiceProgram program;
        ProgramDocument &open = program.bench.workbench.open;
        Import import{.other = open,
                      .rows = {{.kind = ImportRow::Kind::Configuration,
                                .first = row::timers,
                                .count = 2,
                                .mode = ImportMode::Complementa},
                               {.kind = ImportRow::Kind::Routine,
                                .name = u"REGULA"_s,
                                .first = segment::routines,
                                .mode = ImportMode::Completa}}};
        program.set(own);
        for (const auto &[place, text] : other)
            import.other.sistema.set(place, text);
        addBlock(import.other.programa, segment::routines, {.values = {u"[TIM2_CANAL1H]"_s}});
        if (isTold)
            program.bench.prompts.reply(Prompts::Answer::Ok);
        Procesaimportacion(import, open, program.bench.workbench.undo, program.bench.prompts);
        for (const auto &[place, text] : result)
            EXPECT_EQ(open.sistema[place], text) << place.cell;
        EXPECT_EQ(program.bench.prompts.asked.join(u'|').endsWith(u"\nTIM2_CANAL1H"), isTold);
    }
}

/// The lamp that this program dims would get another brightness.
TEST(ImportedTimers, TellWhoseCountsTheyHaveChanged) {
    ServiceProgram program(timerAt(2, u"100"_s) + channelAs(2, 0, Channel::Pwm));
    ProgramDocument &open = program.bench.workbench.open;
    Import import{.other = open,
                  .rows = {{.kind = ImportRow::Kind::Configuration,
                            .first = row::timers,
                            .count = 2,
                            .mode = ImportMode::Reemplaza}}};
    import.other.sistema.set(timerCell(timer::prescaler, 2), u"8"_s);
    addBlock(open.programa, segment::normalTasks, {.values = {u"[TIM2_CANAL0H]"_s}});
    program.bench.prompts.reply(Prompts::Answer::Ok);
    Procesaimportacion(import, open, program.bench.workbench.undo, program.bench.prompts);
    EXPECT_TRUE(program.bench.prompts.asked.join(u'|').endsWith(u"\nTIM2_CANAL0H"));
}

TEST_F(Imports, AnAdjustmentStaysWithItsName) {
    const auto name = [](Sistema61 &sistema, Cell first, const QStringList &names) {
        for (int at = 0; at < names.size(); ++at)
            sistema.set(first.row == row::romTables ? Cell{0, first.row + at} : inRows(first, at),
                        names[at]);
    };
    constexpr Cell constants{0, row::constants}, vectors{0, row::flashVectors},
        tables{0, row::romTables}, moreTables{0, row::moreRomTables}, marks{1, row::adjustments};
    Import import;
    name(open.sistema, constants, {u"MAX"_s, u"MIN"_s});
    name(import.other.sistema, constants, {u"NUEVA"_s, u"MAX"_s});
    name(open.sistema, vectors, {u"SERIE"_s});
    name(import.other.sistema, vectors, {u"LOTE"_s, u"SERIE"_s});
    name(open.sistema, tables, {u"RAMPA"_s, u"CURVA"_s});
    name(import.other.sistema, tables, {u"PASOS"_s, u"RAMPA"_s});
    name(import.other.sistema, moreTables, {u"CURVA"_s});
    name(open.sistema, marks,
         {u"<KV:02031>menor"_s, u"<KV:01031>mayor"_s, u"<FL:01049>serie"_s, u"<RV:05001>punto"_s,
          u"<RT:00002>curva"_s});
    for (const Cell &page : {constants, vectors, tables, moreTables})
        import.rows.append({.kind = ImportRow::Kind::Configuration,
                            .first = page.row,
                            .count = 4,
                            .mode = ImportMode::Reemplaza});
    EXPECT_TRUE(Procesaimportacion(import, open, bench.workbench.undo, bench.prompts));
    QStringList left;
    for (int slot = 0; slot < 5; ++slot)
        left += open.sistema[inRows(marks, slot)];
    EXPECT_EQ(left, QStringList({u"<KV:02031>mayor"_s,
                                 u"<FL:02049>serie"_s,
                                 u"<RV:05002>punto"_s,
                                 u"<RT:00091>curva"_s,
                                 {}}));
}

/// It begins in its first state, and that may have nothing to do.
TEST_F(Imports, BringTheStateInWhichASequenceRests) {
    ProgramDocument document = other();
    document.sistema.Interface(0, 0, u"REPOSO"_s);
    document.sistema.Interface(1, 0, u"ABRIENDO"_s);
    addRows(document.programa, segment::firstState(0), -1);
    addRows(document.programa, segment::firstState(0) + 1, 1);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    Seleccionaimportacion(*import, rowOf(*import, u"ESTADOS   ."_s));
    EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
    EXPECT_EQ(open.sistema.Interface(0, 0), u"REPOSO");
    EXPECT_EQ(open.sistema.Interface(1, 0), u"ABRIENDO");
    EXPECT_EQ(rows(segment::firstState(0) + 1), 1);

    addBlock(open.programa, segment::firstState(0), {}); // what there is to do here stays
    choose(*import, u"066S_REPOSO"_s, ImportMode::Sobreescribe);
    EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
    EXPECT_EQ(rows(segment::firstState(0)), 1);
}

/// Whoever runs one of them would run the other.
TEST_F(Imports, TellASequenceFromAnotherOneOfItsName) {
    ProgramDocument document = other();
    document.sistema.Interface(1, 0, u"CERRADA"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    choose(*import, u"066S_ABIERTA"_s, ImportMode::Completa);
    const auto toldOf = [&](const QStringList &states) {
        open = {};
        open.sistema.set(sequenceNameCell(0), u"PUERTA"_s);
        for (int state = 0; state < states.size(); ++state)
            open.sistema.Interface(state, 0, states[state]);
        bench.prompts.asked.clear();
        EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
        QStringList things;
        for (const QString &text : std::as_const(bench.prompts.asked))
            things += text.section(u'\n', -1);
        return things.join(u'|');
    };
    bench.prompts.reply(Prompts::Answer::Ok);
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(toldOf({u"SUBIENDO"_s, u"BAJANDO"_s}),
              u"PUERTA|PUERTA: en SUBIENDO, y no en ABIERTA");
    EXPECT_EQ(toldOf({u"ABIERTA"_s, u"CERRADA"_s, u"TRABADA"_s}), u"") << "a later version";
    EXPECT_EQ(toldOf({}), u"");
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(toldOf({u"CERRADA"_s}), u"PUERTA: en CERRADA, y no en ABIERTA");
}

/// The suffix of a state tells it from those of the other sequences.
TEST_F(Imports, LetEachSequenceHaveTheSameStates) {
    ProgramDocument document = other();
    document.sistema.set(sequenceNameCell(0), u"PUERTA_SEC_1"_s);
    document.sistema.Interface(0, 0, u"REPOSO_SEC_1"_s);
    document.sistema.set(stateCallsOf(0), u"1"_s);
    const QStringList theirs{u"[INICIO_PUERTA_SEC_1]"_s, u"[PUERTA_SEC_1]"_s, u"REPOSO_SEC_1"_s,
                             u"[<ESTD_ANTERIOR_1>]"_s},
        ours{u"[INICIO_PUERTA_SEC_2]"_s, u"[PUERTA_SEC_2]"_s, u"REPOSO_SEC_2"_s,
             u"[<ESTD_ANTERIOR_2>]"_s};
    for (const int segment : {segment::firstState(0) + 0, segment::routines + 0})
        addBlock(document.programa, segment, {.instruction = u"CCBMMNNN_"_s, .values = theirs});
    const Cell value{user_table::firstValue, user_table::rowInOrder(0)};
    document.sistema.Interfaz(user_table::name, value.row, u"PASOS"_s);
    document.sistema.set(value, u"REPOSO_SEC_1"_s);
    for (Sistema61 *sistema : {&document.sistema, &open.sistema})
        sistema->set(cell::stateStartPrefix, u"INICIO"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));

    open.sistema.set(sequenceNameCell(0), u"BOMBA_SEC_1"_s);
    open.sistema.Interface(0, 0, u"REPOSO_SEC_1"_s);
    addBlock(open.programa, segment::firstState(0), {});
    for (int time = 0; time < 2; ++time) { // what is there is replaced
        std::optional<Import> import = Activaimportacion(path, bench.prompts);
        ASSERT_TRUE(import);
        choose(*import, u"066S_REPOSO_SEC_1"_s, ImportMode::Sobreescribe);
        choose(*import, u"130R_SUMAR"_s, ImportMode::Sobreescribe);
        choose(*import, u"098F-T_FIJAS_A"_s, ImportMode::Complementa);
        EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
        EXPECT_TRUE(bench.prompts.asked.isEmpty());
        EXPECT_EQ(open.sistema[value], u"REPOSO_SEC_2");
        EXPECT_EQ(open.sistema[sequenceNameCell(1)], u"PUERTA_SEC_2");
        EXPECT_EQ(open.sistema[sequenceNameCell(2)], u"");
        EXPECT_EQ(open.sistema.Interface(0, 1), u"REPOSO_SEC_2");
        EXPECT_EQ(open.sistema.Interface(1, 1), u"");
        EXPECT_EQ(open.sistema[stateCallsOf(1)], u"1");
        for (const int segment : {segment::firstState(1) + 0, segment::routines + 0}) {
            const int row = open.programa.Mapa(Programa61::LastRow, segment);
            EXPECT_EQ(open.programa.Arrmain().cellsOf(row).mid(Programa61::OperandValue, 4), ours);
        }
    }
}

/// A block calls a format by its number, and shows the one that it showed.
TEST_F(Imports, BringTheFormatsOfTheDisplayThatBlocksShow) {
    ProgramDocument document = other();
    const QStringList theirs{u"PESO (###)"_s, u"LISTO"_s, u"LLENO"_s};
    for (int format = 0; format < theirs.size(); ++format)
        document.sistema.set(formatCell(format), theirs[format]);
    document.sistema.Interfaz(0, row::ramVariables, u"1: PLANT02_"_s); // a plant of the user's
    for (const QString &shown : {u"[01] LISTO"_s, u"[02] LLENO"_s, u"PLANT02_"_s})
        addBlock(document.programa, segment::routines + 1,
                 {.instruction = u"VSBONNNN_"_s, .values = {{}, shown}});
    document.sistema.set(routineName(1), u"MUESTRA"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    open.sistema.set(formatCell(0), u"LLENO"_s);
    open.sistema.set(formatCell(1), u"VACIO"_s);

    choose(*import, u"131R_MUESTRA"_s, ImportMode::Completa);
    EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
    const int first = open.programa.Mapa(Programa61::FirstRow, segment::routines);
    EXPECT_EQ(open.programa.Main(Programa61::OperandValue + 1, first), u"[02] LISTO");
    EXPECT_EQ(open.programa.Main(Programa61::OperandValue + 1, first + 1), u"[00] LLENO");
    EXPECT_EQ(open.programa.Main(Programa61::OperandValue + 1, first + 2), u"PLANT02_");
    EXPECT_EQ(open.sistema[formatCell(1)], u"VACIO");
    EXPECT_EQ(open.sistema[formatCell(2)], u"LISTO");
}

TEST_F(Imports, BringTheTextsThatSettingsAndRoutinesName) {
    const int table = user_table::rowInOrder(0);
    ProgramDocument document = other();
    const QStringList theirs{u"PESO (###)"_s, u"LISTO"_s, u"LLENO"_s};
    for (int format = 0; format < theirs.size(); ++format)
        document.sistema.set(formatCell(format), theirs[format]);
    document.sistema.set({group::display, row::normalGroup}, u"1"_s);
    for (const auto &[cell, text] : {std::pair{user_table::name, u"TEXTOS"_s},
                                     {user_table::firstValue, u"PLANT01_"_s},
                                     {user_table::firstValue + 1, u"[FORMATO_2]"_s},
                                     {user_table::firstValue + 2, u"PLANT01_N"_s}, // a button
                                     {user_table::width, u"16 Bits"_s}})
        document.sistema.Interfaz(cell, table, text);
    const std::pair<SymbolArea, QString> named[]{{SymbolArea::Constants, u"AVISO"_s},
                                                 {SymbolArea::Definitions, u"ROTULO"_s}};
    for (const auto &[area, name] : named)
        setSymbol(document.sistema, area, 0, {name, u"PLANT02_"_s});
    document.programa.Rutinas = u"LEE:\tLDA\tPLANT02_"_s;
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);

    const struct {
        ImportMode tables, formats;
        QString values, text, texts;
    } cases[] = {
        {ImportMode::Complementa, ImportMode::None, u"PLANT02_ [FORMATO_0] PLANT01_N"_s,
         u"PLANT00_"_s, u"LLENO VACIO LISTO"_s},
        {ImportMode::Reemplaza, ImportMode::Reemplaza, u"PLANT01_ [FORMATO_2] PLANT01_N"_s,
         u"PLANT02_"_s, u"PESO (###) LISTO LLENO"_s},
    };
    for (const auto &[tables, formats, values, text, texts] : cases) {
        open = {};
        open.sistema.set({group::display, row::normalGroup}, u"1"_s);
        open.sistema.set(formatCell(0), u"LLENO"_s);
        open.sistema.set(formatCell(1), u"VACIO"_s);
        choose(*import, u"098F-T_FIJAS_A"_s, tables);
        choose(*import, u"1F4F-CONSTANTES_A"_s, tables);
        choose(*import, u"4D4F-DEFINICIONES"_s, tables);
        choose(*import, u"414F-FORMATOS"_s, formats);
        choose(*import, u"333D=RUTINAS_ASM"_s, ImportMode::Reemplaza);
        for (int time = 0; time < 2; ++time) { // the second one finds them there
            EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
            const auto cellsFrom = [&](Cell place, int count) {
                QStringList cells;
                for (int cell = 0; cell < count; ++cell)
                    cells += open.sistema.Interfaz(place.cell + cell, place.row);
                return cells.join(u' ');
            };
            EXPECT_EQ(cellsFrom({user_table::firstValue, table}, 3), values);
            EXPECT_EQ(cellsFrom(formatCell(0), 3), texts);
            for (const auto &[area, name] : named) {
                const auto own = findSymbol(open.sistema, area, name);
                ASSERT_TRUE(own);
                EXPECT_EQ(symbolAt(open.sistema, area, *own).companion, text);
            }
            EXPECT_EQ(open.programa.Rutinas, u"LEE:\tLDA\t"_s + text);
        }
        EXPECT_TRUE(bench.prompts.messages.isEmpty()) << "nothing is something else here";
    }
}

/// They are called by their numbers, so they come together or not at all.
TEST_F(Imports, BringTheDataSheetsWithTheirTexts) {
    const auto sheets = [](Sistema61 &sistema, const QStringList &entries) {
        for (int entry = 0; entry < entries.size(); ++entry)
            sistema.set(inRows(cell::dataSheet, entry), entries[entry]);
    };
    const QStringList own{u"00PLANT00_"_s}, theirs{u"01PLANT00_"_s, u"DFPESO"_s, u"00PLANT01_"_s},
        asOwn{u"01PLANT01_"_s, u"DFPESO"_s, u"00PLANT00_"_s};
    ProgramDocument document = other();
    document.sistema.set({group::display, row::normalGroup}, u"2"_s);
    document.sistema.set(formatCell(0), u"PESO (###)"_s);
    document.sistema.set(formatCell(1), u"LISTO"_s);
    sheets(document.sistema, theirs);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    for (const auto &[present, mode, expected] :
         {std::tuple(QStringList(), ImportMode::Complementa, asOwn),
          {own, ImportMode::Complementa, own},
          {own, ImportMode::Reemplaza, asOwn}}) {
        open = {};
        open.sistema.set(formatCell(0), u"LISTO"_s);
        sheets(open.sistema, present);
        choose(*import, u"6F8F-PLANILLAS"_s, mode);
        EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
        for (int entry = 0; entry < 4; ++entry)
            EXPECT_EQ(open.sistema[inRows(cell::dataSheet, entry)], expected.value(entry));
    }
}

TEST_F(Imports, TellWhichDevicesTheProgramHasOtherwise) {
    const QString end = u"[[FIN_DISPOSITIVOS]]"_s;
    ProgramDocument document = other();
    document.programa.Devices = u"[[A]]\r\n\tINC\r\n[[B]]\r\n\tINC\r\n[[C]]\r\n\tINC\r\n"_s + end;
    addBlock(document.programa, segment::routines,
             {.instruction = u"MEAXNNNN_"_s, .values = {{}, u"[[B]]"_s}});
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    const struct {
        const char *row;
        ImportMode mode;
        QStringList told;
    } cases[] = {{"130R_SUMAR", ImportMode::Completa, {u"[[B]]"_s}},
                 {"222D=DISPOSITIVOS", ImportMode::Adiciona, {u"[[A]]"_s, u"[[B]]"_s}},
                 {"222D=DISPOSITIVOS", ImportMode::Reemplaza, {}}};
    for (const auto &[row, mode, told] : cases) {
        std::optional<Import> import = Activaimportacion(path, bench.prompts);
        ASSERT_TRUE(import);
        open = {};
        open.programa.Devices = u"[[A]]\r\n\tDEC\r\n[[B]]\r\n\tDEC\r\n"_s + end;
        choose(*import, QString::fromLatin1(row), mode);
        bench.prompts.asked.clear();
        for (qsizetype i = 0; i < told.size(); ++i)
            bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts).isWhole,
                  told.isEmpty());
        ASSERT_EQ(bench.prompts.asked.size(), told.size());
        for (qsizetype i = 0; i < told.size(); ++i)
            EXPECT_TRUE(bench.prompts.asked[i].contains(told[i]));
    }
}

TEST_F(Imports, TakeTheHardwareOnlyOfTheSameChip) {
    other();
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    import->other.sistema.set(cell::chipLibrary, u"ZVP32SYS"_s);
    import->other.sistema.set(cell::oscillator, u"4915200"_s);
    choose(*import, u"372F-ESQUEMA"_s, ImportMode::Reemplaza);

    open.sistema.set(cell::chipLibrary, u"ZVX99SYS"_s);
    bench.prompts.reply(Prompts::Answer::Ok);
    Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts);
    EXPECT_THAT(bench.prompts.asked.last().toStdString(), testing::HasSubstr("ESQUEMA"));
    EXPECT_EQ(open.sistema[cell::chipLibrary], u"ZVX99SYS");

    open.sistema.set(cell::chipLibrary, u"zvp32sys"_s);
    Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts);
    EXPECT_EQ(open.sistema[cell::oscillator], u"4915200");
}

TEST_F(Imports, AFastTaskTakesThePlaceOfItsNameOrAFreeOne) {
    ProgramDocument document = other();
    const int second = segment::fastTask(1);
    document.sistema.Interfaz(0, row::fastTasks, u"SIN_BLOQUES"_s);
    document.sistema.Interfaz(1, row::fastTasks, u"FILTRO"_s);
    addBlock(document.programa, second, {.instruction = u"MVFFNNNN_"_s});
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));

    const struct {
        QStringList present; ///< each with a block
        int slot;
    } cases[] = {{{}, 0}, {{u"LECTURA"_s}, 1}, {{u"FILTRO"_s}, 0}, {{u"A"_s, u"FILTRO"_s}, 1}};
    for (const auto &[present, slot] : cases) {
        SCOPED_TRACE(present.join(u' ').toStdString());
        std::optional<Import> import = Activaimportacion(path, bench.prompts);
        open = {};
        for (int task = 0; task < present.size(); ++task) {
            open.sistema.Interfaz(task, row::fastTasks, present[task]);
            addBlock(open.programa, segment::fastTask(task), {});
        }
        choose(*import, u"420T_FILTRO"_s, ImportMode::Reemplaza);
        EXPECT_TRUE(Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts));
        EXPECT_EQ(open.sistema.Interfaz(slot, row::fastTasks), u"FILTRO");
        const int first = open.programa.Mapa(Programa61::FirstRow, segment::fastTask(slot));
        EXPECT_EQ(open.programa.Main(Programa61::Instruction, first), u"MVFFNNNN_");
        EXPECT_EQ(open.sistema.Interfaz(int(present.size()) + 1, row::fastTasks), u"");
    }
}

/// The names of the other program's pages would leave them without a place.
TEST_F(Imports, KeepTheNamesThatLeadToBlocks) {
    const struct {
        const char *item;
        SegmentList list;
    } pages[] = {{"781F-T_RAPIDAS", {SheetKind::EarlyTask}},
                 {"3F1F-T_NORMALES", {SheetKind::NormalTask}},
                 {"293F-ESTRUCTURA", {SheetKind::Routine}},
                 {"241F-FUNCIONALES", {SheetKind::Module}}};
    const auto name = [](ProgramDocument &document, const SegmentList &list,
                         const QStringList &names) {
        for (int entry = 0; entry < names.size(); ++entry)
            setTextAt(document.sistema, list.name(entry), names[entry]);
    };
    ProgramDocument document = other();
    for (const auto &[item, list] : pages)
        name(document, list, {u"NNN:UNO"_s, u"NNN:DOS"_s});
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    for (const auto &[item, list] : pages)
        for (const auto &[mode, expected] :
             {std::pair(ImportMode::Reemplaza, u"NNN:UNO NNN:DOS NNN:MIO"_s),
              std::pair(ImportMode::Complementa, u"NNN:A NNN:B NNN:MIO"_s)}) {
            SCOPED_TRACE(item);
            std::optional<Import> import = Activaimportacion(path, bench.prompts);
            open = {};
            name(open, list, {u"NNN:A"_s, u"NNN:B"_s, u"NNN:MIO"_s});
            addBlock(open.programa, list.segment(2), {});
            choose(*import, QString::fromUtf8(item), mode);
            Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts);
            EXPECT_EQ(namesOf(open.sistema, list).join(u' '), expected);
        }
}

TEST_F(Imports, GiveNoNameToTwoThings) {
    ProgramDocument document = other();
    document.sistema.Interfaz(3, row::inputLevels, u"MARCHA"_s);
    document.sistema.Interfaz(3, row::pinNatures, u"0 ENTRA"_s);
    document.sistema.Interfaz(4, row::outputs, u"LUZ"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    import->other.sistema.set({group::inputPorts, row::normalGroup}, u"A"_s);
    import->rows = importList(import->other);
    open.sistema.Interfaz(1, row::inputLevels, u"MARCHA"_s);
    import->other.sistema.Interfaz(0, row::constants, u"TOPE"_s);
    import->other.sistema.Interfaz(1, row::constants, u"PARO"_s);
    open.sistema.Interfaz(1, row::flags, u"PARO"_s);
    choose(*import, u"116F-E/S DIGITAL"_s, ImportMode::Complementa);
    choose(*import, u"1F4F-CONSTANTES_A"_s, ImportMode::Complementa);
    bench.prompts.reply(Prompts::Answer::Ok);
    Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts);
    EXPECT_EQ(open.sistema.Interfaz(0, row::constants), u"TOPE");
    EXPECT_EQ(open.sistema.Interfaz(1, row::constants), u"LIMITE") << "no gap stays";
    EXPECT_EQ(open.sistema.Interfaz(3, row::inputLevels), u"");
    EXPECT_EQ(open.sistema.Interfaz(3, row::pinNatures), u"");
    EXPECT_EQ(open.sistema.Interfaz(4, row::outputs), u"LUZ");
}

TEST_F(Imports, AddEachAssemblerRoutineOnce) {
    const QString heading = QString(20, u'*') + lineEnd + u'\'' + lineEnd;
    const auto routine = [](const QString &name, const QString &code) {
        return u";*** "_s + name + u" ***"_s + lineEnd + name + u":\t\t"_s + lineEnd + code
               + lineEnd + lineEnd;
    };
    const QString empty = routine(u"RUTEXTERNA"_s, u"\t\tRTS"_s);
    const QString shared = routine(u"PAUSA"_s, u"\t\tNOP\r\n\t\tRTS"_s);
    const QString own = routine(u"SUMA"_s, u"\t\tINCA\r\n\t\tRTS"_s);
    Import import{.other = {},
                  .rows = {{.kind = ImportRow::Kind::Routines, .mode = ImportMode::Adiciona}}};
    import.other.programa.Rutinas = heading + empty + shared
                                    + routine(u"SUMA"_s, u"\t\tDECA\r\n\t\tRTS"_s)
                                    + routine(u"NUEVA"_s, u"\t\tCLRA\r\n\t\tRTS"_s);
    open.programa.Rutinas = heading + empty + shared + own;
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_FALSE(Procesaimportacion(import, open, bench.workbench.undo, bench.prompts));
    EXPECT_EQ(bench.prompts.asked.last(),
              u"No se Puede Pegar la Rutina SUMA: ya hay otra con ese nombre");
    EXPECT_EQ(open.programa.Rutinas,
              heading + empty + shared + own + routine(u"NUEVA"_s, u"\t\tCLRA\r\n\t\tRTS"_s));
}

TEST_F(Imports, MakeAssemblerRoutinesKnownAtOnce) {
    Import import{.other = {},
                  .rows = {{.kind = ImportRow::Kind::Routines, .mode = ImportMode::Reemplaza}}};
    import.other.programa.Rutinas = u";*** PAUSA ***\r\nESPERA:\tRTS"_s;
    Procesaimportacion(import, open, bench.workbench.undo, bench.prompts);
    EXPECT_EQ(open.sistema.Interfaz(group::sequences, row::normalGroup), u"ESPERA");
}

TEST_F(Imports, LeaveAloneWhatHasNoRoom) {
    other();
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    open.programa = exampleProgram();
    const int room = Programa61::Entradas - 1 - open.programa.Cantidadmain();
    ASSERT_TRUE(Insertarsegmento(open.programa, TextTable(Programa61::Campos, room), 2,
                                 segment::normalTasks));
    const Programa61 before = open.programa;

    choose(*import, u"130R_SUMAR"_s, ImportMode::Completa);
    bench.prompts.reply(Prompts::Answer::Ok);
    Procesaimportacion(*import, open, bench.workbench.undo, bench.prompts);
    EXPECT_EQ(bench.prompts.asked.last(), u"No se Puede Pegar la Rutina SUMAR"_s);
    EXPECT_EQ(open.programa.Arrmain(), before.Arrmain());
}

TEST_F(Imports, RefuseOtherVersionsAndOtherFiles) {
    other();
    const QString whole = Recuperartf(path, bench.prompts)->body;
    const struct {
        QString body, message;
    } cases[]{
        {QString(whole).replace(Aplicacion::version, u"2.04.05"_s),
         u"Debe Actualizar el Programa a Importar a la Presente Versión"_s},
        {u"Hola"_s, u"Archivo no Válido"_s},
        {QString(whole).replace(u"[MAPA]"_s, u"[MAPAS]"_s), u"Archivo no Válido"_s},
    };
    for (const auto &[body, message] : cases) {
        ASSERT_TRUE(writeFile(path, toCodePage(body)));
        bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_FALSE(Activaimportacion(path, bench.prompts));
        EXPECT_EQ(bench.prompts.asked.last(), message);
    }
}

TEST_F(Imports, OfAGroupMarksAllItsRows) {
    other();
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    Seleccionaimportacion(*import, rowOf(*import, u"CONFIGURACION   ."_s));
    for (const ImportRow &row : import->rows)
        EXPECT_EQ(row.mode == ImportMode::Reemplaza,
                  row.kind == ImportRow::Kind::Configuration || row.text == u"CONFIGURACION   ."_s)
            << row.text.toStdString();
}

} // namespace
