#include "components/paste_bench.h"
#include "components/record_editing.h"
#include "components/task_places.h"
#include "model/configuration/repeated_names.h"
#include "model/configuration/supervision.h"
#include "names/pins.h"
#include "peripherals/digital_pins.h"
#include "samples/test_board.h"
#include "tasks/sampler.h"

namespace {

/// The pedestrians' button would start the motor.
TEST_F(ComponentPaste, ANewSwitchIsNotOneThatTheProgramHas) {
    takeFrom(u"04_Arranque_de_motor"_s);
    for (const int task : {0, 1})
        builder.Agregatarea(segment::normalTasks + task, false);
    takeFrom(u"05_Semaforo_peatonal"_s);
    target = source;
    programa.marks.Compilable = true;
    paste();
    EXPECT_EQ(user.lists.first().caption,
              u"Seleccione el Puerto Correspondiente a MARCHA (PORTD0_D0 ya es PEATON)"_s);
    TestBoard board(image(), workbench.folders);
    board.close(1);
    board.close(2);
    board.pass(15);
    board.press(0);
    EXPECT_EQ(board.lights(), "14");
    board.press(3);
    EXPECT_EQ(board.lights(), "145");
}

/// A lamp would start the motor.
TEST_F(ComponentPaste, WhoPicksATakenPinIsToldWhoseItIs) {
    takeFrom(u"01_Parpadeo"_s);
    builder.Agregatarea(segment::normalTasks, false);
    takeFrom(u"04_Arranque_de_motor"_s);
    for (const bool insists : {false, true}) {
        target = source;
        user.lists.clear();
        user.picks = {u"B1"_s, insists ? u"B1"_s : u"B2"_s, u"B6"_s};
        paste();
        QStringList told;
        for (const auto &list : std::as_const(user.lists))
            told += list.caption.section(u" a "_s, 1);
        QStringList expected{u"LUZ (PORTB0_B0 ya es BOMBA)"_s, u"LUZ (PORTB1_B1 ya es MOTOR)"_s};
        if (!insists)
            expected += u"LUZ (PORTB2_B2 ya es ALARMA)"_s;
        EXPECT_EQ(told, expected);
        const int free = int(Listapines(target.sistema).indexOf(u"PORTB6_B6"_s));
        EXPECT_EQ(target.sistema.Interfaz(free, row::outputs), insists ? QString() : u"LUZ"_s);
    }
}

/// Both have their lights at port B: the amber one would start the motor.
TEST_F(ComponentPaste, PartsOfTwoProgramsHaveTheirOwnPins) {
    takeFrom(u"04_Arranque_de_motor"_s);
    for (const int task : {0, 1})
        builder.Agregatarea(segment::normalTasks + task, false);
    takeTrafficLight();
    paste();
    QStringList asked;
    for (const auto &list : std::as_const(user.lists))
        asked += list.caption.section(u" a "_s, 1);
    EXPECT_EQ(
        asked,
        (QStringList{u"VERDE (PORTB0_B0 ya es BOMBA)"_s, u"ROJO (PORTB2_B2 ya es ALARMA)"_s,
                     u"AMARILLO (PORTB1_B1 ya es MOTOR)"_s, u"PEATON (PORTD0_D0 ya es MARCHA)"_s}));
    TestBoard board(image(), workbench.folders);
    board.close(1);
    board.close(2);
    board.press(0);
    EXPECT_EQ(board.lights(), "045");
    board.press(3);
    board.pass(10);
    EXPECT_EQ(board.lights(), "0147") << "motor and amber light";
}

/// A pin may have a name for its level and one for its edge.
TEST_F(ComponentPaste, TheNamesOfASwitchStayTogether) {
    const auto name = [](Sistema61 &sistema, int row, const QString &text) {
        sistema.Interfaz(24, row, text);
    };
    name(source.sistema, row::inputLevels, u"LIBRE"_s);
    name(source.sistema, row::inputFalls, u"OPRIMIDO"_s);
    name(target.sistema, row::inputFalls, u"OPRIMIDO"_s);
    builder.addNames({24, row::inputLevels});
    builder.addNames({24, row::inputFalls});
    paste();
    EXPECT_TRUE(user.lists.isEmpty());
    EXPECT_EQ(target.sistema.Interfaz(24, row::inputLevels), u"LIBRE");
}

/// The pump would run on when the tank is full: the float is at the pin where the program has one
/// of its names.
TEST_F(ComponentPaste, TheNamesOfASwitchFollowTheOneThatTheProgramHas) {
    constexpr int theirs = 23, own = 28; // PORTD0_D0, PORTD5_D5
    const auto connect = [](Sistema61 &sistema, InputPin input) {
        input.pullUp = true;
        input.scan = {{{normalGroup, true}}};
        writeInput(sistema, input);
    };
    const ProgramDocument empty = target;
    connect(target.sistema, {.pin = theirs, .level = u"VACIO"_s, .fall = u"LLENO"_s});
    writeOutput(target.sistema, {.pin = 8, .name = u"BOMBA"_s, .scan = {{{normalGroup, true}}}});
    place(setBit, {u"VACIO_N"_s, u"BOMBA"_s});
    place(resetBit, {u"LLENO_N"_s, u"BOMBA"_s});
    source = target;
    builder.Agregatarea(segment::normalTasks, false);
    for (const bool negated : {false, true}) // a float that opens when the tank is full
        for (const bool isPicked : {false, true}) {
            SCOPED_TRACE(testing::Message() << negated << isPicked);
            target = empty;
            const QString present = isPicked ? u"NIVEL"_s : u"LLENO"_s;
            connect(target.sistema, {.pin = own, .fall = present, .negated = negated});
            for (Registroconfiguracion &record : component.Configobjetos)
                if (record.value == u"LLENO")
                    record.type = isPicked ? Registroconfiguracion::Type::External
                                           : Registroconfiguracion::Type::Internal;
            user.picks = {present};
            paste();
            TestBoard board(image(), workbench.folders);
            const auto fill = [&](bool isFull) {
                isFull != negated ? board.close(5) : board.open(5);
                board.pass(0.2);
            };
            fill(false);
            EXPECT_EQ(board.lights(), "0");
            fill(true);
            EXPECT_EQ(board.lights(), "");
        }
}

TEST_F(ComponentPaste, APushButtonIsProposedAPinWithAPullUp) {
    takeFrom(u"04_Arranque_de_motor"_s);
    builder.addNames(findName(source.sistema, u"MARCHA"_s)->place);
    const QStringList pins = Listapines(target.sistema);
    for (int pin = 0; pin < pins.size(); ++pin)
        if (pins[pin].contains(u"PORTA") || pins[pin].contains(u"PORTD"))
            target.sistema.Interfaz(pin, row::outputs, u"LUZ_%1"_s.arg(pin));
    paste();
    EXPECT_EQ(pins[findName(target.sistema, u"MARCHA"_s)->place.cell], u"PORTC0_C0");
}

TEST_F(ComponentPaste, TheProgramKeepsItsPins) {
    takeFrom(u"06_Regulador_de_luz"_s);
    builder.addNames(findName(source.sistema, u"CAMBIAR"_s)->place);
    takeFrom(u"04_Arranque_de_motor"_s);
    target = source;
    paste();
    EXPECT_EQ(user.lists.takeFirst().caption,
              u"Seleccione el Puerto Correspondiente a CAMBIAR (PORTD1_D1 ya es PARO)"_s);
    TestBoard motor(image(), workbench.folders);
    motor.press(0);
    EXPECT_EQ(motor.lights(), "2") << "a cut cable stops it";
    motor.close(1);
    motor.close(2);
    motor.pass(1);
    EXPECT_EQ(motor.lights(), "");
    motor.press(0);
    EXPECT_EQ(motor.lights(), "0");

    takeFrom(u"03_Contador_de_piezas"_s);
    component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
    builder.Agregatarea(segment::normalTasks, false);
    takeFrom(u"01_Parpadeo"_s);
    target = source;
    programa.marks.Compilable = true;
    paste();
    EXPECT_EQ(user.lists.first().caption,
              u"Seleccione el Puerto Correspondiente a BANDA (PORTB0_B0 ya es LUZ)"_s);
    TestBoard light(image(), workbench.folders);
    EXPECT_EQ(light.flashes(0, 16), 10);
}

/// The byte would switch the pump, too.
TEST_F(ComponentPaste, AByteOfAPortIsNamedWhereTheProgramHasOtherPins) {
    constexpr int first = 8; // PORTB0_B0
    const auto connect = [](Sistema61 &sistema, int pin, const QString &name) {
        writeOutput(sistema, {.pin = pin, .name = name, .scan = {{{normalGroup, true}}}});
    };
    const ProgramDocument empty = target;
    connect(target.sistema, first, u"VERDE"_s);
    connect(target.sistema, first + 1, u"ROJO"_s);
    place(copyConstant, {u"3"_s, u"[SALIDA_B]"_s});
    source = target;
    builder.Agregatarea(segment::normalTasks, false);
    for (const auto &[pump, told] : {std::pair(-1, u""_s),
                                     {first, u"[SALIDA_B]: con BOMBA, sin VERDE en B0"_s},
                                     {first + 5, u"[SALIDA_B]: con BOMBA"_s},
                                     {0, u""_s}}) {
        target = empty;
        connect(target.sistema, pump, u"BOMBA"_s);
        user.messages.clear();
        paste();
        EXPECT_EQ(user.messages.last().text.section(u'\n', 1), told);
        if (told.isEmpty()) {
            EXPECT_EQ(TestBoard(image(), workbench.folders).lights(), "01");
        }
    }
}

/// A count on four lights would start the motor at the sixteenth piece.
TEST_F(ComponentPaste, AByteOfTheProgramsPortIsNamedWhenItGetsPins) {
    constexpr int first = 8; // PORTB0_B0
    writeOutput(source.sistema,
                {.pin = first + 4, .name = u"MOTOR"_s, .scan = {{{normalGroup, true}}}});
    drawIn(segment::normalTasks, u"STBB TRUE, MOTOR"_s);
    builder.Agregatarea(segment::normalTasks, false);
    writeOutput(target.sistema, {.pin = first, .name = u"LUZ"_s, .scan = {{{normalGroup, true}}}});
    for (const auto &[written, told] :
         {std::pair(u"[SALIDA_B]"_s, u"[SALIDA_B]: con MOTOR"_s), {u"LUZ"_s, QString()}}) {
        const ProgramDocument before = target;
        place(copyConstant, {u"3"_s, written});
        user.messages.clear();
        paste();
        EXPECT_EQ(user.messages.last().text.section(u'\n', 1), told);
        target = before;
    }
}

/// A motor that the fast group pulses would run at full power in another one, or not at all.
TEST_F(ComponentPaste, APortIsServedAsInTheComponentOrItsPinsAreNamed) {
    constexpr int outputs = 8, inputs = 23; // PORTB0_B0, PORTD0_D0
    const auto connect = [](Sistema61 &sistema, int pin, const QString &output,
                            const QString &input, int group) {
        writeOutput(sistema, {.pin = outputs + pin, .name = output, .scan = {{{group, true}}}});
        writeInput(sistema, {.pin = inputs + pin, .level = input, .scan = {{{normalGroup, true}}}});
    };
    const ProgramDocument empty = target;
    connect(target.sistema, 1, u"MOTOR"_s, u"PIEZA"_s, fastGroup);
    place(toggleBit, {::drawn::always, u"MOTOR"_s}, segment::fastTask(1));
    source = target;
    source.sistema.set(taskNameCell(segment::fastTask(1)).value(), u"PULSOS"_s);
    builder.Agregatarea(segment::fastTask(1), false);
    builder.addNames(findName(source.sistema, u"PIEZA"_s)->place);
    for (const auto &[output, input, group, told] :
         {std::tuple(u""_s, u""_s, normalGroup, u""_s),
          {u"LUZ"_s, u""_s, fastGroup, u""_s},
          {u"LUZ"_s, u"PUERTA"_s, normalGroup,
           u"MOTOR: Puerto B en el Grupo de 100 Hertz (Normal), y en el Componente en uno más "
           "Rápido"_s}}) {
        target = empty;
        connect(target.sistema, 0, output, input, group);
        target.sistema.set(cell::filteredNormalPorts, u"D"_s);
        user.messages.clear();
        paste();
        EXPECT_EQ(user.messages.last().text.section(u'\n', 1), told);
        EXPECT_EQ(target.sistema[cell::filteredNormalPorts].isEmpty(), told.isEmpty());
        if (told.isEmpty()) {
            EXPECT_NEAR(TestBoard(image(), workbench.folders).flashes(1, 0.1), 50, 1);
        }
    }
}

/// A scan group would write the port after each pulse, when it is over.
TEST_F(ComponentPaste, APortThatARoutineWritesStaysWithIt) {
    constexpr int outputs = 8; // PORTB0_B0
    const PortScan byGroup{{{normalGroup, true}}}, byRoutine{.unshared = true};
    const ProgramDocument empty = target;
    const auto drawPulses = [&](int pin, const PortScan &scan) {
        target = empty;
        const QString name = u"CHISPA_%1"_s.arg(pin);
        writeOutput(target.sistema, {.pin = outputs + pin, .name = name, .scan = scan});
        for (const int device : {setBit, resetBit})
            place(device, {::drawn::always, name});
    };
    for (const auto &[brought, present, pulsing] : {std::tuple(byRoutine, PortScan(), 0),
                                                    {byRoutine, byRoutine, 0},
                                                    {byGroup, byRoutine, 1}}) {
        drawPulses(0, brought);
        source = target;
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        builder.Agregatarea(segment::normalTasks, false);
        if (present.unshared)
            drawPulses(1, present);
        else
            target = empty;
        paste();
        EXPECT_NEAR(TestBoard(image(), workbench.folders).flashes(pulsing, 0.1), 10, 1);
    }
}

/// The pump's button would tell that the supply fails, or set the pace of the fast group.
TEST_F(ComponentPaste, ANewSwitchIsNotOnAPinThatTheSystemReads) {
    constexpr int inputs = 23; // PORTD0_D0
    writeInput(source.sistema,
               {.pin = inputs, .fall = u"MARCHA"_s, .scan = {{{normalGroup, true}}}});
    builder.addNames({inputs, row::inputFalls});
    const ProgramDocument empty = target;
    for (const bool isSampler : {false, true}) {
        target = empty;
        if (isSampler)
            setSampler(target.sistema, {.sampler = Sampler::FallingEdge, .argument = u"D0"_s});
        else
            watchLowVoltage(target.sistema, u"D0"_s, row::normalGroup);
        user.lists.clear();
        paste();
        ASSERT_EQ(user.lists.size(), 1);
        EXPECT_EQ(user.lists[0].caption, u"Seleccione el Puerto Correspondiente a MARCHA "
                                         "(PORTD0_D0 ya tiene otro uso)"_s);
    }
}

TEST_F(ComponentPaste, TheProposedPinIsNotOneOfTheComponentsKeypad) {
    takeFrom(u"09_Cerradura_con_clave"_s); // its keypad begins at A4
    constexpr int last = 3;                // PORTA3_A3
    const PortScan scan{{{normalGroup, true}}};
    writeOutput(source.sistema, {.pin = last, .name = u"TIMBRE"_s, .scan = scan});
    builder.addNames({last, row::outputs});
    builder.Agregaperiferico(ComponentPeripheral::Keypad, row::normalGroup);
    for (int pin = 0; pin <= last; ++pin)
        writeInput(target.sistema, {.pin = pin, .level = u"PUERTA_%1"_s.arg(pin), .scan = scan});
    user.takesProposals = true;
    paste();
    place(setBit, {::drawn::always, u"TIMBRE"_s});
    image();
}

/// Otherwise the button at a lamp's pin reads the lamp.
TEST_F(ComponentPaste, AnOutputLetsGoOfItsPinWhereTheComponentReadsIt) {
    constexpr int inputs = 23; // PORTD0_D0
    const PortScan scan{{{normalGroup, true}}};
    const auto connect = [&](int pin, const QString &name) {
        writeInput(target.sistema, {.pin = inputs + pin, .level = u"LEE_"_s + name, .scan = scan});
        writeOutput(target.sistema, {.pin = inputs + pin, .name = name, .scan = scan});
        place(toggleBit, {u"LEE_%1_N"_s.arg(name), name});
    };
    const ProgramDocument empty = target;
    connect(0, u"LUZ"_s);
    target.sistema.set(cell::sharedPorts, u"AD"_s);
    source = target;
    builder.Agregatarea(segment::normalTasks, false);
    target = empty;
    paste();
    EXPECT_EQ(target.sistema[cell::sharedPorts], u"D");

    target = empty;
    connect(1, u"MOTOR"_s); // the program's blocks ask for its own level
    paste();
    EXPECT_EQ(target.sistema[cell::sharedPorts], u"");
    EXPECT_TRUE(user.messages.last().text.endsWith(u"RECURSOS:\nLEE_LUZ"));
}

/// An edge lasts a turn of the group that reads it, so each task needs its own.
TEST_F(ComponentPaste, AnInputStaysWithAllGroupsThatReadIt) {
    constexpr int outputs = 8, inputs = 23; // PORTB0_B0, PORTD0_D0
    const int fastTask = segment::fastTask(1);
    const auto connect = [&](int pin, const QString &name, const PortScan &scan) {
        writeInput(target.sistema, {.pin = inputs + pin,
                                    .level = u"SIN_"_s + name,
                                    .fall = name,
                                    .pullUp = true,
                                    .scan = scan});
    };
    const ProgramDocument empty = target;
    connect(0, u"PIEZA"_s, {{{fastGroup, true}, {normalGroup, true}}});
    for (const auto &[pin, edge, task] :
         {std::tuple(0, u"PIEZA_N"_s, int(segment::normalTasks)), {1, u"PIEZA_R"_s, fastTask}}) {
        const QString lamp = u"LUZ_%1"_s.arg(pin);
        writeOutput(target.sistema,
                    {.pin = outputs + pin, .name = lamp, .scan = {{{normalGroup, true}}}});
        place(toggleBit, {edge, lamp}, task);
    }
    place(resetBit, {u"SIN_PIEZA_N"_s, u"NADIE"_s}); // another name of the pin
    writeOutput(target.sistema,
                {.pin = outputs + 2, .name = u"NADIE"_s, .scan = {{{normalGroup, true}}}});
    source = target;
    source.sistema.set(taskNameCell(fastTask).value(), u"RAPIDA"_s);
    for (const int task : {fastTask, int(segment::normalTasks)})
        builder.Agregatarea(task, false);

    target = empty;
    paste();
    TestBoard board(image(), workbench.folders);
    board.press(0);
    EXPECT_EQ(board.lights(), "01");

    target = empty;
    connect(4, u"SENSOR"_s, {{{normalGroup, true}}});
    const auto named =
        std::ranges::find(component.Configobjetos, u"PIEZA"_s, &Registroconfiguracion::value);
    Registroconfiguracion open = *named;
    open.type = Registroconfiguracion::Type::External;
    storeEdited(component, Registroconfiguracion(*named), open);
    user.picks = {u"SENSOR"_s};
    paste();
    TestBoard other(image(), workbench.folders);
    other.press(4);
    EXPECT_EQ(other.lights(), "01");
}

/// The button's edge is 0 in nearly every turn, which the component would take for a long press.
TEST_F(ComponentPaste, AnEdgeIsNoLevelOfItsName) {
    takeFrom(u"02_Luz_de_escalera"_s);
    target = source;
    target.programa.Tarea = segment::normalTasks;
    component = Archivocomponente::parse(delivered(u"Pulsacion_larga.Zvo"_s)).value();
    paste();
    TestBoard board(image(), workbench.folders);
    board.pass(3);
    EXPECT_EQ(board.lights(), "");
    board.close(3);
    board.pass(3);
    EXPECT_EQ(board.lights(), "3");
}

/// Negated, a button is 1 while it is pressed. Without that the lamp would go out then.
TEST_F(ComponentPaste, ANegatedInputStaysNegated) {
    constexpr int button = 23; // PORTD0_D0
    const auto connect = [](Sistema61 &sistema, const QString &level, bool negated) {
        InputPin input = readInput(sistema, button);
        input.level = level;
        input.negated = negated;
        input.pullUp = true;
        writeInput(sistema, input);
    };
    takeFrom(u"01_Parpadeo"_s);
    connect(source.sistema, u"PULSADOR"_s, true);
    source.sistema.Interfaz(group::inputPorts, row::normalGroup, u"D"_s);
    source.programa.Main(Programa61::OperandValue, 2, u"PULSADOR_N"_s);
    builder.Agregatarea(segment::normalTasks, false);
    const ProgramDocument empty = target;
    for (const QString &present : {u"PULSADOR"_s, u"LIBRE"_s}) { // for the same button
        target = empty;
        connect(target.sistema, present, false);
        target.sistema.Interfaz(group::inputPorts, row::normalGroup, u"D"_s);
        user.picks = {u"D0"_s};
        paste();
        EXPECT_FALSE(user.lists.last().items.contains(u"PORTD0_D0"_s));
        TestBoard board(image(), workbench.folders);
        board.pass(0.1);
        EXPECT_EQ(board.lights(), "");
        board.close(1);
        board.pass(0.1);
        EXPECT_EQ(board.lights(), "0");
    }
}

/// What falls while the button is pressed rises behind the negation.
TEST_F(ComponentPaste, AnEdgeOfANegatedInputComesWhenTheButtonIsPressed) {
    constexpr int button = 23; // PORTD0_D0
    writeInput(target.sistema,
               {.pin = button, .level = u"LIBRE"_s, .negated = true, .pullUp = true});
    target.sistema.Interfaz(group::inputPorts, row::normalGroup, u"D"_s);
    component = Archivocomponente::parse(delivered(u"Marcha_y_paro.Zvn"_s)).value();
    user.picks = {u"MARCHA"_s, u"D0"_s};
    paste();
    TestBoard board(image(), workbench.folders);
    board.close(1);
    board.pass(0.1);
    EXPECT_EQ(board.lights(), "");
    board.close(0);
    board.pass(0.1);
    EXPECT_EQ(board.lights(), "0");
}

} // namespace
