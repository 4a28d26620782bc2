#include "build/remarks/finders.h"
#include "libraries/firmware.h"
#include "model/configuration/flag_cells.h"
#include "model/program/segments.h"

#include <gmock/gmock.h>

/// Timers and edges that run in the same turn disturb each other in one memory. Those that take
/// turns, such as the timers of different states, may share it.
TEST(SharedMemories, AreFoundWhereBlocksRunTogether) {
    const QString delay = u"NDBKTFB B1, 5, 1,CLOCK_, F1, B2"_s,
                  other = u"FDBFTFB B3, F2, 1,CLOCK_, F1, B4"_s;
    const struct {
        QString task, state, nextState;
        const char *shared;
        QString routine = {}, otherSequence = {}, start = {};
    } cases[] = {
        {delay, {}, {}, ""},
        {delay + u"; "_s + other, {}, {}, "F1"},
        {delay + u"; ~"_s + other, {}, {}, ""},
        {delay + u"; ADFKF F1, 1, F1; MKKF 0, F1"_s, {}, {}, ""},
        {delay + u"; ADBFKF B3, F1, 1, F1"_s, {}, {}, ""}, // longer
        {delay + u"; RTBFKB B3, F1, 5, B4"_s, {}, {}, "F1"},
        {delay + u"; ADFFF F3, F4, F1"_s, {}, {}, "F1"},
        {u"MXFF X1, F1; "_s + delay + u"; MXFF F1, X1"_s, {}, {}, ""},
        {delay + u"; ADBFFF B3, F3, F4, F1"_s, {}, {}, ""}, // where it goes on
        {delay + u"; WHKF 4, F1; ADFKF F3, 1, F3; WHAA"_s, {}, {}, "F1"},
        {{}, delay, u"RTBFKB B3, F1, 5, B4"_s, ""},
        {delay, u"MVFF F3, F1"_s, {}, ""}, // how long the next one takes
        {delay, {}, {}, "", {}, {}, u"WHKF 4, F1; ADFKF F3, 1, F3; WHAA"_s},
        {u"FLBBB B1, B5, B2; FCBBB B3, B5, B4; FLBBB B1, B6, B2"_s, {}, {}, "B5"},
        {u"FLBBB B1, B5, B2; STBB B3, B5; MBBB B5, B4"_s, {}, {}, "B5"}, // an order
        {u"FLBBB B1, B5, B2; STBB B3, B5"_s, {}, {}, ""},
        {u"FLBBB B1, B5, B2; RSBB B3, B5; MBBB B5, B4"_s, {}, {}, ""},
        {u"FLBBB B1, B5, B5; FCBBB B6, B6, B2"_s, {}, {}, "B5 B6"},
        {u"NDBFTFB B1, F1, 1,CLOCK_, F1, B2"_s, {}, {}, "F1"},
        {u"NDBKTFB B1, 5, 1,CLOCK_, FLAGS, B2"_s, {}, {}, "FLAGS"}, // which B1 is one of
        {u"NDBKTFB B1, 5, 1,CLOCK_, W5, B2"_s, {}, {}, "W5"}, // and this one has flags in the first
        {u"NDBKTFB B1, 5, 1,CLOCK_, {{:W5:}+!1}, B2"_s, {}, {}, ""},
        {u"NDBKTFB B1, 5, 1,CLOCK_, [REGTMP0], B2"_s, {}, {}, ""},
        {u"NDBKTFB B1, 5, 1,CLOCK_, [REGTMP0], B2; ADFFF F1, F2, [REGTMP0]"_s, {}, {}, "[REGTMP0]"},
        {u"NDBKTFB B1, 5, 1,CLOCK_, [REGTMP0], B2; MKKF 0, [REGTMP0]"_s, {}, {}, ""},
        {u"FLBBB B1, [BITTMPA], B2; ANBBB B3, B4, [BITTMPA]"_s, {}, {}, "[BITTMPA]"},
        {{}, u"FLBBB B1, [BITTMPA], B2"_s, u"ANBBB B3, B4, [BITTMPA]"_s, ""},
        {u"JPBA B1; %1; LEAA; %2; LPAA"_s.arg(delay, other), {}, {}, ""},
        {u"JPBA B1; %1; LPAA; JPBA B2; %2; LPAA"_s.arg(delay, other), {}, {}, ""},
        {u"JPBA B1; %1; LPAA; JPBA B1; %2; LPAA"_s.arg(delay, other), {}, {}, "F1"},
        {u"JPBA B1; LEAA; %1; LPAA; JPBA B1; LEAA; %2; LPAA"_s.arg(delay, other), {}, {}, "F1"},
        {u"JPBA B1; %1; LPAA; JPBA B1; LEAA; %2; LPAA"_s.arg(delay, other), {}, {}, ""},
        {u"JPBA B1; %1; RSBB TRUE, B1; LPAA; JPBA B1; %2; LPAA"_s.arg(delay, other), {}, {}, ""},
        {u"JPBA B1; %1; LPAA; %2"_s.arg(delay, other), {}, {}, "F1"},
        {u"JPBA B1; %1; JPBA B2; %2; LPAA; LPAA"_s.arg(delay, other), {}, {}, "F1"},
        {{}, delay, other, ""},
        {{}, delay + u"; "_s + other, {}, "F1"},
        {delay, {}, other, "F1"},
        {u"JPBA B1; %1; LPAA"_s.arg(delay), {}, other, ""},
        {u"SEMA [PROCESO], SEL ESTADO"_s, delay, {}, "F1"},
        {u"SEMA [PUERTA], SEL ESTADO"_s, delay, {}, "F1", {}, other},
        {{}, u"PEMM [PROCESO], E1"_s, delay, ""},
        {{}, u"PEMM [PROCESO], E1; PEMM [PROCESO], E1"_s, delay, "F1"},
        {u"WHKF 2, F5; %1; WHAA"_s.arg(delay), {}, {}, "F1"},
        {u"WHKF 1, F5; %1; WHAA"_s.arg(delay), {}, {}, ""},
        {u"WHKF 2, F5; WHKF 1, F6; %1; WHAA; WHAA"_s.arg(delay), {}, {}, "F1"},
        {u"WHKF 2, F5; JPBA B1; %1; LPAA; WHAA"_s.arg(delay), {}, {}, ""},
        {u"WHKF 2, F5; LLBM TRUE, RUTINA; WHAA"_s, {}, {}, "F1", delay},
        {u"WHKF 2, F5; LLBM B5, RUTINA; WHAA"_s, {}, {}, "", delay},
        {u"LLBM TRUE, RUTINA"_s, {}, {}, "", delay},
        {u"LLBM TRUE, RUTINA"_s, other, {}, "F1", delay},
        {u"LLBM B5, RUTINA"_s, other, {}, "", delay},
        {u"LLBM TRUE, RUTINA; LLBM B5, RUTINA"_s, {}, {}, "F1", delay},
        {u"LLBM B6, RUTINA; LLBM B5, RUTINA"_s, {}, {}, "", delay},
        {u"LLBM TRUE, RUTINA; LLBM TRUE, RUTINA"_s, {}, {}, "", u"MKKF 1, F1"_s},
        {u"MVFF F3, F1; LLBM TRUE, RUTINA; MVFF F1, F3; MVFF F4, F1; LLBM TRUE, RUTINA"_s,
         {},
         {},
         "",
         delay},
        {u"SCFA F3; LLBM TRUE, RUTINA; LLBM ITEM, RUTINA; LPAA"_s, {}, {}, "", delay},
    };
    for (const auto &[task, state, nextState, shared, routine, otherSequence, start] : cases) {
        SCOPED_TRACE(u"%1 | %2 | %3 | %4"_s.arg(task, state, nextState, routine));
        Firmware firmware;
        firmware.sistema.set(cell::temporaryBitPrefix, u"BITTMP"_s);
        firmware.sistema.set(flagByteCell(1), u"W5"_s);
        firmware.sistema.set(sequenceNameCell(1), u"PUERTA"_s);
        firmware.sistema.Interface(0, 1, u"ABIERTA"_s);
        firmware.draw(drawingOf(u"SEMA [PROCESO], SEL ESTADO"_s));
        for (const auto &[blocks, segment] : {std::pair(task, segment::fastTask(0)),
                                              {state, segment::firstState(0)},
                                              {nextState, segment::firstState(0) + 1},
                                              {routine, segment::routines},
                                              {otherSequence, segment::firstState(1)},
                                              {start, segment::initialization}})
            if (!blocks.isEmpty())
                firmware.draw(drawingOf(blocks), segment);
        ASSERT_EQ(firmware.compile(), u"");
        EXPECT_EQ(sharedMemories(firmware.bench.workbench.build).join(u' ').toStdString(), shared);
    }
}

/// A machine may have a sequence for each of its modes.
TEST(SharedMemories, MayBeThoseOfSequencesThatTakeTurns) {
    const std::pair<const char *, const char *> cases[] = {
        {"JPBA B1; SEMA [PROCESO]; LEAA; SEMA [PUERTA]; LPAA", ""},
        {"SEMA [PROCESO]; JPBA B1; SEMA [PUERTA]; LPAA", "F1"}};
    for (const auto &[task, shared] : cases) {
        Firmware firmware;
        firmware.sistema.set(sequenceNameCell(1), u"PUERTA"_s);
        firmware.sistema.Interface(0, 1, u"ABIERTA"_s);
        firmware.draw(drawingOf(QString::fromLatin1(task)));
        for (const int sequence : {0, 1})
            firmware.draw(drawingOf(u"NDBKTFB B1, 5, 1,CLOCK_, F1, B2"_s),
                          segment::firstState(sequence));
        ASSERT_EQ(firmware.compile(), u"");
        EXPECT_EQ(sharedMemories(firmware.bench.workbench.build).join(u' ').toStdString(), shared);
    }
}

/// Two ovens, or two modes of one machine. Whoever copied the block of the first one kept its F1.
TEST(SharedMemories, AreFoundInConditionalBlocksThatMayWorkTogether) {
    const QString delay = u"; NDBKTFB %1_N, 5, 1,CLOCK_, F1, %2; "_s,
                  first = delay.arg(u"P1"_s, u"B1"_s), second = delay.arg(u"P3"_s, u"B2"_s),
                  both = u"JPBA %1"_s + first + u"LPAA; JPBA %2"_s + second + u"LPAA"_s,
                  ovens = both.arg(u"P0_N"_s, u"P2_N"_s), flags = both.arg(u"B5"_s, u"B6"_s);
    const struct {
        QString drawn;
        const char *shared;
        QString otherTask = {};
    } cases[] = {
        {ovens, "F1"},
        {u"JPBA P0_N"_s + first + u"LPAA"_s, "F1", u"JPBA P2_N"_s + second + u"LPAA"_s},
        {u"JPBA P4_N; "_s + ovens + u"; LPAA"_s, "F1"}, // under a master switch
        {u"STBB P0_N, B5; RSBB P4_N, B5; STBB P2_N, B6; RSBB P5_N, B6; "_s + flags, "F1"},
        {u"JPBA P0_N; FLBBB P1_N, B5, B1; LPAA; JPBA P2_N; FLBBB P3_N, B5, B2; LPAA"_s, "B5"},
        {u"JPBA P0_N; MKKF 1, F3; LEAA"_s + first + u"LPAA; JPBA P2_N"_s + second + u"LPAA"_s,
         "F1"},
        {u"JPBA P0_N"_s + first + u"LPAA; JPCA P0_N"_s + second + u"LPAA"_s, ""},
        {u"STBB P0_N, B5; RSBB P2_N, B5; STBB P2_N, B6; RSBB P0_N, B6; "_s + flags, ""},
        {u"EQFKB F5, 1, B5; EQFKB F5, 2, B6; "_s + flags, ""},
        {u"JPBA P0_N"_s + first + u"LPAA; JPBA P2_N"_s + delay.arg(u"P3"_s, u"B1"_s) + u"LPAA"_s,
         ""},
        {u"JPBA P0_N"_s + first + u"LPAA; JPBA P2_N"_s + delay.arg(u"P1"_s, u"B2"_s) + u"LPAA"_s,
         ""},
        {ovens + u"; ORBBB B1, B2, B3"_s, ""}, // one motor
    };
    for (const auto &[drawn, shared, otherTask] : cases) {
        SCOPED_TRACE(drawn);
        Firmware firmware;
        firmware.readSwitch();
        firmware.sistema.set(inRows(cell::portBits, 0), u"0_A0,1_A1,2_A2,3_A3,4_A4,5_A5"_s);
        for (int pin = 0; pin < 6; ++pin)
            firmware.sistema.Interfaz(pin, row::inputLevels, u"P%1"_s.arg(pin));
        firmware.draw(drawingOf(drawn));
        if (!otherTask.isEmpty()) {
            firmware.sistema.set(cell::firstFastTask, u"UNA"_s);
            firmware.sistema.set(cell::secondFastTask, u"OTRA"_s);
            firmware.draw(drawingOf(otherTask), segment::fastTask(1));
        }
        ASSERT_EQ(firmware.compile(), u"");
        EXPECT_EQ(sharedMemories(firmware.bench.workbench.build).join(u' ').toStdString(), shared);
    }
}
