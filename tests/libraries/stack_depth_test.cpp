#include "build/remarks/stack_depth.h"
#include "libraries/firmware.h"
#include "libraries/hmi/hmi_program.h"

/// States call routines that call routines, while an interrupt comes at every place of them. What a
/// build foretells is what the chip comes to, or a little more.
TEST(StackDepth, IsForetold) {
    const Settings interrupt = timerAt(2, u"2903"_s) + fastTaskOn(2, 0, u"09:0010:000847:002903"_s)
                               + Settings{{{9, row::interruptVectors}, u"SIRVE"_s}};
    for (const bool interrupted : {false, true})
        for (const QChar form : u"IRSC"_s)
            for (const int routines : {1, 4}) {
                SCOPED_TRACE(testing::Message() << form.toLatin1() << routines << interrupted);
                HmiProgram program(wired::matrix);
                if (interrupted)
                    program.set(interrupt);
                program.set({{{group::sequences, row::fastGroup}, u"MOTOR"_s},
                             {cell::stateForms, u"%1,I,I,I,I,I,I,I,"_s.arg(form)},
                             {routineName(routines), u"SIRVE"_s}});
                program.sistema.Interface(0, 0, u"QUIETO"_s);
                for (int routine = 0; routine < routines; ++routine)
                    program.set({{routineName(routine), u"R%1"_s.arg(routine)}});

                program.add(segment::normalTasks, {runSequence(u"MOTOR"_s)});
                program.add(segment::firstState(0), {call(u"R0"_s)});
                for (int routine = 1; routine < routines; ++routine)
                    program.add(segment::routines + routine - 1, {call(u"R%1"_s.arg(routine))});
                program.draw(u"FQWWW W, W, W; DIWFW W, F, W"_s, segment::routines + routines - 1);
                program.draw(u"DIWFW W, G, W"_s, segment::routines + routines);
                TestChip chip = program.chip();
                chip.run(1s);
                const int foretold = deepestStack(program.compiler.code());
                EXPECT_GE(foretold, chip.deepestStack());
                EXPECT_LE(foretold, chip.deepestStack() + 4);
            }
}

/// What comes and goes under one condition leaves nothing behind, however often the task runs.
TEST(StackDepth, IsThatOfOneTurn) {
    HmiProgram program(wired::matrix);
    program.draw(u"PSBFX B0, F, [STACK]; ADFKF F, 1, F; PUBXF B0, [STACK], F"_s);
    TestChip chip = program.chip();
    chip.run(100ms);
    const int foretold = deepestStack(program.compiler.code());
    EXPECT_GE(foretold, chip.deepestStack());
    EXPECT_LE(foretold, chip.deepestStack() + 4);
}

/// A module's boolean passes over an instruction on its way to a variable.
TEST(StackDepth, HasWhatFollowsAModule) {
    Firmware firmware;
    firmware.draw(drawingOf(u"MEBBXB TRUE, B2, M_CCN, B1; FQWWW W1, W2, W3"_s));
    RunningFirmware running(firmware);
    running.scan();
    EXPECT_EQ(deepestStack(firmware.code()), running.chip.deepestStack());
}

TEST(StackDepth, HasTheRoutinesThatASelectorCalls) {
    Firmware firmware;
    firmware.draw(drawingOf(u"SCFA F6, -; LLBM TRUE, M_BBN; LLBM ITEM, RUTINA; LPAA"_s));
    firmware.draw(drawingOf(u"FQWWW W1, W2, W3"_s), segment::routines);
    RunningFirmware running(firmware);
    running.set(u"F6"_s, 1);
    running.scan();
    EXPECT_EQ(deepestStack(firmware.code()), running.chip.deepestStack());
}
