#include "build/remarks/finders.h"
#include "libraries/firmware.h"

/// A variable or a flag that nothing writes stays 0. By its address, others may write to it.
TEST(UnwrittenVariables, AreToldWhereNobodyGoesByAnAddress) {
    const QString reads = u"GTFKB F5, 5, B1"_s;
    const struct {
        QString blocks;
        bool isTold;
        QString assembly = {}, serialCommands = {};
    } cases[] = {
        {reads, true},
        {reads + u"; MKKF 7, F5"_s, false},
        {reads + u"; MKDW F4, W1; MKKf 7, W1"_s, false},
        {reads + u"; MKDW F4, W1; MVfF W1, F6"_s, true}, // which only reads there
        {u"MKKF 1, F1; SCFA F1; ~MVFF F2, F5; MVFF F1, ITEM; LPAA; "_s + reads, false},
        {u"GTWDB F4, 5, B1"_s, true}, // a word of two variables
        {u"GTWDB F4, 5, B1; MKKF 7, F5"_s, false},
        {u"GTWDB F4, 5, B1; MKKF 7, F6"_s, true},
        {u"MBBB B5, B1"_s, true},
        {u"MBBB B5, B1; MBBB B2, B5; MBBB B5, B2"_s, false},
        {reads, true, u"LEE:\tSTA\t[<:F4>]\r\n\tRTS"_s},
        {reads, false, u"LEE:\tLDHX\t#[<:F4>]\r\n\tSTA\t1,X\r\n\tRTS"_s},
        {reads, true, {}, u"1"_s},  // a master reads
        {reads, false, {}, u"3"_s}, // and writes
    };
    for (const auto &[blocks, isTold, assembly, serialCommands] : cases) {
        SCOPED_TRACE(blocks + assembly + serialCommands);
        Firmware firmware;
        firmware.draw(drawingOf(blocks));
        firmware.programa.Rutinas = assembly;
        ASSERT_EQ(firmware.compile(), u"");
        firmware.sistema.Interfaz(group::serialPort, row::normalGroup, u"3"_s);
        firmware.sistema.set(cell::serialCommands, serialCommands);
        EXPECT_EQ(!findUnchosenOperand(firmware.bench.workbench.build).isEmpty(), isTold);
    }
}
