#include "chip/parts/probe.h"
#include "chip/parts/serial_line.h"
#include "libraries/chip_program.h"

#include <cmath>

namespace {

/// A word that goes from 00FF to 0100 and back, turn by turn.
struct TracedProgram : ChipProgram {
    TracedProgram() {
        variable(u"CAMBIA"_s, 2);
        variable(u"OTRA"_s);
        set({{{group::tracing, row::fastGroup}, u"1"_s},
             {cell::tracePin, u"B3"_s},
             {cell::firstTraced, u"CAMBIA"_s},
             {cell::lastTraced, u"CAMBIA"_s}});
    }
};

} // namespace

TEST(TraceStream, KeepsItsPaceAndItsWordsWhateverTheTasksDo) {
    TracedProgram program;
    program.add(segment::normalTasks, QList<TestBlock>(100, increment(u"OTRA"_s)));
    TestChip chip = program.chip();
    chip.runTo(u"LAZO_"_s);
    gp32::Pin unused(chip.circuit(), u"unused"_s);
    gp32::SerialLine line(chip.pin("B3"), unused, 1000);
    const gp32::Probe probe(chip.pin("B3"));
    chip.run(500us);
    for (int turn = 0; turn < 700; ++turn) {
        const bool high = turn / 7 % 2;
        chip.write(u"DAT00_"_s, {high, high ? 0 : 0xFF});
        chip.run(1ms);
    }

    const QByteArray frames = line.received();
    ASSERT_GT(frames.size(), 40);
    for (qsizetype at = 2; at + 1 < frames.size(); at += 2)
        EXPECT_TRUE(frames.mid(at, 2).toHex() == "00ff" || frames.mid(at, 2).toHex() == "0100");
    for (const bool level : {false, true})
        for (const double pulse : probe.pulses(level))
            EXPECT_NEAR(pulse * 1000, std::round(pulse * 1000), 0.02);
}

TEST(TraceStream, HasTheLengthThatWasChosenLast) {
    TracedProgram program;
    program.build();
    program.sistema.set(cell::lastTraced, u"OTRA"_s);
    const TestChip chip = program.chip();
    EXPECT_EQ(chip.address(u"FINRAM_"_s) - chip.address(u"TRZTRAMA_"_s), 3);
}

TEST(TraceStream, BeginsAtTheLevelsOfAPortThatHasNamedOnlyAnEdge) {
    TracedProgram program;
    program.set({{{0, row::inputFalls}, u"PIEZA"_s},
                 {{group::inputPorts, row::normalGroup}, u"A"_s},
                 {cell::firstTraced, u"[ENTRADA_N_A]"_s}});
    const TestChip chip = program.chip();
    EXPECT_EQ(chip.address(u"FINRAM_"_s) - chip.address(u"TRZTRAMA_"_s),
              chip.address(u"DAT00_"_s) + 2 - chip.address(u"ENTNA_"_s));
}

TEST(TraceStream, NeedsAPinAndAVariable) {
    for (const auto &[place, text] :
         {std::pair(cell::tracePin, u""_s), std::pair(cell::firstTraced, u""_s),
          std::pair(cell::firstTraced, u"NINGUNA"_s)}) {
        TracedProgram program;
        program.sistema.set(place, text);
        EXPECT_TRUE(program.build().startsWith(u"ERROR: FALTA ASIGNAR"_s)) << text;
    }
}
