#include "libraries/firmware.h"
#include "model/program/segments.h"

#include <gmock/gmock.h>

// What a program says of states fits their sequence, however the two came together.

namespace {

constexpr int firstState = segment::firstState(0);

/// PROCESO has the states E0 to E2, and PUERTA has ABIERTA and CERRADA.
struct TwoSequences : Firmware {
    explicit TwoSequences(QChar form = u'I') {
        sistema.set(sequenceNameCell(1), u"PUERTA"_s);
        sistema.Interface(0, 1, u"ABIERTA"_s);
        sistema.Interface(1, 1, u"CERRADA"_s);
        sistema.set(cell::stateEndPrefix, u"FIN"_s);
        sistema.set(cell::stateForms, u"%1,%1,I,I,I,I,I,I,"_s.arg(form));
        add(u"SEMA"_s, {u"[PROCESO]"_s, u"SEL ESTADO"_s});
    }
};

} // namespace

TEST(States, BelongToTheSequenceThatGoesToThem) {
    const struct {
        QString blocks;
        QString refusal; ///< the state that is named, or none
        int row = 2;
    } cases[] = {
        {u"CEMM [PROCESO], E1"_s, {}},
        {u"CEMM [PUERTA], E1"_s, u"E1"_s},
        {u"CEBMM B1, [PUERTA], [<ESTD_ANTERIOR_1>]"_s, u"[<ESTD_ANTERIOR_1>]"_s},
        {u"PEMM [PUERTA], E1"_s, u"E1"_s},
        {u"EQGKB [ESTADO_PUERTA], E1, B1"_s, u"E1"_s},
        {u"GTGKP [ESTADO_PROCESO], E1 + LTPKB DATO, ABIERTA, B1"_s, u"ABIERTA"_s, 3},
        {u"MKKF E1, [ESTADO_PUERTA]"_s, u"E1"_s},
        {u"MKKF E1, F1"_s, {}},
        {u"SCFA F1; CEMM [PROCESO], E1; CEMM ITEM, E2; LPAA -, EC"_s, {}},
        {u"SCFA F1; CEMM [PROCESO], E1; CEMM ITEM, E2; CEMM ITEM, CERRADA; LPAA -, EC"_s,
         u"CERRADA"_s, 5},
    };
    for (const auto &[blocks, refusal, row] : cases) {
        SCOPED_TRACE(blocks);
        TwoSequences firmware;
        firmware.draw(drawingOf(blocks));
        const QString expected =
            refusal.isEmpty()
                ? QString()
                : u"ERROR: %1 NO ES UN ESTADO DEL PROCESO %2. ELIJA UNO DE LOS SUYOS"_s.arg(
                    refusal,
                    refusal == u"ABIERTA" || refusal == u"CERRADA" ? u"PROCESO"_s : u"PUERTA"_s);
        EXPECT_EQ(firmware.compile(), expected);
        EXPECT_EQ(firmware.failedRow(), refusal.isEmpty() ? 0 : row);
    }
}

/// What nobody runs may stay as it is.
TEST(States, AreNotLookedAtInAnUnusedRoutine) {
    TwoSequences firmware;
    firmware.draw(drawingOf(u"CEMM [PUERTA], E1"_s), segment::routines);
    EXPECT_EQ(firmware.compile(), u"");
}

TEST(States, DoNotRunThemselves) {
    const struct {
        QString state, routine;
        bool isEndless;
    } cases[] = {
        {u"SEMA [PROCESO], SEL ESTADO"_s, {}, true},
        {u"PEMM [PROCESO], E0"_s, {}, true},
        {u"PEMM [PROCESO], E2"_s, {}, false},
        {u"SEMA [PUERTA], SEL ESTADO"_s, {}, false},
        {u"LLBM TRUE, RUTINA"_s, u"SEMA [PROCESO], SEL ESTADO"_s, true},
        {u"LLBM TRUE, RUTINA"_s, u"ADFKF F1, 1, F1"_s, false},
    };
    for (const auto &[state, routine, isEndless] : cases) {
        SCOPED_TRACE(state + u" | "_s + routine);
        TwoSequences firmware;
        firmware.draw(drawingOf(state), firstState);
        if (!routine.isEmpty())
            firmware.draw(drawingOf(routine), segment::routines);
        EXPECT_EQ(firmware.compile().startsWith(u"ERROR: ESTE SELECTOR ESTA EN UN ESTADO"),
                  isEndless);
        EXPECT_EQ(firmware.failedRow(), isEndless ? (routine.isEmpty() ? 2 : 3) : 0);
    }
}

/// Only the forms I and R know when a state begins.
TEST(States, HaveFlagsInTwoForms) {
    for (const QChar form : u"IRSC"_s)
        for (const QString &flag : {u"[INICIO_PROCESO]"_s, u"[FIN_PROCESO]"_s}) {
            TwoSequences firmware(form);
            firmware.add(u"MBBB"_s, {flag, u"B1"_s});
            EXPECT_EQ(firmware.compile(),
                      form == u'I' || form == u'R'
                          ? QString()
                          : u"ERROR: %1 NO EXISTE EN EL FORMATO DEL PROCESO PROCESO. "
                            "ELIJA EL FORMATO I O R"_s.arg(flag));
        }
}

TEST(States, HaveNumbersInOneForm) {
    for (const QChar form : u"IRSC"_s) {
        TwoSequences firmware(form);
        firmware.add(u"EQFKB"_s, {u"[ESTADO_PROCESO]"_s, u"2"_s, u"B1"_s});
        EXPECT_EQ(firmware.compile(), form == u'I' ? QString()
                                                   : u"ERROR: 2 NO ES UN ESTADO DEL PROCESO "
                                                     "PROCESO. ELIJA UNO DE LOS SUYOS"_s);
    }
}

TEST(States, OfOneNameHaveOneSequenceAndItsSelector) {
    TwoSequences firmware;
    firmware.sistema.set(sequenceNameCell(1), u"PROCESO_SEC_2"_s);
    EXPECT_EQ(firmware.compile(), u"");
    firmware.add(u"SEMA"_s, {u"[PROCESO_SEC_2]"_s, u"SEL ESTADO"_s});
    EXPECT_TRUE(firmware.compile().startsWith(u"ERROR: PROCESO_SEC_2 SIGUE A PROCESO Y COMPARTE"));
    EXPECT_EQ(firmware.failedRow(), 2);
}

TEST(States, HaveOneSelectorInTheFormsThatJump) {
    for (const QChar form : u"IRSC"_s) {
        TwoSequences firmware(form);
        firmware.add(u"SEMA"_s, {u"[PROCESO]"_s, u"SEL ESTADO"_s});
        const bool jumps = form == u'S' || form == u'C';
        EXPECT_EQ(firmware.compile().startsWith(u"ERROR: ESTE PROCESO YA TIENE UN SELECTOR"),
                  jumps);
        EXPECT_EQ(firmware.failedRow(), jumps ? 2 : 0);
    }
}

TEST(States, OfTheCompactFormLieCloseTogether) {
    for (const QChar form : u"IRSC"_s) {
        TwoSequences firmware(form);
        Drawing longState;
        for (int i = 0; i < 60; ++i)
            longState += drawingOf(u"MKKF 1, F1"_s);
        firmware.add(u"CEMM"_s, {u"[PROCESO]"_s, u"E2"_s});
        firmware.draw(longState, firstState);
        firmware.draw(longState, firstState + 1);
        firmware.draw(longState, firstState + 2);
        const auto failure = firmware.failure();
        ASSERT_EQ(failure.has_value(), form == u'C') << form.toLatin1();
        if (failure) {
            EXPECT_EQ(failure->message, u"EL ESTADO E2 QUEDA LEJOS DEL PRIMERO. "
                                        "ELIJA EL FORMATO I, R O S PARA SU PROCESO");
            EXPECT_EQ(failure->where, 2);
        }
    }
}

/// The form R has room for 16 KB of them.
TEST(States, OfTheRelativeFormLieInReach) {
    for (const QChar form : u"IRS"_s) {
        TwoSequences firmware(form);
        Drawing longState;
        for (int i = 0; i < 1400; ++i)
            longState += drawingOf(u"ADWWW W1, W2, W3"_s);
        firmware.draw(longState, firstState);
        firmware.draw(drawingOf(u"CEMM [PROCESO], E2"_s), firstState + 1);
        firmware.draw(drawingOf(u"ADFKF F1, 1, F1"_s), firstState + 2);
        const auto failure = firmware.failure();
        ASSERT_EQ(failure.has_value(), form == u'R') << form.toLatin1();
        if (failure) {
            EXPECT_EQ(failure->message, u"EL ESTADO E1 QUEDA LEJOS DEL PRIMERO. "
                                        "ELIJA EL FORMATO I O S PARA SU PROCESO");
            EXPECT_EQ(failure->where, firmware.programa.Cantidadmain() - 1);
        }
    }
}

/// The form of a sequence may change after its comparisons were drawn, for bytes or for words. Few
/// know that the first operand can have the mark of a state.
TEST(States, AreComparedInTheFormOfTheirSequence) {
    for (const QChar form : u"IRSC"_s)
        for (const QChar drawn : u"GVFW"_s) {
            SCOPED_TRACE(QString(form) + drawn);
            const bool drawnForWords = drawn == u'V' || drawn == u'W';
            const QString a = drawn, b = drawnForWords ? u"D"_s : u"K"_s;
            const QString marked = drawnForWords ? u"V"_s : u"G"_s;
            const QString copy = drawnForWords ? u"MVWW"_s : u"MVFF"_s;
            const bool isWord = form == u'R' || form == u'S';
            TwoSequences firmware(form);
            QString blocks = u"EQ%1%2B [ESTADO_PROCESO], E1, B1; GT%1%2B [ESTADO_PROCESO], E0, B2; "
                             "LT%1%2B [ESTADO_PROCESO], E1, B3; "
                             "GT%1%2P [ESTADO_PROCESO], E1 + LTP%2B DATO, E2, B4; "_s.arg(a, b);
            // Its first operand may be the last result, or a register.
            blocks += isWord ? u"MVWW [ESTADO_PROCESO], DATO; EQ%1%2B DATO, E2, B5"_s.arg(marked, b)
                             : u"MVFF [ESTADO_PROCESO], A; EQ%1%2B A, E2, B5"_s.arg(marked, b);
            firmware.draw(drawingOf(blocks));
            for (int state = 0; state < 3; ++state)
                firmware.draw(
                    drawingOf(u"ADFKF F1, 1, F1; CEMM [PROCESO], E%1"_s.arg((state + 1) % 3)),
                    firstState + state);
            RunningFirmware running(firmware);
            QStringList seen;
            for (int turn = 0; turn < 3; ++turn) {
                running.scan();
                QString bits;
                for (int bit = 1; bit <= 5; ++bit)
                    bits += QString::number(running[u"B%1"_s.arg(bit)]);
                seen += bits;
            }
            // The states behind a change are E1, E2 and E0.
            EXPECT_EQ(seen, (QStringList{u"11010"_s, u"01011"_s, u"00100"_s}));
        }
}

/// Above its selector, a task hears of each start a turn later.
TEST(States, AreHeardToBeginAboveTheirSelector) {
    TwoSequences firmware;
    firmware.clear();
    firmware.draw(drawingOf(u"ADBFKF [INICIO_PROCESO], F4, 1, F4; SEMA [PROCESO], SEL ESTADO; "
                            "CEBMM B1, [PROCESO], E1"_s));
    RunningFirmware running(firmware);
    running.set(u"B1"_s, 1);
    for (int turn = 0; turn < 5; ++turn)
        running.scan();
    EXPECT_EQ(running[u"F4"_s], 3) << "the fourth start is heard in the next turn";
}

/// So does a state that the task calls below the selector.
TEST(States, AreHeardToBeginByAStateThatIsCalled) {
    for (const QChar form : u"IR"_s) {
        TwoSequences firmware(form);
        firmware.clear();
        firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO; PEMM [PROCESO], E1"_s));
        firmware.draw(drawingOf(u"CEMM [PROCESO], E0"_s), firstState);
        firmware.draw(drawingOf(u"ADBFKF [INICIO_PROCESO], F2, 1, F2"_s), firstState + 1);
        RunningFirmware running(firmware);
        for (int turn = 0; turn < 5; ++turn)
            running.scan();
        EXPECT_EQ(running[u"F2"_s], 4) << "the change of the first turn counts from the second";
    }
}

/// Who wants to go on after a power cut keeps the state in a variable.
TEST(States, AreFoundInACopy) {
    for (const QChar form : u"IRSC"_s) {
        SCOPED_TRACE(form.toLatin1());
        const bool isWord = form == u'R' || form == u'S';
        TwoSequences firmware(form);
        QString blocks = u"MVFF [ESTADO_PROCESO], F1; EQFKB F1, E1, B1; EQFKB F1, E2, B2; "
                         "MKKF E1, F2; EQFKB F2, E1, B3; GTFKB F2, E0, B4"_s;
        if (isWord)
            blocks.replace(u'F', u'W').replace(u'K', u'D').replace(u"MDDW"_s, u"MKDW"_s);
        firmware.draw(drawingOf(blocks));
        firmware.draw(drawingOf(u"CEMM [PROCESO], E1"_s), firstState);
        RunningFirmware running(firmware);
        for (int turn = 0; turn < 3; ++turn) { // it changes, it begins, it goes on
            running.scan();
            const QList<int> seen{running[u"B1"_s], running[u"B2"_s], running[u"B3"_s],
                                  running[u"B4"_s]};
            EXPECT_EQ(seen, (QList{1, 0, 1, 1})) << turn;
        }
    }
}

/// A block may go to a state by its number: from a variable that has kept it, or by a sum. One that
/// is none is that of the first state, which has begun by itself. Who clears the flag of a change
/// does not keep the next state from beginning.
TEST(States, BeginWhenTheirNumberIsWritten) {
    const QString rests = u"MKKF 0, F4"_s;
    const struct {
        QString task, first;
        QList<int> begun; ///< F1 counts for E0, F2 for E1, F3 for ABIERTA, which continues them
        bool isLinked = false;
    } cases[] = {
        {u"MKBKF B1, 1, [ESTADO_PROCESO]"_s, rests, {1, 1, 0}},
        {u"MKBKF B1, E1, [ESTADO_PROCESO]"_s, rests, {1, 1, 0}},
        {u"MKBKF B1, 3, [ESTADO_PROCESO]"_s, rests, {2, 0, 0}},
        {u"MKBKF B1, 3, [ESTADO_PROCESO]"_s, rests, {1, 0, 1}, true},
        {u"MKBKF B1, 255, [ESTADO_PROCESO]"_s, rests, {2, 0, 0}},
        {u"ADBFKF B1, [ESTADO_PROCESO], 1, [ESTADO_PROCESO]"_s, rests, {1, 1, 0}},
        {u"ADBFKF B1, [ESTADO_PROCESO], 3, [ESTADO_PROCESO]"_s, rests, {2, 0, 0}},
        {rests, u"CEBMM B1, [PROCESO], E1; RSBB TRUE, [FIN_PROCESO]"_s, {1, 1, 0}},
    };
    for (const bool isInterrupted : {false, true})
        for (const auto &[task, first, begun, isLinked] : cases) {
            SCOPED_TRACE(task + first);
            TwoSequences firmware;
            if (isLinked)
                firmware.sistema.set(sequenceNameCell(1), u"PROCESO_SEC_2"_s);
            firmware.draw(drawingOf(task));
            const QString count = u"ADBFKF [INICIO_PROCESO], F%1, 1, F%1"_s;
            firmware.draw(drawingOf(count.arg(1) + u"; "_s + first), firstState);
            firmware.draw(drawingOf(count.arg(2)), firstState + 1);
            firmware.draw(drawingOf(count.arg(3)), segment::firstState(1));
            if (isInterrupted)
                firmware.serveInterrupt(drawingOf(u"MKKF 1, IF1"_s));
            RunningFirmware running(firmware);
            for (int turn = 0; turn < 8; ++turn) {
                running.set(u"B1"_s, turn == 3);
                running.scan();
            }
            EXPECT_EQ((QList{running[u"F1"_s], running[u"F2"_s], running[u"F3"_s]}), begun);
        }
}

/// A state that is left in its first turn has still just begun for the blocks below the change: its
/// timer starts anew, and does not end it with the time that the state before has counted.
TEST(States, HaveJustBegunForTheirWholeFirstTurn) {
    const struct {
        QString change, routine = {}, inner = {};
    } cases[] = {
        {u"CEBMM B1, [PROCESO], E2"_s},
        {u"CCBMM B1, [PROCESO], E2"_s},
        {u"SCBFA B1, F5; CEMM [PROCESO], E2; CEMM ITEM, E0; LPAA"_s},
        {u"LLBM TRUE, RUTINA"_s, u"CEBMM B1, [PROCESO], E2"_s},
        {u"SEMA [PUERTA], SEL ESTADO"_s, {}, u"CEBMM B1, [PROCESO], E2"_s},
    };
    for (const auto &[form, isSeen] : {std::pair(u'I', true), {u'I', false}, {u'R', true}})
        for (const auto &[change, routine, inner] : cases) {
            SCOPED_TRACE(form + change);
            TwoSequences firmware(form);
            if (isSeen)
                firmware.add(u"ADBFKF"_s, {u"[INICIO_PROCESO]"_s, u"F4"_s, u"1"_s, u"F4"_s});
            firmware.sistema.set(cell::stateCalls, u"1"_s);
            const QString wait = u"SDBKTFB [INICIO_PROCESO], 3, 1,CLOCK_, F1, B2; "_s;
            firmware.draw(drawingOf(wait + u"CEBMM B2, [PROCESO], E1"_s), firstState);
            firmware.draw(drawingOf(change + u"; ADBFKF [INICIO_PROCESO], F2, 1, F2; "_s + wait
                                    + u"CEBMM B2, [PROCESO], E0"_s),
                          firstState + 1);
            firmware.draw(drawingOf(u"ADFKF F3, 1, F3"_s), firstState + 2);
            if (!routine.isEmpty())
                firmware.draw(drawingOf(routine), segment::routines);
            if (!inner.isEmpty())
                firmware.draw(drawingOf(inner), segment::firstState(1));
            RunningFirmware running(firmware);
            running.set(u"B1"_s, 1);
            for (int turn = 0; turn < 8; ++turn)
                running.scan(true);
            EXPECT_EQ(running[u"F2"_s], 1);
            EXPECT_EQ(running[u"F4"_s], isSeen ? 2 : 0) << "the task has seen E1 and E2 begin";
            EXPECT_EQ(running[u"F3"_s], 4) << "turns in the state that it was to go to";
        }
}

/// A valve lets the pressure off for a time, though the stop that orders its state stays pressed.
/// Two products may share the count, each under its own condition.
TEST(States, GiveOnePulseHoweverOftenTheyAreOrdered) {
    Firmware firmware;
    firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO; CEBMM B1, [PROCESO], E1"_s));
    firmware.draw(drawingOf(u"JPBA B3; NRBKTFB [INICIO_PROCESO], 5, 1,CLOCK_, F1, B2; LPAA; "
                            "JPBA B4; NRBKTFB [INICIO_PROCESO], 9, 1,CLOCK_, F1, B2; LPAA"_s),
                  segment::firstState(0) + 1);
    for (const auto &[product, length] : {std::pair(u"B3"_s, 5), {u"B4"_s, 9}})
        for (const int heldTurns : {1, 30}) {
            RunningFirmware running(firmware);
            running.set(product, 1);
            int pulse = 0;
            for (int turn = 0; turn < 40; ++turn) {
                running.set(u"B1"_s, turn < heldTurns);
                running.scan(true);
                pulse += running[u"B2"_s];
            }
            EXPECT_EQ(pulse, length) << heldTurns;
        }
}

/// One timer of the task lets all states end: none begins with the time of the one before.
TEST(States, MayShareATimerOfTheirTask) {
    const QString run = u"SEMA [PROCESO], SEL ESTADO"_s,
                  wait = u"SDBKTFB [INICIO_PROCESO], 3, 1,CLOCK_, F1, B1"_s;
    for (const QChar form : u"IR"_s)
        for (const QString &task :
             {run + u"; "_s + wait, wait + u"; "_s + run, u"LLBM TRUE, RUTINA; "_s + run}) {
            SCOPED_TRACE(form + task);
            TwoSequences firmware(form);
            firmware.clear();
            firmware.draw(drawingOf(task));
            firmware.draw(drawingOf(wait), segment::routines);
            firmware.draw(drawingOf(u"ADFKF F2, 1, F2; CEBMM B1, [PROCESO], E1"_s), firstState);
            firmware.draw(drawingOf(u"ADFKF F3, 1, F3; CEBMM B1, [PROCESO], E0"_s), firstState + 1);
            RunningFirmware running(firmware);
            for (int turn = 0; turn < 40; ++turn)
                running.scan(true);
            EXPECT_NEAR(running[u"F2"_s], 20, 2);
            EXPECT_NEAR(running[u"F3"_s], 20, 2);
        }
}

/// Below the change of its state, a timer in a routine of that state still tells what it has told.
TEST(States, KeepTheirTimersToTheirEnd) {
    TwoSequences firmware(u'I');
    firmware.clear();
    firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
    firmware.draw(drawingOf(u"CEBMM B1, [PROCESO], E1; LLBM TRUE, RUTINA"_s), firstState);
    firmware.draw(drawingOf(u"ADFKF F3, 1, F3"_s), firstState + 1);
    firmware.draw(drawingOf(u"SDBKTFB [INICIO_PROCESO], 3, 1,CLOCK_, F1, B2"_s), segment::routines);
    RunningFirmware running(firmware);
    for (int turn = 0; turn < 6; ++turn)
        running.scan(true);
    EXPECT_EQ(running[u"B2"_s], 1);
    running.set(u"B1"_s, 1);
    running.scan(true);
    running.scan(true);
    EXPECT_GT(running[u"F3"_s], 0);
    EXPECT_EQ(running[u"B2"_s], 1);
}
