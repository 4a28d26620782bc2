#include "build/remarks/finders.h"
#include "build/resources/state_exits.h"
#include "build/resources/state_machines.h"
#include "libraries/firmware.h"
#include "model/program/pin_options.h"
#include "model/program/segments.h"

#include <gtest/gtest.h>

/// A gate closes some time after it has opened, while its limit switch is on all the time. On its
/// way down the delay does not run, so it never sees that the switch goes off. Another state may
/// count in the same variable, and leave a part of its own time there.
TEST(SpentDelays, AStateThatEndsByADelayWaitsEachTime) {
    for (const QChar form : u"IRSC"_s)
        for (const char *open :
             {"NDBKTFB B1, 3, 1,CLOCK_, F1, BIT + CEBMM BIT, [PROCESO], E0",
              "NDBKTFB B1, 3, 1,CLOCK_, F1, B2; MKKF 1, F3; CEBMM B2, [PROCESO], E0",
              "NDBKTFB B1, 3, 1,CLOCK_, F1, BIT + TGBB BIT, B3 + CEBMM BIT, [PROCESO], E0",
              "NLBDTWB B1, 3, 1,CLOCK_, W1, BIT + CEBMM BIT, [PROCESO], E0",
              "NDBKTFB B1, 3, 1,CLOCK_, F1, B2 + CEBMM BIT, [PROCESO], E0",
              "NDBKTFC B1, 3, 1,CLOCK_, F1, B2; CECMM B2, [PROCESO], E0",
              "NLBDTWC TRUE, 3, 1,CLOCK_, W1, B2; JPCA B2; CEMM [PROCESO], E0; LPAA",
              "NDBKTFB B1, 3, 1,CLOCK_, F1, B2; JPCA B2; MKKF 1, F3; LEAA; CEMM [PROCESO], E0; "
              "LPAA",
              "NDBKTFB TRUE, 3, 1,CLOCK_, F1, BIT + CEBMM BIT, [PROCESO], E0",
              "NDBKTFB B1, 3, 1,CLOCK_, F1, B2; JPBA B2; MKKF 1, F3; CEMM [PROCESO], E0; LPAA",
              "NDBKTFB B1, 3, 1,CLOCK_, F1, B2; JPBA B2 + LAABA -, B1; CEMM [PROCESO], E0; LPAA",
              "NDBKTFB B1, 3, 1,CLOCK_, F1, BIT + STBB BIT, B2; CEBMM B2, [PROCESO], E0; "
              "RSBB TRUE, B2",
              "NDBKTFB B1, 3, 1,CLOCK_, F1, BIT + LLBM BIT, RUTINA",
              "NDBKTFB B1, 3, 1,CLOCK_, F1, B2; JPBA B2; LLBM TRUE, RUTINA; LPAA",
              "NDBKTFB B1, 3, 1,CLOCK_, F1, B2; JPBA B2; STBB TRUE, B3; LPAA; CEBMM B3, [PROCESO], "
              "E0; RSBB TRUE, B3",
              "NDBKTFB TRUE, 3, 1,CLOCK_, F1, BIT + ANBBB BIT, B1, BIT + CEBMM BIT, [PROCESO], "
              "E0",
              "NDBKTFB TRUE, 3, 1,CLOCK_, F1, B2; ANBBB B1, B2, BIT + CEBMM BIT, [PROCESO], E0",
              "NDBKTFB B1, 3, 1,CLOCK_, F1, B2; MKKF 1, F3; ANBBB B2, B1, B3 + CEBMM BIT, "
              "[PROCESO], E0",
              "NDBKTFB B1, 3, 1,CLOCK_, F1, B2; MKKF 1, F3; MKBKF B2, 1, F3 + CEBMM BIT, "
              "[PROCESO], E0"}) {
            const QByteArrayView drawn(open);
            const bool isDirect = !drawn.contains("ANBBB") && !drawn.contains("LAABA")
                                  && !drawn.contains("SALIR") && !drawn.contains("STBB TRUE");
            if (!isDirect && !hasStateFlags(form))
                continue; // such a delay may not start again before the other condition holds
            SCOPED_TRACE(testing::Message() << form.toLatin1() << ' ' << open);
            Firmware firmware;
            firmware.sistema.set(cell::stateForms, form + u",I,I,I,I,I,I,I,"_s);
            firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
            firmware.draw(drawingOf(u"CEBMM B1, [PROCESO], E1"_s), segment::firstState(0));
            firmware.draw(drawingOf(u"ADFKF F2, 1, F2; "_s + QLatin1StringView(open)),
                          segment::firstState(0) + 1);
            firmware.draw(drawingOf(u"CEMM [PROCESO], E0"_s), segment::routines);
            firmware.sistema.set(routineName(1), u"SALIR"_s);
            firmware.draw(drawingOf(u"CEBMM B2, [PROCESO], E0"_s), segment::routines + 1);
            RunningFirmware running(firmware);
            EXPECT_TRUE(findSpentDelay(firmware.bench.workbench.build).isEmpty());
            running.set(u"B1"_s, 1);
            running.scan(true);
            for (int opening = 0; opening < 3; ++opening) {
                if (hasStateFlags(form))
                    running.set(open[1] == 'L' ? u"W1"_s : u"F1"_s, opening);
                running.set(u"F2"_s, 0);
                for (int turns = -1; turns != running[u"F2"_s] && turns < 10;) {
                    turns = running[u"F2"_s];
                    running.scan(true);
                }
                // The turn in which a state begins does not count where it is known.
                EXPECT_EQ(running[u"F2"_s], hasStateFlags(form) ? 4 : 3) << opening;
            }
        }
}

/// A pump must not run dry for long, whichever zone it waters. The routine that watches over it
/// goes on counting when the zone changes.
TEST(SpentDelays, ADelayInARoutineWatchesOverSeveralStates) {
    for (const QChar form : u"IRSC"_s) {
        SCOPED_TRACE(form.toLatin1());
        Firmware firmware;
        firmware.sistema.set(cell::stateForms, form + u",I,I,I,I,I,I,I,"_s);
        firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
        firmware.draw(drawingOf(u"ADFKF F2, 1, F2; CEMM [PROCESO], E1; LLBM TRUE, RUTINA"_s),
                      segment::firstState(0));
        firmware.draw(drawingOf(u"ADFKF F2, 1, F2; CEMM [PROCESO], E0; LLBM TRUE, RUTINA"_s),
                      segment::firstState(0) + 1);
        firmware.draw(drawingOf(u"CEBMM B2, [PROCESO], E0"_s), segment::firstState(0) + 2);
        firmware.draw(drawingOf(u"NDBKTFB B1, 5, 1,CLOCK_, F1, BIT + CEBMM BIT, [PROCESO], E2"_s),
                      segment::routines);
        RunningFirmware running(firmware);
        running.set(u"B1"_s, 1);
        for (int fault = 0; fault < 3; ++fault) {
            running.set(u"F2"_s, 0);
            for (int turn = 0; turn < 10; ++turn)
                running.scan(true);
            EXPECT_EQ(running[u"F2"_s], 5) << fault;
            running.set(u"B2"_s, 1);
            running.scan(true);
            running.set(u"B2"_s, 0);
        }
    }
}

/// A motor stays off as long as it is overloaded: the state that it trips to asks the same routine.
TEST(SpentDelays, ADelayInARoutineStaysOverWhileItsInputLasts) {
    Firmware firmware;
    firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
    firmware.draw(drawingOf(u"ADFKF F2, 1, F2; LLBM TRUE, RUTINA"_s), segment::firstState(0));
    firmware.draw(drawingOf(u"LLBM TRUE, RUTINA; CECMM B2, [PROCESO], E0"_s),
                  segment::firstState(0) + 1);
    firmware.draw(drawingOf(u"NDBKTFB B1, 3, 1,CLOCK_, F1, B2 + CEBMM BIT, [PROCESO], E1"_s),
                  segment::routines);
    RunningFirmware running(firmware);
    running.set(u"B1"_s, 1);
    for (int turn = 0; turn < 20; ++turn)
        running.scan(true);
    EXPECT_EQ(running[u"F2"_s], 3);
    running.set(u"B1"_s, 0);
    for (int turn = 0; turn < 5; ++turn)
        running.scan(true);
    EXPECT_GT(running[u"F2"_s], 3);
}

/// A fan that has started late goes on when the sequence comes back to its state, though a routine
/// that watches its air may end that state.
TEST(SpentDelays, AMotorThatARoutineWatchesIsNotTheEndOfItsState) {
    Firmware firmware;
    firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
    firmware.draw(drawingOf(u"NDBKTFB B1, 3, 1,CLOCK_, F1, B2; LLBM TRUE, RUTINA"_s),
                  segment::firstState(0));
    firmware.draw(drawingOf(u"ANBBB B2, B3, BIT + CEBMM BIT, [PROCESO], E1"_s), segment::routines);
    constexpr int delay = 2;
    EXPECT_TRUE(stateEndedBy(firmware.sistema, firmware.programa, delay, timerOutput));
    firmware.sistema.Interfaz(0, row::outputs, u"B2"_s);
    EXPECT_FALSE(stateEndedBy(firmware.sistema, firmware.programa, delay, timerOutput));
}

/// One wait for all steps, which end by its flag.
TEST(SpentDelays, ADelayInARoutineServesEachOfItsStates) {
    Firmware firmware;
    firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
    for (const int state : {0, 1})
        firmware.draw(drawingOf(u"ADFKF F%1, 1, F%1; LLBM TRUE, RUTINA; CEBMM B2, [PROCESO], E%2"_s
                                    .arg(state + 2)
                                    .arg(1 - state)),
                      segment::firstState(0) + state);
    firmware.draw(drawingOf(u"NDBKTFB TRUE, 3, 1,CLOCK_, F1, B2"_s), segment::routines);
    RunningFirmware running(firmware);
    for (int turn = 0; turn < 12; ++turn)
        running.scan(true);
    EXPECT_EQ(running[u"F2"_s], 6);
    EXPECT_EQ(running[u"F3"_s], 6);
}

/// An oven keeps its batch for a while once it is hot. The delay does not work before that, so it
/// does not see its state begin. What else the change waits for does not start it again.
TEST(SpentDelays, ADelayUnderAConditionWaitsEachTime) {
    const struct {
        QString forms, timer, condition;
    } cases[] = {{u"IRSC"_s, u"NDBKTFB TRUE"_s, u"JPBA B1"_s},
                 {u"IR"_s, u"SDBKTFB [INICIO_PROCESO]"_s, u"JPBA B1"_s},
                 {u"IR"_s, u"NDBKTFB TRUE"_s, u"JPBA B1 + LAABA -, B1"_s},
                 // A line that ends before it comes to its condition.
                 {u"IR"_s, u"NDBKTFB TRUE"_s, u"ADBFKF B1, F3, 1, DATO + JZFA F4"_s}};
    for (const auto &[forms, timer, condition] : cases)
        for (int drawing = 0; drawing < 2 * forms.size(); ++drawing) {
            const QChar form = forms[drawing / 2];
            const bool waitsForDoor = drawing % 2 == 1;
            SCOPED_TRACE(condition + u' ' + timer + u' ' + form
                         + (waitsForDoor ? u" door"_s : QString()));
            Firmware firmware;
            firmware.sistema.set(cell::stateForms, form + u",I,I,I,I,I,I,I,"_s);
            firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
            firmware.draw(drawingOf(u"CEMM [PROCESO], E1"_s), segment::firstState(0));
            const QString delay =
                u"ADFKF F2, 1, F2; "_s + condition + u"; "_s + timer + u", 3, 1,CLOCK_, F1, "_s;
            firmware.draw(
                drawingOf(delay
                          + (waitsForDoor ? u"B2; LPAA; JPBA B3; CEBMM B2, [PROCESO], E0; LPAA"_s
                                          : u"BIT + CEBMM BIT, [PROCESO], E0; LPAA"_s)),
                segment::firstState(0) + 1);
            RunningFirmware running(firmware);
            const bool knowsStart = hasStateFlags(form);
            for (int batch = 0; batch < (knowsStart || !waitsForDoor ? 3 : 1); ++batch) {
                running.set(u"B1"_s, 0);
                running.set(u"F1"_s, knowsStart ? 9 : 0); // another state's timer has left it there
                for (int turn = 0; turn < 4; ++turn)
                    running.scan(true);
                EXPECT_EQ(running[u"B2"_s], 0) << batch;
                running.set(u"B1"_s, 1);
                running.set(u"F2"_s, 0);
                for (int turn = 0; turn < 4; ++turn)
                    running.scan(true);
                EXPECT_EQ(running[u"F2"_s], waitsForDoor ? 4 : 3) << batch;
                EXPECT_EQ(running[u"B2"_s], waitsForDoor) << batch;
                running.set(u"B3"_s, 1);
                running.scan(true);
                running.set(u"B3"_s, 0);
            }
        }
}

/// The same for one in a routine that the state calls, whoever has the condition.
TEST(SpentDelays, ADelayOfARoutineThatDoesNotWorkAtOnceWaitsEachTime) {
    const QString ends = u"%1BIT + CEBMM BIT, [PROCESO], E0"_s;
    const struct {
        QString call, routine, called = {};
    } cases[] = {
        {u"LLBM B1, RUTINA"_s, ends},
        {u"ANBBB B1, B1, BIT + LLBM BIT, RUTINA"_s, ends},
        {u"JPBA B1; LLBM TRUE, RUTINA; LPAA"_s, ends},
        {u"LLBM B1, RUTINA; LLBM B4, RUTINA"_s, ends},
        {u"LLBM TRUE, RUTINA"_s, u"JPBA B1; "_s + ends + u"; LPAA"_s},
        {u"LLBM TRUE, RUTINA; ANBBB B2, B1, BIT + CEBMM BIT, [PROCESO], E0"_s,
         u"JPBA B1; %1B2; LPAA"_s},
        {u"LLBM B1, RUTINA + LLBM TRUE, OTRA"_s, ends, u"MKKF 1, F3"_s},
        {u"MKKF 1, F4; MKBKF B1, 0, F4; SCFA F4; LLBM TRUE, RUTINA; LLBM ITEM, OTRA; LPAA -, EC"_s,
         ends, u"MKKF 1, F3"_s},
        {u"LLBM B1, RUTINA"_s, u"LLBM TRUE, OTRA"_s, ends},
        {u"LLBM TRUE, RUTINA"_s, u"LLBM B1, OTRA"_s, ends}};
    for (const auto &[call, routine, called] : cases)
        for (const QString &timer : {u"NDBKTFB TRUE"_s, u"SDBKTFB [INICIO_PROCESO]"_s}) {
            SCOPED_TRACE(call + u" | "_s + routine + u" | "_s + called + u' ' + timer);
            const QString wait = timer + u", 3, 1,CLOCK_, F1, "_s;
            const auto drawn = [&wait](const QString &blocks) {
                return drawingOf(blocks.contains(u'%') ? blocks.arg(wait) : blocks);
            };
            Firmware firmware;
            firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
            firmware.draw(drawingOf(u"CEMM [PROCESO], E1; ~LLBM TRUE, RUTINA"_s),
                          segment::firstState(0));
            firmware.draw(drawingOf(u"ADFKF F2, 1, F2; CEBMM B3, [PROCESO], E0; "_s + call),
                          segment::firstState(0) + 1);
            firmware.draw(drawn(routine), segment::routines);
            firmware.sistema.set(routineName(1), u"OTRA"_s);
            if (!called.isEmpty())
                firmware.draw(drawn(called), segment::routines + 1);
            RunningFirmware running(firmware);
            EXPECT_TRUE(findResumedTimer(firmware.bench.workbench.build).isEmpty());
            for (const int left : {0, 2, 9}) { // by the last visit, which ended by B3
                running.set(u"B1"_s, 0);
                running.set(u"F1"_s, left);
                for (int turn = 0; turn < 4; ++turn)
                    running.scan(true);
                running.set(u"B1"_s, 1);
                running.set(u"F2"_s, 0);
                for (int turn = 0; turn < 3; ++turn)
                    running.scan(true);
                EXPECT_EQ(running[u"F2"_s], 3) << left;
            }
        }
}

TEST(SpentDelays, ADelayOfARoutineMayEndItsStateThroughAnotherBoolean) {
    for (const QString &shown : {u"B2"_s, u"BIT + ANBBB BIT, B1, B2"_s, u"B4; MBBB B4, B2"_s,
                                 u"B4; JPBA B4; STBB TRUE, B2; LPAA"_s}) {
        SCOPED_TRACE(shown);
        Firmware firmware;
        firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
        firmware.draw(drawingOf(u"RSBB TRUE, B2; CEMM [PROCESO], E1"_s), segment::firstState(0));
        firmware.draw(drawingOf(u"ADFKF F2, 1, F2; LLBM TRUE, RUTINA; CEBMM B2, [PROCESO], E0"_s),
                      segment::firstState(0) + 1);
        firmware.draw(drawingOf(u"NDBKTFB TRUE, 3, 1,CLOCK_, F1, "_s + shown), segment::routines);
        RunningFirmware running(firmware);
        running.set(u"B1"_s, 1);
        for (int turn = 0; turn < 15; ++turn) // three visits
            running.scan(true);
        EXPECT_EQ(running[u"F2"_s], 12);
    }
}

/// What starts with its state does not go on from the last visit when its block works later.
TEST(SpentDelays, ATimerThatMissesTheStartOfItsStateHasNoRestOfTheLastOne) {
    Firmware firmware;
    firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
    firmware.draw(drawingOf(u"CEMM [PROCESO], E1"_s), segment::firstState(0));
    firmware.draw(drawingOf(u"JPBA B1; SDBKTFB [INICIO_PROCESO], 3, 1,CLOCK_, F1, B2; LPAA"_s),
                  segment::firstState(0) + 1);
    RunningFirmware running(firmware);
    running.set(u"F1"_s, 2);
    running.scan(true);
    running.scan(true);
    running.set(u"B1"_s, 1);
    for (const int isOn : {0, 0, 1, 1}) {
        running.scan(true);
        EXPECT_EQ(running[u"B2"_s], isOn);
    }
}

/// A pump that a delay has started keeps running when the state is left above it, by B1. One that
/// is left in its first turn does not find the time over that it had waited before.
TEST(SpentDelays, AMotorOutlivesTheStateThatEndsAboveIt) {
    const QString watch = u"; ANBBB B3, B4, B5; CEBMM B5, [PROCESO], E2"_s;
    const struct {
        QString delay;
        int input = 1; ///< while it counts
    } cases[] = {{u"NDBKTFB B2, 3, 1,CLOCK_, F1, B3"_s},
                 {u"NLBDTWB B2, 3, 1,CLOCK_, W1, B3"_s},
                 {u"FDBKTFB B2, 9, 1,CLOCK_, F1, B3"_s, 0},
                 {u"JPCA B6; NDBKTFB B2, 3, 1,CLOCK_, F1, B3; LPAA"_s}};
    for (const QChar form : u"IR"_s)
        for (const auto &[delay, input] : cases) {
            SCOPED_TRACE(form + u' ' + delay);
            Firmware firmware;
            firmware.sistema.set(cell::stateForms, form + u",I,I,I,I,I,I,I,"_s);
            firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
            firmware.draw(drawingOf(u"CEBMM B1, [PROCESO], E1; "_s + delay + watch),
                          segment::firstState(0));
            firmware.draw(drawingOf(u"CEBMM B1, [PROCESO], E0"_s), segment::firstState(0) + 1);
            RunningFirmware running(firmware);
            const auto pass = [&](int leaves, int turns) {
                running.set(u"B1"_s, leaves);
                for (int turn = 0; turn < turns; ++turn)
                    running.scan(true);
                return running[u"B3"_s];
            };
            running.set(u"B2"_s, 1);
            pass(0, 2);
            running.set(u"B2"_s, input);
            EXPECT_EQ(pass(0, 4), 1);
            EXPECT_EQ(pass(1, 1), 1) << "its last turn";
            EXPECT_EQ(pass(0, 2), 1) << "in the next state";
            EXPECT_EQ(pass(1, 2), 0) << "begun and left in one turn";
        }
}

/// A press that is remembered for a while starts a machine once. What is left of that time does not
/// start it again when the sequence comes back.
TEST(SpentDelays, WhatIsLeftOfAPressDoesNotStartTheNextCycle) {
    const QString remember = u"FDBKTFB B1, 20, 1,CLOCK_, F1, "_s,
                  go = u"CEBMM BIT, [PROCESO], E1"_s, goByFlag = u"CEBMM B2, [PROCESO], E1"_s;
    const struct {
        QString forms, drawn;
    } cases[] = {{u"IRSC"_s, remember + u"BIT + "_s + go},
                 {u"IRSC"_s, remember + u"B2; "_s + goByFlag},
                 {u"IRSC"_s, u"LLBM TRUE, RUTINA"_s},
                 {u"IR"_s, remember + u"B2; ANBBB B2, B4, BIT + "_s + go},
                 {u"IR"_s, u"JPCA B4; "_s + remember + u"B2; LPAA; "_s + goByFlag}};
    for (const auto &[forms, drawn] : cases)
        for (const QChar form : forms) {
            SCOPED_TRACE(form + u' ' + drawn);
            Firmware firmware;
            firmware.sistema.set(cell::stateForms, form + u",I,I,I,I,I,I,I,"_s);
            firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
            firmware.draw(drawingOf(drawn), segment::firstState(0));
            firmware.draw(drawingOf(u"ADFKF F2, 1, F2; CEMM [PROCESO], E0"_s),
                          segment::firstState(0) + 1);
            firmware.draw(drawingOf(remember + u"BIT + "_s + go), segment::routines);
            RunningFirmware running(firmware);
            for (int turn = 0; turn < 12; ++turn) {
                running.set(u"B1"_s, turn == 1);
                running.set(u"B4"_s, turn >= 3 && turn < 7);
                running.scan(true);
            }
            EXPECT_EQ(running[u"F2"_s], 1);
        }
}

/// "For the first seconds the motor rests, if it is dirty." The state also ends by the motor.
TEST(SpentDelays, AMotorIsLeftAloneWhileTheBlockOfItsTimerRests) {
    for (const QString &timer : {u"SDBKTFC [INICIO_PROCESO], 3, 1,CLOCK_, F1, MOTOR"_s,
                                 u"NDBKTFC B2, 3, 1,CLOCK_, F1, MOTOR"_s}) {
        SCOPED_TRACE(timer);
        Firmware firmware;
        firmware.sistema.set(cell::portBits, u"0_A0"_s);
        firmware.sistema.set(cell::portSuffixes, u"A"_s);
        firmware.sistema.Interfaz(0, row::outputs, u"MOTOR"_s);
        firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
        firmware.draw(drawingOf(u"CEMM [PROCESO], E1"_s), segment::firstState(0));
        firmware.draw(drawingOf(u"JPBA B1; "_s + timer
                                + u"; LPAA; ANBBB MOTOR, B4, BIT + CEBMM BIT, [PROCESO], E2"_s),
                      segment::firstState(0) + 1);
        RunningFirmware running(firmware);
        for (int turn = 0; turn < 4; ++turn)
            running.scan(true);
        EXPECT_EQ(running.chip.byte(u"SALEA_"_s) & 1, 0);
    }
}

/// Its count begins anew in the code of the condition, which does not have the name.
TEST(SpentDelays, ADelayWithoutItsVariableIsShownUnderItsCondition) {
    Firmware firmware;
    firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
    firmware.draw(drawingOf(u"JPBA B1; SDBKTFB [INICIO_PROCESO], 3, 1,CLOCK_, NADIE, BIT + CEBMM "
                            "BIT, [PROCESO], E0; LPAA"_s),
                  segment::firstState(0));
    const std::optional<BuildFailure> failure = firmware.failure();
    ASSERT_TRUE(failure);
    EXPECT_EQ(failure->message, u"NO EXISTE EL NOMBRE NADIE");
    EXPECT_EQ(failure->where, 3);
}

/// A pump waits for a while in its automatic state, and a button works it in the manual one. Back
/// in automatic it does not wait.
TEST(SpentDelays, AreToldWhereAnotherStateWorksTheOutputByHand) {
    const QString wait = u"NDBKTFB NIVEL_N, 3, 1,CLOCK_, F1, MOTOR; "_s,
                  leave = u"CEBMM B2, [PROCESO], E1"_s, byHand = u"MBBB MARCHA_N, MOTOR; "_s;
    const struct {
        QString automatic, manual;
        bool isTold;
        QString task = {};
    } cases[] = {
        {wait + leave, byHand, true},
        {wait + leave, u"ANBBB B4, MARCHA_N, BIT + MBBB BIT, MOTOR; "_s, true},
        {wait + leave, u"STBB MARCHA_N, MOTOR; RSBB B4, MOTOR; "_s, true},
        {wait + leave, u"RSBB TRUE, MOTOR; "_s, false}, // a pause
        {u"MKBKF [INICIO_PROCESO], 0, F1; "_s + wait + leave, byHand, false},
        {wait + leave, u"MKKF 0, F1; "_s + byHand, false},
        {wait + u"CECMM NIVEL_N, [PROCESO], E1"_s, byHand, false},
        {wait + u"CECMM NIVEL_N, [PROCESO], E1"_s, byHand, true, u"; "_s + leave},
        {wait + u"CEBMM MOTOR, [PROCESO], E1"_s, byHand, false},
    };
    for (const auto &[automatic, manual, isTold, task] : cases) {
        SCOPED_TRACE(automatic + u" | "_s + manual);
        Firmware firmware;
        Sistema61 &sistema = firmware.sistema;
        firmware.readSwitch();
        sistema.set(cell::portBits, u"0_A0,1_A1,2_A2"_s);
        sistema.Interfaz(0, row::inputLevels, u"NIVEL"_s);
        sistema.Interfaz(1, row::inputLevels, u"MARCHA"_s);
        sistema.Interfaz(2, row::outputs, u"MOTOR"_s);
        firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s + task));
        firmware.draw(drawingOf(automatic), segment::firstState(0));
        firmware.draw(drawingOf(manual + u"CEBMM B3, [PROCESO], E0"_s), segment::firstState(0) + 1);
        ASSERT_EQ(firmware.compile(), QString());
        EXPECT_EQ(!findSpentDelay(firmware.bench.workbench.build).isEmpty(), isTold);
    }
}

/// Within a conditional block, a starter goes to delta at once from its second start on.
TEST(SpentDelays, AreToldWhereTheyDoNotSeeTheirInputFall) {
    const struct {
        const char *drawn;
        int row; ///< 0: it begins anew
    } cases[] = {
        {"JPBA B1; NDBKTFB TRUE, 3, 1,CLOCK_, F1, B2; LPAA", 2},
        {"JPBA B1; NDBKTFB B1, 3, 1,CLOCK_, F1, B2; LPAA", 2},
        {"JPBA B1 + LAABA -, B3; JPBA B2; NLBDTWB B3, 3, 1,CLOCK_, W1, B2; LPAA; LPAA", 4},
        {"JPBA B1; MKKF 0, F2; LEAA; NDBKTFB TRUE, 3, 1,CLOCK_, F1, B2; LPAA", 4},
        {"JPBA B1; STBB TRUE, B3; NDBKTFB B3, 3, 1,CLOCK_, F1, B2; LPAA", 3},
        {"JPCA B2; MKKF 0, F2; LEAA; NDBKTFB B2, 3, 1,CLOCK_, F1, BIT + RSBB BIT, B2; LPAA", 4},
        {"JPCA B2; NDBKTFB TRUE, 3, 1,CLOCK_, F1, B2; LEAA; RSBB B4, B2; LPAA", 2},
        {"JPBA B1; STBB TRUE, B3; RSBB B4, B3; NDBKTFB B3, 3, 1,CLOCK_, F1, B2; LPAA", 0},
        {"JPBA B1; MBBB B4, B3; NDBKTFB B3, 3, 1,CLOCK_, F1, B2; LPAA", 0},
        {"JPBA B1; NDBKTFB B1, 3, 1,CLOCK_, F1, B2; LEAA; NDBKTFB B1, 3, 1,CLOCK_, F1, B2; LPAA",
         0},
        {"JPCA B1; NDBKTFB B1, 3, 1,CLOCK_, F1, B2; LPAA", 0},
        {"JPBA B1; NDBKTFB B3, 3, 1,CLOCK_, F1, B2; LPAA", 0},
        {"JPBA B1; NDBKTFB TRUE, 3, 1,CLOCK_, F1, B2; LEAA; MKKF 0, F1; LPAA", 0},
        {"JPCA B2; NDBKTFB TRUE, 3, 1,CLOCK_, F1, B2; LPAA", 0},
        {"NDBKTFB TRUE, 3, 1,CLOCK_, F1, B2; JPBA B2; NDBKTFB B2, 3, 1,CLOCK_, F2, B3; LPAA; JPBA "
         "B3; NDBKTFB TRUE, 3, 1,CLOCK_, F3, B4; LPAA",
         0}, // one after the other, once
        {"JPBA B1; MKKF 0, F2; LPAA; NDBKTFB B1, 3, 1,CLOCK_, F1, B2", 0},
    };
    for (const auto &[drawn, row] : cases) {
        SCOPED_TRACE(drawn);
        Firmware firmware;
        firmware.draw(drawingOf(QLatin1StringView(drawn)));
        ASSERT_EQ(firmware.compile(), QString());
        const auto remark = findResumedTimer(firmware.bench.workbench.build);
        EXPECT_EQ(remark.value(0).row, row);
    }
}

/// A pump that starts some time after its valve would start with it from the second cycle on.
TEST(SpentDelays, AreToldWhereTheyFollowWhatTheirStateSwitchesOn) {
    const QString on = u"STBB [INICIO_PROCESO], B3; "_s,
                  wait = u"NDBKTFB B3, 3, 1,CLOCK_, F1, B2; "_s,
                  leave = u"CEBMM B1, [PROCESO], E1"_s;
    const struct {
        QString drawn;
        bool isTold;
        QString task = u"MBBB B1, B5"_s;
    } cases[] = {
        {on + wait + leave, true},
        {on + wait + leave + u"; RSBB [FINAL_PROCESO], B3"_s, true},
        {on + wait + u"SDBKTFB [INICIO_PROCESO], 9, 1,CLOCK_, F2, BIT + CEBMM BIT, [PROCESO], E1"_s,
         true},
        {on + wait + u"JPBA B1; CEMM [PROCESO], E1; LPAA"_s, true},
        {on + wait + u"CEBMM B2, [PROCESO], E1"_s, false},
        {on + u"NDBKTFB B3, 3, 1,CLOCK_, F1, BIT + RSBB BIT, B3; CECMM B3, [PROCESO], E1"_s, true},
        {on + u"NDBKTFB B3, 3, 1,CLOCK_, F1, BIT + RSBB BIT, B3; "_s + leave, false},
        {on + wait + u"RSBB B4, B3; "_s + leave, false},
        {wait + on + leave, false},
        {on + wait + leave, false, u"RSBB B1, B3"_s},
        {u"NRBKTFB TRUE, 3, 1,CLOCK_, F1, B2; "_s + leave, true},
        {u"NRBKTFB TRUE, 3, 1,CLOCK_, F1, B2; CECMM B2, [PROCESO], E1"_s, true},
        {u"NRBKTFB [INICIO_PROCESO], 3, 1,CLOCK_, F1, B2; "_s + leave, false},
    };
    for (const auto &[drawn, isTold, task] : cases) {
        SCOPED_TRACE(drawn);
        Firmware firmware;
        firmware.sistema.set(cell::stateEndPrefix, u"FINAL"_s);
        firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO; "_s + task));
        firmware.draw(drawingOf(drawn), segment::firstState(0));
        firmware.draw(drawingOf(u"CEBMM B1, [PROCESO], E0"_s), segment::firstState(0) + 1);
        ASSERT_EQ(firmware.compile(), QString());
        EXPECT_EQ(!findSpentDelay(firmware.bench.workbench.build).isEmpty(), isTold);
    }
}

/// A change that stands above its timer sees the output that another state has left on, so the
/// state ends in its first turn.
TEST(SpentDelays, AreToldWhereTheirStateFindsTheLastOutput) {
    const QString wait = u"SDBKTFB [INICIO_PROCESO], 3, 1,CLOCK_, F1, "_s;
    const auto above = [&](const QString &flag, int next) {
        return u"CEBMM %1, [PROCESO], E%2; "_s.arg(flag).arg(next) + wait + flag;
    };
    const auto below = [&](const QString &flag, int next) {
        return wait + u"%1; CEBMM %1, [PROCESO], E%2"_s.arg(flag).arg(next);
    };
    const struct {
        QString first, second;
        bool isTold;
    } cases[] = {
        {above(u"B2"_s, 1), below(u"B3"_s, 0), true},
        {above(u"B2"_s, 1), above(u"B2"_s, 0), true},
        {above(u"B2"_s, 1), below(u"B2"_s, 0), true},
        {above(u"B2"_s, 1), wait + u"B2 + CEBMM BIT, [PROCESO], E0"_s, true},
        {above(u"B2"_s, 1), wait + u"B2; ANBBB B2, TRUE, BIT + CEBMM BIT, [PROCESO], E0"_s, true},
        {below(u"B2"_s, 1), above(u"B2"_s, 0), true},
        {below(u"B2"_s, 1), below(u"B2"_s, 0), false},
        {above(u"B2"_s, 1), below(u"B3"_s, 0) + u"; RSBB TRUE, B2"_s, false},
        {above(u"B2"_s, 1), below(u"B3"_s, 0) + u"; MKKF 0, FLAGS"_s, false}, // with B2
        {above(u"B2"_s, 1),
         wait
             + u"B2; ADFKF F4, 1, F4; EQFKB F4, 3, B3 + MKBKF BIT, 0, F4; "
               "CEBMM B3, [PROCESO], E0"_s,
         false},
    };
    for (const auto &[first, second, isTold] : cases) {
        SCOPED_TRACE(first + u" | "_s + second);
        Firmware firmware;
        firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
        firmware.draw(drawingOf(u"ADFKF F2, 1, F2; "_s + first), segment::firstState(0));
        firmware.draw(drawingOf(u"MKKF 0, F2; "_s + second), segment::firstState(0) + 1);
        firmware.draw(drawingOf(u"RSBB TRUE, B2; CEBMM B1, [PROCESO], E0"_s),
                      segment::firstState(0) + 2); // for a stop, outside of the loop
        firmware.draw(drawingOf(u"RSBB TRUE, B2"_s), segment::coldStart);
        RunningFirmware running(firmware);
        EXPECT_EQ(!findSpentDelay(firmware.bench.workbench.build).isEmpty(), isTold);
        bool isCutShort = false;
        for (int turn = 0, inState = 0, last = 0; turn < 40; ++turn) {
            running.scan(true);
            const bool isSecond = running[u"F2"_s] == 0;
            if (isSecond != last) {
                isCutShort |= inState < 3;
                inState = 0;
            }
            last = isSecond;
            ++inState;
        }
        EXPECT_EQ(isCutShort, isTold);
    }
}

/// The change may find that output by other bits, or under other conditions, B1, too.
TEST(SpentDelays, AreToldWhereTheirOutputReachesTheChangeAboveThem) {
    const QString timer = u"SDBKTFB [INICIO_PROCESO], 3, 1,CLOCK_, F1, B2"_s,
                  go = u"CEBMM BIT, [PROCESO], E1; "_s, goBy = u"CEBMM B4, [PROCESO], E1"_s,
                  leave = u"CEBMM B2, [PROCESO], E1"_s, always = u"CEMM [PROCESO], E1; "_s;
    const struct {
        QString drawn;
        bool isTold;
        QString routine = {};
    } cases[] = {
        {u"ANBBB B2, B1, BIT + "_s + go + timer, true},
        {u"ORBBB B2, B5, B4; "_s + goBy + u"; "_s + timer, true},
        {u"ANBBB B2, B1, B4; "_s + timer + u"; "_s + goBy, true},
        {u"MBBC B2, B4; CECMM B4, [PROCESO], E1; "_s + timer, true},
        {u"JPBA B2 + LAABA -, B1; "_s + always + u"LPAA; "_s + timer, true},
        {u"JPCA B2; MKKF 1, F3; LEAA; "_s + always + u"LPAA; "_s + timer, true},
        {u"JPBA B1; "_s + leave + u"; LPAA; "_s + timer, true},
        {u"RSBB TRUE, B4; STBB B2, B4; "_s + goBy + u"; "_s + timer, true},
        {u"LLBM B1, RUTINA; "_s + timer, true, leave},
        {u"CECMM B2, [PROCESO], E1; SDBKTFC [INICIO_PROCESO], 3, 1,CLOCK_, F1, B2"_s, true},
        {u"ANBCB B2, [INICIO_PROCESO], BIT + "_s + go + timer, false},
        {u"JPCA [INICIO_PROCESO]; "_s + leave + u"; LPAA; "_s + timer, false},
        {u"JPBA [INICIO_PROCESO]; MKKF 1, F3; LEAA; "_s + leave + u"; LPAA; "_s + timer, false},
        {u"ANBCB B5, B2, BIT + "_s + go + timer + u"; "_s + leave, false}, // a button, until then
        {u"SDBKTFB [INICIO_PROCESO], 3, 1,CLOCK_, F4, B3; ANBBB B2, B3, BIT + "_s + go + timer,
         false},
    };
    for (const auto &[drawn, isTold, routine] : cases) {
        SCOPED_TRACE(drawn);
        Firmware firmware;
        firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
        firmware.draw(drawingOf(u"ADFKF F2, 1, F2; "_s + drawn), segment::firstState(0));
        firmware.draw(drawingOf(u"CEMM [PROCESO], E0"_s), segment::firstState(0) + 1);
        if (!routine.isEmpty())
            firmware.draw(drawingOf(routine), segment::routines);
        RunningFirmware running(firmware);
        EXPECT_EQ(!findSpentDelay(firmware.bench.workbench.build).isEmpty(), isTold);
        running.set(u"B1"_s, 1);
        QList<int> visits{0};
        for (int turn = 0; turn < 30; ++turn) {
            const int before = running[u"F2"_s];
            running.scan(true);
            if (running[u"F2"_s] != before)
                ++visits.last();
            else if (visits.last() > 0)
                visits += 0;
        }
        EXPECT_EQ(visits.first(visits.size() - 1).contains(1), isTold);
    }
}

/// A pump has an automatic mode, B1, in which it starts some time after its float, B3. The manual
/// mode has its own order for it. Back in the automatic one, it would start at once.
TEST(SpentDelays, AreToldWhereTheyGoOnAfterAnotherMode) {
    const QString delay = u"NDBKTFB B3, 3, 1,CLOCK_, F1, B2"_s,
                  pulse = u"FDBKTFB B3, 9, 1,CLOCK_, F1, B2"_s;
    const struct {
        QString drawn;
        bool isTold, resumes;
    } cases[] = {
        {u"JPBA B1; "_s + delay + u"; LEAA; MBBB B4, B2; LPAA"_s, true, true},
        {u"JPBA B1; "_s + delay + u"; LEAA; RSBB TRUE, B2; LPAA"_s, true, true},
        {u"JPBA B1; "_s + delay + u"; LPAA; RSCB B1, B2"_s, true, true},
        {u"JPBA B1; NDBKTFB B3, 3, 1,CLOCK_, F1, BIT + STBB BIT, B2; LEAA; RSBB TRUE, B2; LPAA"_s,
         true, true},
        {u"JPBA B5; JPBA B1; "_s + delay + u"; LPAA; LPAA; JPCA B1; RSBB TRUE, B2; LPAA"_s, true,
         true}, // under a master switch
        {u"JPBA B1; STBB TRUE, B7; "_s + delay + u"; LEAA; RSBB TRUE, B7; RSBB TRUE, B2; LPAA"_s,
         false, true}, // a low level and a very low one, which is off before
        {u"JPBA B1; "_s + pulse + u"; LEAA; MBBB B4, B2; LPAA"_s, true, true},
        {u"JPBA B1; "_s + pulse + u"; LEAA; RSBB TRUE, B2; LPAA"_s, false, true}, // a pause
        {u"LLBM B1, RUTINA; JPCA B1; MBBB B4, B2; LPAA"_s, true, true},
        {u"JPBA B1; "_s + delay + u"; LEAA; MBBB B4, B2; MKKF 0, F1; LPAA"_s, false, false},
        {u"JPBA B1; "_s + delay + u"; LEAA; RSBB TRUE, B2; RSBB TRUE, B3; LPAA"_s, false, false},
        {u"JPBA B1; MBBB B5, B3; "_s + delay + u"; LEAA; MBBB B4, B2; MBBB B4, B3; LPAA"_s, true,
         true}, // the float reaches it by a valve
        {u"JPBA B1; "_s + delay + u"; MBBB B5, B3; LEAA; MBBB B4, B2; MBBB B4, B3; LPAA"_s, false,
         false},
        {u"JPBA B1; ANBBB B3, B5, BIT + NDBKTFB BIT, 3, 1,CLOCK_, F1, B2; LEAA; RSBB TRUE, B3; "
         "MBBB B4, B2; LPAA"_s,
         false, false}, // the order is gone
        {u"RSCB B1, B3; JPBA B1; "_s + delay + u"; LEAA; MBBB B4, B2; LPAA"_s, false, false},
        {u"JPBA B1; NDBKTFB B3, 3, 1,CLOCK_, F1, B6; MBBC B6, B2; LEAA; MBBB B4, B2; LPAA"_s, false,
         false}, // it stops the pump
        {u"JPBA B1; STBB B3, B6; NDBKTFB B6, 3, 1,CLOCK_, F1, B2; LEAA; RSBB TRUE, B6; MBBB B4, "
         "B2; LPAA"_s,
         false, true}, // a start button gives the order, and nobody holds it so long
        {u"JPBA B1; "_s + delay + u"; LEAA; NDBKTFB B4, 3, 1,CLOCK_, F2, B2; LPAA"_s, true, true},
        {u"JPBA B1; "_s + delay + u"; LEAA; NDBKTFB B4, 3, 1,CLOCK_, F1, B2; LPAA"_s, false, false},
        {u"JPBA B1; NDBKTFB B3, 3, 1,CLOCK_, F1, B6; LPAA; ANBBB B6, B1, B2"_s, true, true},
        {u"ANBBB B3, B1, B3; JPBA B1; "_s + delay + u"; LEAA; MBBB B4, B2; LPAA"_s, false,
         false}, // the order holds itself, in its mode only
        {u"SEMA [PROCESO], SEL ESTADO; JPBA B1; "_s + delay + u"; LEAA; MBBB B4, B2; LPAA"_s, false,
         false}, // a sequence gives the order, and stops with the mode
        {u"JPCA B3; MBBB B5, B1; LPAA; JPBA B1; "_s + delay + u"; LEAA; MBBB B4, B2; LPAA"_s, false,
         true}, // the program only changes the mode without an order
        {delay + u"; JPCA B1; MBBB B4, B2; LPAA"_s, false, true},
        {u"ANBBB B3, B1, B6; JPBA B1; NDBKTFB B6, 3, 1,CLOCK_, F1, B2; LEAA; RSBB TRUE, B2; LPAA"_s,
         true, true}, // its order needs the mode, too
        {u"JPBA B1; "_s + pulse
             + u"; LEAA; MBBB B4, B2; LPAA; FLCBB B2, B5, BIT + JPBA BIT; RSBB TRUE, B1; LPAA"_s,
         false, true}, // it ends with its pulse
        {u"JPBA B1; "_s + delay + u"; LPAA; ORBBB B1, B4, B6; RSCB B6, B2"_s, true,
         true}, // a selector with a 0 between its modes
        {u"JPBA B1; NDBKTFB B3, 1, 1,CLOCK_, F2, B6; NDBKTFB B6, 3, 1,CLOCK_, F1, B2; LEAA; RSBB "
         "TRUE, B3; MBBB B4, B2; LPAA"_s,
         false, false}, // motors that start one after the other
        {u"NDBKTFB B1, 2, 1,CLOCK_, F2, B6; JPBA B1; NDBKTFB B6, 3, 1,CLOCK_, F1, B2; LEAA; RSBB "
         "TRUE, B2; LPAA"_s,
         false, false},
    };
    for (const auto &[drawn, isTold, resumes] : cases) {
        SCOPED_TRACE(drawn);
        Firmware firmware;
        firmware.draw(drawingOf(drawn));
        if (drawn.contains(u"RUTINA"_s))
            firmware.draw(drawingOf(delay), segment::routines);
        if (drawn.contains(u"SEMA"_s)) {
            firmware.draw(drawingOf(u"RSBB TRUE, B3; CEBMM B1, [PROCESO], E1"_s),
                          segment::firstState(0));
            firmware.draw(drawingOf(u"STBB TRUE, B3; CECMM B1, [PROCESO], E0"_s),
                          segment::firstState(0) + 1);
        }
        RunningFirmware running(firmware);
        for (const QString &on : {u"B1"_s, u"B3"_s, u"B5"_s})
            running.set(on, 1);
        running.scan(true);
        running.scan(true);
        running.set(u"B1"_s, 0);
        if (drawn.contains(pulse))
            running.set(u"B3"_s, 0);
        running.scan(true);
        EXPECT_EQ(running[u"B2"_s], 0);
        running.set(u"B1"_s, 1);
        running.scan(true);
        EXPECT_EQ(running[u"B2"_s], resumes);
        firmware.sistema.Interfaz(0, row::outputs, u"B2"_s);
        firmware.sistema.Interfaz(1, row::outputs, u"B7"_s);
        EXPECT_EQ(!findResumedTimer(firmware.bench.workbench.build).isEmpty(), isTold);
    }
}

/// What the other mode sets back, B1, goes on when a master switch, B5, comes on again.
TEST(SpentDelays, AreToldWhereAnOuterConditionKeepsTheirCount) {
    const QString modes = u"JPBA B5; STBB B3, B6; JPBA B1; NDBKTFB B6, 3, 1,CLOCK_, F1, B2; LEAA; "
                          "%1; RSBB TRUE, B2; LPAA; LEAA; RSBB TRUE, B2; %2; LPAA"_s,
                  count = u"MKKF 0, F1"_s, order = u"RSBB TRUE, B6"_s, other = u"MBBB B4, B7"_s;
    for (const auto &[inner, outer, mode] : {std::tuple(count, other, u"B5"_s),
                                             {order, other, u"B5"_s},
                                             {other, count, u"B1"_s},
                                             {count, count, QString()}}) {
        SCOPED_TRACE(inner + u" | "_s + outer);
        Firmware firmware;
        firmware.draw(drawingOf(modes.arg(inner, outer)));
        RunningFirmware running(firmware);
        running.set(u"B1"_s, 1);
        running.set(u"B5"_s, 1);
        for (const QString &resting : {u"B1"_s, u"B5"_s}) {
            for (int turn = 0; turn < 4; ++turn) {
                running.set(u"B3"_s, turn == 0);
                running.scan(true);
            }
            EXPECT_EQ(running[u"B2"_s], 1);
            running.set(resting, 0);
            running.scan(true);
            running.set(resting, 1);
            running.scan(true);
            EXPECT_EQ(running[u"B2"_s], resting == mode) << resting;
        }
        firmware.sistema.Interfaz(0, row::outputs, u"B2"_s);
        EXPECT_EQ(!findResumedTimer(firmware.bench.workbench.build).isEmpty(), !mode.isEmpty());
    }
}

/// The same buttons, B3 and B4, order the pump in both modes, so it just stays on.
TEST(SpentDelays, AreNotToldWhereBothModesHaveOneOrder) {
    Firmware firmware;
    firmware.draw(drawingOf(u"STBB B3, B6; RSBB B4, B6; JPBA B1; NDBKTFB B6, 3, 1,CLOCK_, F1, B2; "
                            "LEAA; STBB B3, B2; RSBB B4, B2; LPAA"_s));
    RunningFirmware running(firmware);
    const auto press = [&running](const QString &button) {
        running.set(button, 1);
        running.scan(true);
        running.set(button, 0);
    };
    running.set(u"B1"_s, 1);
    for (int turn = 0; turn < 3; ++turn)
        press(u"B3"_s);
    running.set(u"B1"_s, 0);
    for (const QString &button : {u"B4"_s, u"B3"_s}) {
        press(button);
        EXPECT_EQ(running[u"B2"_s], button == u"B3");
    }
    running.set(u"B1"_s, 1);
    running.scan(true);
    EXPECT_EQ(running[u"B2"_s], 1);
    firmware.sistema.Interfaz(0, row::outputs, u"B2"_s);
    EXPECT_TRUE(findResumedTimer(firmware.bench.workbench.build).isEmpty());
}

/// A pump trips, B2, when it has no pressure for some time, and goes on when somebody acknowledges
/// that, B6. It would trip at once then. After an overload, B5, that lasts, it is to.
TEST(SpentDelays, AreToldWhereTheirEndSwitchesOffWhatTheyWaitFor) {
    const QString trip = u"JPCA B2; MBBB B1, B4; %1, 3, 1,CLOCK_, F1, B2; LEAA; RSBB TRUE, B4; "
                         "RSBB B6, B2; LPAA"_s;
    for (const auto &[input, isTold] : {std::pair(u"ANBCB B4, B3, BIT + NDBKTFB BIT"_s, true),
                                        {u"NDBKTFB B4"_s, true},
                                        {u"NDBKTFB B5"_s, false}}) {
        SCOPED_TRACE(input);
        Firmware firmware;
        firmware.draw(drawingOf(trip.arg(input)));
        RunningFirmware running(firmware);
        for (const QString &on : {u"B1"_s, u"B5"_s})
            running.set(on, 1);
        for (int turn = 0; turn < 5; ++turn)
            running.scan(true);
        EXPECT_EQ(running[u"B2"_s], 1);
        running.set(u"B6"_s, 1);
        running.scan(true);
        EXPECT_EQ(running[u"B2"_s], 0);
        running.scan(true);
        EXPECT_EQ(running[u"B2"_s], 1);
        EXPECT_EQ(!findResumedTimer(firmware.bench.workbench.build).isEmpty(), isTold);
    }
}

/// A pump, B2, stops when it has no flow, B3, for some time. Without a new count it would stop at
/// once at each later start, before there can be any.
TEST(SpentDelays, AreToldWhereTheyLockOutWhatTheyProtect) {
    const QString wait = u"STBB B1, B2; JPBA B2; NDCKTFB B3, 3, 1,CLOCK_, F1, "_s;
    const struct {
        QString drawn;
        bool isTold;
    } cases[] = {
        {wait + u"BIT + RSBB BIT, B2; LPAA"_s, true},
        {wait + u"B4; LPAA; RSBB B4, B2; RSBB B1, B4"_s, true}, // by an alarm
        {u"STBB B1, B2; MBBC B3, B6; JPBA B2; NDBKTFB B6, 3, 1,CLOCK_, F1, BIT + RSBB BIT, B2; "
         "LPAA"_s,
         true}, // the missing flow has a name of its own
        {wait + u"BIT + RSBB BIT, B2; LEAA; MKKF 0, F1; LPAA"_s, false},
        {u"STBB B1, B2; ANBCB B2, B3, BIT + NDBKTFB BIT, 3, 1,CLOCK_, F1, BIT + RSBB BIT, B2"_s,
         false},
    };
    for (const auto &[drawn, isTold] : cases) {
        SCOPED_TRACE(drawn);
        Firmware firmware;
        firmware.draw(drawingOf(drawn));
        RunningFirmware running(firmware);
        for (const bool isFirst : {true, false}) {
            running.set(u"B1"_s, 1);
            running.scan(true);
            running.set(u"B1"_s, 0);
            running.scan(true);
            EXPECT_EQ(running[u"B2"_s], isFirst || !isTold);
            for (int turn = 0; turn < 5; ++turn)
                running.scan(true);
            EXPECT_EQ(running[u"B2"_s], 0);
        }
        EXPECT_EQ(findResumedTimer(firmware.bench.workbench.build).isEmpty(), !isTold);
    }
}

/// Two pumps take turns with each call of their float, so each delay sees it off.
TEST(SpentDelays, AreNotToldWhereTheirInputChangesTheTurn) {
    for (const int edge : {row::inputRises, row::inputFalls}) {
        Firmware firmware;
        Sistema61 &sistema = firmware.sistema;
        firmware.readSwitch();
        sistema.Interfaz(0, row::inputLevels, u"NIVEL"_s);
        sistema.Interfaz(0, edge, u"CAMBIA"_s);
        const auto isTold = [&] {
            return !findResumedTimer(firmware.bench.workbench.build).isEmpty();
        };
        firmware.draw(drawingOf(
            u"TGBB CAMBIA_N, B1; JPBA B1; NDBKTFB NIVEL_N, 3, 1,CLOCK_, F1, B2; RSBB "
            "TRUE, B3; LEAA; NDBKTFB NIVEL_N, 3, 1,CLOCK_, F2, B3; RSBB TRUE, B2; LPAA"_s));
        sistema.Interfaz(0, row::outputs, u"B2"_s);
        EXPECT_FALSE(isTold());
        sistema.Interfaz(0, edge, u""_s);
        EXPECT_TRUE(isTold()) << "a button changes it";
        firmware.draw(drawingOf(u"FLBBB NIVEL_N, B4, CAMBIA_N"_s));
        EXPECT_FALSE(isTold()) << "a flag has the edge";
    }
}
