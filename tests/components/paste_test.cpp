#include "components/module_library.h"
#include "components/paste_bench.h"
#include "components/record_editing.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/repeated_names.h"
#include "model/program/editable_devices.h"
#include "names/flags.h"
#include "names/sequences.h"
#include "peripherals/digital_pins.h"
#include "samples/test_board.h"
#include "tasks/tareabarrido.h"

// Parts are taken out of one program and pasted into another, which has to do what they did.

namespace {

TEST_F(ComponentPaste, ASequenceAndItsTaskWorkInANewProgram) {
    takeTrafficLight();
    paste();
    EXPECT_EQ(user.messages.size(), 1) << "nothing is asked";
    EXPECT_EQ(Listaestados(target.sistema, 0).first(), u"CARROS_SEC_1"_s);
    TestBoard board(image(), workbench.folders);
    expectPedestrianCrossing(board);
}

TEST_F(ComponentPaste, APastedSampleBuildsAsMuchCodeAsItsOriginal) {
    const ProgramDocument empty = target;
    for (const QString &sample : {u"03_Contador_de_piezas"_s, u"10_Esclavo_Modbus"_s}) {
        SCOPED_TRACE(sample.toStdString());
        takeFrom(sample);
        target = source;
        programa.marks.Compilable = true;
        const qsizetype size = image().size();
        target = empty;
        for (const Cell place : {cell::sampler, timerCell(timer::prescaler, 1)})
            target.sistema.set(place, source.sistema[place]);
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        builder.Agregaperiferico(ComponentPeripheral::SerialPort, row::normalGroup);
        builder.Agregaperiferico(ComponentPeripheral::I2c, row::normalGroup);
        for (int task = 0; task < segment::scanTasksPerGroup; ++task)
            builder.Agregatarea(segment::normalTasks + task, false);
        paste();
        EXPECT_EQ(image().size(), size);
    }
}

/// The user may delete the block that every program begins with. A pump would lose its float
/// switch.
TEST_F(ComponentPaste, TheFirstBlockOfAProgramComesAlong) {
    const auto deletePlaceholder = [](Programa61 &program) {
        ASSERT_TRUE(Borrarsegmento(program, 1, 1, segment::initialization));
    };
    writeInput(target.sistema,
               {.pin = 23, .level = u"LLENO"_s, .pullUp = true, .scan = {{{normalGroup, true}}}});
    writeOutput(target.sistema, {.pin = 8, .name = u"LUZ"_s, .scan = {{{normalGroup, true}}}});
    const ProgramDocument empty = target;
    place(setBit, {u"LLENO_N"_s, u"LUZ"_s});
    deletePlaceholder(programa);
    EXPECT_FALSE(image().isEmpty()) << "it has a block";
    source = target;
    builder.Agregatarea(segment::normalTasks, false);

    target = empty;
    paste();
    TestBoard board(image(), workbench.folders);
    EXPECT_EQ(board.lights(), "0");
}

TEST_F(ComponentPaste, TwoCopiesWorkEachByItself) {
    takeTrafficLight();
    paste();
    user.copies = true;
    user.picks = u"A0 A2 A3 A1 A4 D1"_s.split(u' '); // in the order in which blocks name the pins
    paste();
    EXPECT_THAT(user.picks, testing::IsEmpty());
    EXPECT_EQ(Listamaquinas(target.sistema).last(), u"SEMAFORO_B_SEC_2"_s);

    TestBoard board(image(), workbench.folders);
    const gp32::Probe amber(board.chip.pin("A4"));
    expectPedestrianCrossing(board);
    EXPECT_EQ(amber.falls(), 0);
    board.press(1);
    board.pass(4);
    EXPECT_THAT(amber.pulses(), testing::ElementsAre(testing::DoubleNear(2.5, 0.52)));
    EXPECT_EQ(board.lights(), "04");
}

/// He names them, and leaves the pins to the program.
TEST_F(ComponentPaste, ACopyHasItsOwnSwitches) {
    takeFrom(u"04_Arranque_de_motor"_s);
    for (const int task : {0, 1})
        builder.Agregatarea(segment::normalTasks + task, false);
    paste();
    user.copies = true;
    paste();
    TestBoard board(image(), workbench.folders);
    for (const int closed : {1, 2, 4, 5}) // "PARO" and "TERMICO" of both
        board.close(closed);
    board.pass(0.1);
    board.press(0);
    EXPECT_EQ(board.lights(), "0");
    board.press(3);
    EXPECT_EQ(board.lights(), "03");
    board.open(1);
    board.pass(0.1);
    EXPECT_EQ(board.lights(), "3");
}

TEST_F(ComponentPaste, SharingEverythingDeclaresNothingTwice) {
    takeTrafficLight();
    paste();
    const ProgramDocument once = target;
    paste();
    EXPECT_EQ(target.sistema, once.sistema);
    EXPECT_EQ(target.programa.Arrmain(), once.programa.Arrmain());

    const int state = target.programa.Mapa(Programa61::FirstRow, segment::firstState(0));
    target.programa.Main(Programa61::OperandValue + 1, state, u"ROJO"_s); // changed since
    const ProgramDocument changed = target;
    paste();
    EXPECT_EQ(target.programa.Arrmain(), changed.programa.Arrmain());
}

/// The blocks of the program may have the number of their format alone.
TEST_F(ComponentPaste, APartDoesNotComeTwiceToItsOwnProgram) {
    takeFrom(u"09_Cerradura_con_clave"_s);
    builder.Agregasecuencia(0);
    builder.Agregatarea(segment::normalTasks, false);
    target = source;
    paste();
    EXPECT_EQ(target.programa.Arrmain(), source.programa.Arrmain());
}

TEST_F(ComponentPaste, WhoCancelsEveryQuestionGetsAProgramThatBuilds) {
    takeTrafficLight();
    for (Registroconfiguracion &record : component.Configobjetos) // open wherever they can be
        record.type = Registroconfiguracion::Type(choicesOf(record).types.last()[0].unicode());
    // The program has the component's names for other things, and its byte for other flags.
    takeFrom(u"04_Arranque_de_motor"_s);
    target = source;
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Constants, {u"TIEMPO"_s, u"1"_s}));
    paste();
    EXPECT_EQ(flagsOf(target.sistema, u"BANDERAS"_s).mid(0, 3),
              (QStringList{u"ORDEN"_s, u"PEDIDO"_s, u"ESTABA_APAGADA"_s}))
        << "who sends the whole byte still sends ORDEN first";
    EXPECT_FALSE(image().isEmpty());
    reportRepeatedNames(target.sistema, prompts);
}

TEST_F(ComponentPaste, CancelAtTheHelpChangesNothing) {
    takeTrafficLight();
    const ProgramDocument before = target;
    prompts.reply(PasteAnswer::Cancel);
    EXPECT_FALSE(Pegaobjetos(component, u"X"_s, target, 0, prompts));
    EXPECT_TRUE(target.sistema == before.sistema && target.programa == before.programa
                && target.documentacion == before.documentacion);
}

TEST_F(ComponentPaste, OpenRecordsAreWhatTheUserPicks) {
    takeFrom(u"04_Arranque_de_motor"_s);
    target = source;
    records({u"VR(0301)=EPESDXXXX01700:SENSOR"_s, u"VR(0500)=EBCTEXXXX00040:TOPE\t;el tope"_s,
             u"VR(0800)=EVBOLXXXXXXXXX:LISTO"_s});
    component.Objeto = {{ComponentBlock::task,
                         ownRecord,
                         u"0000 0000 0001"_s,
                         {QString(16, u'\t') + u"VR:0301\tVR:0500\tVR:0800\tVR:2500\t"_s}}};
    target.programa.Tarea = segment::normalTasks;
    workbench.cursor.Puntero = 3000;
    user.picks = {u"TERMICO"_s, u"SEGUNDOS_BOMBA"_s, u"ORDEN"_s};
    paste();
    EXPECT_EQ(user.lists[1].caption, u"Seleccione la Constante para >> el tope"_s);
    EXPECT_EQ(user.lists[1].items.join(u','), u"TOPE,<<Nueva Constante>>,SEGUNDOS_BOMBA"_s);
    EXPECT_TRUE(
        operandsIn(segment::normalTasks).join(u' ').endsWith(u"TERMICO_N (SEGUNDOS_BOMBA) ORDEN"));
    EXPECT_EQ(target.sistema, source.sistema);
}

TEST_F(ComponentPaste, AnOpenFlagAnOpenTimeAndADeviceWorkTogether) {
    takeFrom(u"04_Arranque_de_motor"_s);
    source.programa.Devices =
        u"[[PILOTO]]\r\n\t\tBSET\t7,$04\r\n\t\tBSET\t7,$00\r\n[[FIN_DISPOSITIVOS]]"_s;
    constexpr int task = segment::normalTasks + 1, callDevice = 161;
    source.programa.Tarea = task;
    const int row = source.programa.Mapa(Programa61::LastRow, task) + 1;
    Pega(source.programa, source.sistema, componentes, callDevice, row, level::first);
    source.programa.Main(Programa61::OperandValue + 1, row, u"[[PILOTO]]"_s);
    const QString name = u"SEGUNDOS_BOMBA"_s;
    setSymbol(source.sistema, SymbolArea::Constants,
              findSymbol(source.sistema, SymbolArea::Constants, name).value(),
              {name, u"5....[1 SEG.] / 3"_s});
    builder.Agregatarea(task, false);
    for (Registroconfiguracion &record : component.Configobjetos)
        if (record.value == u"ORDEN" || record.value == name)
            record.type = Registroconfiguracion::Type::External;
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, {u"1: MANDOS"_s}));
    ASSERT_TRUE(storeFlags(target.sistema, u"MANDOS"_s, {u"LISTO"_s, u"PERMISO"_s}));
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Constants,
                               {u"DEMORA"_s, u"2....[1 SEG.] / 3"_s}));
    user.picks = {u"DEMORA"_s, u"PERMISO"_s};
    paste();

    prompts.reply(PasteAnswer::Ok); // no block gives the permission yet
    TestBoard board(image(), workbench.folders);
    EXPECT_TRUE(board.chip.pin("A7").level()) << "the device";
    constexpr int overload = 2;
    board.close(overload);
    board.chip.write(addressesIn(workbench.folders).value(u"DAT00_"_s), {2});
    board.pass(1.5);
    EXPECT_EQ(board.lights(), "0");
    board.pass(1);
    EXPECT_EQ(board.lights(), "01");
}

TEST_F(ComponentPaste, WhatHasNoPlaceIsLeftOutAndNamed) {
    records({u"VR(0150)=IFXXXXXXX05501:OTRA_LIBRERIA"_s, u"VR(0910)=IXRUTXXXXXXXXX:ENORME"_s,
             u"VR(0911)=IXRUTXXXXXXXXX:CORTA"_s, u"VR(1301)=IXCODXXXX00777:PERDIDA"_s});
    component.Objeto = {{ComponentBlock::routine, 910, u"0000 0000 4000"_s},
                        {ComponentBlock::task, 1301, u"0000 0000 0001"_s},
                        {ComponentBlock::routine, 911, u"0000 0000 0002"_s, {u"K\t"_s}}};
    paste();
    EXPECT_EQ(user.messages.last().text.section(u'\n', 1), u"OTRA_LIBRERIA\nENORME\nPERDIDA"_s);
    EXPECT_EQ(target.sistema[cell::chipLibrary], source.sistema[cell::chipLibrary]);
    EXPECT_EQ(target.sistema[routineName(0)], u"CORTA"_s);
    EXPECT_EQ(target.programa.Cantidadmain(), source.programa.Cantidadmain() + 2);
}

TEST_F(ComponentPaste, ADeviceThatTheProgramHasOtherwiseIsNamed) {
    const QString end = u"[[FIN_DISPOSITIVOS]]"_s;
    source.programa.Devices = u"[[IGUAL]]\r\n\tNOP\r\n\r\n[[OTRO]]\r\n\tCLRA\r\n"_s + end;
    target.programa.Devices = u"[[OTRO]]\r\n\tNOP\r\n[[IGUAL]]\r\n\tNOP\r\n"_s + end;
    drawIn(segment::normalTasks, u"MEAX [[IGUAL]]; MEAX [[OTRO]]"_s);
    builder.Agregatarea(segment::normalTasks, false);
    paste();
    EXPECT_EQ(user.messages.last().text.section(u'\n', 1),
              u"[[OTRO]]: ya Existe, con Otro Texto"_s);
    EXPECT_EQ(findDevice(target.programa.Devices, u"OTRO"_s), u"[[OTRO]]\r\n\tNOP\r\n"_s);
}

/// A program has each device once, so a copy of what it names would leave the blocks without it.
TEST_F(ComponentPaste, WhatTheTextOfADeviceNamesKeepsItsName) {
    const Symbol count{u"1: VECES"_s}, limit{u"MAXIMO"_s, u"90"_s}, other{u"MAXIMO"_s, u"10"_s};
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, count));
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Constants, limit));
    source.programa.Devices =
        u"[[TOPE]]\r\n\tLDA\t#[<:(MAXIMO)>]\r\n\tINC\t[<:VECES>]\r\n[[FIN_DISPOSITIVOS]]"_s;
    drawIn(segment::normalTasks, u"MEAX [[TOPE]]; ADFKF VECES, 1, VECES"_s);
    builder.Agregatarea(segment::normalTasks, false);

    const ProgramDocument empty = target;
    paste();
    EXPECT_EQ(companionOf(SymbolArea::Constants, u"MAXIMO"_s), limit.companion);
    EXPECT_TRUE(findSymbol(target.sistema, SymbolArea::Variables, u"VECES"_s));
    EXPECT_EQ(user.messages.size(), 1); // its help

    user.copies = true;
    for (const auto type :
         {Registroconfiguracion::Type::Internal, Registroconfiguracion::Type::External})
        for (const QString &devices : {empty.programa.Devices, source.programa.Devices}) {
            target = empty;
            target.programa.Devices = devices;
            ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, count));
            ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Constants, other));
            for (Registroconfiguracion &record : component.Configobjetos)
                if (record.value == u"VECES")
                    record.type = type;
            user.picks = {u"<<Nueva Variable>>"_s};
            user.typed = {u"OTRAS"_s};
            paste();
            EXPECT_TRUE(operandsIn(segment::normalTasks).contains(u"VECES"_s));
            EXPECT_EQ(user.messages.last().text.section(u'\n', 1),
                      u"MAXIMO: Aquí es 10, y en el Componente 90\nVECES"_s);
        }
}

/// Its text stays in the other program, and this one may have something else under the name, even
/// if only by what the component brings from a third one.
TEST_F(ComponentPaste, AssemblerRoutinesThatTheProgramHasAreNamed) {
    source.programa.Devices =
        u"[[MIO]]\r\n\tJSR\tDOBLE\t; no OTRA\r\n\tJSR\t[<:MITAD>]\r\n[[FIN_DISPOSITIVOS]]"_s;
    drawIn(segment::normalTasks, u"MEAX [[MIO]]; LLBM [VERDADERO], TRIPLE"_s);
    builder.Agregatarea(segment::normalTasks, false);
    const ProgramDocument empty = target;
    const auto toldWith = [&](const QString &routines, const QString &drawn, Cell place) {
        target = empty;
        target.programa.Rutinas = routines;
        target.sistema.set(place, drawn);
        user.messages.clear();
        paste();
        return user.messages.last().text.section(u'\n', 1);
    };
    EXPECT_EQ(toldWith({}, u"OTRA"_s, routineName(0)), u"");
    EXPECT_EQ(toldWith(u"DOBLE:\tRTS\r\nOTRA:\tRTS\r\nTRIPLE:\tRTS\r\n"_s, {}, routineName(0)),
              u"DOBLE\nTRIPLE");
    EXPECT_EQ(toldWith({}, u"TRIPLE"_s, routineName(0)), u"TRIPLE");
    EXPECT_EQ(toldWith({}, u"NNN:MITAD"_s, moduleName(0)), u"MITAD");

    source.sistema.set(routineName(0), u"TRIPLE"_s);
    drawIn(segment::routines, u"MKKF 3"_s);
    builder.Agregarutina(routineName(0));
    EXPECT_EQ(toldWith({}, {}, routineName(0)), u"TRIPLE");
}

TEST_F(ComponentPaste, DrawnRoutinesOfTheComponentNeedNoNotice) {
    source.programa.Devices = u"[[MIO]]\r\n\tJSR\t[<:AVISA>]\r\n[[FIN_DISPOSITIVOS]]"_s;
    source.sistema.set(routineName(0), u"AVISA"_s);
    drawIn(segment::routines, u"MKKF 3"_s);
    drawIn(segment::normalTasks, u"MEAX [[MIO]]; LLBM [VERDADERO], AVISA"_s);
    builder.Agregarutina(routineName(0));
    builder.Agregatarea(segment::normalTasks, false);
    paste();
    EXPECT_EQ(target.sistema[routineName(0)], u"AVISA");
    EXPECT_EQ(user.messages.size(), 1); // its help
}

TEST_F(ComponentPaste, ACorrectedDeviceTakesThePlaceOfTheFormerOne) {
    source.programa.Devices = u"[[MIO]]\r\n\tNOP\r\n[[FIN_DISPOSITIVOS]]"_s;
    builder.Agregadispositivo(u"[[MIO]]"_s);
    source.programa.Devices.replace(u"NOP"_s, u"CLRA"_s);
    EXPECT_EQ(builder.Agregadispositivo(u"[[MIO]]"_s), u""); // he has said no
    EXPECT_TRUE(component.Dispositivosobjeto.contains(u"NOP"));
    user.copies = true;
    EXPECT_EQ(builder.Agregadispositivo(u"[[MIO]]"_s), u"ADICIONADO EL DISPOSITIVO   [[MIO]]");
    EXPECT_TRUE(component.Dispositivosobjeto.contains(u"CLRA"));
    EXPECT_FALSE(component.Dispositivosobjeto.contains(u"NOP"));
}

TEST_F(ComponentPaste, APartWithTooManyOperandsIsRefusedWhole) {
    for (int literal = 0; literal < 150; ++literal)
        drawIn(segment::normalTasks, u"MKKF %1"_s.arg(1000 + literal));
    const Archivocomponente before = component;
    builder.Agregatarea(segment::normalTasks, false);
    EXPECT_EQ(user.messages.size(), 1);
    EXPECT_EQ(component, before);
}

/// "VR(O301)", with a letter: its record reads as 0, and the paste has to come to an end.
TEST_F(ComponentPaste, ADamagedRecordNumberIsNoTrap) {
    component = Archivocomponente::parse(
                    delivered(u"Pulsacion_larga.Zvo"_s).replace(u"(0301)="_s, u"(O301)="_s))
                    .value();
    ASSERT_TRUE(component.Configobjetos.contains(0));
    paste();
}

TEST_F(ComponentPaste, TheDeliveredOnesDoWhatTheirHelpSays) {
    target.programa.Tarea = segment::normalTasks;
    const QString library = delivered(u"Medidas.Zfo"_s);
    for (const QString &text :
         {delivered(u"Marcha_y_paro.Zvn"_s), delivered(u"Pulsacion_larga.Zvo"_s),
          moduleText(library, u"NNN:LIMITA"_s).value(),
          moduleText(library, u"NNN:TERMOSTATO"_s).value()}) {
        component = Archivocomponente::parse(text).value();
        paste();
    }
    for (const QString &module : {u"LIMITA"_s, u"TERMOSTATO"_s})
        place(callRoutine, {::drawn::always, module});
    TestBoard board(image(), workbench.folders);
    board.close(1);
    board.press(0);
    EXPECT_EQ(board.lights(), "0");
    board.close(3);
    board.pass(1.8);
    EXPECT_EQ(board.lights(), "0");
    board.open(1);
    board.pass(0.4);
    EXPECT_EQ(board.lights(), "3");
    EXPECT_EQ(board.chip.byte(u"DAT01_"_s), 20) << "MEDIDA, at its minimum";
    EXPECT_EQ(board.chip.byte(u"DAT02_"_s), 1) << "CALENTAR";
}

} // namespace
