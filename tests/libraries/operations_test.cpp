#include "libraries/firmware.h"

#include <gtest/gtest.h>

namespace {

struct Case {
    QString instruction;
    QList<int> operands; ///< the last one receives the result
    int result;
    int overflow = -1; ///< -1: it does not matter
};

class Operations : public testing::TestWithParam<Firmware::Variables> {
protected:
    void check(const QList<Case> &cases) {
        for (const Case &each : cases) {
            std::string text = each.instruction.toStdString();
            for (const int operand : each.operands)
                text += ' ' + std::to_string(operand);
            SCOPED_TRACE(text);
            const BlockResult result = runBlock(firmware, each.instruction, each.operands);
            EXPECT_EQ(result.value, each.result & 0xFFFF);
            if (each.overflow >= 0) {
                EXPECT_EQ(result.overflow, each.overflow);
            }
        }
    }

    Firmware firmware{GetParam()};
};

INSTANTIATE_TEST_SUITE_P(Variables, Operations, bothKindsOfMemory(), nameOfMemory);

} // namespace

TEST_P(Operations, AddAndSubtractBytes) {
    check({{u"ADFFF"_s, {100, 100, 0}, 200, 0},
           {u"ADFFF"_s, {200, 100, 0}, 44, 1},
           {u"ADFKF"_s, {250, 10, 0}, 4, 1},
           {u"SBFFF"_s, {10, 5, 0}, 5, 0},
           {u"SBFFF"_s, {5, 10, 0}, 251, 1},
           {u"SBFKF"_s, {5, 10, 0}, 251, 1},
           {u"SBKFF"_s, {100, 30, 0}, 70, 0},
           {u"SZFKF"_s, {12, 10, 0}, 2, 0},
           {u"SZFKF"_s, {5, 10, 0}, 0, 1},
           // two decimal digits
           {u"ADFFG"_s, {0x38, 0x45, 0}, 0x83, 0},
           {u"ADFKG"_s, {0x99, 1, 0}, 0, 1},
           {u"SBFFG"_s, {0x52, 0x17, 0}, 0x35, 0},
           {u"SBFFG"_s, {0x10, 0x20, 0}, 0x90, 1}});
}

TEST_P(Operations, CarryOnFromTheOverflow) {
    const auto result = [&](const QString &instruction, int a, int b) {
        return runBlock(firmware, instruction, {a, b, 0}, true).value;
    };
    EXPECT_EQ(result(u"ADGFF"_s, 100, 100), 201);
    EXPECT_EQ(result(u"SBGFF"_s, 100, 30), 69);
    EXPECT_EQ(result(u"ADGFG"_s, 0x38, 0x45), 0x84);
    EXPECT_EQ(result(u"SBGFG"_s, 0x52, 0x17), 0x34);
    EXPECT_EQ(runBlock(firmware, u"ADGKF"_s, {1, 1, 0}).value, 2);
}

TEST_P(Operations, CalculateWithWords) {
    check({{u"ADWWW"_s, {255, 1, 0}, 256, 0},     {u"ADWWW"_s, {60000, 10000, 0}, 4464, 1},
           {u"ADWDW"_s, {300, 1000, 0}, 1300, 0}, {u"SBWWW"_s, {1000, 1, 0}, 999, 0},
           {u"SBWWW"_s, {0, 1, 0}, 65535, 1},     {u"SBWDW"_s, {1000, 999, 0}, 1, 0},
           {u"SBDWW"_s, {1000, 1, 0}, 999, 0},    {u"MUFFW"_s, {200, 200, 0}, 40000},
           {u"MUFKW"_s, {200, 3, 0}, 600},        {u"MUFFF"_s, {20, 10, 0}, 200, 0},
           {u"MUFKF"_s, {20, 20, 0}, 144, 1},     {u"DIWFW"_s, {50000, 7, 0}, 7142, 0},
           {u"DIWFV"_s, {50000, 7, 0}, 7142, 0},  {u"DIWKW"_s, {255, 255, 0}, 1, 0},
           {u"DIDFW"_s, {1000, 3, 0}, 333, 0},    {u"DIWFW"_s, {1000, 0, 0}, 65535, 1},
           {u"RNWFF"_s, {50000, 7, 0}, 6, 0},     {u"DVWWW"_s, {50000, 300, 0}, 166},
           {u"DVWWW"_s, {65535, 40000, 0}, 1},    {u"DVWWW"_s, {5, 0, 0}, 65535, 1}});
}

TEST_P(Operations, CalculateWithSigns) {
    check({{u"FAWWW"_s, {384, -128, 0}, 256},
           {u"FAWWW"_s, {30000, 10000, 0}, 32767},
           {u"FAWDW"_s, {-30000, -10000, 0}, -32768},
           {u"FSWWW"_s, {-30000, 10000, 0}, -32768},
           {u"FSWDW"_s, {100, 200, 0}, -100},
           {u"FSDWW"_s, {100, -200, 0}, 300},
           {u"FMWWW"_s, {384, 640, 0}, 960}, // 1.5 by 2.5
           {u"FMWWW"_s, {-384, 640, 0}, -960},
           {u"FMWDW"_s, {-300, -300, 0}, 351},
           {u"FMWWW"_s, {25600, 512, 0}, 32767},
           {u"FQWWW"_s, {960, 640, 0}, 384},
           {u"FQWDW"_s, {-960, 640, 0}, -384},
           {u"FQDWW"_s, {256, -768, 0}, -85},
           {u"FQWWW"_s, {25600, 128, 0}, 32767},
           {u"FQWWW"_s, {-5, 0, 0}, -32768},
           {u"FMWWW"_s, {-32768, 256, 0}, -32768},
           {u"ITWKW"_s, {804, 100, 0}, 314},
           {u"ITWKW"_s, {-804, 100, 0}, -314},
           {u"MDWW"_s, {-300, 0}, 300},
           {u"MDWW"_s, {-256, 0}, 256},
           {u"MDWW"_s, {-32768, 0}, 32767},
           {u"EPWW"_s, {300, 0}, -300},
           {u"EPWW"_s, {-256, 0}, 256},
           {u"EPWW"_s, {-32768, 0}, 32767},
           {u"EPVV"_s, {300, 0}, -300},
           {u"BNWWB"_s, {-5, 3, 0}, 1},
           {u"BNWWB"_s, {3, -5, 0}, 0},
           {u"BNWDB"_s, {-256, -256, 0}, 0},
           {u"BNWDC"_s, {-32768, 32767, 0}, 0}});
}

TEST_P(Operations, Compare) {
    struct Pair {
        int a, b;
    };
    QList<Case> cases;
    for (const Pair pair : {Pair{100, 100}, {100, 200}, {200, 100}, {0, 255}})
        for (const QString &operands : {u"FFB"_s, u"FKB"_s, u"FFC"_s}) {
            const bool negated = operands.endsWith(u'C');
            cases.append(
                {{u"GT"_s + operands, {pair.a, pair.b, 0}, (pair.a > pair.b) != negated},
                 {u"LT"_s + operands, {pair.a, pair.b, 0}, (pair.a < pair.b) != negated},
                 {u"EQ"_s + operands, {pair.a, pair.b, 0}, (pair.a == pair.b) != negated}});
        }
    for (const Pair pair : {Pair{256, 256}, {255, 256}, {256, 255}, {1, 65535}})
        for (const QString &operands : {u"WWB"_s, u"WDB"_s, u"WWC"_s}) {
            const bool negated = operands.endsWith(u'C');
            cases.append(
                {{u"GT"_s + operands, {pair.a, pair.b, 0}, (pair.a > pair.b) != negated},
                 {u"LT"_s + operands, {pair.a, pair.b, 0}, (pair.a < pair.b) != negated},
                 {u"EQ"_s + operands, {pair.a, pair.b, 0}, (pair.a == pair.b) != negated}});
        }
    check(cases);
    check({{u"ENFFB"_s, {0x35, 0xF5, 0}, 1},
           {u"ENGFB"_s, {0x53, 0xF5, 0}, 1},
           {u"ENFKB"_s, {0x53, 5, 0}, 0},
           {u"EIWFB"_s, {0x8001, 15, 0}, 1},
           {u"EIWFB"_s, {0x8001, 14, 0}, 0},
           {u"EIWKB"_s, {0x8001, 0, 0}, 1},
           {u"ABFFB"_s, {0x0F, 0xF0, 0}, 0},
           {u"ABFKB"_s, {0x1F, 0xF0, 0}, 1},
           {u"ABGKB"_s, {0xFF, 0xF0, 0}, 0},
           {u"ABWWB"_s, {0x0100, 0x0100, 0}, 1},
           {u"ABWDB"_s, {0x0100, 0x00FF, 0}, 0},
           {u"ABVDB"_s, {0x0100, 0x01FF, 0}, 1}});
}

TEST_P(Operations, CombineBits) {
    check({{u"ALFFF"_s, {0xF0, 0x3C, 0}, 0x30},
           {u"ALGFF"_s, {0xF0, 0x3C, 0}, 0x0C},
           {u"ALFGF"_s, {0xF0, 0x3C, 0}, 0xC0},
           {u"ALFKG"_s, {0xF0, 0x3C, 0}, 0xCF},
           {u"OLFFF"_s, {0xF0, 0x3C, 0}, 0xFC},
           {u"OLFKF"_s, {1, 2, 0}, 3},
           {u"XLFFF"_s, {0xF0, 0x3C, 0}, 0xCC},
           {u"XLGKF"_s, {0xF0, 0xFF, 0}, 0xF0},
           {u"PGFKF"_s, {0xAA, 0x0F, 0x55}, 0x5A},
           {u"PGFFF"_s, {0xAA, 0xF0, 0x55}, 0xA5}});
    for (const QString &operation : {u"AN"_s, u"OR"_s, u"XR"_s})
        for (int kinds = 0; kinds < 8; ++kinds)
            for (int inputs = 0; inputs < 4; ++inputs) {
                const auto letter = [&](int operand) { return kinds >> operand & 1 ? u'C' : u'B'; };
                const bool a = (inputs ^ kinds) & 1, b = (inputs ^ kinds) & 2;
                const bool both = operation == u"AN"   ? a && b
                                  : operation == u"OR" ? a || b
                                                       : a != b;
                const QString instruction = operation + letter(0) + letter(1) + letter(2);
                EXPECT_EQ(runBlock(firmware, instruction, {inputs & 1, inputs >> 1, 0}).value,
                          both != bool(kinds & 4))
                    << instruction << ' ' << inputs;
            }
}

TEST_P(Operations, Convert) {
    check({{u"SWFF"_s, {0x1F, 0}, 0xF1},
           {u"SWFG"_s, {0x1F, 0}, 0x0E},
           {u"SRBF"_s, {1, 0x02}, 0x81, 0},
           {u"SRCF"_s, {1, 0x03}, 0x01, 1},
           {u"SLBF"_s, {1, 0x81}, 0x03, 1},
           {u"SRBW"_s, {1, 0x0101}, 0x8080, 1},
           {u"SLBW"_s, {0, 0x8080}, 0x0100, 1},
           {u"MRKF"_s, {3, 0x80}, 0x10},
           {u"MLKF"_s, {8, 0xFF}, 0},
           {u"MLKF"_s, {0, 0xFF}, 0xFF},
           {u"VRKW"_s, {4, 0x1234}, 0x0123},
           {u"VLKW"_s, {4, 0x1234}, 0x2340},
           {u"AHWF"_s, {0x4139, 0}, 0xA9}, // "A9"
           {u"AHFF"_s, {'f', 0x33}, 0x0F},
           {u"AHGF"_s, {'7', 0x33}, 0x73},
           {u"HAFW"_s, {0xA9, 0}, 0x4139},
           {u"HAFF"_s, {0xA9, 0}, '9'},
           {u"HAGF"_s, {0xA9, 0}, 'A'},
           {u"CDFF"_s, {0x28, 0}, 3},
           {u"CDFF"_s, {0, 0}, 255},
           {u"CDFG"_s, {1, 0}, 255},
           {u"CDWF"_s, {0x8000, 0}, 15},
           {u"CDWF"_s, {0x0100, 0}, 8},
           {u"CDWF"_s, {0, 0}, 255},
           {u"DCFF"_s, {7, 0}, 0x80},
           {u"DCFF"_s, {8, 1}, 0},
           {u"DCFW"_s, {0, 0}, 1},
           {u"DCFW"_s, {15, 0}, 0x8000},
           {u"DCFW"_s, {16, 1}, 0}});
}

TEST_P(Operations, Copy) {
    check({{u"MKKF"_s, {200, 0}, 200},
           {u"MKDW"_s, {1000, 0}, 1000},
           {u"MVFF"_s, {200, 0}, 200},
           {u"MVFG"_s, {200, 0}, 55},
           {u"MVWW"_s, {1000, 0}, 1000},
           {u"MVWV"_s, {1000, 0}, 64535},
           {u"MVFW"_s, {200, 0x5555}, 200},
           {u"MVWF"_s, {0x1234, 0}, 0x34},
           {u"MXKF"_s, {200, 0}, 200},
           {u"MXFF"_s, {200, 0}, 200},
           {u"MXWW"_s, {1000, 0}, 1000},
           {u"MBBB"_s, {0, 1}, 0},
           {u"MBBC"_s, {0, 0}, 1},
           // enabled or not
           {u"MVBFF"_s, {1, 200, 5}, 200},
           {u"MVBFF"_s, {0, 200, 5}, 5},
           {u"MVCFF"_s, {1, 200, 5}, 5},
           {u"MVCFF"_s, {0, 200, 5}, 200},
           {u"ADBFFF"_s, {0, 1, 1, 5}, 5},
           {u"STBB"_s, {1, 0}, 1},
           {u"STBB"_s, {0, 0}, 0},
           {u"STCB"_s, {0, 0}, 1},
           {u"RSBB"_s, {1, 1}, 0},
           {u"TGBB"_s, {1, 1}, 0},
           {u"TGBB"_s, {1, 0}, 1},
           {u"TGBB"_s, {0, 1}, 1}});
}
