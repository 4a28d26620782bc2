#include "libraries/firmware.h"
#include "model/program/segments.h"
#include "workbench/parted_variables.h"
#include "workbench/repeated_lines.h"
#include "workbench/shared_names.h"

#include <gtest/gtest.h>

namespace {

/// What the user hears when the blocks of a sheet come once more, to this or another one.
QString toldOfSecond(Firmware &firmware, const QString &blocks, int own, int brought) {
    const Sistema61 &sistema = firmware.sistema;
    const Programa61 &programa = firmware.programa;
    const int before = own == brought ? programa.Mapa(Programa61::RowCount, own) : 0;
    firmware.draw(drawingOf(blocks), brought);
    QList<int> kept = allRowsOf(programa), added;
    for (int row = programa.Mapa(Programa61::FirstRow, brought) + before;
         row <= programa.Mapa(Programa61::LastRow, brought); ++row) {
        kept.removeOne(row);
        added += row;
    }
    return textOnRepeatedLines(firmware.bench.workbench, {sistema, programa, kept, {}},
                               {sistema, programa, added, {}});
}

/// The user hears of lines that work twice wherever that gives another result. It may be a few
/// more, but none that just give the same again.
TEST(RepeatedLines, AreToldWhereASecondRunGivesAnotherResult) {
    for (const auto &[blocks, isTold] : {std::pair(u"TGBB B1, B2"_s, true),
                                         {u"STBB B1, B2"_s, false},
                                         {u"QTBB B1, B2"_s, false},
                                         {u"MBBB B1, B2"_s, false},
                                         {u"MBBB B1, B2; MBBB B2, B3"_s, false},
                                         {u"STBB B1, B2; RSBB B4, B2; MBBB B2, B3"_s, false},
                                         {u"MBBB B2, B3; STBB B1, B2"_s, true},
                                         {u"ORBBB B1, B2, B2"_s, true},
                                         {u"XRBBB B1, B2, B2"_s, true},
                                         {u"FLBBB B1, B2, B3"_s, true},
                                         {u"ADFKF F1, 1, F1"_s, true},
                                         {u"ADFKF F1, 1, F2"_s, false},
                                         {u"MKKF 5, F1; ADFKF F1, 1, F1"_s, false},
                                         {u"MKBKF B5, 5, F1; ADFKF F1, 1, F1"_s, true},
                                         {u"ADFKF F1, 1, F1; MKKF 5, F2"_s, true},
                                         {u"EQFKB F1, 3, B2; MKBKF B2, 0, F1"_s, true},
                                         {u"SLBF B1, F1"_s, true},
                                         {u"MLKF 1, F1"_s, true},
                                         {u"CHFF F1, F2"_s, true},
                                         {u"RTFKB F1, 10, B3"_s, true},
                                         {u"LLBM B1, RUTINA"_s, true},
                                         {u"JPBA B1; ADFKF F1, 1, F1; LPAA"_s, true},
                                         {u"JPBA B1; STBB TRUE, B2; LPAA"_s, false},
                                         {u"~ADFKF F1, 1, F1"_s, false}}) {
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
        EXPECT_EQ(!toldOfSecond(firmware, blocks, sheet, sheet).isEmpty(), isTold);
        EXPECT_TRUE(isTold || results() == once);
    }
}

/// The user is to delete all of them, or the rest of a count goes on working twice.
TEST(RepeatedLines, AreToldByAllThatTheyChangeWhereTheyWorkTogether) {
    constexpr int task = 1, state = segment::firstState(0), module = segment::module(0);
    const QString count = u"ADFKF F1, 1, F1"_s;
    for (const auto &[blocks, own, brought, names] :
         {std::tuple(u"ADBFKF B1, F1, 1, F1; EQFKB F1, 10, B2; MKBKF B2, 0, F1; MBBB B4, B5"_s,
                     task, task, u"B2, B5, F1"_s),
          {u"SEMA [PUERTA]"_s, task, segment::normalTasks, u"[PUERTA]"_s},
          {u"ADBWDW B1, [TIM2_CANAL0H], 50, [TIM2_CANAL0H]"_s, task, task, u"[TIM2_CANAL0H]"_s},
          {u"JPBA [COMFLAG]; STBB TRUE, B2; RSBB TRUE, [COMFLAG]; LPAA"_s, task, task, QString()},
          {count, state, state, u"F1"_s},
          {count, state, state + 1, QString()},
          {count, state, segment::firstState(1), u"F1"_s},
          {count, state, task, u"F1"_s},
          {count, segment::routines, task, u"F1"_s},
          {count, segment::routines, module, QString()}}) {
        SCOPED_TRACE(u"%1 in %2 and %3"_s.arg(blocks).arg(own).arg(brought));
        Firmware firmware;
        firmware.draw(drawingOf(blocks), own);
        const QString told = toldOfSecond(firmware, blocks, own, brought);
        EXPECT_EQ(told.section(u'\n', 1).section(u" en "_s, 0, 0), names);
    }
}

/// The start would win over the stop that the program has behind it.
TEST(RepeatedLines, AreToldWhereTheyUndoWhatOtherLinesDo) {
    for (const auto &[stop, told] :
         {std::pair(u"RSBB B3, B2"_s, u"B2"_s), {u"RSBB B3, B4"_s, {}}}) {
        Firmware firmware;
        constexpr int sheet = 1;
        const QString start = u"STBB B1, B2"_s;
        firmware.draw(drawingOf(start + u"; "_s + stop), sheet);
        const QString text = toldOfSecond(firmware, start, sheet, sheet);
        EXPECT_EQ(text.section(u'\n', 1).section(u" en "_s, 0, 0), told);
    }
}

} // namespace
