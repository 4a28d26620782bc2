#include "build/remarks/finders.h"
#include "libraries/firmware.h"

#include <gtest/gtest.h>

/// A sequence that shall go on where it was after a power cut would begin anew.
TEST(UncountedStates, AreToldWhereTheirRegisterIsCopied) {
    const QString run = u"SEMA [PROCESO], SEL ESTADO; "_s,
                  copy = run + u"MVFF [ESTADO_PROCESO], F1"_s;
    for (const auto &[form, drawn, isTold] :
         {std::tuple(u"I"_s, copy, false),
          {u"R"_s, copy, true},
          {u"S"_s, copy, true},
          {u"C"_s, copy, true},
          {u"C"_s, copy + u"; EQFFB [ESTADO_PROCESO], F1, B1"_s, false},
          {u"C"_s, copy + u"; EQFKB F1, E1, B1"_s, false},
          {u"S"_s, copy + u"; EQFKB F1, E1, B1"_s, true},
          {u"S"_s, run + u"MVWW [ESTADO_PROCESO], W1; EQWWB [ESTADO_PROCESO], W1, B1"_s, false},
          {u"R"_s, run + u"EQFKB [ESTADO_PROCESO], E1, B1"_s, false},
          {u"R"_s, run + u"MVFF F2, F1"_s, false},
          {u"C"_s, run + u"MVBFF B1, [ESTADO_PROCESO], F1"_s, true},
          {u"C"_s, run + u"MKBKF B1, 2, [ESTADO_PROCESO]"_s, true},
          {u"C"_s, run + u"MKBKF B1, E2, [ESTADO_PROCESO]"_s, false},
          {u"I"_s, run + u"MKBKF B1, 2, [ESTADO_PROCESO]"_s, false}}) {
        SCOPED_TRACE(form + u' ' + drawn);
        Firmware firmware;
        firmware.sistema.set(cell::stateForms, form + u",I,I,I,I,I,I,I,"_s);
        firmware.draw(drawingOf(drawn));
        ASSERT_EQ(firmware.compile(), u"");
        EXPECT_EQ(!findUncountedState(firmware.bench.workbench.build).isEmpty(), isTold);
    }
}
