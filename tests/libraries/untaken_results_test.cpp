#include "build/remarks/finders.h"
#include "libraries/firmware.h"

/// The alarm of an oven whose lamp was deleted.
TEST(UntakenResults, AreToldUnlessSomebodyGoesOnWithThem) {
    const QString delay = u"NDBKTFB B1, 5, 1CLOCK, F1, [[ BIT ]]"_s;
    for (const auto &[blocks, isTold] :
         {std::pair(u"GTFKB F1, 5, [[ BIT ]]"_s, true),
          {u"GTFKB F1, 5, B1"_s, false},
          {u"GTFKB F1, 5, [[ BIT ]]; MBBB [[ BIT ]], B1"_s, false},
          {u"GTFKB F1, 5, [[ BIT ]]; MBBB [[B]], B1"_s, false},
          {u"GTFKB F1, 5, [[ BIT ]]; MBBB [_ACUMULA_BOOL_], B1"_s, false},
          {u"GTFKB F1, 5, [[ BIT ]]; JPBA [[ BIT ]]; STBB TRUE, B1; LPAA"_s, false},
          {u"ANBBB B1, B2, [[ BIT ]]; MBBB B3, B1"_s, true},
          {delay, true},
          {delay + u"; MVFF F1, F2"_s, false}}) { // which shows the time
        SCOPED_TRACE(blocks);
        Firmware firmware;
        firmware.draw(drawingOf(blocks));
        ASSERT_EQ(firmware.compile(), u"");
        EXPECT_EQ(!findUntakenResult(firmware.bench.workbench.build).isEmpty(), isTold);
    }
}

/// A module that compares, and answers by the bit of the last result.
TEST(UntakenResults, MayBeTheAnswerOfAModule) {
    for (const auto &[name, isTold] :
         {std::pair(u"ANB:ES_MAYOR"_s, false), {u"ANN:MIRA"_s, true}}) {
        Firmware firmware;
        firmware.sistema.set(moduleName(0), name);
        firmware.draw(drawingOf(u"MEFX F1, "_s + name.sliced(4)));
        firmware.draw(drawingOf(u"GTFKB F1, 5, [[ BIT ]]"_s), segment::module(0));
        ASSERT_EQ(firmware.compile(), u"");
        EXPECT_EQ(!findUntakenResult(firmware.bench.workbench.build).isEmpty(), isTold) << name;
    }
}
