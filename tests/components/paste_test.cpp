#include "build/resources/display.h"
#include "build/resources/tables.h"
#include "components/component_builder.h"
#include "components/component_paste.h"
#include "components/module_library.h"
#include "components/record_editing.h"
#include "components/task_places.h"
#include "libraries/drawing.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/editable_devices.h"
#include "model/program/placement.h"
#include "model/program/rows.h"
#include "names/flags.h"
#include "names/pins.h"
#include "names/sequences.h"
#include "peripherals/digital_pins.h"
#include "peripherals/display_settings.h"
#include "project/documentation.h"
#include "samples/test_board.h"
#include "support/blocks.h"
#include "support/dialog_driver.h"
#include "support/drawing_bench.h"
#include "support/printers.h"
#include "tasks/sequences.h"
#include "tasks/tareabarrido.h"
#include "workbench/commands.h"

#include <gmock/gmock.h>

// Parts are taken out of one program and pasted into another, which has to do what they did.

namespace {

using PasteAnswer = Prompts::Answer;

/// Accepts the help. Then he wants a copy of everything under another name, or cancels everything.
struct PastingUser : ScriptedPrompts {
    bool copies = false;
    bool takesProposals = false; ///< as names of the copies
    bool replaces = false;       ///< what the program has with other blocks
    QStringList picks;           ///< what the items that he picks end with
    QString lastName;
    QString value; ///< of the constants that he is asked for

    Answer message(const Message &message) override {
        messages += message;
        if (message.buttons == Buttons::OkCancel)
            return Answer::Ok;
        lastName = message.text.section(u'"', 1, 1);
        return copies || (replaces && message.text.contains(u"Reemplazarlas")) ? Answer::Yes
                                                                               : Answer::No;
    }
    std::optional<QString> input(const Input &input) override {
        if (takesProposals)
            return input.proposal;
        if (!value.isEmpty() && input.prompt.contains(u"Valor"))
            return value;
        return copies ? std::optional(lastName.toLower() + u"_b"_s) : std::nullopt;
    }
    int pickFrom(const ListBox &list) override {
        lists += list;
        const QString wanted = picks.isEmpty() ? u"?"_s : picks.takeFirst();
        for (int item = 0; item < list.items.size(); ++item)
            if (list.items[item].endsWith(wanted))
                return item;
        return -1;
    }
};

class ComponentPaste : public testing::Test, protected NewProgramBench {
protected:
    ComponentPaste() {
        startProgram();
        source = workbench.open;
    }

    void takeFrom(const QString &sample) {
        TestWorkbench other;
        openSample(other, sample);
        ASSERT_FALSE(Generarcodhex(other.workbench));
        source = other.workbench.open;
    }
    void takeTrafficLight() {
        takeFrom(u"05_Semaforo_peatonal"_s);
        builder.Agregasecuencia(0);
        builder.Agregatarea(segment::normalTasks, false);
    }
    /// Rows that need only their code and their operands, of which the last is the result.
    void drawIn(int segment, const QString &text) {
        for (const DrawnBlock &block : drawingOf(text)) {
            TextTable row(Programa61::Campos, 1);
            row.set(Programa61::Instruction, 0, block.code.leftJustified(8, u'N') + u'_');
            for (int operand = 0; operand < block.operands.size(); ++operand) {
                const QString role = operand + 1 < block.operands.size() ? u"E"_s : u"Q"_s;
                row.set(Programa61::OperandType + operand, 0,
                        u'0' + block.code.mid(2 + operand, 1) + role);
                row.set(Programa61::OperandValue + operand, 0, block.operands[operand]);
            }
            Insertarsegmento(source.programa, row,
                             source.programa.Mapa(Programa61::LastRow, segment) + 1, segment);
        }
    }
    static constexpr int openCondition = 33, changeState = 34, callRoutine = 36,
                         closeCondition = 37, setBit = 64, resetBit = 65, toggleBit = 66,
                         copyConstant = 80;
    /// In the program that is pasted into.
    void place(int device, const QStringList &operands, int segment = segment::normalTasks) {
        programa.Tarea = segment;
        const int row = programa.Mapa(Programa61::LastRow, programa.Tarea) + 1;
        Pega(programa, target.sistema, componentes, device, row, level::first);
        for (int operand = 0; operand < operands.size(); ++operand)
            programa.Main(Programa61::OperandValue + operand, row, operands[operand]);
    }
    void records(const QStringList &lines) {
        for (const QString &line : lines) {
            const Registroconfiguracion record = Registroconfiguracion::parse(line).value();
            component.Configobjetos[record.number] = record;
        }
    }
    /// Through its file.
    void paste() {
        ASSERT_TRUE(Pegaobjetos(Archivocomponente::parse(component.text()).value(), u"PRUEBA"_s,
                                target, workbench.cursor.Puntero, user));
    }
    QString delivered(const QString &name) const {
        return Recuperacadena(workbench.folders.path(u"Zvo/"_s + name)).value();
    }
    QByteArray image() {
        workbench.servicios.path = folder.filePath(u"Nuevo.Zvd"_s);
        EXPECT_FALSE(Generarcodhex(workbench)) << workbench.servicios.Mensaje();
        return readFile(workbench.folders.path(u"X.Sx"_s)).value_or(QByteArray());
    }
    QStringList operandsIn(int segment) const {
        QStringList operands;
        for (const int row : copiedRows(target, segment))
            operands += target.programa.Arrmain().cellsOf(row).mid(Programa61::OperandValue,
                                                                   Programa61::operandCount);
        operands.removeAll(QString());
        return operands;
    }
    QString companionOf(SymbolArea area, const QString &name) const {
        return symbolAt(target.sistema, area, findSymbol(target.sistema, area, name).value_or(-1))
            .companion;
    }

    ProgramDocument source;
    ProgramDocument &target = workbench.open;
    PastingUser user;
    Archivocomponente component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
    ComponentBuilder builder{component, source, user};
};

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

/// The second program's limit would be that of the first.
TEST_F(ComponentPaste, ANameThatIsAnotherThingInTheNextProgramIsAskedFor) {
    const auto add = [&](const Symbol &variable, const Symbol &constant) {
        setSymbol(source.sistema, SymbolArea::Variables, 0, variable);
        setSymbol(source.sistema, SymbolArea::Constants, 0, constant);
        user.messages.clear();
        builder.addNames(symbolCell(SymbolArea::Variables, 0));
        builder.addNames(symbolCell(SymbolArea::Constants, 0));
        return user.messages.size();
    };
    EXPECT_EQ(add({u"1: DATO"_s}, {u"TOPE"_s, u"6"_s}), 0);
    EXPECT_EQ(add({u"1: DATO"_s}, {u"TOPE"_s, u"6"_s}), 0);
    EXPECT_EQ(add({u"2: DATO"_s}, {u"TOPE"_s, u"30"_s}), 2);

    const auto addFlash = [&](const QString &cycles) {
        source.sistema.set(cell::flashEraseCycles, cycles);
        user.messages.clear();
        builder.Agregaperiferico(ComponentPeripheral::Flash, row::normalGroup);
        return user.messages.size();
    };
    EXPECT_EQ(addFlash(u"5"_s), 0);
    EXPECT_EQ(addFlash(u"5"_s), 0);
    EXPECT_EQ(addFlash(u"6"_s), 1);
}

/// It would be missing where the component is pasted, or the other one would work in its place.
TEST_F(ComponentPaste, APartOfTheNextProgramIsNotTakenForItsNamesake) {
    const ProgramDocument empty = source;
    const auto openProgram = [&](const QString &value) {
        source = empty;
        source.sistema.set(routineName(0), u"FILTRO"_s);
        drawIn(segment::routines, u"MKKF "_s + value);
        drawIn(segment::normalTasks, u"LLBM TRUE, FILTRO; MKKF "_s + value);
        user.messages.clear();
    };
    const auto addParts = [&] {
        return QStringList{builder.Agregarutina(routineName(0)),
                           builder.Agregatarea(segment::normalTasks, false)};
    };
    openProgram(u"91"_s);
    addParts();
    EXPECT_EQ(addParts(), (QStringList{u"LA RUTINA YA PERTENECE AL OBJETO"_s,
                                       u"LA TAREA YA PERTENECE AL OBJETO"_s}));
    EXPECT_EQ(user.messages.size(), 0);

    openProgram(u"92"_s);
    const Archivocomponente before = component;
    EXPECT_EQ(addParts(), (QStringList{{}, {}}));
    EXPECT_EQ(user.messages.size(), 2);
    EXPECT_THAT(user.messages.first().text.toStdString(),
                testing::HasSubstr("ya Tiene FILTRO con Otros Bloques"));
    EXPECT_EQ(component, before);

    user.copies = true;
    addParts();
    user.copies = false;
    EXPECT_THAT(user.messages.last().text.toStdString(),
                testing::HasSubstr("ya Tiene FILTRO con Otros Bloques, Pin, Valor o Longitud, y"));
    paste();
    EXPECT_EQ(operandsIn(segment::routines).join(u' '), u"91");
    EXPECT_EQ(operandsIn(segment::normalTasks).join(u' '),
              u"[VERDADERO] FILTRO 91 [VERDADERO] FILTRO 92"_s);
}

/// One button would start the pump and the saw.
TEST_F(ComponentPaste, ThePartsOfTwoProgramsShareTheirNamesOnlyWhenTheUserWantsIt) {
    const ProgramDocument empty = source;
    const int fastTask = segment::fastTask(1);
    const auto addTasks = [&](const QString &output, const QString &byte) {
        source = empty;
        for (const QString &variable : {u"1: CUENTA"_s, u"1: "_s + byte})
            ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {variable}));
        ASSERT_TRUE(storeFlags(source.sistema, byte, {u"ORDEN"_s, u"DE_"_s + output}));
        writeOutput(source.sistema, {.pin = 8, .name = output});
        drawIn(segment::normalTasks, u"MBBB ORDEN, "_s + output);
        drawIn(segment::normalTasks + 1,
               u"MBFF ORDEN, CUENTA, CUENTA; MBBB DE_%1, %1"_s.arg(output));
        drawIn(fastTask, u"MKKF 0, CUENTA"_s);
        user.messages.clear();
        for (const int task : {segment::normalTasks, segment::normalTasks + 1, fastTask}) {
            source.sistema.set(taskNameCell(task).value(), output + decimal(task));
            builder.Agregatarea(task, false);
        }
    };
    const auto sharedNames = [&] {
        QStringList names;
        for (const Prompts::Message &message : std::as_const(user.messages))
            names += message.text.section(u" ya Usan "_s, 1).section(u" en el "_s, 0, 0);
        return names.join(u"; "_s);
    };
    addTasks(u"BOMBA"_s, u"BANDERAS"_s);
    EXPECT_EQ(sharedNames(), u"") << "they are from one program";
    const Archivocomponente pump = component;
    addTasks(u"SIERRA"_s, u"MANDOS"_s);
    EXPECT_EQ(sharedNames(), u"ORDEN; CUENTA, ORDEN; CUENTA");
    EXPECT_EQ(component, pump);
    user.copies = true; // and so he accepts it
    addTasks(u"SIERRA"_s, u"BANDERAS"_s);
    EXPECT_EQ(sharedNames(), u"ORDEN; CUENTA") << "each is asked for once";
}

/// Three presses of one button would start the pump of the other one.
TEST_F(ComponentPaste, WhatIsReachedByAnItemOrATableIsSharedOnlyWhenTheUserWantsIt) {
    const ProgramDocument empty = source;
    const auto questionOn = [&](const QString &operand) {
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        user.messages.clear();
        for (const QString &counter : {u"BOTELLAS"_s, u"CAJAS"_s}) {
            source = empty;
            for (const QString &variable : {u"2: TOTAL"_s, u"1: "_s + counter})
                EXPECT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {variable}));
            EXPECT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Vectors, {u"DATOS"_s, u"8"_s}));
            source.sistema.Interfaz(0, row::moreRomTables, u"LUGARES"_s);
            source.sistema.Interfaz(1, row::moreRomTables, u"{{:DATOS:} + !3}"_s);
            source.sistema.set(taskNameCell(segment::normalTasks).value(), u"CUENTA_"_s + counter);
            drawIn(segment::normalTasks, u"MVFF %1, %2"_s.arg(counter, operand));
            builder.Agregatarea(segment::normalTasks, false);
        }
        return user.messages.isEmpty()
                   ? QString()
                   : user.messages.first().text.section(u" ya Usan "_s, 1).section(u' ', 0, 0);
    };
    EXPECT_EQ(questionOn(u"{{:TOTAL:},X}"_s), u"TOTAL");
    EXPECT_EQ(questionOn(u"{{:DATOS:},X}"_s), u"DATOS");
    EXPECT_EQ(questionOn(u"LUGARES"_s), u"DATOS");
    EXPECT_EQ(questionOn(u"[[ DATO ]]"_s), u"");
}

TEST_F(ComponentPaste, EachCopyProposesNamesOfItsOwn) {
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {u"1: DATO"_s}));
    builder.addNames(findName(source.sistema, u"DATO"_s)->place);
    user.copies = user.takesProposals = true;
    for (int copy = 0; copy < 3; ++copy)
        paste();
    QSet<QString> names;
    for (int entry = 0; entry < 3; ++entry)
        names += target.sistema.Interfaz(entry, row::ramVariables);
    names.remove({});
    EXPECT_EQ(names.size(), 3);
}

/// "Deshacer" leaves the names. Who accepts all questions would get a second set of lamps.
TEST_F(ComponentPaste, WhatWasUndoneIsPastedAgainWithoutQuestions) {
    const ProgramDocument empty = target;
    takeTrafficLight();
    paste();
    target.programa = empty.programa;
    user.messages.clear();
    user.copies = true;
    paste();
    EXPECT_EQ(user.messages.size(), 1) << "the help";
    TestBoard board(image(), workbench.folders);
    expectPedestrianCrossing(board);

    target.programa = empty.programa; // and another version is no undone one
    target.sistema.Interfaz(0, row::constants + 1, u"99"_s);
    user.messages.clear();
    paste();
    EXPECT_GT(user.messages.size(), 1);
}

/// The names that "Deshacer" leaves have the wiring of the first version.
TEST_F(ComponentPaste, ACorrectedWiringIsToldAfterAnUndonePaste) {
    const ProgramDocument giver = source, empty = target;
    const auto pastePump = [&](int pin, bool negated, int edges) {
        source = giver;
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        writeOutput(source.sistema, {.pin = pin, .name = u"BOMBA"_s, .negated = negated});
        source.sistema.Interfaz(24, edges, u"PASO"_s);
        drawIn(segment::normalTasks, u"MBBB PASO_N, BOMBA"_s);
        builder.Agregatarea(segment::normalTasks, false);
        user.messages.clear();
        paste();
        target.programa = empty.programa;
        QStringList told;
        for (const Prompts::Message &message : std::as_const(user.messages))
            if (message.text.contains(u"Aquí es "))
                told += message.text.section(u"Aquí es "_s, 1);
        return told.join(u"; "_s);
    };
    constexpr int first = 8, second = 9; // of port B
    EXPECT_EQ(pastePump(first, false, row::inputFalls), u"");
    EXPECT_EQ(pastePump(first, false, row::inputFalls), u"");
    EXPECT_EQ(user.messages.size(), 1) << "the help";
    EXPECT_EQ(pastePump(first, true, row::inputFalls), u"B0, y en el Componente B0 Negado");
    EXPECT_EQ(pastePump(second, false, row::inputRises),
              u"D1 al Bajar, y en el Componente D1 al Subir; B0, y en el Componente B1");

    target = empty;
    target.sistema.Interfaz(first, row::outputs, u"LUZ"_s); // so the pump goes elsewhere
    for (int time = 0; time < 2; ++time)
        EXPECT_EQ(pastePump(first, false, row::inputFalls), u"");
    EXPECT_EQ(user.messages.size(), 1);
}

/// The pump would go on as before.
TEST_F(ComponentPaste, ACorrectedPartTakesThePlaceOfItsFirstVersionWhenTheUserWantsIt) {
    takeFrom(u"04_Arranque_de_motor"_s);
    source.sistema.set(routineName(0), u"BOMBEO"_s);
    source.sistema.set(moduleName(0), u"NNN:MEZCLA"_s);
    appendSequence(source.sistema, u"CICLO_SEC_1"_s);
    appendState(source.sistema, 0, u"LLENA_SEC_1"_s);
    drawIn(segment::normalTasks, u"LLBM TRUE, BOMBEO; LLBM TRUE, MEZCLA; SEMA [CICLO_SEC_1]"_s);
    const ProgramDocument called = source;
    const auto pasteVersion = [&](const QStringList &parts) {
        source = called;
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        drawIn(segment::routines, parts[0]);
        drawIn(segment::module(0), parts[1]);
        drawIn(segment::firstState(0), parts[2]);
        builder.Agregarutina(routineName(0));
        builder.Agregarutina(moduleName(0));
        builder.Agregasecuencia(0);
        builder.Agregatarea(segment::normalTasks, false);
        user.messages.clear();
        paste();
        return user.messages.last().text;
    };
    const auto lights = [&] { return TestBoard(image(), workbench.folders).lights(); };
    const QStringList first{u"STBB TRUE, BOMBA"_s, u"STBB TRUE, BOMBA"_s, u"RSBB TRUE, BOMBA"_s},
        corrected{u"STBB TRUE, MOTOR"_s, u"STBB TRUE, ALARMA"_s, u"STBB TRUE, BOMBA"_s};
    pasteVersion(first);
    EXPECT_EQ(lights(), "");
    EXPECT_EQ(pasteVersion(first), u"El Operando \"MEZCLA\" ya Existe, Desea crear uno Nuevo ?");
    EXPECT_THAT(pasteVersion(corrected).toStdString(), testing::HasSubstr("BOMBEO\nMEZCLA"));
    EXPECT_EQ(lights(), "");
    user.replaces = true;
    pasteVersion(corrected);
    EXPECT_EQ(lights(), "012");
}

/// A valve that the corrected sequence closes first would stay open.
TEST_F(ComponentPaste, ASequenceThatBeginsAsBeforeIsNamed) {
    const ProgramDocument giver = source;
    const auto toldOf = [&](const QStringList &states) {
        source = giver;
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        appendSequence(source.sistema, u"CICLO_SEC_1"_s);
        for (int state = 0; state < states.size(); ++state) {
            appendState(source.sistema, 0, states[state] + u"_SEC_1"_s);
            drawIn(segment::firstState(0) + state, u"MKKF 9%1"_s.arg(state));
        }
        builder.Agregasecuencia(0);
        user.messages.clear();
        paste();
        const QString last = user.messages.last().text;
        return last.contains(u"Siguen Empezando") ? last.section(u'\n', 1) : QString();
    };
    EXPECT_EQ(toldOf({u"REPOSO"_s, u"LLENA"_s}), u"");
    EXPECT_EQ(toldOf({u"REPOSO"_s, u"LLENA"_s, u"VACIA"_s}), u"");
    const QStringList corrected{u"CIERRA"_s, u"REPOSO"_s, u"LLENA"_s};
    EXPECT_EQ(toldOf(corrected), u"CICLO_SEC_1: en REPOSO_SEC_1, y no en CIERRA_SEC_1");
    EXPECT_EQ(toldOf({u"LLENA"_s, u"REPOSO"_s}),
              u"CICLO_SEC_1: en REPOSO_SEC_1, y no en LLENA_SEC_1");
    place(changeState, {u"[CICLO_SEC_1]"_s, u"CIERRA_SEC_1"_s}, segment::initialization);
    EXPECT_EQ(toldOf(corrected), u"") << "it begins there by now";
}

/// The blocks that call it would give it what it does not take.
TEST_F(ComponentPaste, AModuleWithOtherArgumentsIsNoVersionOfItsNamesake) {
    for (const QString &module : {u"ANN:MEZCLA"_s, u"AXN:MEZCLA"_s}) {
        source.sistema.set(moduleName(0), module);
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        drawIn(segment::module(0), u"MKKF 91"_s);
        builder.Agregarutina(moduleName(0));
        paste();
    }
    EXPECT_THAT(user.messages.last().text.toStdString(), testing::HasSubstr("\nMEZCLA: ya Existe"));
    const Cell name = moduleName(0);
    EXPECT_EQ(target.sistema[name], u"ANN:MEZCLA");

    Borrarsegmento(programa, programa.Mapa(Programa61::FirstRow, segment::module(0)),
                   programa.Mapa(Programa61::LastRow, segment::module(0)), segment::module(0));
    paste();
    EXPECT_EQ(target.sistema[name], u"AXN:MEZCLA");
}

/// It would count twice. What both only read proves nothing, nor what both only change.
TEST_F(ComponentPaste, ATaskThatDoesWorkOfTheComponentIsNamed) {
    const ProgramDocument empty = target;
    for (const QString &name : {u"CUENTA"_s, u"TOTAL"_s, u"TOPE"_s})
        ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {u"1: "_s + name}));
    appendSequence(source.sistema, u"CICLO_SEC_1"_s);
    appendState(source.sistema, 0, u"REPOSO_SEC_1"_s);
    drawIn(segment::firstState(0), u"MKKF 91"_s);
    const ProgramDocument giver = source;
    const QString count = u"ADFKF CUENTA, 1, CUENTA"_s;
    const struct {
        QString present, brought;
        bool copies, isTold;
    } cases[] = {{count, count + u"; MVFF CUENTA, TOTAL; MKKF 9, TOPE"_s, false, true},
                 {count, u"ADFKF CUENTA, 2, CUENTA"_s, false, true},
                 {count, u"ADFKF CUENTA, 2, CUENTA"_s, true, false},
                 {u"SEMA [CICLO_SEC_1]"_s, u"SEMA [CICLO_SEC_1]; MKKF 9, TOPE"_s, false, true},
                 {u"SEMA [CICLO_SEC_1]"_s, u"CEMM [CICLO_SEC_1], REPOSO_SEC_1"_s, false, false},
                 {u"ADFKF TOTAL, 1, CUENTA"_s, u"ADFFF TOTAL, TOPE, CUENTA"_s, false, true},
                 {u"MVFF TOPE, CUENTA"_s, u"MVFF TOTAL, CUENTA"_s, false, false},
                 {u"MVFF TOPE, CUENTA"_s, u"MVFF TOPE, TOTAL"_s, false, false},
                 {u"MKKF 1, [CONT_TX]"_s, u"MKKF 1, [CONT_TX]; MKKF 9, TOPE"_s, false, false}};
    for (const auto &[present, brought, copies, isTold] : cases) {
        SCOPED_TRACE(brought);
        target = empty;
        user.copies = copies;
        for (const QString &blocks : {present, brought}) {
            source = giver;
            component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
            drawIn(segment::normalTasks, blocks);
            builder.Agregasecuencia(0);
            builder.Agregatarea(segment::normalTasks, false);
            paste();
        }
        EXPECT_EQ(user.messages.last().text.startsWith(u"Estas Tareas ya Tenían"), isTold);
    }
}

/// It would still do what the corrected one leaves out.
TEST_F(ComponentPaste, ATaskWithMoreBlocksThanItsCorrectedVersionIsNamed) {
    source.sistema.Interfaz(0, row::normalTasks, u"CONTEO"_s);
    const ProgramDocument giver = source, empty = target;
    const auto namedAfter = [&](const QStringList &tasks) {
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        user.copies = true; // of as many programs, and all may come
        for (const QString &blocks : tasks) {
            source = giver;
            drawIn(segment::normalTasks, blocks);
            builder.Agregatarea(segment::normalTasks, false);
        }
        user.copies = false;
        user.messages.clear();
        paste();
        return user.messages.size() == 1 ? QString() : user.messages.last().text;
    };
    const QString whole = u"MKKF 91; MKKF 92; MKKF 93"_s;
    for (const QString &corrected : {u"MKKF 91; MKKF 92"_s, u"MKKF 92; MKKF 93"_s, u"MKKF 92"_s}) {
        target = empty;
        EXPECT_EQ(namedAfter({whole}), u"");
        EXPECT_EQ(namedAfter({whole}), u"");
        const ProgramDocument once = target;
        EXPECT_THAT(namedAfter({corrected}).toStdString(), testing::EndsWith("\nCONTEO"));
        EXPECT_EQ(target.programa.Arrmain(), once.programa.Arrmain());
    }

    target = empty;
    for (int time = 0; time < 2; ++time)
        EXPECT_EQ(namedAfter({whole, u"MKKF 94"_s}), u"") << "it has the blocks of both";
    EXPECT_NE(namedAfter({whole}), u"");

    source = giver;
    drawIn(segment::initialization, whole);
    component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
    builder.Agregatarea(segment::initialization, false);
    for (int time = 0; time < 3; ++time) {
        user.messages.clear();
        paste();
        EXPECT_EQ(user.messages.size(), 1) << "every program has its own there, too";
        addBlock(target.programa, segment::initialization, {.instruction = u"MKKF"_s});
    }
}

/// It would count each piece twice.
TEST_F(ComponentPaste, ATaskThatStandsAtAnotherPlaceDoesNotComeTwice) {
    source.sistema.Interfaz(group::frequency, row::slowGroup, u"10"_s);
    const ProgramDocument giver = source, empty = target;
    for (const auto &[segment, task] :
         {std::pair(segment::normalTasks + 2, Cell{2, row::normalTasks}),
          {segment::slowTasks, Cell{0, row::slowTasks}}})
        for (const QString &renamed : {QString(), u"CONTADOR"_s}) {
            SCOPED_TRACE(segment);
            source = giver;
            target = empty;
            component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
            source.sistema.set(task, u"CONTEO"_s);
            drawIn(segment, u"MKKF 91"_s);
            builder.Agregatarea(segment, false);
            paste();
            const Cell second{1, row::normalTasks};
            EXPECT_EQ(target.sistema[second], u"CONTEO");
            if (!renamed.isEmpty())
                target.sistema.set(second, renamed);
            const ProgramDocument once = target;
            paste();
            EXPECT_EQ(target.sistema, once.sistema);
            EXPECT_EQ(target.programa.Arrmain(), once.programa.Arrmain());
        }
}

/// A lamp would change twice with each piece.
TEST_F(ComponentPaste, ATaskDoesNotComeTwiceWhereverItsBlocksStand) {
    constexpr int sensor = 23, lamp = 8; // PORTD0_D0, PORTB0_B0
    constexpr int normal = segment::normalTasks, fast = segment::fastTask(1);
    for (const int task : {normal, normal + 1, fast})
        target.sistema.set(taskNameCell(task).value(), u"TAREA_%1"_s.arg(task));
    writeInput(target.sistema, {.pin = sensor,
                                .level = u"LIBRE"_s,
                                .fall = u"PIEZA"_s,
                                .pullUp = true,
                                .scan = {{{fastGroup, true}, {normalGroup, true}}}});
    for (const auto &[pin, name] : {std::pair(lamp, u"LUZ"_s), {lamp + 1, u"OTRA"_s}})
        writeOutput(target.sistema, {.pin = pin, .name = name, .scan = {{{normalGroup, true}}}});
    const ProgramDocument empty = target;
    const auto countIf = [&](const QString &condition, int task) {
        if (!condition.isEmpty())
            place(openCondition, {condition}, task);
        place(toggleBit, {task == fast ? u"PIEZA_R"_s : u"PIEZA_N"_s, u"LUZ"_s}, task);
        if (!condition.isEmpty())
            place(closeCondition, {}, task);
    };
    const QString otherGroup = u"Estas Tareas Siguen en el Grupo que Tenían"_s,
                  otherVersion = u"Estas Tareas ya Tenían Bloques"_s;
    const struct {
        int present, brought;
        QString condition = {}, broughtCondition = {};
        QString told = u"El Operando"_s; // he is asked whether he wants to share it
        bool isForCursor = false;        // then he has chosen its place
    } cases[] = {{normal, normal + 1},
                 {normal, normal + 1, {}, {}, otherVersion, true},
                 {normal, fast, {}, {}, otherGroup},
                 {fast, normal, {}, {}, otherGroup},
                 {normal, normal + 1, u"LIBRE_N"_s, {}, otherVersion},
                 {normal, normal + 1, {}, u"LIBRE_N"_s, otherVersion},
                 {normal, normal + 1, u"LIBRE_N"_s, u"OTRA"_s, otherVersion}};
    for (const auto &[present, brought, condition, broughtCondition, told, isForCursor] : cases) {
        SCOPED_TRACE((QStringList{decimal(present), decimal(brought), condition, broughtCondition})
                         .join(u' '));
        target = empty;
        countIf(broughtCondition, brought);
        source = target;
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        builder.Agregatarea(brought, isForCursor);

        target = empty;
        place(resetBit, {::drawn::always, u"OTRA"_s}, present);
        countIf(condition, present);
        target.programa.Tarea = brought;
        user.messages.clear();
        paste();
        EXPECT_TRUE(user.messages.last().text.startsWith(told));
        const bool isHere = condition == broughtCondition && !isForCursor;
        EXPECT_EQ(copiedRows(target, brought).isEmpty(), isHere);
        if (isHere) {
            TestBoard board(image(), workbench.folders);
            board.press(0);
            EXPECT_EQ(board.lights(), "0");
        }
    }
}

/// A motor would run although its protection has tripped.
TEST_F(ComponentPaste, TasksKeepTheirOrderOrTheUserIsTold) {
    using Tasks = QList<std::pair<QString, QString>>;
    const QString on = u"STBB TRUE, LUZ"_s, off = u"RSBB TRUE, LUZ"_s, other = u"RSBB TRUE, OTRA"_s;
    for (const auto &[pin, name] : {std::pair(8, u"LUZ"_s), {9, u"OTRA"_s}})
        writeOutput(source.sistema, {.pin = pin, .name = name, .scan = {{{normalGroup, true}}}});
    writeInput(source.sistema,
               {.pin = 23, .level = u"LIBRE"_s, .pullUp = true, .scan = {{{normalGroup, true}}}});
    const ProgramDocument giver = source, empty = target;
    const auto pasteTasks = [&](const Tasks &tasks) {
        source = giver;
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        for (int task = 0; task < tasks.size(); ++task) {
            source.sistema.Interfaz(task, row::normalTasks, tasks[task].first);
            drawIn(segment::normalTasks + task, tasks[task].second);
            builder.Agregatarea(segment::normalTasks + task, false);
        }
        user.messages.clear();
        paste();
        return user.messages.last().text.section(u"Mueva sus Bloques:\n"_s, 1);
    };
    const struct {
        Tasks present, brought;
        QString told = {};
    } cases[] = {
        {{{u"ENTRADAS"_s, other}, {u"PROTECCION"_s, u"RSBB OTRA, OTRA"_s}},
         {{u"ENTRADAS"_s, u"RSBB LIBRE_N, OTRA"_s},
          {u"AVISOS"_s, u"STBB OTRA, OTRA"_s},
          {u"ORDENES"_s, on},
          {u"PROTECCION"_s, off}}},
        {{{u"PROTECCION"_s, other}, {u"AVISOS"_s, u"RSBB OTRA, OTRA"_s}, {u"ORDENES"_s, other}},
         {{u"ORDENES"_s, on}, {u"PROTECCION"_s, off}}},
        {{{u"ORDENES"_s, on}, {u"PAROS"_s, off}},
         {{u"ORDENES"_s, on}, {u"REMOTO"_s, u"STBB LIBRE_N, LUZ"_s}, {u"PAROS"_s, off}}},
        {{{u"PAROS"_s, off}}, {{u"REMOTO"_s, on}, {u"PAROS"_s, off}}},
        {{{u"PAROS"_s, off}, {u"ORDENES"_s, on}},
         {{u"ORDENES"_s, on}, {u"PAROS"_s, off}},
         u"PAROS, Detrás de ORDENES"_s},
        {{{u"MANDO"_s, off + u"; "_s + on}},
         {{u"ORDENES"_s, on}, {u"PAROS"_s, off}},
         u"PAROS (en MANDO), Detrás de ORDENES (en MANDO)"_s}};
    for (const auto &[present, brought, told] : cases) {
        SCOPED_TRACE(present.first().first + u", "_s + brought.first().first);
        target = empty;
        EXPECT_EQ(pasteTasks(present), u"");
        for (int time = 0; time < 2; ++time)
            EXPECT_EQ(pasteTasks(brought), told);
        TestBoard board(image(), workbench.folders);
        EXPECT_EQ(board.lights(), told.isEmpty() ? "" : "0");
    }
}

/// The second program stops the motor that the first one starts.
TEST_F(ComponentPaste, WhatWasAddedFromALaterProgramRunsLater) {
    writeOutput(source.sistema, {.pin = 8, .name = u"LUZ"_s, .scan = {{{normalGroup, true}}}});
    const ProgramDocument common = source, empty = target;
    QList<ProgramDocument> programs{empty};
    user.copies = true;
    for (const auto &[task, block] :
         {std::pair(u"ORDENES"_s, u"STBB TRUE, LUZ"_s), {u"PAROS"_s, u"RSBB TRUE, LUZ"_s}}) {
        source = common;
        source.sistema.Interfaz(0, row::normalTasks, task);
        drawIn(segment::normalTasks, block);
        builder.Agregatarea(segment::normalTasks, false);
        programs += source;
    }
    user.copies = false;
    for (const ProgramDocument &program : std::as_const(programs)) {
        target = program;
        SCOPED_TRACE(target.sistema.Interfaz(0, row::normalTasks).toStdString());
        paste();
        programa.marks.Compilable = true;
        TestBoard board(image(), workbench.folders);
        EXPECT_EQ(board.lights(), "");
    }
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

/// He shares the byte of the flags, as nearly every program calls it the same.
TEST_F(ComponentPaste, FlagsWithoutRoomInTheirByteGoToAnotherOneTogether) {
    const QString byte = u"1: BANDERAS"_s;
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {byte}));
    ASSERT_TRUE(storeFlags(source.sistema, u"BANDERAS"_s, {u"UNO"_s, u"DOS"_s, u"TRES"_s}));
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, {byte}));
    ASSERT_TRUE(storeFlags(target.sistema, u"BANDERAS"_s, u"A B C D E F G"_s.split(u' ')));
    for (const QString &flag : {u"UNO"_s, u"DOS"_s, u"TRES"_s})
        builder.addNames(findName(source.sistema, flag)->place);
    paste();
    EXPECT_EQ(user.lists.size(), 1);
    EXPECT_EQ(flagsOf(target.sistema, u"BANDERAS"_s).last(), u"UNO");
    const QString other = symbolAt(target.sistema, SymbolArea::Variables, 1).name;
    EXPECT_EQ(flagsOf(target.sistema, Longvariables::presenta(other)).mid(1, 2),
              (QStringList{u"DOS"_s, u"TRES"_s}));
}

TEST_F(ComponentPaste, CancelAtTheHelpChangesNothing) {
    takeTrafficLight();
    const ProgramDocument before = target;
    prompts.reply(PasteAnswer::Cancel);
    EXPECT_FALSE(Pegaobjetos(component, u"X"_s, target, 0, prompts));
    EXPECT_TRUE(target.sistema == before.sistema && target.programa == before.programa
                && target.documentacion == before.documentacion);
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

TEST_F(ComponentPaste, EveryFormOfOperandFollowsItsNewName) {
    Sistema61 &sistema = source.sistema;
    const std::pair<SymbolArea, Symbol> symbols[] = {
        {SymbolArea::Routines, {u"TODO"_s}},
        {SymbolArea::Modules, {u"ANN:MITAD"_s}},
        {SymbolArea::Variables, {u"1: ALTO"_s}},
        {SymbolArea::Variables, {u"1: BAJO"_s}},
        {SymbolArea::Constants, {u"MENOS"_s, u"-5"_s}},
        {SymbolArea::Constants, {u"RATO"_s, u"25....[1 SEG.] / 3"_s}},
        {SymbolArea::Vectors, {u"COLA"_s, u"12"_s}},
        {SymbolArea::Flash, {u"TEXTO"_s, u"4:Hola"_s}},
        {SymbolArea::Definitions, {u"UNO"_s, u"-5"_s}}};
    for (const auto &[area, symbol] : symbols)
        ASSERT_TRUE(Buscareemplazo(sistema, area, symbol));
    for (const auto &[cell, text] : {std::pair{0, u"CURVA"_s}, {1, u"7"_s}, {2, u"900"_s}})
        sistema.Interfaz(cell, row::moreRomTables, text);
    sistema.set(cell::firstDisplayFormat, u"Temp ###"_s);
    source.programa.Devices = u"[[MIO]]\r\n\tNOP\r\n[[FIN_DISPOSITIVOS]]"_s;
    storeSection(source.documentacion, sectionTitle(u"MITAD:ANN"_s), RichText(u"Divide"_s));
    drawIn(segment::module(0), u"MEAX [[MIO]]"_s);
    drawIn(segment::routines, u"LLBM TRUE, MITAD; MVWW ALTO, [TIM1_CUENTAH]; MKKF (RATO), <UNO>;"
                              " MKKF HI(MENOS), {{:COLA:}}; MKKF LV[TEXTO], MK[COLA], CURVA;"
                              " VSBO TRUE, [00] Temp ###"_s);

    builder.Agregarutina(routineName(0));
    EXPECT_EQ(user.messages.takeLast().text,
              u"Primero Debe Pegar Los Mòdulos Invocados en la RUTINA"_s);
    EXPECT_FALSE(component.hasContent());
    builder.Agregarutina(moduleName(0));
    EXPECT_EQ(builder.Agregarutina(routineName(0)), u"ADICIONADA LA RUTINA   TODO"_s);
    EXPECT_EQ(builder.Agregarutina(routineName(0)), u"LA RUTINA YA PERTENECE AL OBJETO"_s);

    target.sistema.set(cell::firstDisplayFormat, u"Otro"_s);
    paste();
    user.copies = true;
    paste();
    EXPECT_EQ(
        operandsIn(segment::routines + 1).join(u' '),
        u"[VERDADERO] MITAD_B ALTO_B [TIM1_CUENTAH] (RATO_B) <UNO_B> HI(MENOS_B) {{:COLA_B:}} "
        "LV[TEXTO_B] MK[COLA_B] CURVA_B [VERDADERO] [01] Temp ###"_s);
    EXPECT_EQ(target.sistema[moduleName(1)], u"ANN:MITAD_B"_s);
    EXPECT_EQ(target.sistema.Interfaz(3, row::ramVariables), u"1: BAJO_B"_s);
    for (const auto &[area, symbol] : symbols)
        EXPECT_EQ(companionOf(area, symbol.name + u"_B"_s), symbol.companion) << symbol.name;
    EXPECT_EQ(Datostabla(target.sistema, findName(target.sistema, u"CURVA_B"_s)->place.row),
              u"7,900"_s);
    EXPECT_EQ(findDevice(target.programa.Devices, u"MIO"_s), u"[[MIO]]\r\n\tNOP\r\n"_s);
    EXPECT_EQ(Extraecomentarios(target.documentacion, sectionTitle(u"MITAD_B:ANN"_s)).text(),
              u"Divide\r\n"_s);
    EXPECT_EQ(target.documentacion.text().count(u"<COMPONENTE:   PRUEBA>"), 2);
}

/// TOTAL_BAJO is told by its name to belong to TOTAL.
TEST_F(ComponentPaste, TheBytesOfAWordGoByOneName) {
    for (const QString &variable : {u"1: TOTAL"_s, u"1: TOTAL_BAJO"_s})
        ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {variable}));
    drawIn(segment::normalTasks, u"MKDW 500, TOTAL"_s);
    builder.Agregatarea(segment::normalTasks, false);
    paste();
    const auto questions = [this] { return user.messages.size(); };
    const qsizetype before = questions();
    user.copies = true;
    paste();
    EXPECT_EQ(questions() - before, 2) << "the help, and whether TOTAL shall be another one";
    const auto variable = [this](int entry) {
        return symbolAt(target.sistema, SymbolArea::Variables, entry).name;
    };
    EXPECT_EQ(variable(2), u"1: TOTAL_B");
    EXPECT_EQ(variable(3), u"1: TOTAL_B_BAJO");
}

TEST_F(ComponentPaste, AConstantBringsWhatItIsWorkedOutFrom) {
    const std::pair<SymbolArea, Symbol> symbols[] = {
        {SymbolArea::Vectors, {u"COLA"_s, u"12"_s}},
        {SymbolArea::Constants, {u"LARGO"_s, u"LV[COLA]"_s}},
        {SymbolArea::Constants, {u"PASO"_s, u"3"_s}},
        {SymbolArea::Constants, {u"TOTAL"_s, u"OP(LARGO) * (PASO)"_s}}};
    for (const auto &[area, symbol] : symbols)
        ASSERT_TRUE(Buscareemplazo(source.sistema, area, symbol));
    drawIn(segment::normalTasks, u"MKKF (TOTAL), A"_s);
    builder.Agregatarea(segment::normalTasks, false);
    paste();
    for (const auto &[area, symbol] : symbols)
        EXPECT_EQ(companionOf(area, symbol.name), symbol.companion) << symbol.name;

    user.copies = true; // and so each copy has its own
    paste();
    EXPECT_EQ(companionOf(SymbolArea::Constants, u"TOTAL_B"_s), u"OP(LARGO_B) * (PASO_B)");
    EXPECT_EQ(companionOf(SymbolArea::Constants, u"LARGO_B"_s), u"LV[COLA_B]");
    EXPECT_EQ(companionOf(SymbolArea::Constants, u"TOTAL"_s), u"OP(LARGO) * (PASO)");
}

/// What the program has under the old names would be taken.
TEST_F(ComponentPaste, ARenamedRecordIsRenamedInWhatIsWorkedOutFromIt) {
    const Symbol limit{u"TOPE"_s, u"4"_s}, warning{u"AVISO"_s, u"OP(TOPE) - (2)"_s},
        data{u"DATOS"_s, u"8"_s};
    for (const Symbol &symbol : {limit, warning})
        ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Constants, symbol));
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Vectors, data));
    for (const auto &[cell, text] :
         {std::pair{0, u"PASOS"_s}, {1, u"(TOPE)"_s}, {2, u"OP(TOPE) + (1)"_s}, {3, u"DATOS"_s}})
        source.sistema.Interfaz(cell, row::moreRomTables, text);
    drawIn(segment::normalTasks, u"MKKF (AVISO), A; MKKF OP(TOPE) * (2), A; MTFMF A, PASOS, A; "
                                 "MVFF {{:DATOS:},X}, {{:PASOS:},X}"_s);
    builder.Agregatarea(segment::normalTasks, false);

    for (const QString &name : {limit.name, data.name, u"PASOS"_s}) {
        const Registroconfiguracion before = *std::ranges::find(
            std::as_const(component.Configobjetos), name, &Registroconfiguracion::value);
        Registroconfiguracion edited = before;
        edited.value = u"NUEVO_"_s + name;
        storeEdited(component.Configobjetos, before, Objetopropiedades(before, edited));
    }
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Constants, {limit.name, u"100"_s}));
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Vectors, data));
    paste();
    EXPECT_EQ(companionOf(SymbolArea::Constants, u"AVISO"_s), u"OP(NUEVO_TOPE) - (2)");
    EXPECT_THAT(operandsIn(segment::normalTasks),
                testing::IsSupersetOf({u"OP(NUEVO_TOPE) * (2)"_s, u"{{:NUEVO_DATOS:},X}"_s,
                                       u"{{:NUEVO_PASOS:},X}"_s}));
    EXPECT_EQ(Datostabla(target.sistema, findName(target.sistema, u"NUEVO_PASOS"_s)->place.row),
              u"(NUEVO_TOPE),OP(NUEVO_TOPE) + (1),NUEVO_DATOS");
}

/// Two may be written alike and be worked out from different ones.
TEST_F(ComponentPaste, ACalculatedConstantIsComparedByWhatItAmountsTo) {
    const QString square = u"OP(FILAS) * (FILAS)"_s;
    const auto declare = [](Sistema61 &sistema, const QString &rows, const QString &box) {
        ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Constants, {u"CAJA"_s, box}));
        ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Constants, {u"FILAS"_s, rows}));
    };
    declare(source.sistema, u"3"_s, square);
    builder.addNames(symbolCell(SymbolArea::Constants, 0));
    const ProgramDocument empty = target;
    for (const auto &[rows, box, told] : {std::tuple(u"2"_s, square, u"4, y en el Componente 9"_s),
                                          {u"3"_s, square, u""_s},
                                          {u"2"_s, u"9"_s, u""_s}}) {
        target = empty;
        declare(target.sistema, rows, box);
        user.messages.clear();
        paste();
        ASSERT_THAT(user.messages[1].text.toStdString(), testing::HasSubstr("\"CAJA\""));
        EXPECT_EQ(user.messages[1].text.section(u"Aquí es "_s, 1), told);
    }

    setSymbol(source.sistema, SymbolArea::Constants, 1, {u"FILAS"_s, u"4"_s}); // another program's
    builder.addNames(symbolCell(SymbolArea::Constants, 0));
    EXPECT_THAT(user.messages.last().text.toStdString(), testing::HasSubstr("ya Tiene FILAS"));
}

TEST_F(ComponentPaste, ATaskNeedsTheModulesThatItsBlocksGiveTheirOperands) {
    source.sistema.set(moduleName(0), u"AAN:DOBLE"_s);
    drawIn(segment::module(0), u"ADFFF A, A, A"_s);
    drawIn(segment::normalTasks, u"MEFXF ALTO, DOBLE, BAJO"_s);
    builder.Agregatarea(segment::normalTasks, false);
    EXPECT_EQ(user.messages.takeLast().text,
              u"Primero Debe Pegar Los Mòdulos Invocados en la Tarea"_s);
    EXPECT_FALSE(component.hasContent());
    builder.Agregarutina(moduleName(0));
    builder.Agregatarea(segment::normalTasks, false);
    paste();
    EXPECT_EQ(target.programa.Mapa(Programa61::RowCount, segment::module(0)), 1);
}

TEST_F(ComponentPaste, ASequenceNeedsTheRoutinesOfItsStates) {
    takeFrom(u"05_Semaforo_peatonal"_s);
    source.sistema.set(routineName(0), u"LUCES"_s);
    drawIn(segment::routines, u"RSBB TRUE, VERDE; STBB TRUE, AMARILLO"_s);
    const int amber = segment::firstState(0) + 1;
    Borrarsegmento(source.programa, source.programa.Mapa(Programa61::FirstRow, amber),
                   source.programa.Mapa(Programa61::FirstRow, amber) + 1, amber);
    drawIn(amber, u"LLBM TRUE, LUCES"_s);

    builder.Agregasecuencia(0);
    EXPECT_EQ(user.messages.takeLast().text,
              u"Primero Debe Pegar Los Mòdulos Invocados en la SECUENCIA"_s);
    EXPECT_FALSE(component.hasContent());
    builder.Agregarutina(routineName(0));
    builder.Agregasecuencia(0);
    builder.Agregatarea(segment::normalTasks, false);
    paste();
    TestBoard board(image(), workbench.folders);
    expectPedestrianCrossing(board);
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

/// Half of it would change to states that are not there.
TEST_F(ComponentPaste, ASequenceThatGoesOnInTheNextOneStaysWhereItIs) {
    source.sistema.set(routineName(0), u"ARRANCAR"_s);
    for (const int sequence : {0, 1}) {
        const QString suffix = u"_SEC_%1"_s.arg(sequence + 1);
        appendSequence(source.sistema, u"MOTOR"_s + suffix);
        appendState(source.sistema, sequence, u"GIRA"_s + suffix);
    }
    drawIn(segment::firstState(0), u"LLBM TRUE, ARRANCAR"_s);
    drawIn(segment::firstState(1), u"CEMM [MOTOR_SEC_1], GIRA_SEC_1"_s);
    drawIn(segment::routines, u"CEMM [MOTOR_SEC_2], GIRA_SEC_2"_s);
    for (const int sequence : {0, 1})
        EXPECT_EQ(builder.Agregasecuencia(sequence), QString());
    EXPECT_EQ(builder.Agregarutina(routineName(0)), QString());
    EXPECT_EQ(user.messages.size(), 3);
    for (const auto &message : user.messages)
        EXPECT_THAT(message.text.toStdString(), testing::HasSubstr("Continúa en Otra Secuencia"));
    EXPECT_FALSE(component.hasContent());
}

TEST_F(ComponentPaste, PartsThatCallEachOtherGoTogether) {
    source.sistema.set(routineName(0), u"PARAR"_s);
    for (const int sequence : {0, 1}) {
        const QString suffix = u"_SEC_%1"_s.arg(sequence + 1);
        appendSequence(source.sistema, (sequence == 0 ? u"A"_s : u"B"_s) + suffix);
        appendState(source.sistema, sequence, u"REPOSO"_s + suffix);
    }
    drawIn(segment::firstState(0), u"LLBM TRUE, PARAR; CEMM [B_SEC_2], REPOSO_SEC_2"_s);
    drawIn(segment::routines, u"CEMM [A_SEC_1], REPOSO_SEC_1"_s);
    EXPECT_EQ(builder.Agregasecuencia(0), QString()) << "B is missing, and does not need it";
    drawIn(segment::firstState(1), u"CEMM [A_SEC_1], REPOSO_SEC_1"_s);
    EXPECT_EQ(builder.Agregarutina(routineName(0)), u"ADICIONADA LA RUTINA   PARAR"_s);
    EXPECT_EQ(builder.Agregasecuencia(1), u"LA SECUENCIA YA PERTENECE AL OBJETO"_s);

    appendSequence(target.sistema, u"OTRA_SEC_1"_s);
    paste();
    EXPECT_EQ(operandsIn(segment::routines).join(u' '), u"[A_SEC_2] REPOSO_SEC_2"_s);
    EXPECT_EQ(operandsIn(segment::firstState(1)).join(u' '),
              u"[VERDADERO] PARAR [B_SEC_3] REPOSO_SEC_3"_s);
    EXPECT_EQ(operandsIn(segment::firstState(2)).join(u' '), u"[A_SEC_2] REPOSO_SEC_2"_s);
}

TEST_F(ComponentPaste, ARoutineThatAsksForAStateFollowsItsSequence) {
    source.sistema.set(routineName(0), u"ESPERAR"_s);
    appendSequence(source.sistema, u"A_SEC_1"_s);
    appendState(source.sistema, 0, u"REPOSO_SEC_1"_s);
    drawIn(segment::firstState(0), u"LLBM TRUE, ESPERAR"_s);
    drawIn(segment::routines, u"MBBB [INICIO_A_SEC_1], [BITTMPB]"_s);
    builder.Agregasecuencia(0);
    appendSequence(target.sistema, u"OTRA_SEC_1"_s);
    paste();
    EXPECT_EQ(operandsIn(segment::routines).join(u' '), u"[INICIO_A_SEC_2] [BITTMPB]"_s);
}

/// The first item has the sequence for all, and the states come after the task.
TEST_F(ComponentPaste, ASelectorOfStatesKeepsItsSequence) {
    appendSequence(source.sistema, u"A_SEC_1"_s);
    for (int state = 0; state < 2; ++state) {
        appendState(source.sistema, 0, u"E%1_SEC_1"_s.arg(state));
        drawIn(segment::firstState(0) + state, u"MKKF 1, [REGTMP0]"_s);
    }
    drawIn(segment::normalTasks,
           u"SCFA [REGTMP0]; CEMM [A_SEC_1], E0_SEC_1; CEMM ITEM, E1_SEC_1; LPAA"_s);
    builder.Agregasecuencia(0);
    builder.Agregatarea(segment::normalTasks, false);
    paste();
    EXPECT_THAT(operandsIn(segment::normalTasks).join(u' ').toStdString(),
                testing::HasSubstr("[A_SEC_1] E0_SEC_1 [_[ ITEM 01 ]_] E1_SEC_1"));
}

TEST_F(ComponentPaste, EachSequenceKeepsItsOwnBitsAndStates) {
    for (const int sequence : {0, 1}) {
        const QString name = (sequence == 0 ? u"A"_s : u"B"_s) + u"_SEC_%1"_s.arg(sequence + 1);
        appendSequence(source.sistema, name);
        appendState(source.sistema, sequence, u"REPOSO_SEC_%1"_s.arg(sequence + 1));
        drawIn(segment::firstState(sequence),
               u"MBBB [FINAL_%1], [ESTADO_%1], REPOSO_SEC_%2, [<ESTD_ANTERIOR_%2>]"_s.arg(name).arg(
                   sequence + 1));
        builder.Agregasecuencia(sequence);
    }
    appendSequence(target.sistema, u"OTRA_SEC_1"_s);
    paste();
    EXPECT_EQ(operandsIn(segment::firstState(2)).join(u' '),
              u"[FINAL_B_SEC_3] [ESTADO_B_SEC_3] REPOSO_SEC_3 [<ESTD_ANTERIOR_3>]"_s);
    EXPECT_TRUE(callsStates(target.sistema, 2));
}

/// The next program has other states and another constant under these names.
TEST_F(ComponentPaste, ATableKeepsItsStatesAndConstants) {
    const auto declare = [this](const QString &sequence, const QStringList &states,
                                const QString &limit) {
        appendSequence(target.sistema, sequence);
        for (const QString &state : states)
            appendState(target.sistema, 0, state);
        for (const auto &[area, name] :
             {std::pair{SymbolArea::Constants, u"TOPE"_s}, {SymbolArea::Definitions, u"FONDO"_s}})
            ASSERT_TRUE(Buscareemplazo(target.sistema, area, {name, limit}));
    };
    const QString filling = u"LLENANDO_SEC_1"_s, resting = u"REPOSO_SEC_1"_s;
    const ProgramDocument empty = target;
    declare(u"TANQUE_SEC_1"_s, {resting, filling}, u"5"_s);
    for (const QString &variable : {u"1: PASO"_s, u"1: NIVEL"_s, u"1: RESTO"_s})
        ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, {variable}));
    const Cell table{user_table::name, user_table::rowOf(0)};
    for (const auto &[cell, text] : {std::pair{user_table::name, u"PASOS"_s},
                                     {user_table::firstValue, filling},
                                     {user_table::firstValue + 1, u"(TOPE)"_s},
                                     {user_table::firstValue + 2, u"<FONDO>"_s},
                                     {user_table::width, u"8 Bits"_s}})
        target.sistema.Interfaz(cell, table.row, text);
    constexpr int runStates = 32, readTable = 90;
    for (const auto &[index, variable] :
         {std::pair{u"0"_s, u"PASO"_s}, {u"1"_s, u"NIVEL"_s}, {u"2"_s, u"RESTO"_s}}) {
        place(copyConstant, {index, variable});
        place(readTable, {variable, u"PASOS"_s, variable});
    }
    place(runStates, {u"[TANQUE_SEC_1]"_s});
    source = target;

    builder.addNames(table);
    EXPECT_THAT(user.messages.takeLast().text.toStdString(), testing::HasSubstr("su Secuencia"));
    builder.Agregatarea(segment::normalTasks, false);
    EXPECT_FALSE(component.hasContent()) << "without its states";
    builder.Agregasecuencia(0);
    builder.Agregatarea(segment::normalTasks, false);
    user.copies = true;
    for (const QString &older : {QString(), filling}) { // which had the names themselves
        for (Registroconfiguracion &record : component.Configobjetos)
            if (!older.isEmpty() && record.kind == recordKind::literal)
                record.value.replace(u"VR:1002"_s, older);
        target = empty;
        declare(u"TOLVA_SEC_1"_s, {filling, resting}, u"9"_s);
        paste();
        const TestBoard board(image(), workbench.folders);
        constexpr int secondState = 0x41;
        EXPECT_EQ(board.chip.byte(u"DAT00_"_s), secondState);
        EXPECT_EQ(board.chip.byte(u"DAT01_"_s), 5);
        EXPECT_EQ(board.chip.byte(u"DAT02_"_s), 5);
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
    storeEdited(component.Configobjetos, Registroconfiguracion(*named), open);
    user.picks = {u"SENSOR"_s};
    paste();
    TestBoard other(image(), workbench.folders);
    other.press(4);
    EXPECT_EQ(other.lights(), "01");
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

/// The next program has other texts under their numbers.
TEST_F(ComponentPaste, TextsThatAreNamedAsTablesComeAlong) {
    takeFrom(u"07_Cronometro"_s);
    target = source;
    const ProgramDocument other = target;
    Sistema61 &sistema = target.sistema;
    const auto setTexts = [&](const QStringList &texts) {
        for (int text = 0; text < texts.size(); ++text)
            sistema.set(formatCell(text + 1), texts[text]);
    };
    setTexts({u"ALTO"_s, u"BAJO"_s, u"PARE"_s});
    for (const QString &variable : {u"1: CUAL"_s, u"2: UNO"_s, u"2: DOS"_s, u"2: TRES"_s})
        ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Variables, {variable}));
    ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Constants, {u"AVISO"_s, u"PLANT03_"_s}));
    for (const auto &[cell, text] : {std::pair{user_table::name, u"TEXTOS"_s},
                                     {user_table::firstValue, u"PLANT02_"_s},
                                     {user_table::width, u"16 Bits"_s}})
        sistema.Interfaz(cell, user_table::rowOf(0), text);
    sistema.Interfaz(1, row::normalTasks, u"AVISOS"_s);
    constexpr int task = segment::normalTasks + 1, readWordOfTable = 91, copyConstantWord = 81,
                  copyWord = 83;
    place(copyConstant, {u"0"_s, u"CUAL"_s}, task);
    place(readWordOfTable, {u"CUAL"_s, u"TEXTOS"_s, u"UNO"_s}, task);
    place(copyConstantWord, {u"(AVISO)"_s, u"DOS"_s}, task);
    place(copyWord, {u"[FORMATO_1]"_s, u"TRES"_s}, task);
    source = target;
    builder.Agregatarea(task, false);

    target = other;
    setTexts({u"CERO"_s, u"PARE"_s, u"SUBE"_s});
    paste();
    const TestBoard board(image(), workbench.folders);
    const auto valueOf = [&](const QString &variable) {
        const auto entry = findSymbol(target.sistema, SymbolArea::Variables, variable);
        return board.chip.word(u"DAT%1_"_s.arg(zeroPadded(entry.value_or(0), 2)));
    };
    EXPECT_EQ(board.chip.bytes(valueOf(u"UNO"_s), 4), "BAJO");
    EXPECT_EQ(board.chip.bytes(valueOf(u"DOS"_s), 4), "PARE");
    EXPECT_EQ(valueOf(u"TRES"_s), 'A' * 256 + 'L');
}

TEST_F(ComponentPaste, AnOpenVariableIsAsLongAsItsBlocksNeedIt) {
    takeFrom(u"07_Cronometro"_s);
    builder.Agregaperiferico(ComponentPeripheral::Display, row::fastGroup);
    builder.addNames(cell::firstDisplayFormat);
    builder.Agregatarea(segment::normalTasks, false);
    for (Registroconfiguracion &record : component.Configobjetos)
        if (record.value == u"DECIMAS") {
            Registroconfiguracion edited = record;
            edited.type = Registroconfiguracion::Type::External;
            record = Objetopropiedades(record, edited);
        }
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, {u"1: CORTA"_s}));
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, {u"2: LARGA"_s}));
    user.picks = {u"LARGA"_s};
    paste();
    EXPECT_EQ(user.lists.last().items.join(u','), u"DECIMAS,<<Nueva Variable>>,LARGA"_s);

    TestBoard board(image(), workbench.folders);
    board.chip.pin("C0").set(gp32::Drive::Low);
    board.pass(30);
    EXPECT_NEAR(board.chip.word(u"DAT01_"_s), 300, 3);
    EXPECT_EQ(board.chip.byte(u"DAT00_"_s), 0);
}

TEST_F(ComponentPaste, ANameThatIsTooShortForTheBlocksIsNotShared) {
    const std::tuple<SymbolArea, Symbol, Symbol> symbols[] = {
        {SymbolArea::Variables, {u"2: CUENTA"_s}, {u"1: CUENTA"_s}},
        {SymbolArea::Vectors, {u"COLA"_s, u"12"_s}, {u"COLA"_s, u"8"_s}},
        {SymbolArea::Flash, {u"TEXTO"_s, u"4:Hola"_s}, {u"TEXTO"_s, u"2:Ya"_s}}};
    for (const auto &[area, needed, present] : symbols) {
        ASSERT_TRUE(Buscareemplazo(source.sistema, area, needed));
        ASSERT_TRUE(Buscareemplazo(target.sistema, area, present));
        builder.addNames(symbolCell(area, 0));
    }
    paste();
    for (const auto &[area, needed, present] : symbols) {
        EXPECT_EQ(symbolAt(target.sistema, area, 0), present);
        const Symbol added = symbolAt(target.sistema, area, 1);
        EXPECT_EQ(std::pair(left(added.name, 2) == left(needed.name, 2), added.companion),
                  std::pair(area == SymbolArea::Variables, needed.companion));
    }
}

/// Its blocks would have the high byte, which is 0 as long as the value is small.
TEST_F(ComponentPaste, AByteIsNoLongerVariableOfItsName) {
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {u"1: MEDIDA"_s}));
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, {u"2: MEDIDA"_s}));
    builder.addNames(symbolCell(SymbolArea::Variables, 0));
    paste();
    EXPECT_THAT(user.messages.last().text.toStdString(),
                testing::StartsWith("\"MEDIDA\" ya Existe, pero no Tiene la Longitud"));
    EXPECT_EQ(left(symbolAt(target.sistema, SymbolArea::Variables, 1).name, 2), u"1:");
}

/// "TRES" would get what was meant for the variable that came behind "DOS".
TEST_F(ComponentPaste, VariablesThatABlockUsesTogetherStayTogether) {
    const QStringList names = u"UNO DOS TRES CUATRO"_s.split(u' ');
    for (const QString &name : names)
        ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {u"1: "_s + name}));
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Constants, {u"CANTIDAD"_s, u"3"_s}));
    drawIn(segment::normalTasks, u"MVFF CUATRO, TRES; MQKKW 7, (CANTIDAD), UNO"_s);
    builder.Agregatarea(segment::normalTasks, false);
    paste();
    QStringList pasted;
    for (const Symbol &variable : symbolsOf(target.sistema, SymbolArea::Variables))
        pasted += Longvariables::presenta(variable.name);
    EXPECT_THAT(pasted.join(u' ').toStdString(), testing::HasSubstr("UNO DOS TRES"));
}

/// The program's "DOS" stands elsewhere, so it would never get what the block writes.
TEST_F(ComponentPaste, AVariableBehindAnotherOneIsSharedOnlyThere) {
    for (const QString &name : {u"UNO"_s, u"DOS"_s})
        ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {u"1: "_s + name}));
    drawIn(segment::normalTasks, u"MQKKW 7, 2, UNO"_s);
    builder.Agregatarea(segment::normalTasks, false);
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, {u"1: DOS"_s}));
    paste();
    EXPECT_EQ(symbolsOf(target.sistema, SymbolArea::Variables).size(), 3);
}

TEST_F(ComponentPaste, AnOpenConstantIsATimeOnlyWhenItHasAClock) {
    for (const Symbol &constant : {Symbol{u"CLAVE"_s, u"$1234"_s},
                                   {u"OTRA"_s, u"$5678"_s},
                                   {u"RATO"_s, u"25....[1 SEG.] / 3"_s}})
        ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Constants, constant));
    for (const Symbol &constant : {Symbol{u"TOPE"_s, u"9"_s}, {u"PAUSA"_s, u"5....[1 SEG.] / 3"_s}})
        ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Constants, constant));
    for (int constant = 0; constant < 3; ++constant)
        builder.addNames(symbolCell(SymbolArea::Constants, constant));
    for (Registroconfiguracion &record : component.Configobjetos)
        if (record.kind == recordKind::constant) {
            record.type = Registroconfiguracion::Type::External;
            Registroconfiguracion withoutValue = record;
            withoutValue.reference.reset();
            EXPECT_EQ(Objetopropiedades(record, withoutValue), record);
        }
    user.picks = {u"TOPE"_s, u"OTRA"_s, u"PAUSA"_s};
    paste();
    EXPECT_EQ(user.lists[0].items.join(u','), u"CLAVE,<<Nueva Constante>>,TOPE,PAUSA"_s);
    EXPECT_EQ(user.lists[2].items.join(u','), u"RATO,<<Nueva Constante de Tiempo>>,PAUSA"_s);
    EXPECT_EQ(symbolsOf(target.sistema, SymbolArea::Constants).size(), 3);
    EXPECT_EQ(companionOf(SymbolArea::Constants, u"OTRA"_s), u"$5678"_s);
}

/// The build says that a value must be whole; a pulse of 2 tenths for 25 would not be seen.
TEST_F(ComponentPaste, AValueWithACommaIsNotCutShort) {
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Constants, {u"TOPE"_s, u"9"_s}));
    builder.addNames(symbolCell(SymbolArea::Constants, 0));
    for (Registroconfiguracion &record : component.Configobjetos)
        if (record.kind == recordKind::constant)
            record.type = Registroconfiguracion::Type::External;
    const ProgramDocument empty = target;
    for (const auto &[typed, taken] : {std::pair(u"2,5"_s, u"2,5"_s),
                                       {u"1.000"_s, u"1.000"_s},
                                       {u"25 piezas"_s, u"25"_s},
                                       {u"5*60"_s, u"5*60"_s},
                                       {u"5 x 60"_s, u"5 X 60"_s},
                                       {u"5 x filas"_s, u"5 X FILAS"_s},
                                       {u"5 por 60"_s, u"5 POR 60"_s},
                                       {u"maximo"_s, u"MAXIMO"_s}}) {
        target = empty;
        user.picks = {u"TOPE"_s};
        user.value = typed;
        paste();
        EXPECT_EQ(companionOf(SymbolArea::Constants, u"TOPE"_s), taken);
    }
}

TEST_F(ComponentPaste, TheUsersNotesOnATaskStay) {
    const QString title = sectionTitle(upper(nameOfTask(source.sistema, segment::normalTasks)));
    const auto notes = [&] { return Extraecomentarios(target.documentacion, title).text(); };
    storeSection(source.documentacion, title, RichText(u"Del componente"_s));
    drawIn(segment::normalTasks, u"MKKF 91"_s);
    builder.Agregatarea(segment::normalTasks, false);
    for (const auto &[written, kept] : {std::pair(u""_s, u"Del componente\r\n"_s),
                                        {u"Del usuario"_s, u"Del usuario\r\nDel componente\r\n"_s},
                                        {u"Del componente, y más"_s, u"Del componente, y más"_s}}) {
        target = source;
        Borrarsegmento(programa, 2, programa.Cantidadmain(), segment::normalTasks);
        storeSection(target.documentacion, title, RichText(written));
        paste();
        EXPECT_EQ(notes(), kept);
    }
}

TEST_F(ComponentPaste, ATaskThatTheProgramLacksIsAdded) {
    setGroupFrequency(source.sistema, slowGroup, u"10"_s);
    source.sistema.Interfaz(0, row::slowTasks, u"LENTA"_s);
    source.sistema.Interfaz(5, row::normalTasks, u"SEXTA"_s);
    drawIn(segment::slowTasks, u"MKKF 91"_s);
    drawIn(segment::normalTasks + 5, u"MKKF 92"_s);
    for (const int segment : {segment::normalTasks + 5, segment::slowTasks})
        builder.Agregatarea(segment, false);
    EXPECT_EQ(builder.Agregatarea(segment::slowTasks, false), u"LA TAREA YA PERTENECE AL OBJETO"_s);
    EXPECT_EQ(builder.Agregatarea(segment::initialization, false),
              u"LA TAREA NO TIENE DISPOSITIVOS"_s);
    paste();
    EXPECT_EQ(target.sistema.Interfaz(1, row::normalTasks), u"SEXTA"_s);
    EXPECT_EQ(operandsIn(segment::normalTasks + 1), QStringList{u"92"_s});
    EXPECT_EQ(target.sistema.Interfaz(2, row::normalTasks), u"LENTA"_s) << "it has no slow group";
    EXPECT_EQ(operandsIn(segment::normalTasks + 2), QStringList{u"91"_s});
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

TEST_F(ComponentPaste, APartWithTooManyOperandsIsRefusedWhole) {
    for (int literal = 0; literal < 150; ++literal)
        drawIn(segment::normalTasks, u"MKKF %1"_s.arg(1000 + literal));
    const Archivocomponente before = component;
    builder.Agregatarea(segment::normalTasks, false);
    EXPECT_EQ(user.messages.size(), 1);
    EXPECT_EQ(component, before);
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
