#include "build/remarks/finders.h"
#include "libraries/firmware.h"
#include "model/program/segments.h"

#include <gtest/gtest.h>

/// A pump works and rests, and a task orders the rest when the timer of its work has ended. That
/// timer's output stays on until the pump works again, which it never does then.
TEST(HeldStates, AreOrderedByWhatOnlyOtherStatesSwitchOff) {
    const QString runs = u"SEMA [PROCESO], SEL ESTADO"_s, rest = u"CEBMM B2, [PROCESO], E1"_s,
                  work = u"CEBMM B4, [PROCESO], E0"_s, next = u"; "_s,
                  timer = u"SDBKTFB [INICIO_PROCESO], 2, 1,CLOCK_, F1, "_s,
                  goesOn = timer + u"BIT + CEBMM BIT, [PROCESO], E0"_s, off = u"; RSBB TRUE, B2"_s;
    const struct {
        QString task, resting;
        bool isHeld = false;
        QString working = {};
    } cases[] = {
        {rest + next + runs, goesOn, true},
        {runs + next + rest, goesOn, true},
        {u"JPBA B2; CEMM [PROCESO], E1; LPAA; "_s + runs, goesOn, true},
        {rest + next + work + next + runs, timer + u"B4"_s, true},
        {rest + next + runs, goesOn + off},
        {rest + next + runs, goesOn + u"; MKKF 0, FLAGS"_s}, // with B2
        {rest + next + work + next + runs, timer + u"B4"_s + off, false, u"; RSBB TRUE, B4"_s},
        {rest + off + next + runs, goesOn},
        {u"JPBJ B2; CEMM [PROCESO], E1; LPAA; "_s + runs, goesOn},
        {rest + u"; QTBB B2, B6"_s + next + runs, goesOn},
        {u"JPBA B2; CEBMM B5, [PROCESO], E1; LPAA; "_s + runs, goesOn + u"; RSBB TRUE, B5"_s, false,
         u"; MBBB B2, B5"_s},
        {u"STBB B5, B2; "_s + rest + next + runs, goesOn, true},
        {u"FLBBB B2, B5, BIT + CEBMM BIT, [PROCESO], E1; "_s + runs, goesOn},
        {u"FLBBB B2, B5, B6; JPBA B2; MBBB B6, B7; CEBMM BIT, [PROCESO], E1; LPAA; "_s + runs,
         goesOn},
    };
    for (const QString &form : {u"I"_s, u"R"_s})
        for (const auto &[task, resting, isHeld, working] : cases) {
            SCOPED_TRACE(form + u" | "_s + task + u" | "_s + resting);
            Firmware firmware;
            firmware.sistema.set(cell::stateForms, form + u",I,I,I,I,I,I,I,"_s);
            firmware.draw(drawingOf(task));
            firmware.draw(
                drawingOf(u"STBB TRUE, B3; SDBKTFB [INICIO_PROCESO], 3, 1,CLOCK_, F1, B2"_s
                          + working),
                segment::firstState(0));
            firmware.draw(drawingOf(u"RSBB TRUE, B3; "_s + resting), segment::firstState(0) + 1);
            RunningFirmware running(firmware);
            EXPECT_EQ(!findHeldState(firmware.bench.workbench.build).isEmpty(), isHeld);

            int starts = 0;
            for (int turn = 0; turn < 40; ++turn) {
                const int before = running[u"B3"_s];
                running.scan(true);
                starts += before == 0 && running[u"B3"_s] == 1;
            }
            EXPECT_EQ(starts == 1, isHeld);
        }
}

/// The items of all selectors have the same names.
TEST(HeldStates, AreNotOrderedByTheItemOfASelector) {
    Firmware firmware;
    firmware.draw(drawingOf(u"SCFA F3; CEMM [PROCESO], E1; CEMM [PROCESO], E1; LPAA; "
                            "SEMA [PROCESO], SEL ESTADO"_s));
    firmware.draw(drawingOf(u"SCFA F3; MKKF 1, F4; MKKF 2, F4; LPAA"_s), segment::firstState(0));
    firmware.draw(drawingOf(u"CEBMM B1, [PROCESO], E0"_s), segment::firstState(0) + 1);
    ASSERT_EQ(firmware.compile(), u"");
    EXPECT_TRUE(findHeldState(firmware.bench.workbench.build).isEmpty());
}
