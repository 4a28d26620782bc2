#include "build/resources/display.h"
#include "build/resources/scan_groups.h"
#include "build/resources/tables.h"
#include "libraries/services/service_program.h"
#include "model/configuration/supervision.h"
#include "model/configuration/symbol_areas.h"
#include "model/configuration/tareaveloz.h"
#include "platform/numbers.h"
#include "project/import_bench.h"

namespace {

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
        EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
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
        importAndTell(*import, open, bench.workbench.undo, bench.prompts);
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
    importAndTell(*import, open, bench.workbench.undo, bench.prompts);
    for (const auto &[list, page] : pages) {
        const auto first = findSymbol(open.sistema, list, u"PRIMERO"_s + decimal(int(list)));
        ASSERT_TRUE(first) << page.toStdString();
        EXPECT_EQ(symbolAt(open.sistema, list, *first).companion, u"20");
        EXPECT_EQ(symbolsOf(open.sistema, list).size(), 3);
    }
}

/// One of the bytes may be a register, or be sent as a whole. A flag whose bit is taken gets the
/// next free one, unless each bit of the byte has its key.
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
    const ProgramDocument before = open;
    for (const auto &[keyStates, placed] :
         {std::pair(QString(), u"BANDERAS MARCHA PARO ORDEN MANDOS LISTO PERMISO"_s),
          {u"BANDERAS"_s, u"BANDERAS MARCHA PARO MANDOS LISTO PERMISO"_s}}) {
        open = before;
        open.sistema.set(cell::keyStates, keyStates);
        flags(open.sistema, 0, {u"BANDERAS"_s, u"MARCHA"_s});
        EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
        QStringList names;
        for (int cell = 0; cell < 18; ++cell)
            names += open.sistema.Interfaz(cell, row::flags);
        EXPECT_EQ(names.join(u' ').simplified(), placed);
    }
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
        EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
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
        importAndTell(*import, open, bench.workbench.undo, bench.prompts);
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
        EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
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
    EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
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
    EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
    EXPECT_EQ(open.sistema[highest], u"255");
    EXPECT_EQ(open.sistema[nextHighest], u"1000");
    EXPECT_EQ(open.sistema[Cell(group::converter, row::normalGroup)], u"");
    EXPECT_EQ(open.sistema[Cell(group::inputPorts, row::normalGroup)], u"");
    choose(*import, u"116F-E/S DIGITAL"_s, ImportMode::Reemplaza);
    EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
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
        EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
        EXPECT_EQ(open.sistema[cell::lowVoltageBit], u"D7");
        EXPECT_EQ(open.sistema[Cell(group::inputPorts, row::normalGroup)], u"D,Z");
    }

    import->other.sistema.set(cell::lowVoltageBit, {});
    open.sistema.set({group::inputPorts, row::normalGroup}, u"ZD"_s);
    EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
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
    EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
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
    EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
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
    EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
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
        EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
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
        EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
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
        EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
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
    EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
    EXPECT_EQ(open.sistema[cell::serialRate].left(4), u"2400");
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
    EXPECT_TRUE(importAndTell(import, open, bench.workbench.undo, bench.prompts));
    QStringList left;
    for (int slot = 0; slot < 5; ++slot)
        left += open.sistema[inRows(marks, slot)];
    EXPECT_EQ(left, QStringList({u"<KV:02031>mayor"_s,
                                 u"<FL:02049>serie"_s,
                                 u"<RV:05002>punto"_s,
                                 u"<RT:00091>curva"_s,
                                 {}}));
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
    EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
    const int first = open.programa.Mapa(Programa61::FirstRow, segment::routines);
    EXPECT_EQ(open.programa.Main(Programa61::OperandValue + 1, first), u"[02] LISTO");
    EXPECT_EQ(open.programa.Main(Programa61::OperandValue + 1, first + 1), u"[00] LLENO");
    EXPECT_EQ(open.programa.Main(Programa61::OperandValue + 1, first + 2), u"PLANT02_");
    EXPECT_EQ(open.sistema[formatCell(1)], u"VACIO");
    EXPECT_EQ(open.sistema[formatCell(2)], u"LISTO");
}

/// Those that come to another display, and those that get one.
TEST_F(Imports, LeaveTheFormatsTheirLines) {
    const Cell length = ChosenDisplay::lengthCell(DisplayType(2));
    const QString narrow = u"NIVEL   (##) LTS"_s, wide = u"NIVEL     (##) LTS"_s;
    ProgramDocument document = other();
    document.sistema.set({group::display, row::normalGroup}, u"1"_s);
    document.sistema.set(formatCell(0), narrow);
    addBlock(document.programa, segment::routines + 1,
             {.instruction = u"VSBONNNN_"_s, .values = {{}, u"[00] "_s + narrow}});
    document.sistema.set(routineName(1), u"MUESTRA"_s);
    for (const bool bringsDisplay : {false, true}) {
        document.sistema.set(length, bringsDisplay ? u"20"_s : u"16"_s);
        ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
        std::optional<Import> import = Activaimportacion(path, bench.prompts);
        ASSERT_TRUE(import);
        open = bringsDisplay ? document : ProgramDocument();
        open.sistema.set(length, bringsDisplay ? u"16"_s : u"20"_s);
        if (bringsDisplay)
            choose(*import, u"3B2F-DISPLAY"_s, ImportMode::Reemplaza);
        else
            choose(*import, u"131R_MUESTRA"_s, ImportMode::Completa);
        EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
        EXPECT_EQ(open.sistema[formatCell(0)], wide);
        const int last = open.programa.Mapa(Programa61::LastRow, segment::routines + 1);
        EXPECT_EQ(open.programa.Main(Programa61::OperandValue + 1, last), u"[00] "_s + wide);
    }
}

/// The sheet shows at once what the display does.
TEST_F(Imports, GiveTheBlocksTheTextsOfTheFormatsThatCome) {
    ProgramDocument document = other();
    document.sistema.set({group::display, row::normalGroup}, u"1"_s);
    document.sistema.set(formatCell(0), u"CLAVE (##) "_s);
    document.sistema.set(formatCell(1), u"ABIERTA"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    choose(*import, u"414F-FORMATOS"_s, ImportMode::Reemplaza);
    open.sistema.set(formatCell(0), u"PESO (##) KG "_s);
    open.sistema.set(formatCell(2), u"LLENO"_s);
    for (const QString &format : {u"[00] PESO (##) KG "_s, u"[02] LLENO"_s})
        addBlock(open.programa, segment::normalTasks,
                 {.instruction = u"VSBONNNN_"_s, .values = {{}, format}});
    importAndTell(*import, open, bench.workbench.undo, bench.prompts);
    const int first = open.programa.Mapa(Programa61::FirstRow, segment::normalTasks);
    EXPECT_EQ(open.programa.Main(Programa61::OperandValue + 1, first), u"[00] CLAVE (##) ");
    EXPECT_EQ(open.programa.Main(Programa61::OperandValue + 1, first + 1), u"[02] LLENO")
        << "there is none with this number, and the build says so";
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
            EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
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
        EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
        for (int entry = 0; entry < 4; ++entry)
            EXPECT_EQ(open.sistema[inRows(cell::dataSheet, entry)], expected.value(entry));
    }
}

} // namespace
