#include "build/remarks/finders.h"
#include "chip/parts/button.h"
#include "chip/parts/probe.h"
#include "libraries/firmware.h"
#include "libraries/hmi/hmi_program.h"
#include "model/program/segments.h"

#include <gmock/gmock.h>

namespace {

bool tellsOfEdge(const BuildContext &build) {
    return !findMisreadEdge(build).isEmpty() || !findEndlessDelay(build).isEmpty();
}

} // namespace

/// A sequence of a faster group that goes from state to state by one button would go through them
/// all while the edge lasts. A delay would wait for ever.
TEST(MisreadEdges, AreTold) {
    const struct {
        QString first, second;
        bool isTold;
    } cases[] = {
        {u"CEBMM PULSA_N, [PROCESO], E1"_s, u"CEBMM PULSA_N, [PROCESO], E0"_s, true},
        {u"CEBMM PULSA_N, [PROCESO], E1"_s, u"CEBMM B1, [PROCESO], E0"_s, false},
        {u"CEBMM B1, [PROCESO], E1"_s, u"CEBMM PULSA_N, [PROCESO], E0"_s, false},
        {u"NDBKTFB PULSA_N, 3, 1,CLOCK_, F1, B2"_s, u"MBBB B1, B3"_s, true},
        {u"FLBBB B1, B4, B5; NDBKTFB B5, 3, 1,CLOCK_, F1, B2"_s, u"MBBB B1, B3"_s,
         false}, // the state may leave by it, and then it stays
        {u"FLBBB B1, B4, B5; NDBKTFB B5, 3, 1,CLOCK_, F1, B2"_s, u"STBB B1, B5"_s, false},
        {u"FLCBB B1, B4, BIT + NDBKTFB BIT, 3, 1,CLOCK_, F1, B2"_s, u"MBBB B1, B3"_s, true},
        {u"ANCBB PULSA_N, B1, B5; NDBKTFB B5, 3, 1,CLOCK_, F1, B2"_s, u"MBBB B1, B3"_s,
         false}, // nobody has pulsed for a while
        {u"PLBKTFB PULSA_N, 3, 1,CLOCK_, F1, B2"_s, u"MBBB B1, B3"_s, true},
        {u"PLBKTFB B1, 3, 1,CLOCK_, F1, B2"_s, u"MBBB B1, B3"_s, false},
        {u"NDBKTFB B1, 3, 1,CLOCK_, F1, B2"_s, u"MBBB B1, B3"_s, false}};
    for (const auto &[first, second, isTold] : cases) {
        SCOPED_TRACE(first + u" | "_s + second);
        Firmware firmware;
        Sistema61 &sistema = firmware.sistema;
        constexpr int lastFlag = 8;
        sistema.Interfaz(lastFlag, row::flags, u"PULSA_N"_s);
        firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
        firmware.draw(drawingOf(first), segment::firstState(0));
        firmware.draw(drawingOf(second), segment::firstState(0) + 1);
        ASSERT_EQ(firmware.compile(), u"");

        firmware.readSwitch();
        sistema.Interfaz(0, row::inputRises, u"PULSA"_s);
        EXPECT_EQ(tellsOfEdge(firmware.bench.workbench.build), isTold);
    }
}

/// A fast task finds the edge in all its turns of one turn of the normal group.
TEST(MisreadEdges, AreToldWhereAFasterTaskCountsThemAgain) {
    const QString count = u"ADFKF F1, 1, F1"_s, once = u"JPBA PULSA_N; "_s, end = u"; LPAA"_s;
    const struct {
        QString task;
        bool isTold;
        QString routine = {};
    } cases[] = {
        {u"ADBFKF PULSA_N, F1, 1, F1"_s, true},
        {once + count + end, true},
        {once + u"MKKF 0, F1; "_s + count + end, false},
        {once + u"JPCA B1; "_s + count + u"; STBB TRUE, B1; LPAA"_s + end, false},
        {u"MKBKF PULSA_N, 1, F2; "_s + once + u"ADFFF F1, F2, F1"_s + end, true},
        {u"MKCKF B1, 1, F2; STBB TRUE, B1; "_s + once + u"ADFFF F1, F2, F1; MKKF 0, F2"_s + end,
         false},
        {u"ANBCB PULSA_N, B2, BIT + ADBFKF BIT, F1, 1, F1"_s, true},
        {u"ANBCB PULSA_N, B1, BIT + ADBFKF BIT, F1, 1, F1; MBBB PULSA_N, B1"_s, false},
        {u"FLBBB PULSA_N, B1, BIT + JPBA BIT; "_s + count + end, false},
        {u"MBBB PULSA_N, B1; JPBA B1; "_s + count + end, true},
        {u"LLBM PULSA_N, RUTINA"_s, true, count},
        {u"LLBM PULSA_N, RUTINA"_s, false, u"MKKF 0, F1; "_s + count},
        {u"LLBM TRUE, RUTINA"_s, true, once + count + end},
    };
    for (const auto &[task, isTold, routine] : cases) {
        SCOPED_TRACE(task + u" | "_s + routine);
        Firmware firmware;
        constexpr int lastFlag = 8;
        firmware.sistema.Interfaz(lastFlag, row::flags, u"PULSA_N"_s);
        firmware.draw(drawingOf(task));
        if (!routine.isEmpty())
            firmware.draw(drawingOf(routine), segment::routines);
        RunningFirmware running(firmware);
        running.set(u"FLAGS"_s, 1 << (lastFlag - 1));
        for (int turn = 0; turn < 10; ++turn)
            running.scan();
        EXPECT_EQ(running[u"F1"_s], isTold ? 10 : 1);

        firmware.readSwitch();
        firmware.sistema.Interfaz(0, row::inputRises, u"PULSA"_s);
        EXPECT_EQ(!findMisreadEdge(firmware.bench.workbench.build).isEmpty(), isTold);
    }
}

/// The end of a state lasts from the change until the normal group runs the next one.
TEST(MisreadEdges, AreSeenByTheSlowTaskThatChangesTheState) {
    for (const bool isAbove : {true, false}) {
        HmiProgram program({});
        program.set(
            {{{group::frequency, row::slowGroup}, u"10"_s}, {sequenceNameCell(0), u"CICLO"_s}});
        for (const int state : {0, 1})
            program.sistema.Interface(state, 0, u"E%1"_s.arg(state));
        const QString change = u"CEMM [CICLO], E1"_s, count = u"ADBFKF [FINAL_CICLO], G, 1, G"_s;
        program.draw(u"SEMA [CICLO]"_s);
        program.draw(isAbove ? change + u"; "_s + count : count + u"; "_s + change,
                     segment::slowTasks);
        TestChip chip = program.chip();
        chip.run(1s);
        EXPECT_NEAR(chip.byte(program.label(u"G"_s)), isAbove ? 10 : 0, 1);
        EXPECT_EQ(findMisreadEdge(program.bench.workbench.build).isEmpty(), isAbove);
    }
}

/// The tick of a clock and the end of a count, kept in a flag, last one turn of the normal group.
TEST(MisreadEdges, AreToldOfPulsesThatComeAgain) {
    const TestBlock keepsTick = copyBit(u"[1 SEG.]"_s, u"B0"_s),
                    counts{u"RTBFKBNN_"_s,
                           {u"BH [1 SEG.]"_s, u"FE F"_s, u"KE 2"_s, u"BS B0"_s},
                           8,
                           u"HY___"_s};
    const struct {
        TestBlock pulse;
        QString bit;
        bool isFast;
        int counted; ///< in five seconds
    } cases[] = {
        {keepsTick, u"B0"_s, true, 50},      {keepsTick, u"B0"_s, false, 5},
        {keepsTick, u"[1 SEG.]"_s, true, 5}, {counts, u"B0"_s, true, 20},
        {counts, u"B0"_s, false, 2},
    };
    for (const auto &[pulse, bit, isFast, counted] : cases) {
        SCOPED_TRACE(pulse.instruction + bit + QString::number(counted));
        HmiProgram program({});
        const TestBlock count = countWhile(bit, u"G"_s);
        if (isFast)
            program.add(segment::fastTask(0), {count});
        program.add(segment::normalTasks, isFast ? QList{pulse} : QList{pulse, count});
        TestChip chip = program.chip();
        chip.run(5500ms);
        EXPECT_EQ(chip.byte(program.label(u"G"_s)), counted);
        EXPECT_EQ(!findMisreadEdge(program.bench.workbench.build).isEmpty(), counted > 5);
    }
}

/// A task sees one tick in a turn, of a clock or of a pulse, however many there were.
TEST(MisreadEdges, AreToldWhereTicksComeTooFast) {
    const std::pair<QString, bool> cases[] = {{u"[1/10 SEG.]"_s, true},
                                              {u"[1 SEG.]"_s, false},
                                              {u"[TICK_0.2SEG]"_s, true},
                                              {u"[TICK_0.4SEG]"_s, false}};
    for (const auto &[tick, isTold] : cases) {
        HmiProgram program({});
        program.set({{{group::frequency, row::slowGroup}, u"4"_s}});
        program.add(segment::slowTasks, {countWhile(tick, u"G"_s)});
        EXPECT_EQ(program.build(), u"Compilacion Exitosa");
        EXPECT_EQ(!findMisreadEdge(program.bench.workbench.build).isEmpty(), isTold) << tick;
    }
}

/// What the fast task copies from an edge of the normal group lasts as long as that does.
TEST(MisreadEdges, LastAsLongInTheCopyOfAFasterTask) {
    for (const auto &[counting, counted] : {std::pair(segment::normalTasks, 5),
                                            {segment::slowTasks, 0},
                                            {segment::fastTask(1), 50}}) {
        HmiProgram program({});
        program.set({{{group::inputPorts, row::normalGroup}, u"A"_s},
                     {{group::frequency, row::slowGroup}, u"10"_s},
                     {{0, row::inputRises}, u"PULSA"_s},
                     {{0, row::pinNatures}, u"1 ENTRA PULL"_s},
                     {cell::firstFastTask, u"COPIAR"_s},
                     {cell::secondFastTask, u"CONTAR"_s},
                     {{0, row::slowTasks}, u"LENTA"_s}});
        program.add(segment::fastTask(0), {copyBit(u"PULSA_N"_s, u"B0"_s)});
        program.add(counting, {countWhile(u"B0"_s, u"G"_s)});
        TestChip chip = program.chip();
        gp32::Button button(chip.pin("A0"));
        for (int press = 0; press < 5; ++press) {
            chip.run(53ms);
            button.pressFor(50ms);
            chip.run(50ms);
        }
        chip.run(53ms);
        EXPECT_EQ(chip.byte(program.label(u"G"_s)), counted);
        EXPECT_EQ(findMisreadEdge(program.bench.workbench.build).isEmpty(), counted == 5);
    }
}

/// So it is with a key: a slower task misses the flag that tells of it, and a delay waits for ever.
TEST(MisreadEdges, MayBeThoseOfKeys) {
    const QString code = u"EQFKB F, 2, B0"_s, count = u"ADBFKF B0, G, 1, G"_s,
                  wait = u"NDBKTFB B0, 3, 2,CLOCK_, T, B1; ADBFKF B1, G, 1, G"_s;
    const struct {
        QString finds, blocks;
        int task, counted;
    } cases[] = {
        {code, count, segment::normalTasks, 1},
        {code, count, segment::slowTasks, 0},
        {code, wait, segment::normalTasks, 0},
        {u"LTFKB F, 10, B0"_s, count, segment::slowTasks, 0},
        {u"ABFKB COPIA, 4, B0"_s, count, segment::slowTasks, 0},
        {u"MBBB TECLA_2, B0"_s, wait, segment::normalTasks, 0},
    };
    for (const auto &[finds, blocks, task, counted] : cases) {
        SCOPED_TRACE(finds + u" | "_s + blocks + QString::number(task));
        HmiProgram program(wired::matrix
                           + u"10,41= 10,42=1 13,44=F 4,44=COPIA 9,27=COPIA 12,27=TECLA_2"_s);
        program.set(
            {{{group::frequency, row::slowGroup}, u"10"_s}, {{0, row::slowTasks}, u"LENTA"_s}});
        const bool isSlow = task == segment::slowTasks;
        program.draw(isSlow ? finds : finds + u"; "_s + blocks);
        if (isSlow)
            program.draw(blocks, task);
        TestChip chip = program.chip();
        gp32::Keys keys = wired::matrixOn(chip);
        chip.run(100ms);
        tap(chip, keys, 2);
        EXPECT_EQ(chip.byte(program.label(u"G"_s)), counted);
        EXPECT_EQ(tellsOfEdge(program.bench.workbench.build), counted == 0);
    }
}

/// A keypad that was taken away leaves its variables to others, as the code that a port receives.
TEST(MisreadEdges, AreNotThoseOfAKeypadThatIsGone) {
    for (const auto &[group, isTold] : {std::pair(u"10,42=1"_s, true), {u"10,42="_s, false}}) {
        HmiProgram program(wired::matrix + u"10,41= 13,44=F "_s + group);
        program.draw(u"EQFKB F, 2, BIT + NDBKTFB BIT, 3, 2,CLOCK_, T, B1"_s);
        program.chip();
        EXPECT_EQ(tellsOfEdge(program.bench.workbench.build), isTold);
    }
}

/// A valve on a port that the normal group writes never opens by a pulse of the fast one.
TEST(MisreadEdges, AreToldWhereTheirPinChangesTooSlowly) {
    const QString pulses = u"PLBKTFB TRUE, 3, 1,CLOCK_, F, VALVULA"_s;
    const struct {
        QString blocks;
        int task, writer;
        bool isTold;
    } cases[] = {
        {pulses, segment::fastTask(0), row::normalGroup, true},
        {pulses, segment::fastTask(0), row::fastGroup, false},
        {pulses, segment::normalTasks, row::normalGroup, false},
        {u"TGBB TRUE, VALVULA"_s, segment::fastTask(0), row::normalGroup, true},
    };
    for (const auto &[blocks, task, writer, isTold] : cases) {
        SCOPED_TRACE(blocks + QString::number(task));
        HmiProgram program({});
        program.set({{{group::outputPorts, row::fastGroup}, {}},
                     {{group::outputPorts, writer}, u"B"_s},
                     {{pinCell::b0, row::outputs}, u"VALVULA"_s}});
        program.draw(blocks, task);
        TestChip chip = program.chip();
        const gp32::Probe valve(chip.pin("B0"));
        chip.run(3s);
        EXPECT_EQ(valve.rises() < 3, isTold);
        const QList<BuildRemark> remarks = findMisreadEdge(program.bench.workbench.build);
        EXPECT_EQ(!remarks.isEmpty(), isTold) << remarks.value(0).text;
    }
}

/// What a task writes from an edge lasts one turn, too.
TEST(MisreadEdges, AreToldWhenAFlagHasThem) {
    for (const auto &[drawn, isTold] :
         {std::pair(u"FLBBB B1, B4, B5; NDBKTFB B5, 3, 1,CLOCK_, F1, B2"_s, true),
          {u"FLBBB B1, B4, B5; STBB B3, B5; NDBKTFB B5, 3, 1,CLOCK_, F1, B2"_s, false},
          {u"JPBA B3; FLBBB B1, B4, B5; LPAA; NDBKTFB B5, 3, 1,CLOCK_, F1, B2"_s, false},
          {u"MBBB 1,CLOCK_, B5; JPBA B5; NDBKTFB B3, 3, 1,CLOCK_, F1, B2; LPAA"_s, false}}) {
        Firmware firmware;
        firmware.draw(drawingOf(drawn));
        ASSERT_EQ(firmware.compile(), u"");
        EXPECT_EQ(tellsOfEdge(firmware.bench.workbench.build), isTold) << drawn;
    }
}

/// A valve that a button opens, B1, and a timer of states closes: it begins anew in every turn.
TEST(EndlessDelays, AreToldOfWhatWouldSwitchOffItsOwnBeginning) {
    for (
        const auto &[drawn, isTold] :
        {std::pair(u"STBB B3, B1; SDBKTFB B1, 3, 1,CLOCK_, F1, BIT + RSBB BIT, B1"_s, true),
         {u"STBB B3, B1; SDBKTFB B1, 3, 1,CLOCK_, F1, B2; RSBB B2, B1"_s, true},
         {u"FLBBB B3, B4, BIT + STBB BIT, B1; SDBKTFB B1, 3, 1,CLOCK_, F1, B2; RSBB B2, B1; RSBB B5, B1"_s,
          true},
         {u"FLBBB B3, B4, B2; JPBA B2; NRBKTFB B2, 3, 1,CLOCK_, F1, B1; LPAA"_s, true},
         {u"STBB B3, B1; NDBKTFB B1, 3, 1,CLOCK_, F1, BIT + RSBB BIT, B1"_s, false},
         {u"STBB B3, B1; SDBKTFB B3, 3, 1,CLOCK_, F1, BIT + RSBB BIT, B1"_s, false}}) {
        SCOPED_TRACE(drawn);
        Firmware firmware;
        firmware.draw(drawingOf(drawn));
        RunningFirmware running(firmware);
        running.set(u"B3"_s, 1);
        running.scan(true);
        running.set(u"B3"_s, 0);
        for (int turn = 0; turn < 9; ++turn)
            running.scan(true);
        EXPECT_EQ(running[u"B1"_s], isTold);
        EXPECT_EQ(!findEndlessDelay(firmware.bench.workbench.build).isEmpty(), isTold);
    }
}

/// A flag that nobody switches off would start the pump again by itself in each cycle, and a timer
/// of states when the chip starts.
TEST(EndlessDelays, AdviseWhatWaitsForTheButton) {
    const QString edge = u"FLBBB B1, B4, B5"_s, wait = u"KTFB TRUE, 3, 1,CLOCK_, F1, B2"_s;
    const struct {
        QString task, state, advice;
    } cases[] = {
        {edge + u"; JPBA B5; NDB"_s + wait + u"; LPAA"_s,
         {},
         u"Para Parar, Desactive Esa Bandera"_s},
        {edge + u"; JPBA B5; FDB"_s + wait + u"; LPAA"_s, {}, u"con Esa Condición como Entrada"_s},
        {edge, u"JPBA B5; NDB"_s + wait + u"; LPAA"_s, u"Pase Entonces a Otro Estado"_s},
        {edge, u"NDBKTFB B5, 3, 1,CLOCK_, F1, B2"_s, u"Pase Entonces a Otro Estado"_s},
        {edge, u"NDBKTFB [INICIO_PROCESO], 3, 1,CLOCK_, F1, B2"_s,
         u"Use el TEMPORIZADOR de Estados"_s},
    };
    for (const auto &[task, state, advice] : cases) {
        SCOPED_TRACE(task + u" | "_s + state);
        Firmware firmware;
        firmware.draw(drawingOf(task + u"; SEMA [PROCESO], SEL ESTADO"_s));
        if (!state.isEmpty())
            firmware.draw(drawingOf(state), segment::firstState(0));
        ASSERT_EQ(firmware.compile(), u"");
        const QList<BuildRemark> remarks = findEndlessDelay(firmware.bench.workbench.build);
        ASSERT_EQ(remarks.size(), 1);
        EXPECT_TRUE(remarks.first().text.endsWith(advice)
                    || remarks.first().text.contains(advice + u','))
            << remarks.first().text;
    }
}

/// When the horn ends, B1, a motor starts, B2. At the start, nobody has sounded it.
TEST(EdgesAtStart, AreToldWhereTheySwitchAnOutputOn) {
    const QString horn = u"NRBKTFB B5, 3, 1,CLOCK_, F1, B1; "_s,
                  ended = horn + u"FLCBB B1, B4, BIT + "_s,
                  ordered = u"STBB B5, B6; ANBCB B6, B3, B1; FLCBB B1, B4, BIT + STBB BIT, B2"_s,
                  pulse = u", 9, 1,CLOCK_, F2, B2"_s;
    const struct {
        QString drawn;
        bool isTold, isMeant = false;
    } cases[] = {
        {ended + u"STBB BIT, B2"_s, true},
        {ended + u"NRBKTFB BIT"_s + pulse, true},
        {ended + u"FDBKTFB BIT"_s + pulse, true},
        {ended + u"MBBB BIT, B2"_s, false}, // for one turn
        {horn + u"NRCKTFB B1"_s + pulse, true},
        {ended + u"NRBKTFB BIT, 9, 1,CLOCK_, F2, BIT + ANBCB BIT, B3, B2"_s, true},
        {ordered, true},
        {horn + u"FLCBB B1, B4, B3; STBB B3, B2"_s, true},
        {horn + u"FLCBB B1, B4, B3 + STBB BIT, B2"_s, true},
        {horn + u"FLCBB B1, B4, B3; JPBA B3; STBB TRUE, B2; LPAA"_s, true},
        {horn + u"FLBBB B1, B4, BIT + STBB BIT, B2"_s, false},
        {ended + u"ANBBB BIT, B5, BIT + STBB BIT, B2"_s, false},
        {ended + u"ANBBB BIT, B3, BIT + NRBKTFB BIT"_s + pulse + u"; STBB B1, B3"_s, false},
        {ended + u"ANBCB BIT, [ARRANQUE], BIT + STBB BIT, B2"_s, false},
        {u"MBBB [ARRANQUE], B3; "_s + ended + u"ANBCB BIT, B3, BIT + STBB BIT, B2"_s, false},
        {ended + u"ANBBB BIT, [ARRANQUE], BIT + STBB BIT, B2"_s, true},
        {u"GTFKB F3, 0, B3; "_s + ended + u"ANBBB BIT, B3, BIT + STBB BIT, B2"_s, false},
        {u"ABFKB F3, 1, BIT + STBB BIT, B3; "_s + ended + u"ANBBB BIT, B3, BIT + STBB BIT, B2"_s,
         false},
        {u"STBB B2, B1; NRCKTFB B1"_s + pulse, false, true}, // a lamp test
        {horn + u"FLCBB B1, B4, B3; QTBB B3, B2"_s, true},
        {ended + u"TGBB BIT, B2"_s, true},
        {ended + u"TGBB BIT, B3; MBBB B3, B2"_s, false, true}, // a lamp for the next one's turn
        {horn + u"LLBM TRUE, RUTINA"_s, true},
        {horn + u"LLBM B5, RUTINA"_s, false},
        {horn + u"LLBM TRUE, RUTINA; MBBB B5, B2"_s, false},
    };
    for (const auto &[drawn, isTold, isMeant] : cases) {
        SCOPED_TRACE(drawn);
        Firmware firmware;
        firmware.sistema.set(cell::coldStartFlag, u"ARRANQUE"_s);
        firmware.draw(drawingOf(drawn));
        if (drawn.contains(u"RUTINA"_s))
            firmware.draw(drawingOf(u"FLCBB B1, B4, BIT + STBB BIT, B2"_s), segment::routines);
        RunningFirmware running(firmware);
        constexpr int chipStarts = 1 << 6; ///< [ARRANQUE]
        running.chip.write(u"FLAG0_"_s, {chipStarts});
        running.scan(true);
        running.chip.write(u"FLAG0_"_s, {0});
        running.scan(true);
        EXPECT_EQ(running[u"B2"_s], isTold || isMeant);
        firmware.sistema.Interfaz(0, row::outputs, u"B2"_s);
        EXPECT_EQ(!findEdgeAtStart(firmware.bench.workbench.build).isEmpty(), isTold);
    }
}
