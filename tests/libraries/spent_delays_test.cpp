#include "build/remarks/finders.h"
#include "libraries/firmware.h"
#include "model/program/segments.h"

#include <gtest/gtest.h>

/// A gate closes some time after it has opened, while its limit switch is on all the time. On its
/// way down the delay does not run, so it never sees that the switch goes off.
TEST(SpentDelays, AStateThatEndsByADelayWaitsEachTime) {
    for (const QChar form : u"IRSC"_s)
        for (const char *open : {"NDBKTFB B1, 3, 1,CLOCK_, F1, BIT + CEBMM BIT, [PROCESO], E0",
                                 "NDBKTFB B1, 3, 1,CLOCK_, F1, B2; CEBMM B2, [PROCESO], E0",
                                 "NLBDTWB B1, 3, 1,CLOCK_, W1, BIT + CEBMM BIT, [PROCESO], E0",
                                 "NDBKTFB TRUE, 3, 1,CLOCK_, F1, BIT + CEBMM BIT, [PROCESO], E0"}) {
            SCOPED_TRACE(testing::Message() << form.toLatin1() << ' ' << open);
            Firmware firmware;
            firmware.sistema.set(cell::stateForms, form + u",I,I,I,I,I,I,I,"_s);
            firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
            firmware.draw(drawingOf(u"CEBMM B1, [PROCESO], E1"_s), segment::firstState(0));
            firmware.draw(drawingOf(u"ADFKF F2, 1, F2; "_s + QLatin1StringView(open)),
                          segment::firstState(0) + 1);
            RunningFirmware running(firmware);
            EXPECT_FALSE(findSpentDelay(firmware.bench.workbench.build));
            running.set(u"B1"_s, 1);
            for (int turn = 0; turn < 12; ++turn) // one on the way, and three with the gate open
                running.scan(true);
            EXPECT_EQ(running[u"F2"_s], 9);
        }
}
