#include "build/remarks/finders.h"
#include "libraries/firmware.h"

#include <gtest/gtest.h>

// An interrupt comes between any two instructions of a block, each in its turn. Afterwards all is
// as if it had come before the block or behind it.

namespace {

using Values = QList<std::pair<QString, int>>;

struct Meeting {
    QString task, interrupt;
    Values before;
    QList<Values> after; ///< what may come out
};

class Interrupts : public testing::TestWithParam<Firmware::Variables> {
protected:
    void check(const Meeting &meeting) {
        SCOPED_TRACE(meeting.task + u" | "_s + meeting.interrupt);
        Firmware firmware(GetParam());
        firmware.draw(drawingOf(meeting.task));
        firmware.draw(drawingOf(u"ADFKF F6, 1, F6"_s), segment::routines); // RUTINA
        firmware.serveInterrupt(drawingOf(meeting.interrupt));
        RunningFirmware running(firmware);
        const int end = running.address(u"FIN_"_s), stack = running.chip.registers().sp;
        for (int place = 0; !HasFailure(); ++place) {
            running.chip.runTo(u"LAZO_"_s);
            for (const auto &[name, value] : meeting.before)
                running.set(name, value);
            for (int step = 0; step < place && running.chip.registers().pc != end; ++step)
                running.chip.step();
            if (running.chip.registers().pc == end)
                break;
            running.interrupt();
            running.chip.runTo(u"FIN_"_s);
            Values found;
            for (const auto &[name, value] : meeting.after.first())
                found.append({name, running[name]});
            EXPECT_TRUE(meeting.after.contains(found))
                << testing::PrintToString(found) << " when it comes at instruction " << place;
            EXPECT_EQ(running.chip.registers().sp, stack);
        }
    }
};

INSTANTIATE_TEST_SUITE_P(Variables, Interrupts, bothKindsOfMemory(), nameOfMemory);

} // namespace

TEST_P(Interrupts, FindAndLeaveWholeWords) {
    const QList<Values> whole{{{u"W1"_s, 255}}, {{u"W1"_s, 256}}};
    for (const auto &[read, write] : {std::pair(u"MVWW W2, W1"_s, u"MKDW 256, W2"_s),
                                      {u"MXWW X1, W1"_s, u"MXWW W3, X1"_s},
                                      {u"MVwW W5, W1"_s, u"MVWw W3, W5"_s},
                                      {u"MTFMW F1, X1, W1"_s, u"MKDW 256, X1"_s},
                                      {u"ADWDW X1, 0, W1"_s, u"ADWDW W3, 0, X1"_s}}) {
        const Values before{
            {u"W2"_s, 255}, {u"X1"_s, 255}, {u"W3"_s, 256}, {u"W5"_s, 0x180}, {u"F1"_s, 0}};
        check({read, write, before, whole});
        check({write, read, before, whole});
    }
    for (const int torn : {0, 511})
        check({u"EQWWB W4, W2, B1"_s,
               u"MKDW 256, W2"_s,
               {{u"W2"_s, 255}, {u"W4"_s, torn}, {u"B1"_s, 1}},
               {{{u"B1"_s, 0}}}});
}

TEST_P(Interrupts, ShareQueuesAndStacks) {
    const auto holding = [](int count, int first, int second) {
        return Values{{u"X1"_s, count << 8 | first}, {u"X1+1"_s, first << 8 | second}};
    };
    const Values before{{u"F1"_s, 0}, {u"F2"_s, 0}, {u"F3"_s, 7}, {u"F4"_s, 8}};
    const auto took = [](int one) { return Values{{u"F1"_s, one}}; };
    const auto tookBoth = [](int one, int other) {
        return Values{{u"F1"_s, one}, {u"F2"_s, other}};
    };
    const QString put = u"DSFKW F3, 3, X1"_s, take = u"DSWKF X1, 3, F1"_s;
    const QList<Values> passedOn{took(5) + holding(2, 6, 7)};
    check({take, put, before + holding(2, 5, 6), passedOn});
    check({put, take, before + holding(2, 5, 6), passedOn});
    check({put,
           u"DSFKW F4, 3, X1"_s,
           before + holding(0, 0, 0),
           {holding(2, 7, 8), holding(2, 8, 7)}});
    check(
        {take, u"DSWKF X1, 3, F2"_s, before + holding(2, 5, 6), {tookBoth(5, 6), tookBoth(6, 5)}});

    const QString push = u"DCFKW F3, 3, X1"_s, pop = u"DCWKF X1, 3, F1"_s;
    const QList<Values> oneMore{took(6) + holding(2, 5, 7), took(7) + holding(2, 5, 6)};
    check({pop, push, before + holding(2, 5, 6), oneMore});
    check({push, pop, before + holding(2, 5, 6), oneMore});
}

TEST_P(Interrupts, ChangeOtherFlagsOfAByte) {
    for (const auto &[task, interrupt] : {std::pair(u"PGFKF F1, 1, FLAGS"_s, u"STBB TRUE, B8"_s),
                                          {u"STBB TRUE, B1"_s, u"PGFKF F1, 128, FLAGS"_s}})
        check(
            {task, interrupt, {{u"F1"_s, 0x81}, {u"FLAGS"_s, 0}}, {{{u"B1"_s, 1}, {u"B8"_s, 1}}}});
}

/// Each of both has done its work, whoever came first.
TEST_P(Interrupts, ChangeWhatABlockIsChanging) {
    const QList<Values> both{{{u"F1"_s, 7}}};
    for (const QString &sum :
         {u"ADFKF F1, 1, F1"_s, u"ADFFF F3, F1, F1"_s, u"ADBFKF B2, F1, 1, F1"_s,
          u"RTBFKB TRUE, F1, 9, B3"_s, u"RTBFKB B2, F1, 9, BIT + ADBFKF BIT, F1, 1, F1"_s})
        check({sum, u"ADFKF F1, 1, F1"_s, {{u"F1"_s, 5}, {u"F3"_s, 1}, {u"B2"_s, 1}}, both});
    for (const QString &word : {u"W1"_s, u"X1"_s})
        check({u"ADWDW %1, 1, %1"_s.arg(word),
               u"SBWDW %1, 3, %1"_s.arg(word),
               {{word, 0x100}},
               {{{word, 0xFE}}}});
    // The two bytes of a word may have a name each.
    check({u"SBWDW F5, 3, F5"_s,
           u"ADFKF F6, 1, F6"_s,
           {{u"F5"_s, 1}, {u"F6"_s, 0}},
           {{{u"F5"_s, 0}, {u"F6"_s, 0xFE}}}});
    check({u"SBFKF F6, 3, F6"_s,
           u"ADWDW F5, 2, F5"_s,
           {{u"F5"_s, 0}, {u"F6"_s, 5}},
           {{{u"F5"_s, 0}, {u"F6"_s, 4}}}});
    check({u"SBFKF F6, 3, F6"_s,
           u"MXDW 9, F5"_s,
           {{u"F5"_s, 0}, {u"F6"_s, 5}},
           {{{u"F6"_s, 9}}, {{u"F6"_s, 6}}}});
    check({u"TGBB TRUE, B1"_s, u"TGBB TRUE, B1"_s, {{u"B1"_s, 1}}, {{{u"B1"_s, 1}}}});
    check({u"OLFKF FLAGS, 2, FLAGS"_s, u"STBB TRUE, B1"_s, {{u"FLAGS"_s, 0}}, {{{u"FLAGS"_s, 3}}}});
    // An output that keeps itself on, and an interrupt that switches it off.
    check({u"ORBBB B1, B2, BIT + ANBBB BIT, B3, BIT + ANBCB BIT, B4, B2"_s,
           u"RSBB TRUE, B2"_s,
           {{u"B2"_s, 1}, {u"B3"_s, 1}},
           {{{u"B2"_s, 0}}}});
    const QString call = u"LLBM TRUE, RUTINA"_s;
    check({call, call, {{u"F6"_s, 5}}, {{{u"F6"_s, 7}}}});
    // What follows a sum still finds its overflow.
    check({u"ADFKF F1, 1, F1; MBBB SOBREFLUJO, B3"_s,
           u"MKKF 0, F1"_s,
           {{u"F1"_s, 255}, {u"B3"_s, 0}},
           {{{u"F1"_s, 0}, {u"B3"_s, 1}}, {{u"F1"_s, 1}, {u"B3"_s, 0}}}});
    // It starts a time anew.
    check({u"NDBKTFB B2, 9, 1,CLOCK_, F1, B3"_s,
           u"MKKF 0, F1"_s,
           {{u"F1"_s, 5}, {u"B2"_s, 1}, {u"CLOCK_"_s, 2}},
           {{{u"F1"_s, 0}}, {{u"F1"_s, 1}}}});
}

TEST_P(Interrupts, HaveTemporaryVariablesOfTheirOwn) {
    for (const QString &counter : {u"[CONTLOC0]"_s, u"[CONTLOC1]"_s, u"[REGTMP0]"_s, u"[REGTMP3]"_s,
                                   u"[REG_A_INTERNO]"_s, u"[REG_D_INTERNO]"_s})
        check({u"WHKF 3, %1; ADFKF F1, 1, F1; WHAA"_s.arg(counter),
               u"WHKF 4, %1; ADFKF F2, 1, F2; WHAA"_s.arg(counter),
               {{u"F1"_s, 0}, {u"F2"_s, 0}},
               {{{u"F1"_s, 3}, {u"F2"_s, 4}}}});
}

/// The interrupt comes while a task is in the same routine, or has just left it something.
TEST(InterruptedRoutines, AreToldWhereBothGoByTheSameVariables) {
    const QString call = u"LLBM TRUE, RUTINA"_s,
                  fillsBoxes = u"ADFKF F6, 1, F6; EQFKB F6, 10, B5"_s,
                  worksOnF1 = u"ADFKF F1, 1, F2"_s;
    const struct {
        QString task, interrupt, routine, told = {};
    } cases[] = {
        {call, call, fillsBoxes, u"Cambiarle F6."_s},
        {call, u"MKKF 1, F3"_s, fillsBoxes},
        {call, call, u"ADFKF F6, 1, F6; RSBB TRUE, B1; MBBB B2, B3"_s},
        {u"MKKF 1, F1; "_s + call, u"MKKF 2, F1; "_s + call, worksOnF1, u"Cambiarle F1."_s},
        {u"MKKF 1, F1; "_s + call + u"; MVFF F2, F3"_s, u"MKKF 2, F1; "_s + call, worksOnF1,
         u"Cambiarle F1, F2."_s},
        {u"MKKF 1, F1; "_s + call, u"MKKF 2, F3; "_s + call, worksOnF1},
        {call + u"; MKKF 1, F1"_s, u"MKKF 2, F1; "_s + call, worksOnF1},
        {u"MKKF 1, [REGTMP0]; "_s + call, u"MKKF 2, [REGTMP0]; "_s + call,
         u"ADFKF [REGTMP0], 1, F2"_s},
    };
    for (const auto &[task, interrupt, routine, told] : cases) {
        SCOPED_TRACE(u"%1 | %2 | %3"_s.arg(task, interrupt, routine));
        Firmware firmware;
        firmware.draw(drawingOf(task));
        firmware.draw(drawingOf(routine), segment::routines);
        firmware.serveInterrupt(drawingOf(interrupt));
        ASSERT_EQ(firmware.compile(), u"");
        const QList<BuildRemark> remarks = findInterruptedRoutine(firmware.bench.workbench.build);
        EXPECT_EQ(remarks.size(), told.isEmpty() ? 0 : 1);
        EXPECT_TRUE(remarks.isEmpty() || remarks.first().text.contains(told))
            << remarks.first().text;
    }
}

/// A piece would be counted often, or never.
TEST(EdgesOfInterrupts, AreNothingToCountInATask) {
    for (const auto &[task, isTold] :
         {std::pair(u"ADBFKF B1, F1, 1, F1"_s, true),
          {u"STBB B1, B4"_s, false},
          {u"ADBFKF B1, F1, 1, F1; RSBB TRUE, B1"_s, false}}) { // once, since it takes it back
        Firmware firmware;
        firmware.draw(drawingOf(task));
        firmware.serveInterrupt(drawingOf(u"FLBBB B2, B3, B1"_s));
        ASSERT_EQ(firmware.compile(), u"");
        EXPECT_EQ(!findMisreadEdge(firmware.bench.workbench.build).isEmpty(), isTold) << task;
    }
}
