#include "libraries/firmware.h"

#include <gmock/gmock.h>

namespace {

/// Bytes of a variable from one of them on.
std::vector<int> bytes(const RunningFirmware &running, const QString &variable, int count) {
    std::vector<int> all;
    for (int i = 0; i < count; ++i)
        all.push_back(running.chip.byte(running.address(variable) + i));
    return all;
}

} // namespace

using testing::ElementsAre;

TEST(Memory, ArraysAreFilledAndCopied) {
    Firmware firmware;
    firmware.add(u"MQKKW"_s, {u"7"_s, u"3"_s, u"A1"_s});
    firmware.add(u"MQWKW"_s, {u"A1"_s, u"4"_s, u"A2"_s});
    firmware.add(u"MQwFw"_s, {u"W1"_s, u"F1"_s, u"W2"_s});
    RunningFirmware running(firmware);
    running.chip.write(running.address(u"A1"_s) + 3, {9});
    running.chip.write(running.address(u"L1"_s), {1, 2, 3, 4});
    running.set(u"W1"_s, running.address(u"L1"_s));
    running.set(u"W2"_s, running.address(u"L2"_s));
    running.scan();
    EXPECT_THAT(bytes(running, u"A1"_s, 4), ElementsAre(7, 7, 7, 9));
    EXPECT_THAT(bytes(running, u"A2"_s, 5), ElementsAre(7, 7, 7, 9, 0));
    EXPECT_THAT(bytes(running, u"L2"_s, 1), ElementsAre(0)) << "no byte was asked for";
    running.set(u"F1"_s, 3);
    running.scan();
    EXPECT_THAT(bytes(running, u"L2"_s, 4), ElementsAre(1, 2, 3, 0));
}

TEST(Memory, VariablesAreReachedThroughTheirAddress) {
    Firmware firmware;
    firmware.add(u"MVfF"_s, {u"W1"_s, u"F2"_s});
    firmware.add(u"MVFg"_s, {u"F2"_s, u"W3"_s});
    firmware.add(u"MXww"_s, {u"W4"_s, u"W5"_s});
    firmware.add(u"JPfA"_s, {u"W1"_s});
    firmware.add(u"MKKF"_s, {u"1"_s, u"F6"_s});
    firmware.add(u"LPAA"_s, {});
    RunningFirmware running(firmware);
    running.set(u"F1"_s, 1);
    running.set(u"W1"_s, running.address(u"F1"_s));
    running.set(u"W3"_s, running.address(u"F3"_s));
    running.chip.write(running.address(u"L1"_s), {1, 2});
    running.set(u"W4"_s, running.address(u"L1"_s));
    running.set(u"W5"_s, running.address(u"L2"_s));
    running.scan();
    EXPECT_EQ(running[u"F2"_s], 1);
    EXPECT_EQ(running[u"F3"_s], 254);
    EXPECT_THAT(bytes(running, u"L2"_s, 3), ElementsAre(1, 2, 0));
    EXPECT_EQ(running[u"F1"_s], 0);
    EXPECT_EQ(running[u"F6"_s], 1);
}

/// LDHX and STHX reach only the first 256 addresses.
TEST(Memory, WordsOfArraysAreOperandsToo) {
    Firmware firmware;
    firmware.add(u"ADWWW"_s, {u"X1"_s, u"W1"_s, u"X2"_s});
    firmware.add(u"MXWW"_s, {u"X2"_s, u"W2"_s});
    RunningFirmware running(firmware);
    running.chip.write(u"BUF00_"_s, {1, 200});
    running.set(u"W1"_s, 100);
    running.scan();
    EXPECT_EQ(running.chip.word(u"BUF01_"_s), 0x100 + 300);
    EXPECT_EQ(running[u"W2"_s], 0x100 + 300);
}

/// A block that needs X for itself says so, or keeps it until the end.
TEST(Memory, OperandsAreIndexed) {
    const QString indexed = u"{{:A1:},X}"_s;
    constexpr int index = 3;
    for (const QString &instruction : {u"MVFF"_s, u"SWFF"_s, u"MUFKF"_s, u"AHWF"_s}) {
        Firmware firmware;
        const QString input = instruction[2] + u'1';
        firmware.add(instruction, instruction == u"MUFKF" ? QStringList{input, u"3"_s, indexed}
                                                          : QStringList{input, indexed});
        RunningFirmware running(firmware);
        running.set(input, instruction == u"AHWF" ? 0x3132 : 0x12);
        running.chip.registers().h = 0;
        running.chip.registers().x = index;
        running.scan();
        const int result = running.chip.byte(running.address(u"A1"_s) + index);
        EXPECT_EQ(result, instruction == u"SWFF"    ? 0x21
                          : instruction == u"MUFKF" ? 0x36
                                                    : 0x12)
            << instruction;
    }
    Firmware firmware;
    firmware.add(u"MVfF"_s, {u"W1"_s, indexed});
    EXPECT_EQ(firmware.compile(), u"ERROR: ESTE OPERANDO DEL DISPOSITIVO NO PUEDE SER INDEXADO");
}

TEST(Memory, TablesAreRead) {
    Firmware firmware;
    firmware.add(u"MTFMF"_s, {u"F1"_s, u"TABLA"_s, u"F2"_s});
    firmware.add(u"MTFMW"_s, {u"F1"_s, u"TABLA"_s, u"W1"_s});
    // the same byte by its address
    firmware.add(u"CFFMKW"_s, {u"F3"_s, u"TABLA"_s, u"2"_s, u"W2"_s});
    firmware.add(u"CCWFKW"_s, {u"W2"_s, u"F1"_s, u"1"_s, u"W3"_s});
    firmware.add(u"MXfF"_s, {u"W3"_s, u"F4"_s});
    RunningFirmware running(firmware);
    running.set(u"F1"_s, 1);
    running.set(u"F3"_s, 1);
    running.scan();
    EXPECT_EQ(running[u"F2"_s], 20);
    EXPECT_EQ(running[u"W1"_s], 30 << 8 | 40);
    EXPECT_EQ(running[u"F4"_s], 40);
}

/// A queue and a stack with room for three bytes.
TEST(Memory, QueuesAndStacksKeepTheirOrder) {
    for (const QString &operation : {u"DS"_s, u"DC"_s}) {
        Firmware firmware;
        firmware.add(operation + u"BFKW"_s, {u"B1"_s, u"F1"_s, u"3"_s, u"A1"_s});
        firmware.add(operation + u"BWKF"_s, {u"B2"_s, u"A1"_s, u"3"_s, u"F2"_s});
        firmware.add(u"ADBFKF"_s, {u"[_ACUMULA_BOOL_]"_s, u"F3"_s, u"1"_s, u"F3"_s});
        RunningFirmware running(firmware);
        running.set(u"B1"_s, 1);
        for (int value = 1; value <= 4; ++value) {
            running.set(u"F1"_s, value);
            running.scan();
        }
        EXPECT_THAT(bytes(running, u"A1"_s, 5), ElementsAre(3, 1, 2, 3, 0))
            << "the fourth has no room";
        running.set(u"B1"_s, 0);
        running.set(u"B2"_s, 1);
        std::vector<int> taken;
        for (int i = 0; i < 4; ++i) {
            running.scan();
            taken.push_back(running[u"F2"_s]);
        }
        if (operation == u"DS")
            EXPECT_THAT(taken, ElementsAre(1, 2, 3, 3));
        else
            EXPECT_THAT(taken, ElementsAre(3, 2, 1, 1));

        running.set(u"B1"_s, 1);
        running.scan();
        running.set(u"B1"_s, 0);
        running.scan();
        running.set(u"B2"_s, 0);
        running.scan();
        EXPECT_EQ(running[u"F3"_s], 4) << "the next line works once for each byte that was taken";
    }
}

/// A condition of the processor that asks is no result yet: without it, an older one would stay.
TEST(Memory, QueuesThatACarryDoesNotAskLeaveNoResult) {
    Firmware firmware;
    firmware.draw(drawingOf(u"ADFKF F1, 1, F1; RSBB TRUE, C; DSBFKW C, F1, 3, A1; MBBB BIT, B2"_s));
    RunningFirmware running(firmware);
    running.set(u"B2"_s, 1);
    running.scan();
    EXPECT_EQ(running[u"B2"_s], 0);
}

TEST(Memory, TextsAreCompared) {
    Firmware firmware;
    firmware.add(u"ESWWB"_s, {u"A1"_s, u"A2"_s, u"B1"_s});
    firmware.add(u"ECWWB"_s, {u"A1"_s, u"A2"_s, u"B2"_s});
    struct Pair {
        QByteArray first, second;
        bool equal, contained;
    };
    RunningFirmware running(firmware);
    running.scan();
    const int stack = running.chip.registers().sp;
    for (const Pair &pair : {Pair{"", "", true, true},
                             {"AB", "AB", true, true},
                             {"AB", "AAB", false, true},
                             {"ABA", "ABABA", false, true},
                             {"AB", "A", false, false},
                             {"B", "AAA", false, false}}) {
        const auto write = [&](const QString &variable, QByteArray text) {
            text.append('\0');
            for (int i = 0; i < text.size(); ++i)
                running.chip.write(running.address(variable) + i, {text[i]});
        };
        write(u"A1"_s, pair.first);
        write(u"A2"_s, pair.second);
        running.scan();
        EXPECT_EQ(running[u"B1"_s], pair.equal) << pair.first.constData();
        EXPECT_EQ(running[u"B2"_s], pair.contained) << pair.first.constData();
        EXPECT_EQ(running.chip.registers().sp, stack);
    }
}

TEST(Memory, TheStackGivesBackWhatItGot) {
    Firmware firmware;
    firmware.add(u"PSFX"_s, {u"F1"_s, u"[STACK]"_s});
    firmware.add(u"PSWX"_s, {u"W1"_s, u"[STACK]"_s});
    firmware.add(u"PUXW"_s, {u"[STACK]"_s, u"W2"_s});
    firmware.add(u"PUXF"_s, {u"[STACK]"_s, u"F2"_s});
    firmware.add(u"CHFF"_s, {u"F2"_s, u"F3"_s});
    RunningFirmware running(firmware);
    running.set(u"F1"_s, 5);
    running.set(u"F3"_s, 6);
    running.set(u"W1"_s, 1000);
    running.scan();
    EXPECT_EQ(running[u"W2"_s], 1000);
    EXPECT_EQ(running[u"F2"_s], 6);
    EXPECT_EQ(running[u"F3"_s], 5);
}
