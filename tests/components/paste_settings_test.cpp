#include "build/resources/display.h"
#include "components/paste_bench.h"
#include "model/configuration/name_marks.h"
#include "names/flags.h"
#include "peripherals/digital_pins.h"
#include "peripherals/display_settings.h"
#include "samples/test_board.h"
#include "tasks/tareabarrido.h"

namespace {

/// A block has the number of its clock, and another program may have other clocks.
TEST_F(ComponentPaste, ATimeKeepsItsLength) {
    const auto addClock = [](Sistema61 &sistema, int clock, const QString &name, int divisor) {
        sistema.set(inRows(cell::firstClock, clock - 1), name);
        sistema.set(inRows(cell::secondClockPeriod, clock - 2), decimal(divisor));
    };
    addClock(source.sistema, 4, u"1 MIN."_s, 60);
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Constants,
                               {u"DEMORA"_s, u"2....[1 MIN.] / 4"_s}));
    drawIn(segment::routines, u"ADFKF (DEMORA), 4,CLOCK_, DATO"_s);
    source.sistema.set(routineName(0), u"ESPERA"_s);
    builder.Agregarutina(routineName(0));
    const struct {
        QString name;
        int divisor;
        QString operand, constant;
    } cases[] = {{u"1 MIN."_s, 60, u"4,CLOCK_"_s, u"2....[1 MIN.] / 4"_s},
                 {u"MINUTO"_s, 60, u"4,CLOCK_"_s, u"2....[1 MIN.] / 4"_s},
                 {u"10 SEG."_s, 10, u"5,CLOCK_"_s, u"2....[1 MIN.] / 5"_s}};
    const ProgramDocument empty = target;
    for (const auto &[name, divisor, operand, constant] : cases) {
        SCOPED_TRACE(name.toStdString());
        target = empty;
        addClock(target.sistema, 4, name, divisor);
        paste();
        EXPECT_EQ(operandsIn(segment::routines).value(1), operand);
        EXPECT_EQ(companionOf(SymbolArea::Constants, u"DEMORA"_s), constant);
    }
    EXPECT_EQ(target.sistema[inRows(cell::secondClockPeriod, 3)], u"6");
}

/// What blocks read by the name of a clock is that of the program.
TEST_F(ComponentPaste, TellsWhichClocksTakeAnotherTime) {
    const auto setDivisor = [](Sistema61 &sistema, const QString &divisor) {
        sistema.set(inRows(cell::firstClock, 2), u"LENTO"_s); // behind that of 1/10 second
        sistema.set(cell::secondClockPeriod, u"10"_s);
        sistema.set(inRows(cell::secondClockPeriod, 1), divisor);
    };
    setDivisor(source.sistema, u"5"_s);
    drawIn(segment::routines, u"ADFKF [LENTO], [1/10 SEG.], [CONTADOR_LENTO]"_s);
    source.sistema.set(routineName(0), u"ESPERA"_s);
    builder.Agregarutina(routineName(0));
    const ProgramDocument empty = target;
    const auto told = [&](const QString &divisor) {
        target = empty;
        setDivisor(target.sistema, divisor);
        user.messages.clear();
        paste();
        return user.messages.last().text.section(u":\n"_s, 1);
    };
    EXPECT_EQ(told(u"10"_s), u"LENTO\nCONTADOR_LENTO");
    EXPECT_EQ(told(u"5"_s), u"");
    for (Registroconfiguracion &record : component.Configobjetos)
        record.comment.clear(); // as in a component of an earlier version
    EXPECT_EQ(told(u"10"_s), u"");
}

/// They have the same number and the same name.
TEST_F(ComponentPaste, PartsOfTwoProgramsKeepTheirClocks) {
    const ProgramDocument empty = source;
    for (const auto &[routine, divisor] :
         {std::pair(u"ESPERA"_s, u"5"_s), std::pair(u"DEMORA"_s, u"20"_s)}) {
        source = empty;
        source.sistema.set(inRows(cell::firstClock, 2), u"LENTO"_s);
        source.sistema.set(inRows(cell::secondClockPeriod, 1), divisor);
        source.sistema.set(routineName(0), routine);
        drawIn(segment::routines, u"ADFKF 2, 3,CLOCK_, DATO"_s);
        ComponentBuilder(component, source, user).Agregarutina(routineName(0));
    }
    target.sistema.set(inRows(cell::firstClock, 2), u"LENTO"_s);
    target.sistema.set(inRows(cell::secondClockPeriod, 1), u"5"_s);
    paste();
    EXPECT_EQ(operandsIn(segment::routines).value(1), u"3,CLOCK_");
    EXPECT_EQ(operandsIn(segment::routines + 1).value(1), u"4,CLOCK_");
    EXPECT_EQ(target.sistema[inRows(cell::secondClockPeriod, 2)], u"4");
}

TEST_F(ComponentPaste, TheConverterAndTheFlashComeWithTheirSettings) {
    place(setBit, {::drawn::always, u"[BITTMPB]"_s});
    takeFrom(u"06_Regulador_de_luz"_s);
    builder.Agregaperiferico(ComponentPeripheral::Converter, row::normalGroup);
    builder.Agregaperiferico(ComponentPeripheral::Flash, row::normalGroup);
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, {u"1: PERILLA"_s}));
    target.sistema.Interfaz(group::converter, row::fastGroup, u"1"_s);
    user.copies = true;
    paste();
    EXPECT_EQ(target.sistema.Interfaz(group::converter, row::normalGroup), QString())
        << "it stays with the faster group";
    EXPECT_EQ(target.sistema.Interfaz(group::flash, row::normalGroup),
              u"1 FLASH EN S. OPERATIVO"_s);

    TestBoard board(image(), workbench.folders);
    board.chip.pin("B0").setVolts(5);
    board.pass(0.3);
    EXPECT_EQ(target.sistema.Interfaz(1, row::ramVariables), u"2: PERILLA_B"_s);
    EXPECT_EQ(board.chip.word(u"DAT01_"_s), 2458);
}

TEST_F(ComponentPaste, AnAnalogChannelComesBesideThoseOfTheProgram) {
    takeFrom(u"06_Regulador_de_luz"_s);
    target = source;
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {u"1: NIVEL"_s}));
    constexpr int secondChannel = 4;
    for (const auto &[cell, text] : {std::pair(0, u""_s),
                                     {secondChannel, u"NIVEL"_s},
                                     {secondChannel + 1, u"8"_s}}) // the others have 1 at first
        source.sistema.Interfaz(cell, row::converter, text);
    builder.Agregaperiferico(ComponentPeripheral::Converter, row::normalGroup);
    paste();
    EXPECT_EQ(user.messages.size(), 1) << "nothing is asked";
    EXPECT_EQ(target.sistema.Interfaz(0, row::converter), u"PERILLA");
    EXPECT_EQ(target.sistema.Interfaz(secondChannel, row::converter), u"NIVEL");
}

TEST_F(ComponentPaste, SettingsNameWhatTheirNamesAreBoundTo) {
    const struct {
        Cell place;
        QString text, pasted = text;
    } settings[] = {{{group::serialPort, row::normalGroup}, u"7"_s},
                    {cell::serialRate, u"2400"_s},
                    {{0, row::serialReceive}, u"DATO"_s, u"DATO_B"_s},
                    {{1, row::serialReceive}, u"FF FINAL DE TRAMA"_s},
                    {{group::keypad, row::normalGroup}, u"1"_s},
                    {cell::keyCode, u"DATO"_s, u"DATO_B"_s},
                    {cell::keyClearCode, u"(BORRA)"_s, u"(BORRA_B)"_s},
                    {cell::keyRoutine, u"LEE"_s, u"LEE_B"_s},
                    {{group::display, row::normalGroup}, u"1 VISUALIZACION CON FORMATOS"_s},
                    {cell::displayLines, u"2"_s},
                    {cell::serialPinShared, u"1"_s},
                    {{group::converter, row::normalGroup}, u"1"_s},
                    {cell::scalingFlag, u"CAMBIA"_s, u"CAMBIA_B"_s},
                    {cell::displayChangeBit, u"CAMBIA"_s, u"CAMBIA_B"_s},
                    {cell::firstDisplayFormat, u"Hola"_s},
                    {cell::softwareI2cData, u"A0"_s},
                    {cell::softwareI2cWrite, u"CAMBIA"_s, u"CAMBIA_B"_s}};
    Sistema61 &sistema = source.sistema;
    for (const auto &setting : settings)
        sistema.set(setting.place, setting.text);
    builder.Agregaperiferico(ComponentPeripheral::Keypad, row::normalGroup);
    EXPECT_EQ(user.messages.last().text,
              u"Primero Debe Pegar los Operandos Utilizados en el Teclado"_s);
    EXPECT_FALSE(component.hasContent());

    setSymbol(sistema, SymbolArea::Variables, 0, {u"1: DATO"_s});
    setSymbol(sistema, SymbolArea::Constants, 0, {u"BORRA"_s, u"12"_s});
    setSymbol(sistema, SymbolArea::Routines, 0, {u"LEE"_s});
    ASSERT_TRUE(storeFlags(sistema, u"DATO"_s, {u"CAMBIA"_s}));
    user.copies = true; // and so he says yes to the format
    for (const ComponentPeripheral peripheral :
         {ComponentPeripheral::SerialPort, ComponentPeripheral::Keypad,
          ComponentPeripheral::Display, ComponentPeripheral::Converter, ComponentPeripheral::I2c})
        builder.Agregaperiferico(peripheral, row::normalGroup);
    paste();
    paste();
    for (const auto &setting : settings)
        EXPECT_EQ(target.sistema[setting.place], setting.pasted);
}

/// With another name or number, the key would not clear anything.
TEST_F(ComponentPaste, AnOpenClearCodeIsProposedAsTheConstantThatItIs) {
    Sistema61 &sistema = source.sistema;
    sistema.Interfaz(group::keypad, row::normalGroup, u"1"_s);
    setSymbol(sistema, SymbolArea::Constants, 0, {u"BORRA"_s, u"12"_s});
    sistema.set(cell::keyClearCode, u"(BORRA)"_s);
    builder.Agregaperiferico(ComponentPeripheral::Keypad, row::normalGroup);
    for (Registroconfiguracion &record : component.Configobjetos)
        if (record.mode == Registroconfiguracion::Mode::Fixed
            && record.kind == recordKind::constant)
            record.type = Registroconfiguracion::Type::External;
    user.takesProposals = user.copies = true;
    const ProgramDocument plain = target;
    for (const QString &picked : {u"BORRA"_s, u"<<Nueva Constante>>"_s}) {
        target = plain;
        user.picks = {picked};
        paste();
        EXPECT_EQ(user.lists.last().caption, u"Seleccione la Constante para >> BORRA"_s);
        const QString name = Quitamarca(target.sistema[cell::keyClearCode], u'(');
        EXPECT_EQ(name == u"BORRA", picked == u"BORRA") << name.toStdString();
        const auto entry = findSymbol(target.sistema, SymbolArea::Constants, name);
        ASSERT_TRUE(entry);
        EXPECT_EQ(symbolAt(target.sistema, SymbolArea::Constants, *entry).companion, u"12");
    }
}

TEST_F(ComponentPaste, ADisplayIsWiredAsItWas) {
    using enum Tipodisplay;
    const DisplayWiring wiring{u"B1"_s, u"B0"_s,      u"D2"_s, u"D3"_s,      u"D4"_s,
                               u"B"_s,  u"4,5,6,7"_s, u"A"_s,  u"0,1,2,3"_s, u"DATO"_s,
                               {},      {},           true,    true,         true};
    setSymbol(source.sistema, SymbolArea::Variables, 0, {u"1: DATO"_s});
    const ProgramDocument giver = source, empty = target;
    for (const Tipodisplay kind :
         {Lcd, Spi, Segments, Decoder, SerialSegments, DoubleSerialSegments}) {
        SCOPED_TRACE(int(kind));
        source = giver;
        target = empty;
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        writeDisplay(source.sistema, {normalGroup, kind, {2, 4}, wiring});
        builder.Agregaperiferico(ComponentPeripheral::Display, row::normalGroup);
        paste();
        for (const int row : {row::display, row::display + 1})
            for (int cell = 0; cell < Sistema61::Items; ++cell)
                if (const QString set = source.sistema.Interfaz(cell, row); !set.isEmpty()) {
                    EXPECT_EQ(target.sistema.Interfaz(cell, row), set) << cell << ", " << row;
                }
    }
}

/// A component has no timer in it.
TEST_F(ComponentPaste, ALampAsksForItsTimer) {
    takeFrom(u"06_Regulador_de_luz"_s);
    builder.Agregaperiferico(ComponentPeripheral::Flash, row::normalGroup);
    builder.Agregatarea(segment::normalTasks, false);
    paste();
    workbench.servicios.path = folder.filePath(u"Nuevo.Zvd"_s);
    const auto failure = Generarcodhex(workbench);
    ASSERT_TRUE(failure);
    EXPECT_THAT(workbench.servicios.Mensaje().toStdString(),
                testing::HasSubstr("FALTA CONFIGURAR EL TEMPORIZADOR 2"));
    for (int cell = 0; cell < listLength; ++cell)
        target.sistema.Interfaz(cell, row::timers + 1,
                                source.sistema.Interfaz(cell, row::timers + 1));
    programa.marks.Compilable = true;
    prompts.reply(PasteAnswer::Ok); // nothing measures the knob
    image();
}

/// They have no names there.
TEST_F(ComponentPaste, TheServicesOfTheProgramKeepTheirPins) {
    takeFrom(u"01_Parpadeo"_s);
    builder.Agregatarea(segment::normalTasks, false);
    takeFrom(u"07_Cronometro"_s);
    target = source;
    programa.marks.Compilable = true;
    paste();
    EXPECT_EQ(user.lists.first().caption,
              u"Seleccione el Puerto Correspondiente a LUZ (PORTB0_B0 ya tiene otro uso)"_s);
    EXPECT_FALSE(image().isEmpty());
}

TEST_F(ComponentPaste, ThePeripheralsOfTheProgramAreReplacedOnlyWhenTheUserWantsIt) {
    takeFrom(u"09_Cerradura_con_clave"_s);
    builder.Agregaperiferico(ComponentPeripheral::Display, row::fastGroup);
    builder.Agregaperiferico(ComponentPeripheral::Keypad, row::normalGroup);
    const Sistema61 giver = source.sistema;
    user.messages.clear();
    takeFrom(u"07_Cronometro"_s);
    target = source;
    paste();
    QStringList asked;
    for (const Prompts::Message &message : std::as_const(user.messages))
        asked += message.text.section(u'"', 0, 1);
    EXPECT_EQ(asked.mid(1), (QStringList{u"El Operando \"BANDERAS"_s,
                                         u"El Programa ya Usa \"Display de Visualización"_s}))
        << "it has no keypad";
    for (const int row : {row::display, row::display + 1})
        for (int cell = 0; cell < listLength; ++cell)
            EXPECT_EQ(target.sistema.Interfaz(cell, row), source.sistema.Interfaz(cell, row));
    EXPECT_EQ(target.sistema[cell::keyScanBits], giver[cell::keyScanBits]);

    user.copies = true;
    paste();
    EXPECT_EQ(target.sistema[cell::displayDataBits], giver[cell::displayDataBits]);
}

/// With the parity of another program, it would understand nobody.
TEST_F(ComponentPaste, WhatTheProgramHasLeftEmptyIsAlsoItsSetting) {
    Sistema61 &sistema = source.sistema;
    sistema.Interfaz(group::serialPort, row::normalGroup, u"7"_s);
    sistema.set(cell::serialRate, u"9600"_s);
    target = source;
    sistema.set(cell::serialParity, u"1"_s);
    builder.Agregaperiferico(ComponentPeripheral::SerialPort, row::normalGroup);
    paste();
    EXPECT_EQ(target.sistema[cell::serialParity], u"");
    EXPECT_THAT(user.messages.last().text.toStdString(),
                testing::StartsWith("El Programa ya Usa \"Puerto Serial"));

    const Cell served{group::serialPort, row::normalGroup};
    for (const QString &use : {u"7"_s, QString()}) { // switched off, it keeps its settings
        target.sistema.set(served, use);
        target.sistema.set(cell::serialFinalCharacter, u"13 {ASCII}"_s);
        user.copies = true;
        paste();
        EXPECT_EQ(target.sistema[served], u"7");
        EXPECT_EQ(target.sistema[cell::serialParity], u"1");
        EXPECT_EQ(target.sistema[cell::serialFinalCharacter], u"") << "the component has none";
    }
}

/// He keeps his display, which does not hide what is typed.
TEST_F(ComponentPaste, TellsWhatItsBlocksMissInAPeripheralThatStays) {
    Sistema61 &sistema = source.sistema;
    sistema.set({group::display, row::normalGroup}, u"1"_s);
    setSymbol(sistema, SymbolArea::Variables, 0, {u"1: BANDERAS"_s});
    ASSERT_TRUE(storeFlags(sistema, u"BANDERAS"_s, {u"OCULTA"_s, u"LUZ"_s}));
    const ProgramDocument plain = source;
    for (const QString &flag : {u"LUZ"_s, u"OCULTA"_s}) {
        target = source = plain;
        sistema.set(cell::displayMaskBit, u"OCULTA"_s);
        drawIn(segment::normalTasks, u"STBB TRUE, "_s + flag);
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        builder.Agregaperiferico(ComponentPeripheral::Display, row::normalGroup);
        builder.Agregatarea(segment::normalTasks, false);
        user.messages.clear();
        paste();
        EXPECT_EQ(user.messages.last().text.contains(u"Enmascaramiento del Display: OCULTA"),
                  flag == u"OCULTA");
    }
}

/// There is only one of each, and whoever does not get his own works with other numbers.
TEST_F(ComponentPaste, TellsWhoseBlocksFindAPeripheralOtherwise) {
    using enum ComponentPeripheral;
    constexpr Cell measure{0, row::converter}, measuredHigh{2, row::converter},
        presentedHigh{3, row::converter};
    const struct {
        ComponentPeripheral peripheral;
        int mark;
        Cell setting;
        QString own, brought, blocks, told;
    } cases[] = {
        {Converter, group::converter, presentedHigh, u"1000"_s, u"100"_s, u"GTFKB NIVEL, 50, LUZ"_s,
         u"\nNIVEL"_s},
        {Keypad, group::keypad, cell::keyCodes, u"01,00"_s, u"00,01"_s, u"EQFKB TECLA, 1, LUZ"_s,
         u"\nTECLA"_s},
        {Keypad, group::keypad, cell::keyClearCode, u"14"_s, u"12"_s, u"DDBW TRUE, CIFRAS"_s,
         u"Código de Borrado"_s},
        {Display, group::display, cell::displayMaskBit, u"LUZ"_s, u"OCULTA"_s,
         u"STBB TRUE, LUZ; STBB TRUE, OCULTA"_s, u"Enmascaramiento"_s},
    };
    Sistema61 &sistema = source.sistema;
    int entry = 0;
    for (const QString &variable : {u"1: NIVEL"_s, u"1: TECLA"_s, u"1: BANDERAS"_s, u"2: CIFRAS"_s})
        setSymbol(sistema, SymbolArea::Variables, entry++, {variable});
    ASSERT_TRUE(storeFlags(sistema, u"BANDERAS"_s, {u"LUZ"_s, u"OCULTA"_s}));
    sistema.set(measure, u"NIVEL"_s);
    sistema.set(measuredHigh, u"255"_s);
    sistema.set(cell::keyCode, u"TECLA"_s);
    const ProgramDocument plain = source;
    for (const auto &[peripheral, mark, setting, own, brought, blocks, told] : cases)
        for (const bool areOwn : {false, true})
            for (const bool replaces : {false, true}) {
                SCOPED_TRACE(testing::Message()
                             << told.toStdString() << " " << areOwn << " " << replaces);
                source = plain;
                drawIn(segment::normalTasks, blocks);
                sistema.set({mark, row::normalGroup}, u"1"_s);
                target = source;
                target.sistema.set(setting, own);
                sistema.set(setting, brought);
                component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
                builder.Agregaperiferico(peripheral, row::normalGroup);
                if (!areOwn) {
                    builder.Agregatarea(segment::normalTasks, false);
                    target.programa = plain.programa;
                }
                user.messages.clear();
                user.replaces = replaces;
                paste();
                EXPECT_EQ(user.messages.last().text.contains(told), areOwn == replaces);
            }
}

/// What the program measures or shows would follow a flag that only the component knows.
TEST_F(ComponentPaste, APeripheralObeysNoNewNameUnasked) {
    const QString flag = u"CAMBIA"_s, variable = u"DATO"_s;
    constexpr Cell channelField{0, row::converter + 1};
    using enum ComponentPeripheral;
    const struct {
        ComponentPeripheral peripheral;
        int mark;
        Cell place;
        QString own, brought; ///< what the program and the component have there
        bool isCalibrated, asks;
    } cases[] = {
        {Converter, group::converter, cell::scalingFlag, {}, flag, true, true},
        {Converter, group::converter, cell::scalingFlag, {}, flag, false, false},
        {Converter, group::converter, cell::scalingFlag, flag, {}, true, true},
        {Converter, group::converter, cell::scalingFlag, flag, {}, false, false},
        {Converter, group::converter, channelField, {}, u"PUNTOS"_s, false, true},
        {Converter, group::converter, channelField, u"PUNTOS"_s, {}, false, true},
        {Display, group::display, cell::displayMaskBit, {}, flag, false, true},
        {Display, group::display, cell::displayMaskBit, flag, {}, false, false},
        {Display, group::display, cell::displayOffset, {}, variable, false, true},
        {Keypad, group::keypad, cell::firstKeyFlag, {}, flag, false, true},
        {Keypad, group::keypad, cell::keyCode, {}, variable, false, false},
        {SerialPort, group::serialPort, cell::serialPolledStation, {}, variable, false, true},
    };
    Sistema61 &sistema = source.sistema;
    setSymbol(sistema, SymbolArea::Variables, 0, {u"1: DATO"_s});
    setSymbol(sistema, SymbolArea::Flash, 0, {u"PUNTOS"_s, u"8"_s});
    ASSERT_TRUE(storeFlags(sistema, variable, {flag}));
    sistema.Interfaz(0, row::converter, variable);
    const ProgramDocument plain = source;
    for (const auto &[peripheral, mark, place, own, brought, isCalibrated, asks] : cases) {
        SCOPED_TRACE(testing::Message() << place.cell << ", " << place.row << " " << isCalibrated);
        source = plain;
        sistema.Interfaz(mark, row::normalGroup, u"1"_s);
        if (isCalibrated)
            sistema.set(channelField, u"PUNTOS"_s);
        target = source;
        target.sistema.set(place, own);
        sistema.set(place, brought);
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        builder.Agregaperiferico(peripheral, row::normalGroup);
        user.messages.clear();
        paste();
        EXPECT_EQ(user.messages.last().text.startsWith(u"El Programa ya Usa"), asks);
        EXPECT_EQ(target.sistema[place], asks || brought.isEmpty() ? own : brought);
    }
}

/// What it measured or received before would overwrite a variable that something else fills now.
TEST_F(ComponentPaste, APeripheralThatWasSwitchedOffWorksOnlyForTheComponent) {
    using enum ComponentPeripheral;
    const struct {
        ComponentPeripheral peripheral;
        int mark;
        Cell place;
    } cases[] = {
        {Converter, group::converter, {0, row::converter}},
        {Converter, group::converter, cell::scalingFlag},
        {Display, group::display, cell::displayOffset},
        {Keypad, group::keypad, cell::keyCode},
        {SerialPort, group::serialPort, cell::serialPolledStation},
    };
    const ProgramDocument plain = source;
    for (const auto &[peripheral, mark, place] : cases) {
        SCOPED_TRACE(testing::Message() << place.cell << ", " << place.row);
        source = target = plain;
        source.sistema.Interfaz(mark, row::normalGroup, u"1"_s);
        target.sistema.set(place, u"NIVEL"_s);
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        builder.Agregaperiferico(peripheral, row::normalGroup);
        for (const bool isOn : {false, true}) {
            target.sistema.set(place, u"NIVEL"_s);
            paste();
            EXPECT_EQ(target.sistema[place], isOn ? u"NIVEL"_s : QString());
            EXPECT_EQ(user.messages.last().text.endsWith(u": NIVEL"), !isOn);
        }
    }
}

TEST_F(ComponentPaste, ADisplayOnTheSerialPortKeepsItsRate) {
    writeDisplay(target.sistema, {normalGroup, Tipodisplay::Sci, {1, 16}});
    target.sistema.set(cell::serialRate, u"1200"_s);
    source.sistema.Interfaz(group::serialPort, row::normalGroup, u"7"_s);
    const ProgramDocument before = target;
    for (const QString &rate : {u"9600"_s, u""_s}) {
        target = before;
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        source.sistema.set(cell::serialRate, rate);
        builder.Agregaperiferico(ComponentPeripheral::SerialPort, row::normalGroup);
        paste();
        EXPECT_EQ(target.sistema[cell::serialRate], u"1200") << rate.toStdString();
    }
}

/// It is the first of the program's, whichever a block is the first to call.
TEST_F(ComponentPaste, ADisplayBeginsWithTheSameFormat) {
    source.sistema.set(formatCell(0), u"Listo"_s);
    source.sistema.set(formatCell(1), u"Menú"_s);
    drawIn(segment::normalTasks, u"VSBO TRUE, [01] Menú; VSBO TRUE, [00] Listo"_s);
    builder.Agregatarea(segment::normalTasks, false);
    paste();
    EXPECT_EQ(target.sistema[formatCell(0)], u"Listo");
    EXPECT_EQ(operandsIn(segment::normalTasks).join(u' '),
              u"[VERDADERO] [01] Menú [VERDADERO] [00] Listo"_s);
}

/// Its second line would begin in the middle of the first one.
TEST_F(ComponentPaste, AFormatHasItsLinesOnTheDisplayThatStaysOrComes) {
    using enum Tipodisplay;
    writeDisplay(source.sistema, {normalGroup, Lcd, {2, 16}});
    writeDisplay(target.sistema, {normalGroup, Lcd, {2, 20}});
    const QString format = u"CLAVE: (####)     # ABRE"_s;
    source.sistema.set(formatCell(0), format);
    drawIn(segment::normalTasks, u"VSBO TRUE, [00] "_s + format);
    user.copies = true; // and so he says yes to the format
    builder.Agregaperiferico(ComponentPeripheral::Display, row::normalGroup);
    builder.Agregatarea(segment::normalTasks, false);
    user.copies = false;
    const ProgramDocument plain = target;
    for (const bool replaces : {false, true}) {
        target = plain;
        user.replaces = replaces;
        const QString fitted = replaces ? format : u"CLAVE: (####)         # ABRE"_s;
        for (int time = 0; time < 2; ++time) {
            paste();
            EXPECT_EQ(target.sistema[formatCell(0)], fitted);
            EXPECT_EQ(target.sistema[formatCell(1)], u"");
            EXPECT_EQ(operandsIn(segment::normalTasks).join(u' '), u"[VERDADERO] [00] "_s + fitted);
        }
    }
}

/// Two wires on one pin would not build.
TEST_F(ComponentPaste, AnOpenPinIsProposedWhereNobodyHasIt) {
    const Cell data = cell::softwareI2cData, clock = cell::softwareI2cClock;
    source.sistema.set(data, u"A2"_s);
    source.sistema.set(clock, u"A3"_s);
    builder.Agregaperiferico(ComponentPeripheral::I2c, row::normalGroup);
    for (Registroconfiguracion &record : component.Configobjetos)
        if (record.kind == recordKind::pin)
            record.type = Registroconfiguracion::Type::External;
    user.takesProposals = true;
    const ProgramDocument empty = target;
    for (const int taken : {-1, 2}) {
        target = empty;
        if (taken >= 0)
            writeOutput(target.sistema,
                        {.pin = taken, .name = u"LUZ"_s, .scan = {{{normalGroup, true}}}});
        for (int time = 0; time < 2; ++time)
            paste();
        EXPECT_EQ(target.sistema[data], taken < 0 ? u"A2" : u"A0");
        EXPECT_EQ(target.sistema[clock], u"A3");
    }
}

/// A motor that was on when the processor restarted would be on again, or a count be lost.
TEST_F(ComponentPaste, BlocksThatARestartMeetsOtherwiseAreNamed) {
    const ProgramDocument empty = target;
    const auto restart = [](ProgramDocument &program, bool keeps) {
        program.sistema.set(cell::integrityBytes, keeps ? u"4"_s : QString());
    };
    const auto add = [&](bool keeps, const QString &block) {
        source = empty;
        restart(source, keeps);
        ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {u"1: PIEZAS"_s}));
        drawIn(segment::normalTasks, block);
        user.copies = true; // both tasks
        builder.Agregatarea(segment::normalTasks, false);
        user.copies = false;
    };
    const QString kept = u"Un Reinicio Conserva"_s, cleared = u"Un Reinicio Borra"_s;
    const auto told = [&](bool keeps) {
        target = empty;
        restart(target, keeps);
        user.messages.clear();
        paste();
        const QString first = user.messages.last().text.section(u' ', 0, 2);
        paste(); // brings nothing new
        EXPECT_FALSE(user.messages.last().text.startsWith(u"Un Reinicio"));
        return first;
    };
    add(true, u"STBB TRUE, [TIMER]"_s);
    EXPECT_FALSE(told(false).startsWith(u"Un Reinicio")) << "it remembers nothing";
    add(true, u"MKKF 7, PIEZAS"_s);
    EXPECT_FALSE(told(true).startsWith(u"Un Reinicio"));
    EXPECT_EQ(told(false), cleared);
    add(false, u"MKKF 8, PIEZAS"_s);
    EXPECT_EQ(told(true), kept);
    EXPECT_FALSE(told(false).startsWith(u"Un Reinicio"));
}

} // namespace
