#include "build/resources/tables.h"
#include "components/paste_bench.h"
#include "samples/test_board.h"
#include "tasks/sequences.h"

namespace {

/// Otherwise the next program may have something else under their names.
TEST_F(ComponentPaste, ATaskNeedsTheModulesThatItsBlocksAndTheirDevicesCall) {
    const ProgramDocument plain = target;
    source.sistema.set(moduleName(0), u"AAN:DOBLE"_s);
    source.programa.Devices = u"[[MIO]]\r\n\tJSR\t[<:DOBLE>]\r\n[[FIN_DISPOSITIVOS]]"_s;
    drawIn(segment::module(0), u"ADFFF A, A, A"_s);
    drawIn(segment::normalTasks, u"MEFXF ALTO, DOBLE, BAJO"_s);
    drawIn(segment::normalTasks + 1, u"MEAX [[MIO]]"_s);
    for (const int task : {segment::normalTasks, segment::normalTasks + 1}) {
        target = plain;
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        builder.Agregatarea(task, false);
        EXPECT_EQ(user.messages.takeLast().text,
                  u"Primero Debe Pegar Los Mòdulos Invocados en la Tarea"_s);
        EXPECT_FALSE(component.hasContent());
        builder.Agregarutina(moduleName(0));
        builder.Agregatarea(task, false);
        paste();
        EXPECT_EQ(target.programa.Mapa(Programa61::RowCount, segment::module(0)), 1);
    }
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

} // namespace
