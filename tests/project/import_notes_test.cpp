#include "build/resources/converter_channel.h"
#include "build/resources/keypad.h"
#include "build/resources/tables.h"
#include "components/pin_scan.h"
#include "libraries/services/service_program.h"
#include "model/configuration/repeated_names.h"
#include "model/configuration/symbol_areas.h"
#include "project/import_bench.h"

namespace {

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
    EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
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
            importAndTell(import, open, bench.workbench.undo, bench.prompts);
            EXPECT_EQ(bench.prompts.asked.join(u'\n').endsWith(u"\nDOSIS"), isTold)
                << place.row << " is " << own.place.row;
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
        importAndTell(import, open, program.bench.workbench.undo, program.bench.prompts);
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
        importAndTell(import, open, program.bench.workbench.undo, program.bench.prompts);
        EXPECT_EQ(program.bench.prompts.asked.join(u'\n').contains(u"un Motor Podría"), isTold);
    }
}

/// What the user is told of the imported blocks; he may not be told anything.
QString notesOn(ChipProgram &program, Import &import, bool areExpected) {
    auto &prompts = program.bench.prompts;
    if (areExpected)
        prompts.reply(Prompts::Answer::Ok);
    importAndTell(import, program.bench.workbench.open, program.bench.workbench.undo, prompts);
    EXPECT_EQ(!prompts.asked.isEmpty(), areExpected);
    return prompts.asked.join(u'\n');
}

/// A block that switches all lamps of a port would start a motor there.
TEST(ImportedBlocks, TellWhichWholePortsHaveOtherPins) {
    const Cell third{pinCell::d0 + 2, row::outputs}, fourth{pinCell::d0 + 3, row::outputs};
    const struct {
        QString own, operand, told;
        QString code = {};
    } cases[] = {{u"MOTOR"_s, u"[SALIDA_D]"_s, u"\n[SALIDA_D]: con MOTOR, sin LUZ en D2"_s},
                 {{}, u"[SALIDA_D]"_s, u"\n[SALIDA_D]: sin LUZ en D2"_s},
                 {u"LUZ"_s, u"[SALIDA_D]"_s, {}},
                 {u"MOTOR"_s, u"[SALIDA_A]"_s, {}},
                 {u"LUZ"_s, u"[SALIDA_D]"_s, u"\n[SALIDA_D]: con LUZ Negado"_s, u"1 (0 / P / N)"_s},
                 {u"LUZ"_s, u"[PUERTO_D]"_s, {}, u"1 (0 / P / N)"_s}};
    for (const auto &[own, operand, told, code] : cases) {
        ServiceProgram program({{fourth, u"SIRENA"_s}});
        ProgramDocument &open = program.bench.workbench.open;
        Import import{.other = open,
                      .rows = {{.kind = ImportRow::Kind::Routine,
                                .name = u"ALUMBRA"_s,
                                .first = segment::routines,
                                .mode = ImportMode::Completa}}};
        import.other.sistema.set(third, u"LUZ"_s);
        open.sistema.set(third, own);
        open.sistema.set({third.cell, row::pinCodes}, code);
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
        {cell::keyCode, {}, u"CODIGO"_s, u"\nCODIGO"_s}, // the keypad would write into it
        {cell::keyPresses, {}, u"CODIGO"_s, u"\nCODIGO"_s},
        {cell::firstKeyFlag,
         {},
         u"CODIGO"_s,
         u"\nLa Bandera de Primera Tecla del Teclado: CODIGO"_s},
        {cell::softwareI2cWrite,
         {},
         u"CODIGO"_s,
         u"\nLa Bandera de Escritura del Bus I2C: CODIGO"_s},
        {cell::frameCounter, u"CODIGO"_s, u"CODIGO"_s, {}},
        {{0, row::converter}, {}, u"CODIGO"_s, u"\nCODIGO"_s},
        {{0, row::converter}, u"CODIGO"_s, {}, u"\nCODIGO"_s},
        {{group::outputPorts, row::fastGroup}, u"D"_s, {}, u"\nBOMBA"_s},
        {{group::outputPorts, row::fastGroup}, {}, u"D"_s, {}},
        {{pinCell::d0 + 1, row::pinCodes}, u"4 (1 / P / P)"_s, {}, u"\nBOMBA"_s},
        {{0, row::constants + 1}, u"5"_s, u"50"_s, u"\nTOPE"_s},
        {{0, row::constants + 1}, u"14"_s, u"$0E"_s, {}}};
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
                                    {cell::softwareI2cData, u"A2"_s},
                                    {{20, row::ramVariables}, u"CODIGO"_s},
                                    {{0, row::constants}, u"TOPE"_s}});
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
            addBlock((doBlocksCome ? import.other : open).programa, segment::routines,
                     {.values = {u"CAUDAL_N"_s, u"CAUDAL_R"_s, u"BOMBA"_s, u"TECLA_N"_s,
                                 u"CODIGO"_s, u"(TOPE)"_s}});
            EXPECT_TRUE(notesOn(program, import, !told.isEmpty()).contains(told))
                << told.toStdString() << doBlocksCome;
        }
}

/// A password would stand in clear, its keys would not clear it, and a printer would get digits.
TEST(ImportedBlocks, TellWhatTheyRelyOnInADisplayAKeypadOrAPort) {
    const PlacedBlock types{.instruction = u"DDBWNNNN_"_s, .values = {{}, u"CIFRAS"_s}},
        shows{.instruction = u"VSBONNNN_"_s, .values = {{}, u"[00] (##)~C"_s}},
        hides{.values = {u"OCULTA"_s}}, points{.values = {u"[PUNTO]"_s}},
        receives{.values = {u"[BANDERA_RX]"_s}}, sends{.values = {u"[BANDERA_TX]"_s}},
        writes{.instruction = u"DAKWNNNN_"_s, .values = {u"4"_s, u"NOMBRE"_s}},
        exchanges{.values = {u"[SPI_BUFFER_TX]"_s}}, listens{.values = {u"TRAMA"_s}},
        lists{.values = {u"HOJA"_s, u"[RUTINA_LOADVIS]"_s}},
        stores{.instruction = u"WRBWKKMN_"_s, .values = {{}, u"PIEZAS"_s}};
    const QString list = u"DFPESO"_s;
    const struct {
        Cell setting;
        QString theirs, own;
        PlacedBlock block;
        QString told = {};
    } cases[] = {
        {cell::keyClearCode, u"14"_s, u"12"_s, types, u"\nEl Código de Borrado del Teclado"_s},
        {cell::keyClearCode, u"14"_s, u"(BORRA)"_s, types}, // a constant that is 14
        {cell::keyClearCode, u"14"_s, u"12"_s, shows},
        {cell::keyCodes, u"01,00"_s, {}, types, u"\nLos Códigos de las Teclas del Teclado"_s},
        {cell::keyCodes, plainKeyCodes, {}, types},
        {cell::keyCodes, u"01,00"_s, {}, shows},
        {cell::keyScanPort, u"A"_s, u"B"_s, types}, // another keypad
        {cell::keyTexts, u"0 ###1ABC#"_s, u"0 ###1DEF#"_s, writes, u"\nLa Cadena de Digitación"_s},
        {cell::keyTexts, u"0 ###1ABC#"_s, u"0 ###1DEF#"_s, types},
        {cell::displayWildcard, u"~"_s, {}, shows, u"\nEl Comodín del Display"_s},
        {cell::displayWildcard, u"*"_s, {}, shows},
        {cell::displayMaskBit, u"OCULTA"_s, {}, hides, u"Enmascaramiento del Display: OCULTA"_s},
        {cell::displayMaskBit, {}, u"OCULTA"_s, hides, u"Enmascaramiento del Display: OCULTA"_s},
        {cell::displayMaskBit, u"OCULTA"_s, {}, shows},
        {inPairs(cell::displayPoints, 2), u"PUNTO"_s, {}, points, u"Punto 3 del Display"_s},
        {cell::dataSheet, list, {}, lists, u"\nLas Planillas del Display"_s},
        {cell::dataSheet, {}, list, lists},
        {cell::serialMode, u"2"_s, u"0"_s, sends, u"\nConvertir a ASCII, del Puerto Serial"_s},
        {cell::serialMode, u"2"_s, {}, sends},
        {cell::serialDuplex, u"1"_s, u"0"_s, receives, u"\nLa Transmisión Simultánea"_s},
        {cell::serialDuplex, u"0"_s, u"1"_s, receives},
        {{group::serialPort, row::normalGroup}, u"5"_s, u"7"_s, receives, u"Transmisión Simult"_s},
        {{group::serialPort, row::normalGroup}, u"7"_s, u"5"_s, receives},
        {cell::serialReceiveLength, u"32"_s, u"8"_s, receives, u"\nLa Longitud del Buffer RXD"_s},
        {cell::serialReceiveLength, u"8"_s, u"32"_s, receives},
        {cell::serialReceiveLength, u"32"_s, u"8"_s, sends},
        {cell::serialLargest, u"255 {ASCII}"_s, {}, receives},
        {cell::serialLargest, u"127 {ASCII}"_s, {}, receives, u"que Recibe el Puerto Serial"_s},
        {cell::serialIdentity, u"5"_s, {}, receives, u"\nLa Identidad del Puerto Serial"_s},
        {cell::serialIdentity, u"5"_s, u"6"_s, receives},
        {cell::serialModeCharacter, {}, u"58 {ASCII}"_s, receives, u"\nEl Caracter de Cambio"_s},
        {cell::serialModeCharacter, {}, u"0 {ASCII}"_s, receives},
        {cell::spiControlFlag, u"OCULTA"_s, {}, hides, u"Control del SPI: OCULTA"_s},
        {cell::spiMaster, u"1"_s, u"0"_s, exchanges, u"\nEl Modo Maestro o Esclavo del SPI"_s},
        {cell::spiReceiveLength, u"2"_s, u"4"_s, exchanges, u"\nLa Longitud del Buffer de Rec"_s},
        {cell::spiReceiveLength, u"2"_s, u"4"_s, receives},
        {cell::spiAddress, u"5"_s, {}, exchanges, u"\nLa Dirección Esclava del SPI"_s},
        {cell::spiRate, u"8"_s, {}, exchanges},
        {cell::frameInputLength, u"3"_s, u"2"_s, listens, u"\nLa Cantidad de Bytes para RXD"_s},
        {cell::frameInputLength, u"20"_s, {}, listens}, // the whole array
        {cell::softwareI2cRead, u"OCULTA"_s, {}, hides, u"Lectura del Bus I2C: OCULTA"_s},
        {cell::softwareI2cMode, u"0 RAM CORTA"_s, u"1 RAM CORTA"_s, stores, u"\nEl Modo de"_s}};
    for (const auto &[setting, theirs, own, block, told] : cases) {
        ServiceProgram program({{{group::frequency, row::normalGroup}, u"100"_s},
                                {{group::display, row::normalGroup}, u"2"_s},
                                {{group::keypad, row::normalGroup}, u"1"_s},
                                {{group::serialPort, row::normalGroup}, u"7"_s},
                                {{group::communication, row::normalGroup}, u"S"_s},
                                {cell::serialMode, u"0"_s},
                                {cell::spiMaster, u"1"_s},
                                {{16, row::synchronousPort}, u"SPI_BUFFER_TX"_s},
                                {cell::softwareI2cData, u"A2"_s},
                                {cell::frameInputPin, u"A0"_s},
                                {cell::frameInputStart, u"TRAMA"_s},
                                {{0, row::ramVectors}, u"TRAMA"_s},
                                {{0, row::ramVectors + 1}, u"20"_s},
                                {{0, row::constants}, u"BORRA"_s},
                                {{0, row::constants + 1}, u"$0E"_s}});
        ProgramDocument &open = program.bench.workbench.open;
        Import import{.other = open,
                      .rows = {{.kind = ImportRow::Kind::Routine,
                                .name = u"ATIENDE"_s,
                                .first = segment::routines,
                                .mode = ImportMode::Completa}}};
        import.other.sistema.set(setting, theirs);
        open.sistema.set(setting, own);
        addBlock(import.other.programa, segment::routines, block);
        SCOPED_TRACE(setting.cell);
        EXPECT_TRUE(notesOn(program, import, !told.isEmpty()).contains(told)) << told;
    }
}

/// The routine is the same in both programs, but waits for another time in each.
TEST(ImportedBlocks, TellWhichNamesOfTheRoutinesThatTheyCallHaveAnotherValue) {
    ServiceProgram program({{routineName(0), u"ESPERA"_s}, {{0, row::constants}, u"SEGUNDOS"_s}});
    ProgramDocument &open = program.bench.workbench.open;
    addBlock(open.programa, segment::routines, {.values = {u"(SEGUNDOS)"_s}});
    Import import{.other = open,
                  .rows = {{.kind = ImportRow::Kind::Task,
                            .name = u"LAVADO"_s,
                            .first = segment::initialization,
                            .mode = ImportMode::Adiciona}}};
    addBlock(import.other.programa, segment::initialization,
             {.instruction = u"LLBMNNNN_"_s,
              .types = {u"0BE"_s, u"1MQ"_s},
              .values = {u"[VERDADERO]"_s, u"ESPERA"_s}});
    open.sistema.Interfaz(0, row::constants + 1, u"20"_s);
    EXPECT_TRUE(notesOn(program, import, true).endsWith(u"\nSEGUNDOS"));
}

/// A box would be full after other pieces. The same number by another formula is the same.
TEST(ImportedBlocks, TellWhichNamesAreWorkedOutFromOtherValues) {
    constexpr Cell layer{0, row::constants + 1}, box{1, row::constants + 1},
        queue{0, row::ramVectors + 1}, secondValue{2, user_table::rowOf(0)},
        mode{0, row::definitions + 1};
    const QString formula = u"OP(CAPA) * (CAPA)"_s, quotient = u"OP(CAPA) / (CAPA)"_s;
    const struct {
        Settings theirs, own;
        QString operand, told;
    } cases[] = {
        {{{layer, u"10"_s}, {box, formula}}, {{box, formula}}, u"(CAJA)"_s, u"\nCAJA"_s},
        {{{layer, u"10"_s}, {box, formula}}, {{box, u"100"_s}}, u"(CAJA)"_s, {}},
        {{{layer, u"10"_s}, {box, quotient}}, {{box, quotient}}, u"(CAJA)"_s, {}},
        {{{box, formula}}, {{box, quotient}}, u"(CAJA)"_s, u"\nCAJA"_s},
        {{{queue, u"9"_s}, {box, u"LV[COLA]"_s}}, {{box, u"LV[COLA]"_s}}, u"(CAJA)"_s, u"\nCAJA"_s},
        {{{layer, u"10"_s}, {secondValue, u"(CAPA)"_s}},
         {{secondValue, u"(CAPA)"_s}},
         u"CURVA"_s,
         u"\nCURVA"_s},
        {{{layer, u"10"_s}, {secondValue, u"(CAPA)"_s}}, {{secondValue, u"10"_s}}, u"CURVA"_s, {}},
        {{{layer, u"10"_s}}, {}, u"LLENA"_s, u"\nCAPA"_s},
        {{{layer, u"10"_s}}, {}, u"CUENTA"_s, u"\nCAPA"_s},
        {{{layer, u"10"_s}}, {}, u"[[EMPACA]]"_s, u"\nCAPA"_s},
        {{{layer, u"10"_s}}, {}, u"VACIA"_s, {}},
        {{{mode, u"DAT02_"_s}}, {}, u"<MODO>"_s, u"\nMODO"_s},
        {{{mode, u"DAT02_"_s}}, {}, u"(CAPA)"_s, {}}};
    for (const auto &[theirs, own, operand, told] : cases) {
        ServiceProgram program({{{0, row::constants}, u"CAPA"_s},
                                {layer, u"2"_s},
                                {{1, row::constants}, u"CAJA"_s},
                                {{0, row::ramVectors}, u"COLA"_s},
                                {queue, u"4"_s},
                                {{0, row::definitions}, u"MODO"_s},
                                {mode, u"DAT01_"_s},
                                {{user_table::name, user_table::rowOf(0)}, u"CURVA"_s},
                                {{user_table::firstValue, user_table::rowOf(0)}, u"1"_s}});
        ProgramDocument &open = program.bench.workbench.open;
        open.programa.Rutinas = u";*** Una ***\r\nLLENA:\tLDA\t#[<:(CAPA)>]\r\n\tRTS\r\n"
                                ";*** Dos ***\r\nCUENTA:\tJMP\tLLENA\r\n"
                                ";*** Tres ***\r\nVACIA:\tRTS\r\n"_s;
        open.programa.Devices = u"[[EMPACA]]\r\n\tJSR\tCUENTA\r\n[[FIN_DISPOSITIVOS]]"_s;
        Import import{.other = open,
                      .rows = {{.kind = ImportRow::Kind::Task,
                                .name = u"EMPAQUE"_s,
                                .first = segment::initialization,
                                .mode = ImportMode::Adiciona}}};
        for (const auto &[place, value] : theirs)
            import.other.sistema.set(place, value);
        program.set(own);
        addBlock(import.other.programa, segment::initialization, {.values = {operand}});
        EXPECT_TRUE(notesOn(program, import, !told.isEmpty()).endsWith(told))
            << operand.toStdString() << told.toStdString();
    }
}

/// Also where the tasks have other names, or their lines stand in one; but not where only lines
/// depend on each other that the program had before.
TEST(ImportedBlocks, TellWhichLinesComeTooLate) {
    const auto block = [](const QString &operation, const QString &input, const QString &output) {
        return PlacedBlock{.instruction = operation + u"BBNNNN_"_s,
                           .types = {u"0BE"_s, u"1BQ"_s},
                           .values = {input, output}};
    };
    const PlacedBlock starts = block(u"ST"_s, u"MARCHA"_s, u"ORDEN"_s),
                      stops = block(u"RS"_s, u"PARO"_s, u"ORDEN"_s),
                      lights = block(u"MB"_s, u"TECLA"_s, u"LUZ"_s);
    const struct {
        PlacedBlock comes;
        QStringList theirs, own;         ///< tasks with what comes, and with what stops
        QList<PlacedBlock> present = {}; ///< in the task that gets more
        QString told = {};
    } cases[] = {
        {starts, {u"MANDO"_s, u"PARADA"_s}, {u"MANDO"_s, u"PARADA"_s}},
        {starts,
         {u"MANDO"_s, u"PARADA"_s},
         {u"SEGURO"_s, u"MANDO"_s},
         {},
         u"\nSEGURO, Detrás de MANDO"_s},
        {starts,
         {u"MANDO"_s, u"PARADA"_s},
         {u"MANDO"_s},
         {stops},
         u"\nPARO, ORDEN en MANDO, Detrás de MARCHA, ORDEN"_s},
        {lights, {u"MANDO"_s, u"PARADA"_s}, {u"PARADA"_s, u"MANDO"_s}, {starts}},
    };
    for (const auto &[comes, theirs, own, present, told] : cases) {
        ServiceProgram program({{{group::frequency, row::normalGroup}, u"100"_s}});
        ProgramDocument &open = program.bench.workbench.open;
        Import import{.other = open,
                      .rows = {{.kind = ImportRow::Kind::Task,
                                .name = u"MANDO"_s,
                                .first = segment::normalTasks,
                                .mode = ImportMode::Adiciona}}};
        for (int task = 0; task < theirs.size(); ++task) {
            import.other.sistema.Interfaz(task, row::normalTasks, theirs[task]);
            addBlock(import.other.programa, segment::normalTasks + task, task == 0 ? comes : stops);
        }
        for (int task = 0; task < own.size(); ++task) {
            open.sistema.Interfaz(task, row::normalTasks, own[task]);
            for (const PlacedBlock &each : own[task] == u"MANDO" ? present : QList{stops})
                addBlock(open.programa, segment::normalTasks + task, each);
        }
        EXPECT_TRUE(notesOn(program, import, !told.isEmpty()).endsWith(told)) << told;
    }
}

/// What washes would go on behind the emergency stop, and a task that has got another name would
/// count twice.
TEST(ImportedBlocks, TellWhichTasksComeTooLateOrTwice) {
    const auto gives = [](const QString &input, const QString &output) {
        return PlacedBlock{.instruction = u"MBBBNNNN_"_s,
                           .types = {u"0BE"_s, u"1BS"_s},
                           .values = {input, output}};
    };
    const struct {
        QStringList theirs, own;
        QString block, told;
        QString output = u"MOTOR"_s;
    } cases[] = {
        {{u"MANDO"_s, u"LAVADO"_s, u"PARO"_s},
         {u"MANDO"_s, u"PARO"_s, u"LAVADO"_s},
         u"LUZ"_s,
         u"\nPARO, Detrás de LAVADO"_s},
        {{u"LAVADO"_s, u"MANDO"_s},
         {u"MANDO"_s, u"PARO"_s, u"LAVADO"_s},
         u"LUZ"_s,
         u"\nMANDO, Detrás de LAVADO"_s},
        {{u"MANDO"_s, u"LAVADO"_s}, {u"MANDO"_s, u"PARO"_s, u"LAVADO"_s}, u"LUZ"_s, {}},
        {{u"PARO"_s, u"MANDO"_s, u"LAVADO"_s},
         {u"MANDO"_s, u"PARO"_s, u"LAVADO"_s},
         u"LUZ"_s,
         {}}, // as the user wants it
        {{u"LAVADO"_s, u"MANDO"_s},
         {u"MANDO"_s, u"PARO"_s, u"LAVADO"_s},
         u"LUZ"_s,
         {},
         u"AVISO"_s}, // which no other task uses
        {{u"LAVADO"_s}, {u"MANDO"_s, u"PARO"_s, u"LAVADO"_s}, u"PARO"_s, u"\nPARO y LAVADO"_s}};
    for (const auto &[theirs, own, block, told, output] : cases) {
        ServiceProgram program({{{group::frequency, row::normalGroup}, u"100"_s}});
        ProgramDocument &open = program.bench.workbench.open;
        Import import{.other = open, .rows = {}};
        for (int task = 0; task < own.size(); ++task) {
            open.sistema.Interfaz(task, row::normalTasks, own[task]);
            if (own[task] != u"LAVADO")
                addBlock(open.programa, segment::normalTasks + task, gives(own[task], u"MOTOR"_s));
        }
        for (int task = 0; task < theirs.size(); ++task) {
            const bool comes = theirs[task] == u"LAVADO";
            import.other.sistema.Interfaz(task, row::normalTasks, theirs[task]);
            addBlock(import.other.programa, segment::normalTasks + task,
                     comes ? gives(block, output) : gives(theirs[task], u"MOTOR"_s));
            if (comes)
                import.rows = {
                    {.kind = ImportRow::Kind::Task,
                     .name = theirs[task],
                     .first = segment::normalTasks + task,
                     .mode = ImportMode::Reemplaza }};
        }
        EXPECT_TRUE(notesOn(program, import, !told.isEmpty()).endsWith(told)) << told;
    }
}

} // namespace
