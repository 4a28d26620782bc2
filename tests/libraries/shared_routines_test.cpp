#include "libraries/firmware.h"
#include "model/program/segments.h"
#include "project/block_meaning.h"
#include "workbench/parted_variables.h"
#include "workbench/shared_names.h"

#include <gtest/gtest.h>

/// Its stop button would stop another machine, be it only through a routine that both programs
/// have.
TEST(SharedNames, AreThoseOfCalledPartsWithOtherBlocks) {
    const QString calls = u"RSBB B1, B2; LLBM B3, PARADA"_s, stops = u"MBBB B1, B3"_s,
                  state = u"STBB B1, B4"_s;
    const struct {
        QString routine, second, state, told;
    } cases[] = {{calls, stops, state, {}},
                 {calls + u"; "_s + stops, stops, state, u"RUTINA"_s},
                 {calls, u"MBBB B1, B4"_s, state, u"PARADA"_s},
                 {calls, stops, u"RSBB B1, B4"_s, u"PROCESO"_s},
                 {calls, stops, {}, u"PROCESO"_s}};
    const auto draw = [](Firmware &firmware, const QStringList &parts) {
        firmware.sistema.set(routineName(1), u"PARADA"_s);
        firmware.draw(drawingOf(u"LLBM B1, RUTINA; CEMM [PROCESO], E0"_s));
        constexpr int segments[] = {segment::routines, segment::routines + 1,
                                    segment::firstState(0)};
        for (int part = 0; part < parts.size(); ++part)
            if (!parts[part].isEmpty())
                firmware.draw(drawingOf(parts[part]), segments[part]);
    };
    for (const auto &[routine, second, theirState, told] : cases) {
        SCOPED_TRACE(told);
        Firmware firmware, other;
        draw(firmware, {calls, stops, state});
        draw(other, {routine, second, theirState});
        const Programa61 &programa = firmware.programa;
        const QList<int> rows = allRowsOf(programa);
        const QString text = textOnSharedNames(
            firmware.bench.workbench, {programa, rows.sliced(2), {}},
            {programa, rows.first(2), linesAsTexts(other.sistema, other.programa)});
        EXPECT_EQ(text.section(u'\n', 1), told);
    }
}
