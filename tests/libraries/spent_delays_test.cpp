#include "build/remarks/finders.h"
#include "libraries/firmware.h"
#include "model/program/segments.h"

#include <gtest/gtest.h>

/// A gate that closes some time after it has opened: the limit switch that ends its way up is still
/// on when the delay is over, and nobody clears the count until the gate is up again.
TEST(SpentDelays, AreThoseWhoseInputBeganTheState) {
    const struct {
        const char *opening, *open;
        int told = 0; ///< a row
    } cases[] = {
        {"CEBMM B1, [PROCESO], E1", "NDBKTFB B1, 2, 1,CLOCK_, F1, B2; CEBMM B2, [PROCESO], E0", 3},
        {"CECMM B1, [PROCESO], E1", "NDCKTFB B1, 2, 1,CLOCK_, F1, B2; CEBMM B2, [PROCESO], E0", 3},
        {"CECMM B1, [PROCESO], E1", "NDBKTFB B1, 2, 1,CLOCK_, F1, B2; CEBMM B2, [PROCESO], E0"},
        {"CEBMM B3, [PROCESO], E1", "NDBKTFB B1, 2, 1,CLOCK_, F1, B2; CEBMM B2, [PROCESO], E0"},
        {"CEBMM B1, [PROCESO], E1", "NDBKTFB B1, 2, 1,CLOCK_, F1, B2; CECMM B1, [PROCESO], E0"},
    };
    for (const auto &[opening, open, told] : cases) {
        SCOPED_TRACE(open);
        Firmware firmware;
        firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
        firmware.draw(drawingOf(QString::fromLatin1(opening)), segment::firstState(0));
        firmware.draw(drawingOf(QString::fromLatin1(open)), segment::firstState(0) + 1);
        RunningFirmware running(firmware);
        const auto found = findSpentDelay(firmware.bench.workbench.build);
        EXPECT_EQ(found ? found->row : 0, told);
        if (told == 0)
            continue;

        const bool isDenied = open[2] == 'C';
        const auto turnsOpen = [&] {
            running.set(u"B1"_s, isDenied);
            running.scan();
            running.scan();
            running.set(u"B2"_s, 0);
            running.set(u"B1"_s, !isDenied);
            int turns = 0;
            for (; running[u"B2"_s] == 0 && turns < 10; ++turns)
                running.scan(true);
            return turns;
        };
        const int first = turnsOpen();
        EXPECT_LT(turnsOpen(), first);
    }
}
