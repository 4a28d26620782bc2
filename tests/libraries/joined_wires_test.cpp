#include "build/codegen/compila61.h"
#include "libraries/firmware.h"
#include "model/program/device_forms.h"
#include "model/program/pin_options.h"
#include "model/program/segments.h"
#include "support/drawing_bench.h"
#include "support/printers.h"

// A block that hangs on the output of another one gets what that has left, or is refused: one
// between the two may have changed the last result, or be passed over with all behind it.

TEST(JoinedWires, CarryWhatTheyShow) {
    constexpr int comparison = 96, enabledSum = 112;
    const QString bit = u"[[ BIT ]]"_s, data = u"[[ DATO ]]"_s, other = u"[BITTMPA]"_s;
    const struct {
        QString line;
        int inserted; ///< on the wire of the first block
        QString second;
        bool secondNegated, thirdNegated;
        bool works;
    } cases[] = {
        {u"96+112"_s, enabledSum, bit, false, false, true},
        {u"96+112"_s, enabledSum, bit, true, true, false}, // the first sum leaves a 1
        {u"96+112"_s, enabledSum, bit, true, false, false},
        {u"96+112"_s, enabledSum, bit, false, true, false},
        {u"96+112"_s, enabledSum, other, false, false, false},
        {u"96+55"_s, enabledSum, bit, false, false, false}, // the copy would keep its 1
        {u"113+113"_s, comparison, data, false, false, true},
        {u"113+113"_s, comparison, u"[REGTMP1]"_s, false, false, false},
    };
    for (const auto &[line, inserted, second, secondNegated, thirdNegated, works] : cases) {
        SCOPED_TRACE(testing::Message() << line << " with " << inserted << ' ' << second
                                        << secondNegated << thirdNegated);
        DrawingBench bench;
        switchEnabler(bench.componentes, enabledSum);
        bench.draw(line);
        bench.click(bench.behind(0), inserted);
        Programa61 &programa = bench.programa;
        const int row = bench.block(0).row;
        programa.Main(Programa61::OperandValue, row, u"[REGTMP0]"_s);
        programa.Main(Programa61::OperandValue, row + 1, second);
        setNegated(programa, row + 1, 0, secondNegated);
        setNegated(programa, row + 2, 0, thirdNegated);
        const CompileResult result = bench.workbench.compila.compile();
        EXPECT_EQ(result.succeeded, works) << result.text;
        EXPECT_EQ(result.failedRow, works ? 0 : row + 2);
    }
}

TEST(JoinedWires, LoseAByteOfAnIntegerWhereBytesAreCompared) {
    constexpr int ofBytes = 97, ofIntegers = 103;
    DrawingBench bench;
    bench.draw(u"115+115"_s);
    bench.click(bench.behind(0), ofIntegers);
    Programa61 &programa = bench.programa;
    const int sum = bench.block(0).row, comparison = sum + 1;
    programa.Main(Programa61::OperandValue, sum, u"[REGTMP0]"_s);
    programa.Main(Programa61::OperandValue, comparison, u"[[ DATO ]]"_s);
    EXPECT_TRUE(bench.workbench.compila.compile().succeeded);
    for (const int column : {Componentes62::Instruction, Componentes62::OperandType})
        programa.Main(column, comparison, bench.componentes.Device(column, ofBytes));
    EXPECT_EQ(bench.workbench.compila.compile().failedRow, comparison + 1);
}

TEST(JoinedWires, PassByBothEndsOfARange) {
    constexpr int lower = 97, upper = 99;
    DrawingBench bench;
    bench.draw(u"113+113"_s);
    for (const auto &[device, code] : {std::pair(lower, u"GTFKP"_s), {upper, u"LTPKB"_s}})
        for (int key = 1;
             !bench.componentes.Device(Componentes62::Instruction, device).startsWith(code);
             ++key) {
            ASSERT_LT(key, 9);
            switchForm(bench.componentes, device, 1);
        }
    bench.click(bench.behind(0), lower);
    bench.click(bench.behind(1), upper);
    ASSERT_EQ(bench.drawn(), u"113+97+99+113");
    bench.programa.Main(Programa61::OperandValue, bench.block(0).row, u"[REGTMP0]"_s);
    const CompileResult result = bench.workbench.compila.compile();
    EXPECT_TRUE(result.succeeded) << result.text;
}

/// The last result may be that of a block that works now and then only where either is meant.
TEST(JoinedWires, BringTheSameResultInEachTurn) {
    const struct {
        QString task;
        int refused = 0;             ///< its row
        int whenOff = 0, whenOn = 0; ///< F6, as B1 says
    } cases[] = {
        {u"ADFKF F1, 5, DATO; ADBFKF B1, F2, 1, F4; MVFF DATO, F6"_s, 3},
        {u"ADFKF F1, 5, F3; ADBFKF B1, F2, 1, DATO; MVFF DATO, F6"_s, 3},
        {u"ADFKF F1, 5, DATO; ADBFKF B1, DATO, 1, F4; MVFF DATO, F6"_s, 3},
        {u"ADFKF F1, 5, DATO + ADBFKF B1, F2, 1, DATO + ADFKF DATO, 3, F4; MVFF DATO, F6"_s, 4},
        {u"ADWDW W1, 5, DATO; ADBWDW B1, W2, 1, W3; MVWW DATO, W4"_s, 3},
        {u"ADFKF F1, 5, DATO; JPBA B1; ADFKF F2, 1, F4; LPAA; MVFF DATO, F6"_s, 5},
        {u"GTFKB F1, 5, BIT; ADBFKF B1, F2, 1, F4; MBBB BIT, B2"_s, 3},
        {u"GTFKB F1, 5, BIT; LLBM B1, RUTINA; MBBB BIT, B2"_s, 3},
        {u"GTFKB F1, 5, BIT; LLBM TRUE, RUTINA; MBBB BIT, B2"_s, 3}, // which compares, too
        // An adjustment, one variable for both, the same condition, and no result of its own.
        {u"ADFKF F1, 5, F3; SBBFKF B1, DATO, 3, DATO; MVFF DATO, F6"_s, 0, 15, 12},
        {u"ADFKF F1, 5, F3; ADBFKF B1, F2, 1, F3; MVFF DATO, F6"_s, 0, 15, 21},
        {u"ADFKF F1, 5, F3; ADBFKF B1, F2, 1, DATO; MVBFF B1, DATO, F6"_s, 0, 0, 21},
        {u"ADFKF F1, 5, DATO; MVBFF B1, F2, F4; MVFF DATO, F6"_s, 0, 15, 15},
        {u"ADFKF F1, 5, DATO; MVBFF B1, DATO, F4; MVFF DATO, F6"_s, 0, 15, 15},
        {u"ADFKF F1, 5, DATO; JPBA B1; MVFF DATO, F4; LPAA; MVFF DATO, F6"_s, 0, 15, 15},
        {u"ADWDW W1, 5, DATO; JPBA B1; MVWW DATO, W4; LPAA; MVWW DATO, W6"_s},
        {u"ADFKF F1, 5, F3; JPBA B1; GTFKB DATO, 9, B2; LPAA; MVFF DATO, F6"_s, 0, 15, 15},
        {u"ADFKF F1, 5, F3; JPBA B1; GTFKB F3, 9, B2; LPAA; MVFF DATO, F6"_s, 0, 15, 15},
        {u"JPBA B1; ADFKF F1, 5, F3; LEAA; ADFKF F2, 1, F4; LPAA; MVFF DATO, F6"_s, 0, 21, 15},
        {u"GTFKB F1, 5, BIT; JPBA BIT; ADFKF F2, 1, F6; LPAA; ADBFKF BIT, F6, 1, F6"_s, 0, 22, 22},
        {u"ADFKF F1, 5, F3; ADBFKF B1, F2, 1, F4; ADBFKF BIT, F2, 1, F6"_s, 0, 21, 21},
        {u"GTFKB F1, 5, BIT; ADBFKF BIT, F2, 1, F6; ADBFKF BIT, F6, 1, F6"_s, 0, 22, 22},
    };
    for (const auto &[task, refused, whenOff, whenOn] : cases) {
        SCOPED_TRACE(task);
        Firmware firmware;
        firmware.draw(drawingOf(task));
        firmware.draw(drawingOf(u"EQFKB F1, 2, B3"_s), segment::routines);
        const QString complaint = firmware.compile();
        EXPECT_EQ(firmware.failedRow(), refused) << complaint;
        if (!complaint.isEmpty())
            continue;
        for (const auto &[enabled, result] : {std::pair(0, whenOff), {1, whenOn}}) {
            RunningFirmware running(firmware);
            running.set(u"F1"_s, 10);
            running.set(u"F2"_s, 20);
            running.set(u"B1"_s, enabled);
            running.scan();
            EXPECT_EQ(running[u"F6"_s], result) << enabled;
        }
    }
}

/// As many blocks may have left it as there are conditions: a build must not look at every way.
TEST(JoinedWires, AreSoonFollowedThroughManyConditions) {
    const QString line = u"; JPBA B1; ADFKF F2, 5, F3; LPAA; MVFF DATO, F6"_s;
    Firmware firmware;
    firmware.draw(drawingOf(u"ADFKF F1, 5, F3"_s + line.repeated(400)));
    EXPECT_EQ(firmware.compile(), QString());
}
