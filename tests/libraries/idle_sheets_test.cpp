#include "build/remarks/finders.h"
#include "libraries/chip_program.h"
#include "libraries/firmware.h"
#include "model/program/segments.h"

#include <gtest/gtest.h>

TEST(IdleSequences, AreThoseWhoseSelectorWasForgotten) {
    const struct {
        QString task;
        bool isIdle = false;
        QString state = u"MKKF 1, F1"_s, routine = {}, otherState = {};
    } cases[] = {
        {u"SEMA [PROCESO], SEL ESTADO"_s},
        {u"MKKF 1, F2"_s, true},
        {u"MKKF 1, F2"_s, false, {}},
        {u"MKKF 1, F2; ~SEMA [PROCESO], SEL ESTADO"_s},
        {u"PEMM [PROCESO], E0"_s},
        {u"PEMM [PROCESO], E0"_s, false, u"MKKF 1, F1"_s, {}, u"MKKF 1, F2"_s},
        {u"LLBM TRUE, RUTINA"_s, false, u"MKKF 1, F1"_s, u"SEMA [PROCESO], SEL ESTADO"_s},
    };
    for (const auto &[task, isIdle, state, routine, otherState] : cases) {
        SCOPED_TRACE(u"%1 | %2 | %3 | %4"_s.arg(task, state, routine, otherState));
        Firmware firmware;
        firmware.draw(drawingOf(task));
        for (const auto &[blocks, sheet] : {std::pair(state, segment::firstState(0)),
                                            {otherState, segment::firstState(0) + 1},
                                            {routine, segment::routines}})
            if (!blocks.isEmpty())
                firmware.draw(drawingOf(blocks), sheet);
        ASSERT_EQ(firmware.compile(), u"");
        EXPECT_EQ(!findIdleSequence(firmware.bench.workbench.build).isEmpty(), isIdle);
    }
}

/// The guard of a motor would do nothing. What a later task is to call may be switched off.
TEST(IdleRoutines, AreThoseThatNothingCalls) {
    const struct {
        QString task;
        bool isIdle = false;
        QString routine = u"RSBB B1, B2"_s, assembly = {};
    } cases[] = {{u"LLBM B1, RUTINA"_s},
                 {u"MKKF 1, F1"_s, true},
                 {u"MKKF 1, F1"_s, false, {}},
                 {u"~LLBM B1, RUTINA"_s},
                 {u"MKKF 1, F1"_s, false, u"RSBB B1, B2"_s, u"SUYA:\tJSR\tRUTINA\r\n\tRTS\r\n"_s}};
    for (const auto &[task, isIdle, routine, assembly] : cases) {
        SCOPED_TRACE(task + routine + assembly);
        Firmware firmware;
        firmware.draw(drawingOf(task));
        if (!routine.isEmpty())
            firmware.draw(drawingOf(routine), segment::routines);
        firmware.programa.Rutinas += assembly;
        ASSERT_EQ(firmware.compile(), u"");
        EXPECT_EQ(!findIdleRoutine(firmware.bench.workbench.build).isEmpty(), isIdle);
    }
}

/// As after a new state was inserted before the first one: the machine would never start.
TEST(EmptyStarts, AreToldWhereNothingLeadsOut) {
    const QString task = u"SEMA [PROCESO], SEL ESTADO"_s, change = u"; CEMM [PROCESO], E1"_s;
    for (const auto &[drawn, segment, isTold] :
         {std::tuple(task, segment::firstState(0) + 1, true),
          {task + u"; CCWFKW W1, F1, 1, W2"_s, segment::firstState(0) + 1, true},
          {task, segment::firstState(0), false},
          {task + change, segment::firstState(0) + 1, false},
          {u"MKKF 1, F1"_s, segment::firstState(0) + 1, false}}) {
        SCOPED_TRACE(drawn);
        Firmware firmware;
        firmware.draw(drawingOf(drawn));
        firmware.draw(drawingOf(u"MKKF 1, F2"_s), segment);
        ASSERT_EQ(firmware.compile(), u"");
        EXPECT_EQ(!findEmptyStart(firmware.bench.workbench.build).isEmpty(), isTold);
    }
}

TEST(UnsavedStates, AreThoseThatNobodyCalledAnotherFrom) {
    const struct {
        QString change, ret;
        bool isUnsaved = false;
        QString start = {}; ///< of the chip
    } cases[] = {
        {u"CEMM [PROCESO], E1"_s, u"CEMM [PROCESO], [<ESTD_ANTERIOR_1>]"_s, true},
        {u"CEMM [PROCESO], E1"_s, u"CCMM [PROCESO], [<ESTD_ANTERIOR_1>]"_s, true},
        {u"CCWFKW W1, F1, 1, W2; CEMM [PROCESO], E1"_s, u"CEMM [PROCESO], [<ESTD_ANTERIOR_1>]"_s,
         true},
        {u"CCMM [PROCESO], E1"_s, u"CEMM [PROCESO], [<ESTD_ANTERIOR_1>]"_s},
        {u"CCBMM B1, [PROCESO], E1"_s, u"CEBMM B2, [PROCESO], [<ESTD_ANTERIOR_1>]"_s},
        {u"CEMM [PROCESO], E1"_s, u"CEMM [PROCESO], E0"_s},
        {u"CEMM [PROCESO], E1"_s, u"CEMM [PROCESO], [<ESTD_ANTERIOR_1>]"_s, false,
         u"CCMM [PROCESO], E1"_s},
    };
    for (const auto &[change, ret, isUnsaved, start] : cases) {
        SCOPED_TRACE(change + u" | "_s + ret);
        Firmware firmware;
        firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
        firmware.draw(drawingOf(change), segment::firstState(0));
        firmware.draw(drawingOf(ret), segment::firstState(0) + 1);
        if (!start.isEmpty())
            firmware.draw(drawingOf(start), segment::initialization);
        ASSERT_EQ(firmware.compile(), u"");
        EXPECT_EQ(!findUnsavedState(firmware.bench.workbench.build).isEmpty(), isUnsaved);
    }
}

/// Lines that were copied keep the flags of their sequence. Who changes his state by one goes on
/// together with the other sequence.
TEST(ForeignStateFlags, AreToldWhereTheyDoNotLeadToAnotherState) {
    for (const auto &[blocks, isTold] : {std::pair(u"MBBB [INICIO_PROCESO], B1"_s, true),
                                         {u"CEBMM [INICIO_PROCESO], [PUERTA], ABIERTA"_s, false},
                                         {u"ANBBB [INICIO_PROCESO], B1, BIT + "
                                          "CEBMM BIT, [PUERTA], ABIERTA"_s,
                                          false}}) {
        SCOPED_TRACE(blocks);
        Firmware firmware;
        firmware.sistema.set(sequenceNameCell(1), u"PUERTA"_s);
        firmware.sistema.Interface(0, 1, u"ABIERTA"_s);
        firmware.draw(drawingOf(u"SEMA [PROCESO]; SEMA [PUERTA]"_s));
        firmware.draw(drawingOf(u"MKKF 1, F1"_s), segment::firstState(0));
        firmware.draw(drawingOf(blocks), segment::firstState(1));
        ASSERT_EQ(firmware.compile(), u"");
        EXPECT_EQ(!findForeignStateFlag(firmware.bench.workbench.build).isEmpty(), isTold);
    }
}

/// They may be those of the sequence that runs this one, be it long and go on in a second one.
TEST(ForeignStateFlags, AreNotToldWithinTheirSequence) {
    for (const QString &flag : {u"[INICIO_PROCESO]"_s, u"[INICIO_PROCESO_SEC_2]"_s}) {
        SCOPED_TRACE(flag);
        ChipProgram program;
        const QStringList names{u"PROCESO"_s, u"PROCESO_SEC_2"_s, u"PUERTA"_s};
        for (int sequence = 0; sequence < names.size(); ++sequence) {
            program.sistema.set(sequenceNameCell(sequence), names[sequence]);
            program.sistema.Interface(0, sequence, u"E%1"_s.arg(sequence));
        }
        program.set(0, row::flags, u"SALE"_s);
        program.add(segment::fastTask(0), {runSequence(names[0])});
        program.add(segment::firstState(0), {changeStateIf(u"[VERDADERO]"_s, names[1], u"E1"_s)});
        program.add(segment::firstState(1), {runSequence(names[2])});
        program.add(segment::firstState(2), {copyBit(flag, u"SALE"_s)});
        EXPECT_EQ(program.build(), u"Compilacion Exitosa");
        EXPECT_TRUE(findForeignStateFlag(program.bench.workbench.build).isEmpty());
    }
}

/// A stop button would do nothing. Who has switched the blocks off wants that.
TEST(EmptyRoutines, AreToldWhereABlockCallsThem) {
    const struct {
        QString task, routine;
        bool isTold = false;
    } cases[] = {{u"LLBM B1, RUTINA"_s, {}, true},
                 {u"LLBM B1, RUTINA"_s, u"RSBB TRUE, B2"_s},
                 {u"LLBM B1, RUTINA"_s, u"~RSBB TRUE, B2"_s},
                 {u"~LLBM B1, RUTINA"_s, {}}};
    for (const auto &[task, routine, isTold] : cases) {
        SCOPED_TRACE(task + u" | "_s + routine);
        Firmware firmware;
        firmware.draw(drawingOf(task));
        if (!routine.isEmpty())
            firmware.draw(drawingOf(routine), segment::routines);
        ASSERT_EQ(firmware.compile(), u"");
        EXPECT_EQ(!findEmptyRoutine(firmware.bench.workbench.build).isEmpty(), isTold);
    }
}
