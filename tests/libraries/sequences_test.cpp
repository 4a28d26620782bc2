#include "build/codegen/local_labels.h"
#include "libraries/chip_program.h"
#include "model/program/segments.h"

#include <QSet>

#include <gmock/gmock.h>

TEST(Sequences, GoFromStateToState) {
    for (const QChar form : u"IRSC"_s) {
        ChipProgram program;
        program.set({{{group::inputPorts, row::fastGroup}, u"A"_s},
                     {{0, row::inputLevels}, u"MARCHA"_s},
                     {{1, row::inputLevels}, u"PARO"_s},
                     {{group::sequences, row::fastGroup}, u"MOTOR"_s},
                     {{group::sequences + 1, row::fastGroup}, u"PUERTA"_s},
                     {cell::stateForms, u"%1,%1,I,I,I,I,I,I,"_s.arg(form)}});
        program.sistema.Interface(0, 0, u"QUIETO"_s);
        program.sistema.Interface(1, 0, u"GIRANDO"_s);
        program.sistema.Interface(0, 1, u"CERRADA"_s);
        for (const QString &name : {u"QUIETOS"_s, u"GIROS"_s, u"ARRANQUES"_s, u"CERRADAS"_s})
            program.variable(name);
        program.add(segment::fastTask(0), {runSequence(u"MOTOR"_s), runSequence(u"PUERTA"_s)});
        program.add(
            segment::firstState(0),
            {increment(u"QUIETOS"_s), changeStateIf(u"MARCHA_R"_s, u"MOTOR"_s, u"GIRANDO"_s)});
        const bool hasFlags = form == u'I' || form == u'R';
        program.add(segment::firstState(0) + 1,
                    {increment(u"GIROS"_s),
                     countWhile(hasFlags ? u"[INICIO_MOTOR]"_s : u"MARCHA_R"_s, u"ARRANQUES"_s),
                     changeStateIf(u"PARO_R"_s, u"MOTOR"_s, u"QUIETO"_s)});
        program.add(segment::firstState(1), {increment(u"CERRADAS"_s)});

        Simulator simulator = program.run();
        constexpr int start = 1, stop = 2;
        for (const int pins : {0, start, 0, 0, stop, 0, start, 0, 0}) {
            simulator.write(u"PORTA_"_s, {pins});
            simulator.runTo(u"LAZO_"_s);
        }
        EXPECT_EQ(simulator.byte(u"DAT00_"_s), 4) << form.toLatin1();
        EXPECT_EQ(simulator.byte(u"DAT01_"_s), 5) << form.toLatin1();
        EXPECT_EQ(simulator.byte(u"DAT02_"_s), hasFlags ? 2 : 0) << form.toLatin1();
        EXPECT_EQ(simulator.byte(u"DAT03_"_s), 9) << form.toLatin1();
    }
}

TEST(Sequences, BeginInTheStateThatTheStartChooses) {
    for (const QChar form : u"IRSC"_s)
        for (const int sheet : {segment::preconfiguration, segment::postconfiguration,
                                segment::coldStart, segment::initialization}) {
            SCOPED_TRACE(testing::Message() << form.toLatin1() << sheet);
            ChipProgram program;
            program.set({{{group::sequences, row::fastGroup}, u"MOTOR"_s},
                         {cell::stateForms, u"%1,I,I,I,I,I,I,I,"_s.arg(form)}});
            program.sistema.Interface(0, 0, u"QUIETO"_s);
            program.sistema.Interface(1, 0, u"GIRANDO"_s);
            program.variable(u"GIROS"_s);
            program.add(sheet, {changeStateIf(u"[VERDADERO]"_s, u"MOTOR"_s, u"GIRANDO"_s)});
            program.add(segment::fastTask(0), {runSequence(u"MOTOR"_s)});
            program.add(segment::firstState(0) + 1, {increment(u"GIROS"_s)});
            Simulator simulator = program.run();
            simulator.runTo(u"LAZO_"_s);
            EXPECT_EQ(simulator.byte(u"DAT00_"_s), 1);
        }
}

/// Who takes out the first of his machines cannot remove its sequence: only the last one goes.
TEST(Sequences, NeedStatesOnlyWhereTheyRun) {
    const QStringList names{u"PRIMERA"_s, u"SEGUNDA"_s};
    for (const QChar form : u"IRSC"_s)
        for (const int empty : {0, 1}) {
            SCOPED_TRACE(testing::Message() << form.toLatin1() << empty);
            const int used = 1 - empty;
            ChipProgram program;
            program.set({{{group::sequences, row::fastGroup}, names[0]},
                         {{group::sequences + 1, row::fastGroup}, names[1]},
                         {cell::stateForms, u"%1,%1,I,I,I,I,I,I,"_s.arg(form)}});
            program.sistema.Interface(0, used, u"QUIETO"_s);
            program.sistema.Interface(1, used, u"GIRANDO"_s);
            program.variable(u"GIROS"_s);
            program.add(segment::fastTask(0), {runSequence(names[used])});
            program.add(segment::firstState(used),
                        {changeStateIf(u"[VERDADERO]"_s, names[used], u"GIRANDO"_s)});
            program.add(segment::firstState(used) + 1, {increment(u"GIROS"_s)});
            Simulator simulator = program.run();
            simulator.runTo(u"LAZO_"_s, 1'000'000, 3);
            EXPECT_EQ(simulator.byte(u"DAT00_"_s), 2);

            program.add(segment::fastTask(0), {runSequence(names[empty])});
            EXPECT_EQ(program.build(),
                      u"ERROR: FALLA: HAY MAQUINAS DE ESTADOS SIN ESTADOS ASOCIADOS");
        }
}

/// Who takes the outputs of each state from a table gets its row also while a state begins or ends.
TEST(Sequences, AreInAStateWithANumber) {
    ChipProgram program;
    program.set(group::sequences, row::fastGroup, u"MOTOR"_s);
    for (int state = 0; state < 3; ++state)
        program.sistema.Interface(state, 0, u"E%1"_s.arg(state));
    for (const QString &name : {u"NUMERO"_s, u"DOBLE"_s})
        program.variable(name);
    const QString number = u"FE [ESTADO_MOTOR]"_s;
    program.add(segment::fastTask(0), {runSequence(u"MOTOR"_s),
                                       {u"MVFFNNNN_"_s, {number, u"FS NUMERO"_s}},
                                       {u"ADFFFNNN_"_s, {number, number, u"FS DOBLE"_s}}});
    for (int state = 0; state < 2; ++state)
        program.add(segment::firstState(0) + state,
                    {changeStateIf(u"[VERDADERO]"_s, u"MOTOR"_s, u"E%1"_s.arg(state + 1))});
    Simulator simulator = program.run();
    for (const int state : {1, 2, 2, 2}) {
        simulator.runTo(u"LAZO_"_s);
        EXPECT_EQ(simulator.byte(u"DAT00_"_s), state);
        EXPECT_EQ(simulator.byte(u"DAT01_"_s), 2 * state);
    }
}

/// MOTOR_SEC_1 and MOTOR_SEC_2 are one sequence of more than 32 states: it goes through both and
/// back.
TEST(Sequences, GoOnInTheNextOne) {
    for (const QChar form : u"IRSC"_s) {
        SCOPED_TRACE(form.toLatin1());
        const QString first = u"MOTOR_SEC_1"_s, second = u"MOTOR_SEC_2"_s;
        ChipProgram program;
        program.set({{{group::sequences, row::fastGroup}, first},
                     {{group::sequences + 1, row::fastGroup}, second},
                     {{group::inputPorts, row::fastGroup}, u"A"_s},
                     {{0, row::inputLevels}, u"SIGUE"_s},
                     {cell::stateForms, u"%1,%1,I,I,I,I,I,I,"_s.arg(form)}});
        const QStringList states{u"QUIETO_SEC_1"_s, u"ACELERA_SEC_1"_s, u"GIRANDO_SEC_2"_s,
                                 u"FRENA_SEC_2"_s};
        const QStringList counters{u"QUIETO"_s, u"ACELERA"_s, u"GIRANDO"_s, u"FRENA"_s, u"GIROS"_s};
        for (const QString &counter : counters)
            program.variable(counter);
        for (int i = 0; i < states.size(); ++i)
            program.sistema.Interface(i % 2, i / 2, states[i]);

        const bool isWord = form == u'R' || form == u'S';
        const TestBlock isSpinning{
            isWord ? u"EQVDBNNN_"_s : u"EQGKBNNN_"_s,
            {u"FE [ESTADO_MOTOR_SEC_1]"_s, u"KE "_s + states[2], u"BS [[ BIT ]]"_s},
            8,
            u"_R___"_s};
        program.add(segment::fastTask(0),
                    {runSequence(first),
                     isSpinning,
                     countWhile(u"[[ BIT ]]"_s, counters[4]),
                     {u"MVFFNNNN_"_s,
                      {u"FE [ESTADO_MOTOR_SEC_1]"_s, u"FS "_s + program.variable(u"NUMERO"_s)}}});
        for (int i = 0; i < states.size(); ++i) {
            const int next = (i + 1) % int(states.size());
            program.add(segment::firstState(i / 2) + i % 2,
                        {increment(counters[i]),
                         changeStateIf(u"SIGUE_R"_s, next < 2 ? first : second, states[next])});
        }
        Simulator simulator = program.run();
        for (const int pins : {0, 1, 1, 0, 0, 1, 0, 1, 0, 0}) {
            simulator.write(u"PORTA_"_s, {pins});
            simulator.runTo(u"LAZO_"_s);
        }
        std::vector<int> turns;
        for (int i = 0; i < counters.size(); ++i)
            turns.push_back(simulator.byte(u"DAT0%1_"_s.arg(i)));
        EXPECT_THAT(turns, testing::ElementsAre(4, 1, 3, 2, 3));
        EXPECT_EQ(simulator.address(u"ESTD0_"_s), simulator.address(u"ESTD1_"_s));
    }
}

/// Blocks that name either part of a sequence call its states, and return to the one that has
/// called.
TEST(Sequences, CallStatesOfTheOtherPart) {
    constexpr int states = 4, helper = 3;
    for (const QChar form : u"IRSC"_s)
        for (const int enabled : {0, 1})
            for (const auto &[named, caller] :
                 {std::pair(u"MOTOR_SEC_1"_s, u"[<ESTD_ANTERIOR_2>]"_s),
                  {u"MOTOR_SEC_2"_s, u"[<ESTD_ANTERIOR_1>]"_s}}) {
                SCOPED_TRACE(testing::Message() << form.toLatin1() << enabled << named);
                ChipProgram program;
                program.set({{{group::sequences, row::fastGroup}, u"MOTOR_SEC_1"_s},
                             {{group::sequences + 1, row::fastGroup}, u"MOTOR_SEC_2"_s},
                             {stateCallsOf(enabled), u"1"_s},
                             {cell::stateForms, u"%1,%1,I,I,I,I,I,I,"_s.arg(form)}});
                const QStringList names{u"QUIETO"_s, u"ACELERA"_s, u"GIRANDO"_s, u"AYUDA"_s};
                for (int i = 0; i < states; ++i) {
                    program.sistema.Interface(i % 2, i / 2, names[i]);
                    program.variable(u"TURNOS_"_s + names[i]);
                }
                program.add(segment::fastTask(0), {runSequence(u"MOTOR_SEC_1"_s)});
                // QUIETO leads to ACELERA, which calls AYUDA for ever.
                for (int i = 0; i < states; ++i) {
                    const QString next = i == 0 ? names[1] : i == helper ? caller : names[helper];
                    TestBlock change = changeStateIf(u"[VERDADERO]"_s, named, next);
                    if (i == 1)
                        change.instruction = u"CCBMMNNN_"_s;
                    program.add(segment::firstState(i / 2) + i % 2,
                                {increment(u"TURNOS_"_s + names[i]), change});
                }
                Simulator simulator = program.run();
                simulator.runTo(u"LAZO_"_s, 1'000'000, 7);
                EXPECT_EQ(simulator.byte(u"DAT00_"_s), 1);
                EXPECT_EQ(simulator.byte(u"DAT01_"_s), 3);
                EXPECT_EQ(simulator.byte(u"DAT03_"_s), 3);
            }
}

TEST(Sequences, AReturnBeforeAnyCallBeginsTheFirstStateAnew) {
    for (const QChar form : u"IR"_s) {
        SCOPED_TRACE(form.toLatin1());
        ChipProgram program;
        program.set({{{group::sequences, row::fastGroup}, u"MOTOR"_s},
                     {cell::stateForms, u"%1,I,I,I,I,I,I,I,"_s.arg(form)},
                     {stateCallsOf(0), u"1"_s}});
        program.sistema.Interface(0, 0, u"PURGA"_s);
        program.sistema.Interface(1, 0, u"PAUSA"_s);
        program.variable(u"INICIOS"_s);
        program.add(segment::fastTask(0), {runSequence(u"MOTOR"_s)});
        program.add(segment::firstState(0),
                    {countWhile(u"[INICIO_MOTOR]"_s, u"INICIOS"_s),
                     changeStateIf(u"[VERDADERO]"_s, u"MOTOR"_s, u"PAUSA"_s)});
        program.add(segment::firstState(0) + 1,
                    {changeStateIf(u"[VERDADERO]"_s, u"MOTOR"_s, u"[<ESTD_ANTERIOR_1>]"_s)});
        Simulator simulator = program.run();
        simulator.runTo(u"LAZO_"_s, 1'000'000, 5);
        EXPECT_EQ(simulator.byte(u"DAT00_"_s), 3);
    }
}

namespace {

/// A sequence that an interrupt stops, whatever it is doing: PARADO is the state that its routine
/// orders.
struct EmergencyStop : ChipProgram {
    explicit EmergencyStop(QChar form) : hasFlags(form == u'I' || form == u'R') {
        set({{{group::sequences, row::fastGroup}, u"MOTOR"_s},
             {{group::routines, row::fastGroup}, u"EMERGENCIA"_s},
             {{2, row::interruptVectors}, u"EMERGENCIA"_s},
             {cell::stateForms, u"%1,I,I,I,I,I,I,I,"_s.arg(form)},
             {cell::stateCalls, u"1"_s},
             {{0, row::flags}, u"ORDENES"_s},
             {{1, row::flags}, u"ARRANCA"_s},
             {{2, row::flags}, u"PIDE"_s}});
        const QStringList states{u"QUIETO"_s, u"GIRANDO"_s, u"PARADO"_s, u"AYUDA"_s};
        for (int i = 0; i < states.size(); ++i)
            sistema.Interface(i, 0, states[i]);
        for (const QString &name :
             {u"GIROS"_s, u"PARADAS"_s, u"INICIOS"_s, u"ORDENES"_s, u"VUELTAS"_s})
            variable(name);

        add(segment::fastTask(0), {increment(u"VUELTAS"_s), runSequence(u"MOTOR"_s),
                                   changeStateIf(u"ARRANCA"_s, u"MOTOR"_s, states[1])});
        TestBlock callHelp = changeStateIf(u"PIDE"_s, u"MOTOR"_s, states[3]);
        callHelp.instruction = u"CCBMMNNN_"_s;
        add(segment::firstState(0) + 1, {increment(u"GIROS"_s), callHelp});
        add(segment::firstState(0) + 2,
            {increment(u"PARADAS"_s),
             countWhile(hasFlags ? u"[INICIO_MOTOR]"_s : u"PIDE"_s, u"INICIOS"_s)});
        add(segment::firstState(0) + 3,
            {changeStateIf(u"[VERDADERO]"_s, u"MOTOR"_s, u"[<ESTD_ANTERIOR_1>]"_s)});
        add(segment::routines, {changeStateIf(u"[VERDADERO]"_s, u"MOTOR"_s, states[2])});
    }

    /// Lets the interrupt come before each instruction of a turn in which GIRANDO is the present
    /// state, in its first turn or later, and answers what the variables hold three turns behind.
    QList<QByteArray> stopAnywhere(int turnsOfState, int orders) {
        TestChip chip = this->chip();
        const auto runBehindBlock = [&chip](int row, int times = 1) {
            chip.runTo(localLabel(row, u'9'), std::chrono::seconds(1), times);
        };
        constexpr int first = 1, last = 3, start = 1;
        runBehindBlock(last);
        for (QList<QByteArray> counts;; counts += chip.bytes(u"DAT00_"_s, 3)) {
            chip.write(u"DAT03_"_s, {start});
            runBehindBlock(last, 2);
            chip.write(u"DAT00_"_s, {0, 0, 0, orders});
            runBehindBlock(first, 1 + turnsOfState);
            for (int i = 0; i < counts.size(); ++i)
                chip.step();
            if (chip.registers().pc == chip.address(localLabel(last, u'9'))
                || testing::Test::HasFailure())
                return counts;
            chip.pin("IRQ").set(false);
            runBehindBlock(last);
            chip.pin("IRQ").set(gp32::Drive::Open);
            runBehindBlock(last, 3);
        }
    }

    bool hasFlags;
};

} // namespace

TEST(Sequences, AnInterruptMayChangeTheirStateAtAnyMoment) {
    for (const QChar form : u"IRSC"_s) {
        SCOPED_TRACE(form.toLatin1());
        EmergencyStop program(form);
        for (const int turnsOfState : {0, 1}) {
            QSet<int> spins;
            for (const QByteArray &counts : program.stopAnywhere(turnsOfState, 0)) {
                spins += counts[0] - turnsOfState;
                EXPECT_EQ(counts[0] + counts[1], 4 + turnsOfState) << "each turn runs a state";
                EXPECT_EQ(counts[2], program.hasFlags) << "one of them is the first";
            }
            EXPECT_EQ(spins, (QSet{0, 1})) << "the interrupt came before and behind the selector";
        }
        // It comes while one state calls another, which returns to where the interrupt has led.
        constexpr int callHelp = 2;
        for (const QByteArray &counts : program.stopAnywhere(0, callHelp))
            EXPECT_THAT(counts[1], testing::Ge(2));
    }
}
