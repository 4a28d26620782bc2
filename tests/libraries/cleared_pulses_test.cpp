#include "build/remarks/finders.h"
#include "libraries/firmware.h"
#include "model/program/segments.h"

#include <gtest/gtest.h>

/// Two motors have one stop button, and the task of the first one clears its edge.
TEST(ClearedPulses, AreToldWhereOthersNeedThem) {
    const QString count = u"ADBFKF PULSA_N, F2, 1, F2"_s, clear = u"RSBB TRUE, PULSA_N"_s,
                  call = u"LLBM TRUE, RUTINA"_s, next = u"; "_s, end = u"; LPAA"_s,
                  rests = u"MKKF 0, F1"_s;
    const struct {
        QString task, nextTask;
        bool isTold;
        QString routine = u"MKKF 0, F1"_s, state = routine;
    } cases[] = {
        {u"JPBJ PULSA_N; ADFKF F1, 1, F1; LPAA"_s, count, true},
        {u"JPBA PULSA_N; "_s + clear + end, count, true},
        {u"QTBB PULSA_N, B1"_s, count, true},
        {u"JPBJ PULSA_N; "_s + count + end, rests, true},
        {clear, call, true, count},
        {u"JPBJ 1,CLOCK_; LPAA"_s, u"ADBFKF 1,CLOCK_, F2, 1, F2"_s, true},
        {u"SEMA [PROCESO], SEL ESTADO"_s, rests, true, rests,
         u"JPBJ [INICIO_PROCESO]; LPAA; ADBFKF [INICIO_PROCESO], F2, 1, F2"_s},
        {count + next + clear, rests, false},
        {u"RSBB PULSA_N, B1"_s, count, false},
        {u"JPBA B2; "_s + clear + end, count, false}, // only in a mode of its own
        {u"RSBB B2, PULSA_N"_s, count, false},
        {call + next + clear, call, false, count},
    };
    for (const auto &[task, nextTask, isTold, routine, state] : cases) {
        SCOPED_TRACE(task + u" | "_s + nextTask + routine + state);
        Firmware firmware;
        Sistema61 &sistema = firmware.sistema;
        sistema.set(cell::firstFastTask, u"UNA"_s);
        sistema.set(cell::secondFastTask, u"OTRA"_s);
        sistema.set(cell::fastTaskSlots, u"2"_s);
        firmware.draw(drawingOf(task));
        firmware.draw(drawingOf(nextTask), segment::fastTask(1));
        firmware.draw(drawingOf(routine), segment::routines);
        firmware.draw(drawingOf(state), segment::firstState(0));
        firmware.readSwitch();
        sistema.Interfaz(0, row::inputRises, u"PULSA"_s);
        RunningFirmware running(firmware);
        EXPECT_EQ(findClearedPulse(firmware.bench.workbench.build).size(), isTold);

        running.chip.write(u"FLANA_"_s, {1});
        constexpr int beginsAnew = 0x40;
        running.chip.write(u"ESTD0_"_s, {beginsAnew});
        running.scan(true);
        EXPECT_EQ(running[u"F2"_s] == 0, isTold);
    }
}
