#include "build/remarks/finders.h"
#include "libraries/chip_program.h"
#include "libraries/firmware.h"
#include "model/program/segments.h"

#include <gtest/gtest.h>

/// What a state switches off with the flag of its end stays on when the flag comes too late, or not
/// at all because another sheet orders the change.
TEST(StateEnds, AreMissedWhereTheChangeStandsBelowOrElsewhere) {
    const QString runs = u"SEMA [PROCESO], SEL ESTADO"_s, on = u"STBB TRUE, B4; "_s,
                  off = u"RSBB [FINAL_PROCESO], B4"_s,
                  offInBlock = u"JPBA [FINAL_PROCESO]; RSBB TRUE, B4; LPAA"_s,
                  change = u"CEBMM B1, [PROCESO], E1"_s,
                  otherChange = u"CEBMM B2, [PROCESO], E2; "_s, call = u"LLBM TRUE, RUTINA"_s;
    const struct {
        QString task, state;
        int told = 0; ///< a row
        QString nextState = u"MKKF 1, F1"_s, routine = {};
    } cases[] = {
        {runs, on + change + u"; "_s + off},
        {runs, on + off + u"; "_s + change, 3},
        {runs, on + otherChange + off + u"; "_s + change, 5},
        {runs, on + otherChange + off + u"; "_s + change + u"; "_s + off},
        {runs, on + otherChange + u"RSBB B1, B4; "_s + off + u"; "_s + change},
        {runs + u"; "_s + change, on + off, 4},
        {runs + u"; "_s + change, on + otherChange + off, 2},
        {runs + u"; MKBKF B1, 1, [ESTADO_PROCESO]"_s, on + otherChange + off, 2},
        {runs + u"; "_s + change, on + otherChange + offInBlock, 2},
        {runs, on + otherChange + offInBlock + u"; "_s + change, 7},
        {change + u"; "_s + runs, on + otherChange + off, 1},
        {runs + u"; "_s + change, on + otherChange + off, 0, u"RSBB TRUE, B4"_s},
        {runs + u"; "_s + change, on + otherChange + off, 0, u"MKKF 0, FLAGS"_s}, // with B4
        {runs + u"; "_s + change, on + otherChange + off, 0, u"LLBM TRUE, RUTINA"_s,
         u"RSBB TRUE, B4"_s},
        {runs + u"; RSBB B1, B4; "_s + change, on + otherChange + off},
        {u"JPBA [ARRANQUE]; "_s + change + u"; LPAA; "_s + runs, on + otherChange + off},
        {u"JPBA [ARRANQUE]; MKKF 0, FLAGS; LPAA; "_s + change + u"; "_s + runs,
         on + otherChange + off, 4},
        {u"JPBA [ARRANQUE]; MKKF 1, F1; LEAA; "_s + change + u"; LPAA; "_s + runs,
         on + otherChange + off, 4},
        {u"JPCA [ARRANQUE]; "_s + change + u"; LPAA; "_s + runs, on + otherChange + off, 2},
        {u"ANBBB B1, [ARRANQUE], B5; CEBMM B5, [PROCESO], E1; "_s + runs, on + otherChange + off},
        {u"ANBBB B1, [ARRANQUE], [[ BIT ]]; CEBMM [[ BIT ]], [PROCESO], E1; "_s + runs,
         on + otherChange + off},
        {u"ORBBB B1, [ARRANQUE], B5; CEBMM B5, [PROCESO], E1; "_s + runs, on + otherChange + off,
         2},
        {u"ANBBB B1, [ARRANQUE], B5; MBBB B1, B5; CEBMM B5, [PROCESO], E1; "_s + runs,
         on + otherChange + off, 3},
        {u"EQGKB [ESTADO_PROCESO], E0, B3; ANBBB B3, B1, B5; CEBMM B5, [PROCESO], E1; "_s + runs,
         on + otherChange + off, 3},
        {u"EQGKB [ESTADO_PROCESO], E0, B3; JPBA B3; "_s + change + u"; LPAA; "_s + runs,
         on + otherChange + off, 3},
        {u"EQGKB [ESTADO_PROCESO], E2, B3; JPBA B3; "_s + change + u"; LPAA; "_s + runs,
         on + otherChange + off},
        {u"EQGKC [ESTADO_PROCESO], E1, B3; ANBBB B3, B1, B5; CEBMM B5, [PROCESO], E1; "_s + runs,
         on + otherChange + off, 3},
        {u"EQGKB [ESTADO_PROCESO], E0, B3; ANCBB B3, B1, B5; CEBMM B5, [PROCESO], E1; "_s + runs,
         on + otherChange + off},
        {u"EQGKB [ESTADO_PROCESO], E2, B3; ORBBB B3, B1, B5; CEBMM B5, [PROCESO], E1; "_s + runs,
         on + otherChange + off, 3},
        {runs, on + u"LLBM TRUE, RUTINA; "_s + off, 0, u"MKKF 1, F1"_s, change},
        {runs + u"; "_s + call, on + otherChange + off, 7, u"MKKF 1, F1"_s, change},
        {runs + u"; LLBM B1, RUTINA"_s, on + otherChange + off, 7, u"MKKF 1, F1"_s,
         u"CEMM [PROCESO], E1"_s},
        {runs + u"; "_s + call, on + otherChange + off, 0, u"MKKF 1, F1"_s,
         u"RSBB B1, B4; "_s + change},
        {u"JPBA [ARRANQUE]; "_s + call + u"; LPAA; "_s + runs, on + otherChange + off, 0,
         u"MKKF 1, F1"_s, change},
        {u"EQGKB [ESTADO_PROCESO], E2, B3; JPBA B3; "_s + call + u"; LPAA; "_s + runs,
         on + otherChange + off, 0, u"MKKF 1, F1"_s, change},
        {u"EQGKB [ESTADO_PROCESO], E2, B3; "_s + call + u"; "_s + runs, on + otherChange + off, 0,
         u"MKKF 1, F1"_s, u"JPBA B3; "_s + change + u"; LPAA"_s},
        {runs + u"; "_s + change, on + otherChange + off, 0, u"LLBM TRUE, RUTINA"_s,
         u"RSBB TRUE, B4"_s},
    };
    for (const auto &[task, state, told, nextState, routine] : cases) {
        SCOPED_TRACE(u"%1 | %2 | %3"_s.arg(task, state, nextState));
        Firmware firmware;
        firmware.sistema.set(cell::stateEndPrefix, u"FINAL"_s);
        firmware.sistema.set(cell::coldStartFlag, u"ARRANQUE"_s);
        firmware.draw(drawingOf(task));
        firmware.draw(drawingOf(state), segment::firstState(0));
        firmware.draw(drawingOf(nextState), segment::firstState(0) + 1);
        if (!routine.isEmpty())
            firmware.draw(drawingOf(routine), segment::routines);
        RunningFirmware running(firmware);
        const auto found = findMissedStateEnd(firmware.bench.workbench.build);
        EXPECT_EQ(found.value(0).row, told);

        running.scan();
        running.set(u"B1"_s, 1);
        running.scan();
        running.scan();
        running.scan();
        if (told > 0) {
            EXPECT_EQ(running[u"B4"_s], 1);
        }
    }
}

/// An emergency stop is often a sequence of its own. That it has come to its state tells nothing of
/// the other one's.
TEST(StateEnds, AreNotMissedWhereAnotherSequenceSwitchesOff) {
    const QString onButton = u"CEBMM B1, [PROCESO], E1"_s,
                  onState = u"EQGKB [ESTADO_PARO], EMERGENCIA, B3; CEBMM B3, [PROCESO], E1"_s;
    for (const QString &change : {onButton, onState})
        for (const bool stops : {false, true}) {
            SCOPED_TRACE(change);
            Firmware firmware;
            firmware.sistema.set(cell::stateEndPrefix, u"FINAL"_s);
            firmware.sistema.set(sequenceNameCell(1), u"PARO"_s);
            firmware.sistema.Interface(0, 1, u"EMERGENCIA"_s);
            firmware.draw(
                drawingOf(u"SEMA [PROCESO], SEL ESTADO; SEMA [PARO], SEL ESTADO; "_s + change));
            firmware.draw(
                drawingOf(u"STBB TRUE, B4; CEBMM B2, [PROCESO], E2; RSBB [FINAL_PROCESO], B4"_s),
                segment::firstState(0));
            firmware.draw(drawingOf(stops ? u"RSBB B1, B4"_s : u"RSBB B1, B5"_s),
                          segment::firstState(1));
            ASSERT_EQ(firmware.compile(), QString());
            EXPECT_EQ(findMissedStateEnd(firmware.bench.workbench.build).isEmpty(), stops);
        }
}

/// Such a sequence knows nothing of the machine that it stops. One that does, or that the machine
/// knows, may come when the state has ended.
TEST(StateEnds, AreMissedWhereASequenceOfItsOwnStops) {
    const QString runs = u"SEMA [PROCESO], SEL ESTADO; SEMA [PARO], SEL ESTADO"_s,
                  waits = u"CEBMM SETA_N, [PARO], FUERA"_s,
                  stops = u"CEBMM [INICIO_PARO], [PROCESO], E1; CEBMM REARME_N, [PARO], VIGILA"_s;
    const struct {
        QString waits, stops;
        bool isTold;
        QString task = {}, state = {};
    } cases[] = {
        {waits, stops, true},
        {waits, u"STBB TRUE, B5; CEMM [PROCESO], E1; CEBMM REARME_N, [PARO], VIGILA"_s, true},
        {waits + u"; CEBMM SETA_N, [PROCESO], E1"_s, u"CEBMM REARME_N, [PARO], VIGILA"_s, true},
        {waits, u"RSBB TRUE, B4; "_s + stops, false},
        {waits, u"CEBMM B3, [PROCESO], E1; CEBMM REARME_N, [PARO], VIGILA"_s, false},
        {waits + u"; CEBMM REARME_N, [PROCESO], E0"_s, stops, false},
        {u"CEBMM B3, [PARO], FUERA"_s, stops, false},
        {waits, stops, false, u"; CEBMM B3, [PARO], FUERA"_s},
        {waits, stops, false, u"; EQGKB [ESTADO_PARO], FUERA, B3"_s},
        {waits, stops, false, {}, u"CEBMM SETA_N, [PROCESO], E1; "_s},
        {waits, u"STBB TRUE, B5; "_s + stops, false, {}, u"CEBMM B5, [PROCESO], E1; "_s},
    };
    for (const auto &[waiting, stopping, isTold, task, state] : cases) {
        SCOPED_TRACE(waiting + u" | "_s + stopping + u" | "_s + task + state);
        Firmware firmware;
        Sistema61 &sistema = firmware.sistema;
        sistema.set(cell::stateEndPrefix, u"FINAL"_s);
        sistema.set(sequenceNameCell(1), u"PARO"_s);
        sistema.Interface(0, 1, u"VIGILA"_s);
        sistema.Interface(1, 1, u"FUERA"_s);
        firmware.readSwitch();
        sistema.Interfaz(0, row::inputLevels, u"SETA"_s);
        sistema.set(cell::portBits, u"0_A0,1_A1"_s);
        sistema.Interfaz(1, row::inputLevels, u"REARME"_s);
        firmware.draw(drawingOf(runs + task));
        firmware.draw(drawingOf(u"STBB TRUE, B4; "_s + state
                                + u"CEBMM B2, [PROCESO], E2; RSBB [FINAL_PROCESO], B4"_s),
                      segment::firstState(0));
        firmware.draw(drawingOf(waiting), segment::firstState(1));
        firmware.draw(drawingOf(stopping), segment::firstState(1) + 1);
        ASSERT_EQ(firmware.compile(), QString());
        EXPECT_EQ(!findMissedStateEnd(firmware.bench.workbench.build).isEmpty(), isTold);
    }
}

/// A motor that an overload switches off, too, runs on after an emergency stop all the same. The
/// next state may let it run until it has done its work.
TEST(StateEnds, AreMissedWhereAnotherButtonSwitchesOff) {
    const struct {
        QString button, stoppedInNextState;
        bool isTold;
    } cases[] = {{u"TERMICO_R"_s, u"ABIERTA"_s, true},
                 {u"SETA_R"_s, u"ABIERTA"_s, false},
                 {u"TERMICO_R"_s, u"MARCHA"_s, false}};
    for (const auto &[button, stoppedInNextState, isTold] : cases) {
        ChipProgram program;
        program.set({{{group::inputPorts, row::fastGroup}, u"A"_s},
                     {{0, row::inputLevels}, u"SETA"_s},
                     {{1, row::inputLevels}, u"TERMICO"_s},
                     {{group::sequences, row::fastGroup}, u"MOTOR"_s},
                     {{0, row::flags}, u"MARCHA"_s}});
        program.sistema.Interface(0, 0, u"QUIETO"_s);
        program.sistema.Interface(1, 0, u"GIRANDO"_s);
        const auto latch = [](const QString &code, const QString &enabler,
                              const QString &output = u"MARCHA"_s) {
            return TestBlock{code, {u"BH "_s + enabler, u"BQ "_s + output}, 8, u"_L___"_s};
        };
        program.add(segment::fastTask(0),
                    {runSequence(u"MOTOR"_s), changeStateIf(u"SETA_R"_s, u"MOTOR"_s, u"QUIETO"_s),
                     latch(u"RSBBNNNN_"_s, button)});
        program.add(segment::firstState(0),
                    {latch(u"RSBBNNNN_"_s, u"TERMICO_R"_s, stoppedInNextState),
                     changeStateIf(u"[VERDADERO]"_s, u"MOTOR"_s, u"GIRANDO"_s)});
        program.add(segment::firstState(0) + 1,
                    {latch(u"STBBNNNN_"_s, u"[VERDADERO]"_s),
                     changeStateIf(u"ABIERTA"_s, u"MOTOR"_s, u"QUIETO"_s),
                     latch(u"RSBBNNNN_"_s, u"[FINAL_MOTOR]"_s)});
        EXPECT_EQ(program.build(), u"Compilacion Exitosa");
        EXPECT_EQ(!findMissedStateEnd(program.bench.workbench.build).isEmpty(), isTold);
    }
}

/// A button's edge lasts one turn. Above the selector it switches off what the state, which still
/// runs then, switches on again.
TEST(StateEnds, AreMissedWhereTheStateSwitchesOnAgain) {
    const QString stop = u"RSBB SETA_N, B4; "_s, runs = u"SEMA [PROCESO], SEL ESTADO"_s,
                  change = u"; CEBMM SETA_N, [PROCESO], E1"_s;
    const struct {
        QString task;
        int names;
        bool isTold;
    } cases[] = {{stop + runs + change, row::inputRises, true},
                 {stop + runs + change, row::inputLevels, false},
                 {runs + u"; RSBB SETA_N, B4"_s + change, row::inputRises, false},
                 {u"RSBB SETA_N, B4"_s + change + u"; "_s + runs, row::inputRises, false}};
    for (const auto &[task, names, isTold] : cases) {
        SCOPED_TRACE(task);
        Firmware firmware;
        Sistema61 &sistema = firmware.sistema;
        sistema.set(cell::stateEndPrefix, u"FINAL"_s);
        firmware.readSwitch();
        sistema.Interfaz(0, names, u"SETA"_s);
        firmware.draw(drawingOf(task));
        firmware.draw(
            drawingOf(u"STBB TRUE, B4; CEBMM B2, [PROCESO], E2; RSBB [FINAL_PROCESO], B4"_s),
            segment::firstState(0));
        ASSERT_EQ(firmware.compile(), QString());
        EXPECT_EQ(!findMissedStateEnd(firmware.bench.workbench.build).isEmpty(), isTold);
    }
}

/// A button that stops both the state and, below its selector, the whole sequence finds nothing to
/// interrupt there.
TEST(StateEnds, AreNotMissedWhereTheStateEndsByTheSameInput) {
    const QString runs = u"SEMA [PROCESO], SEL ESTADO"_s, stop = u"CEBMM SETA_N, [PROCESO], E1"_s,
                  off = u"; RSBB [FINAL_PROCESO], B4"_s,
                  stopInBlock = u"JPBA SETA_N; CEMM [PROCESO], E1; LPAA"_s,
                  stopByFlag = u"CEBMM B5, [PROCESO], E1"_s, flag = u"STBB SETA_N, B5; "_s,
                  stopByTwo = u"; ORBBB SETA_N, TERMICO_N, BIT + CEBMM BIT, [PROCESO], E1"_s;
    const struct {
        QString task, end;
        bool isTold;
    } cases[] = {
        {runs + u"; "_s + stop, stop + off, false},
        {runs + u"; "_s + stop, u"ORBBB B2, SETA_N, BIT + CEBMM BIT, [PROCESO], E1"_s + off, false},
        {runs + u"; "_s + stop, u"ANBBB B2, SETA_N, BIT + CEBMM BIT, [PROCESO], E1"_s + off, true},
        {runs + u"; "_s + stop, u"JPBA B2; "_s + stop + u"; LPAA"_s + off, true},
        {runs + u"; "_s + stop, u"CECMM SETA_N, [PROCESO], E1"_s + off, true},
        {stop + u"; "_s + runs, stop + off, true},
        {runs + u"; "_s + stopInBlock, stop + off, false},
        {runs + u"; "_s + stop, stopInBlock + off, false},
        {runs + u"; "_s + stop, u"LLBM TRUE, RUTINA"_s + off, false},
        {runs + u"; "_s + stop, u"LLBM B2, RUTINA"_s + off, true},
        {runs + u"; "_s + stop, u"TGBB SETA_N, B3; CEBMM B3, [PROCESO], E1"_s + off, true},
        {flag + runs + u"; "_s + stopByFlag, stopByFlag + off, false},
        {runs + u"; "_s + flag + stopByFlag, stopByFlag + off, true},
        {runs + stopByTwo, stop + u"; CEBMM TERMICO_N, [PROCESO], E1"_s + off, false},
        {runs + stopByTwo, stop + off, true},
        // Its sequence goes on in a second one, which has a name of its own.
        {runs + u"; "_s + stop, u"CEBMM SETA_N, [PROCESO_SEC_2], E1"_s + off, false},
    };
    for (const auto &[task, end, isTold] : cases) {
        SCOPED_TRACE(task + u" | "_s + end);
        Firmware firmware;
        firmware.sistema.set(sequenceNameCell(1), u"PROCESO_SEC_2"_s);
        firmware.sistema.Interface(0, 1, u"E9"_s);
        Sistema61 &sistema = firmware.sistema;
        sistema.set(cell::stateEndPrefix, u"FINAL"_s);
        firmware.readSwitch();
        sistema.Interfaz(0, row::inputLevels, u"SETA"_s);
        sistema.set(cell::portBits, u"0_A0,1_A1"_s);
        sistema.Interfaz(1, row::inputLevels, u"TERMICO"_s);
        firmware.draw(drawingOf(task));
        firmware.draw(drawingOf(u"STBB TRUE, B4; "_s + end), segment::firstState(0));
        firmware.draw(drawingOf(stop), segment::routines);
        ASSERT_EQ(firmware.compile(), QString());
        EXPECT_EQ(!findMissedStateEnd(firmware.bench.workbench.build).isEmpty(), isTold);
    }
}

/// "When somebody wants to cross and the cars have green": that finds no other state to interrupt.
TEST(StateEnds, AreNotMissedWhereTheChangeNeedsABitOfAnotherState) {
    const QString runs = u"; SEMA [PROCESO], SEL ESTADO"_s, change = u"CEBMM B1, [PROCESO], E1"_s,
                  off = u"RSBB TRUE, B5; "_s;
    const struct {
        QString task, next;
        bool isTold;
        QString state = {};
    } cases[] = {
        {u"ANBBB B1, B5, BIT + CEBMM BIT, [PROCESO], E1"_s, off, false},
        {u"ANBBB B1, B5, B6; CEBMM B6, [PROCESO], E1"_s, off, false},
        {u"JPBA B5; "_s + change + u"; LPAA"_s, off, false},
        {u"JPBA B5; LEAA; "_s + change + u"; LPAA"_s, off, true},
        {u"ORBBB B1, B5, BIT + CEBMM BIT, [PROCESO], E1"_s, off, true},
        {u"ANBBB B1, B5, BIT + CEBMM BIT, [PROCESO], E1"_s, {}, true},
        {u"ANBBB B1, B5, BIT + CEBMM BIT, [PROCESO], E1"_s, {}, false, off},
    };
    for (const auto &[task, next, isTold, state] : cases) {
        SCOPED_TRACE(task + u" | "_s + next);
        Firmware firmware;
        firmware.sistema.set(cell::stateEndPrefix, u"FINAL"_s);
        firmware.draw(drawingOf(task + runs));
        firmware.draw(drawingOf(u"STBB TRUE, B5; "_s + change), segment::firstState(0));
        firmware.draw(drawingOf(next + u"STBB B4, B7; CEBMM TRUE, [PROCESO], E2"_s),
                      segment::firstState(0) + 1);
        firmware.draw(drawingOf(state
                                + u"STBB TRUE, B4; CEBMM B2, [PROCESO], E0; "
                                  "RSBB [FINAL_PROCESO], B4"_s),
                      segment::firstState(0) + 2);
        RunningFirmware running(firmware);
        EXPECT_EQ(!findMissedStateEnd(firmware.bench.workbench.build).isEmpty(), isTold);

        for (int turn = 0; turn < 8; ++turn) {
            running.set(u"B1"_s, turn % 2);
            running.scan();
        }
        EXPECT_EQ(running[u"B7"_s], isTold) << "the state was interrupted";
    }
}
