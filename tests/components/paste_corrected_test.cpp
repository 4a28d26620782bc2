#include "components/paste_bench.h"
#include "components/task_places.h"
#include "model/program/comments.h"
#include "peripherals/digital_pins.h"
#include "project/documentation.h"
#include "samples/test_board.h"
#include "support/blocks.h"
#include "tasks/sequences.h"
#include "tasks/tareabarrido.h"

namespace {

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
        const auto pasteTask = [&](const QString &blocks) {
            source = giver;
            component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
            drawIn(segment::normalTasks, blocks);
            builder.Agregasecuencia(0);
            builder.Agregatarea(segment::normalTasks, false);
            paste();
            return user.messages.last().text.startsWith(u"Estas Tareas ya Tenían");
        };
        pasteTask(present);
        const ProgramDocument once = target;
        EXPECT_EQ(pasteTask(brought), isTold);
        target = once;
        switchOff(programa, 1, programa.Cantidadmain(), true);
        EXPECT_FALSE(pasteTask(brought)) << "only one of them works";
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
    namedAfter({whole});
    const int last = programa.Mapa(Programa61::LastRow, segment::normalTasks);
    switchOff(programa, last, last, true);
    EXPECT_EQ(namedAfter({u"MKKF 91; MKKF 92"_s}), u"") << "it does no more than the component";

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
        {{{u"PAROS"_s, off}, {u"AVISOS"_s, other}}, {{u"AVISOS"_s, other}, {u"PAROS"_s, off}}},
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
    EXPECT_TRUE(user.messages.last().text.endsWith(u"va Aquí Más Rápido:\nLENTA"));
}

} // namespace
