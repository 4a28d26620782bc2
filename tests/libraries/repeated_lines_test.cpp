#include "libraries/firmware.h"
#include "model/program/segments.h"
#include "workbench/parted_variables.h"
#include "workbench/repeated_lines.h"
#include "workbench/shared_names.h"

#include <gtest/gtest.h>

namespace {

/// A line that two programs have in common works twice where one takes over the other's blocks. The
/// user hears of it just when that gives another result.
TEST(RepeatedLines, AreToldWhereASecondRunGivesAnotherResult) {
    for (const QString &blocks : {u"TGBB B1, B2"_s,
                                  u"STBB B1, B2"_s,
                                  u"QTBB B1, B2"_s,
                                  u"MBBB B1, B2"_s,
                                  u"ORBBB B1, B2, B2"_s,
                                  u"ORBBB B1, B2, BIT + ANBBB BIT, B4, B2"_s,
                                  u"XRBBB B1, B2, B2"_s,
                                  u"FLBBB B1, B2, B3"_s,
                                  u"ADFKF F1, 1, F1"_s,
                                  u"ADFKF F1, 1, F2"_s,
                                  u"MKKF 5, F1; ADFKF F1, 1, F1"_s,
                                  u"ADFKF F1, 1, F1; MKKF 5, F2"_s,
                                  u"SLBF B1, F1"_s,
                                  u"MLKF 1, F1"_s,
                                  u"CHFF F1, F2"_s,
                                  u"RTFKB F1, 10, B3"_s,
                                  u"ALFKF F1, 2, F1"_s,
                                  u"LLBM B1, RUTINA"_s,
                                  u"JPBA B1; ADFKF F1, 1, F1; LPAA"_s,
                                  u"JPBA B1; STBB TRUE, B2; LPAA"_s,
                                  u"~ADFKF F1, 1, F1"_s}) {
        SCOPED_TRACE(blocks);
        Firmware firmware;
        const auto results = [&firmware] {
            RunningFirmware running(firmware);
            for (const auto &[name, value] :
                 {std::pair(u"B1"_s, 1), {u"B4"_s, 1}, {u"F1"_s, 3}, {u"F2"_s, 20}})
                running.set(name, value);
            running.scan();
            QList<int> values;
            for (const QString &name : {u"FLAGS"_s, u"F1"_s, u"F2"_s, u"F3"_s})
                values += running[name];
            return values;
        };
        constexpr int sheet = 1;
        firmware.draw(drawingOf(u"ADFKF F3, 1, F3"_s), segment::routines);
        firmware.draw(drawingOf(blocks), sheet);
        const QList<int> once = results();
        const int lastOwn = firmware.programa.Mapa(Programa61::LastRow, sheet);
        firmware.draw(drawingOf(blocks), sheet);
        const bool matters = results() != once;
        const QList<int> rows = allRowsOf(firmware.programa);
        if (matters)
            firmware.bench.prompts.reply(Prompts::Answer::Ok);
        tellRepeatedLines(firmware.bench.workbench, {firmware.programa, rows.first(lastOwn), {}},
                          {firmware.programa, rows.sliced(lastOwn), {}});
        EXPECT_EQ(!firmware.bench.prompts.asked.isEmpty(), matters);
    }
}

} // namespace
