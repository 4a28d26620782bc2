#include "build/codegen/task_effects.h"
#include "libraries/firmware.h"
#include "model/program/segments.h"

#include <gtest/gtest.h>

/// Whether it matters which of them runs first.
TEST(TaskEffects, LinkTasksThatUseOnePlaceByOtherNames) {
    const struct {
        QString one, other;
        bool areLinked = true;
    } cases[] = {
        {u"MKKF 0, [SALIDA_A]"_s, u"STBB B1, MOTOR"_s},
        {u"MVFF [SALIDA_A], F1"_s, u"STBB B1, MOTOR"_s},
        {u"MKKF 0, [PUERTO_A]"_s, u"STBB B1, MOTOR"_s},
        {u"MKKF 0, [SALIDA_A]"_s, u"STBB B1, BOMBA"_s, false},
        {u"MKDW 0, [SALIDA_A]"_s, u"STBB B1, BOMBA"_s},
        {u"MKKF 0, FLAGS"_s, u"STBB B1, B2"_s},
        {u"STBB B1, B2"_s, u"STBB B1, B3"_s, false},
        {u"VSBO B1, [00]"_s, u"VSBO B2, [01]"_s},
        {u"WRFKM F1, 4, FIJO"_s, u"MQWKW FIJO, 4, A1"_s},
        {u"MEFXF F1, [[ESPEJO]], F2"_s, u"MVFF F3, F4"_s},
        {u"LLBM B1, RUTINA"_s, u"LLBM B2, RUTINA"_s, false},
    };
    for (const auto &[one, other, areLinked] : cases) {
        SCOPED_TRACE(one + u" | "_s + other);
        Firmware firmware;
        Sistema61 &sistema = firmware.sistema;
        sistema.set(cell::outputPrefix, u"SALIDA"_s);
        const QStringList letters{u"A"_s, u"B"_s}, pins{u"MOTOR"_s, u"BOMBA"_s};
        for (int port = 0; port < letters.size(); ++port) {
            sistema.set(inPairs(cell::portSuffixes, port), letters[port]);
            sistema.set(inRows(cell::portBits, port), u"0_%10"_s.arg(letters[port]));
            sistema.Interfaz(port, row::outputs, pins[port]);
        }
        firmware.draw(drawingOf(one), segment::normalTasks);
        firmware.draw(drawingOf(other), segment::normalTasks + 1);
        const TaskEffects effects(sistema, firmware.programa);
        EXPECT_EQ(effects.areLinked(blocksIn(firmware.programa, segment::normalTasks),
                                    blocksIn(firmware.programa, segment::normalTasks + 1)),
                  areLinked);
    }
}
