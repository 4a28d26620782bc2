#include "build/remarks/finders.h"
#include "libraries/hmi/hmi_program.h"

/// The flag of the start is gone when a later state or a slow timer comes to it.
TEST(MissedStarts, AreToldWhereTheFlagOfTheStartIsGone) {
    const QString start = u"MKBKF [ARRANQUE], 5, F"_s, idle = u"MKKF 1, G"_s,
                  states = u"SEMA [CICLO]"_s, leaves = u"CEMM [CICLO], TRABAJA"_s;
    const struct {
        QString task, firstState, secondState, routine;
        bool isMissed;
        QString callsInSecond = u"50"_s;
    } cases[] = {
        {start, idle, idle, idle, false},
        {states, start + u"; "_s + leaves, idle, idle, false},
        {states, leaves, start, idle, true},
        {u"CEBMM [ARRANQUE], [CICLO], TRABAJA; "_s + states, idle, start, idle, false},
        {idle, idle, idle, start, true},
        {idle, idle, idle, start, false, u"1000"_s},
    };
    for (const auto &[task, firstState, secondState, routine, isMissed, callsInSecond] : cases) {
        SCOPED_TRACE(task + u" | "_s + firstState + u" | "_s + secondState + u" | "_s + routine);
        HmiProgram program({});
        program.set(timerAt(2, callsInSecond)
                    + Settings{{cell::coldStartFlag, u"ARRANQUE"_s},
                               {cell::timer2OverflowInterrupt, u"RUTINA"_s},
                               {sequenceNameCell(0), u"CICLO"_s}});
        program.sistema.Interface(0, 0, u"ESPERA"_s);
        program.sistema.Interface(1, 0, u"TRABAJA"_s);
        program.draw(task);
        program.draw(firstState, segment::firstState(0));
        program.draw(secondState, segment::firstState(0) + 1);
        program.draw(routine, segment::routines);
        TestChip chip = program.chip();
        EXPECT_EQ(!findMissedStart(program.bench.workbench.build).isEmpty(), isMissed);
        chip.run(500ms);
        EXPECT_EQ(chip.byte(program.label(u"F"_s)), isMissed ? 0 : 5);
    }
}
