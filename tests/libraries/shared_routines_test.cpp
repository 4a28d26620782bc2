#include "build/resources/display.h"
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
        const QString text = textOnSharedNames(firmware.bench.workbench,
                                               {firmware.sistema, programa, rows.sliced(2), {}},
                                               {firmware.sistema, programa, rows.first(2),
                                                linesAsTexts(other.sistema, other.programa)});
        EXPECT_EQ(text.section(u'\n', 1), told);
    }
}

/// Its states are the same ones, but the drum would fill before the door is shut.
TEST(SharedNames, AreThoseOfSequencesThatBeginInAnotherState) {
    const std::pair<QString, QString> shuts{u"CIERRA"_s, u"STBB B1, B4"_s},
        fills{u"LLENA"_s, u"STBB B1, B5"_s};
    const auto draw = [](Firmware &firmware, const QList<std::pair<QString, QString>> &states) {
        firmware.draw(drawingOf(u"SEMA [PROCESO]"_s));
        for (int state = 0; state < states.size(); ++state) {
            firmware.sistema.Interface(state, 0, states[state].first);
            firmware.draw(drawingOf(states[state].second), segment::firstState(0) + state);
        }
    };
    for (const bool isSame : {true, false}) {
        Firmware firmware, other;
        draw(firmware, {shuts, fills});
        draw(other, isSame ? QList{shuts, fills} : QList{fills, shuts});
        const QString text = textOnSharedNames(firmware.bench.workbench,
                                               {firmware.sistema, firmware.programa, {2, 3}, {}},
                                               {firmware.sistema,
                                                firmware.programa,
                                                {1},
                                                linesAsTexts(other.sistema, other.programa)});
        EXPECT_EQ(text.section(u'\n', 1), isSame ? QString() : u"PROCESO"_s);
    }
}

/// Programs number their formats, clocks and sequences as they came.
TEST(SharedNames, AreThoseOfCalledPartsWhoseNumbersMeanSomethingElse) {
    using Numbered = QList<std::pair<QString, QString>>; // clocks with divisors, and formats
    const auto draw = [](Firmware &firmware, const Numbered &times, const QString &block) {
        Sistema61 &sistema = firmware.sistema;
        sistema.set({group::timing, row::normalGroup}, u"1"_s);
        sistema.set({group::frequency, row::normalGroup}, u"100"_s);
        for (int number = 0; number < times.size(); ++number) {
            const auto &[time, divisor] = times[number];
            sistema.set(formatCell(number), time);
            sistema.set(inRows(cell::firstClock, number + 1), time);
            sistema.set(inRows(cell::secondClockPeriod, number), divisor);
        }
        firmware.draw(drawingOf(u"LLBM B1, RUTINA"_s));
        firmware.draw(drawingOf(block), segment::routines);
    };
    const QString waits = u"FDBKTFB B1, 2, %1,CLOCK_, F1, B2"_s, shows = u"VSBO B1, [0%1]"_s,
                  runs = u"SEMA [PROCESO_SEC_%1]"_s;
    const struct {
        QString block;
        int own, theirs;
        bool isTold;
    } cases[] = {{shows, 1, 1, true},
                 {shows, 1, 0, false},
                 {waits, 3, 3, true},
                 {waits, 3, 2, false},
                 {runs, 1, 2, false}};
    for (const auto &[block, own, theirs, isTold] : cases) {
        SCOPED_TRACE(block.arg(own) + u" with "_s + block.arg(theirs));
        Firmware firmware, other;
        draw(firmware, {{u"1 SEG."_s, u"100"_s}, {u"2 SEG."_s, u"2"_s}}, block.arg(own));
        draw(other, {{u"2 SEG."_s, u"200"_s}, {u"6 SEG."_s, u"3"_s}}, block.arg(theirs));
        const QString text = textOnSharedNames(firmware.bench.workbench,
                                               {firmware.sistema, firmware.programa, {2}, {}},
                                               {firmware.sistema,
                                                firmware.programa,
                                                {1},
                                                linesAsTexts(other.sistema, other.programa)});
        EXPECT_EQ(text.section(u'\n', 1), isTold ? u"RUTINA"_s : QString());
    }
}

/// One would clear what the other waits for, though neither program has given it a name. And one
/// button would start both.
TEST(SharedNames, AreThoseOfTheSystemThatOneOfBothChangesAndInputs) {
    const QString clears = u"RSBB B1, [COMFLAG]"_s, waits = u"MBBB [COMFLAG], B2"_s,
                  reads = u"RDMKKW LUGAR, 1, [EEPROM_24XX], W1"_s;
    const struct {
        QString own, brought, told;
    } cases[] = {{clears, waits, u"[COMFLAG]"_s},
                 {waits, clears, u"[COMFLAG]"_s},
                 {waits, u"MBBB [COMFLAG], B3"_s, {}},
                 {clears, u"RSBB B1, B2"_s, {}},
                 {reads, u"WRWKKM W2, 1, [EEPROM_24XX], SITIO"_s, u"[I2C_CONTROL]"_s},
                 {reads, waits, {}},
                 {u"VSBO B1, [00]"_s, u"VSFO F1, [VISUAL_0]"_s, u"El Display"_s},
                 {u"MBBB MARCHA_N, B2"_s, u"MBBB MARCHA_R, B3"_s, u"MARCHA"_s},
                 {u"MBBB MARCHA_N, B2"_s, u"MBBB PARO_N, B3"_s, {}},
                 {u"MQBWKW B1, A1, 3, F1"_s, u"EQFKB F3, 5, B3"_s, u"F3"_s},
                 {u"EQFKB F6, 1, B2"_s, u"EQFKB F6, 2, B3"_s, u"F6"_s},
                 {u"EQFKB F6, 1, B2"_s, u"MKKF 0, F6"_s, u"F6"_s},
                 {u"DIWFW W1, F1, W2"_s, u"MVFF [REG_1_INTERNO], F2"_s, {}}};
    for (const auto &[own, brought, told] : cases) {
        SCOPED_TRACE(own + u" with "_s + brought);
        Firmware firmware;
        firmware.sistema.set({group::serialPort, row::normalGroup}, u"1"_s);
        firmware.sistema.set(cell::softwareI2cControl, u"I2C_CONTROL"_s);
        firmware.sistema.set(cell::softwareI2cData, u"A2"_s);
        firmware.sistema.set(cell::softwareI2cClock, u"A3"_s);
        firmware.sistema.set({0, row::inputLevels}, u"MARCHA"_s);
        firmware.sistema.set({1, row::inputLevels}, u"PARO"_s);
        firmware.sistema.set(cell::keyCode, u"F6"_s);
        firmware.draw(drawingOf(own + u"; "_s + brought));
        const QString text = textOnSharedNames(firmware.bench.workbench,
                                               {firmware.sistema, firmware.programa, {1}, {}},
                                               {firmware.sistema, firmware.programa, {2}, {}});
        EXPECT_EQ(text.section(u'\n', 1), told);
    }
}
