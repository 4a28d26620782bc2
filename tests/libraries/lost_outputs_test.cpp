#include "build/remarks/finders.h"
#include "build/resources/ports.h"
#include "libraries/firmware.h"
#include "model/program/segments.h"

/// A copied line that keeps its output sets it for nothing, or the line above does. Whoever sets a
/// pin now and then, or looks at it, has a use for it.
TEST(LostOutputs, AreThoseThatALaterBlockAlwaysSetsAnew) {
    constexpr int normal = segment::normalTasks, slow = segment::slowTasks;
    const struct {
        QString task;
        int lost = 0; ///< its row
        QString nextTask = {};
        int segment = segment::fastTask(0), nextSegment = segment::fastTask(1);
    } cases[] = {
        {u"MBBB B1, B7; MBBB B2, B8"_s},
        {u"MBBB B1, B7; MBBB B2, B7"_s, 1},
        {u"MKKF 1, F1; EQFKB F1, 5, B7 + STBB BIT, B3; MKKF 1, F1; ANBBB B1, B2, B7"_s, 2},
        {u"MBBB B1, B7; JPBA B3; MBBB B2, B7; LPAA"_s},
        {u"MBBB B1, B7; JPBA B3; MKKF 1, F1; LPAA; MBBB B2, B7"_s, 1},
        {u"JPBA B3; MBBB B1, B7; LEAA; MBBB B2, B7; LPAA"_s},
        {u"JPBA B3; MBBB B1, B7; LPAA; JPBA B4; MBBB B2, B7; LPAA"_s},
        {u"JPBA B3; MBBB B1, B7; MBBB B2, B7; LPAA"_s, 2},
        {u"MBBB B1, B7; STBB B2, B7; RSBB B3, B7"_s},
        {u"STBB B2, B7; MBBB B1, B7"_s, 1},
        {u"JPBA B3; STBB B2, B7; LPAA; MBBB B1, B7"_s, 2},
        {u"RSBB TRUE, B7; MBBB B1, B7"_s}, // a sheet may begin with all outputs off
        {u"MBBB B1, B7; TGBB B2, B7; MBBB B7, B8"_s},
        {u"MBBB B1, B7; ORBBB B2, B7, B7"_s},
        {u"MBBB B1, B7 + ORBBB BIT, B2, B7"_s}, // which gets what the first one has given
        {u"MBBB B1, B7; LLBM TRUE, RUTINA; MBBB B2, B7"_s},
        {u"WHKF 2, F5; MBBB B1, B7; WHBA B2; MBBB B3, B7; WHAA"_s},
        {u"MBBB B1, B7; RTBFKB B3, F1, 9, B7"_s},
        {u"MBBB B1, B7"_s, 1, u"MBBB B2, B7"_s},
        {u"MBBB B1, B7"_s, 0, u"JPBA B3; MBBB B2, B7; LPAA"_s},
        {u"MBBB B1, B7"_s, 0, u"MBBB B7, B8; MBBB B2, B7"_s},
        // What a slower group gives lasts until the next turn of the faster one.
        {u"MBBB B1, B7"_s, 2, u"MBBB B2, B7"_s, normal, slow},
        {u"MBBB B1, B7"_s, 2, u"STBB B2, B7"_s, normal, slow},
        {u"STBB B1, B7"_s, 0, u"MBBB B2, B7"_s, normal, slow},
        {u"ORBBB B7, B1, B7"_s, 0, u"MBBB B2, B7"_s, normal, slow}, // which adds to that
        {u"STBB B1, B7"_s, 2, u"MBBB B2, B7"_s, normal, segment::fastTask(0)},
        {u"MBBB B1, B7"_s, 0, u"STBB B2, B7"_s, normal, segment::fastTask(0)},
        {u"MBBB B1, B3; MBBB B2, B3"_s}, // no pin: it may be for something else in between
    };
    for (const auto &[task, lost, nextTask, segment, nextSegment] : cases) {
        SCOPED_TRACE(task + u" | "_s + nextTask);
        Firmware firmware;
        firmware.draw(drawingOf(task), segment);
        if (!nextTask.isEmpty())
            firmware.draw(drawingOf(nextTask), nextSegment);
        firmware.draw(drawingOf(u"MKKF 1, F2"_s), segment::routines);
        Sistema61 &sistema = firmware.sistema;
        for (const int entry : {0, 1})
            sistema.Interfaz(cell::firstFastTask.cell + entry, row::fastTasks, u"TAREA"_s);
        ASSERT_EQ(firmware.compile(), u"");

        sistema.set(inPairs(cell::portSuffixes, 0), u"A"_s);
        sistema.set(inRows(cell::portBits, 0), u"0_A0,1_A1"_s);
        sistema.Interfaz(group::frequency, row::fastGroup, u"1000"_s);
        sistema.Interfaz(group::frequency, row::normalGroup, u"100"_s);
        sistema.Interfaz(group::frequency, row::slowGroup, u"10"_s);
        sistema.Interfaz(group::ports, row::normalGroup, QString::number(1 << portCount));
        sistema.Interfaz(0, row::outputs, u"B7"_s);
        sistema.Interfaz(1, row::outputs, u"B8"_s);
        const QList<BuildRemark> found = findLostOutput(firmware.bench.workbench.build);
        EXPECT_EQ(found.value(0).row, lost);
    }
}
