#include "libraries/communication/talking_program.h"

namespace {

/// 1200 baud. It receives three bytes into DATOS on A0 and sends OTROS on A1; the counter is UNO.
TestChip nrzChip(const Settings &changes = {}, const QList<TestBlock> &task = {}) {
    TalkingProgram program(Settings{{cell::scanFrequency, u"3600"_s},
                                    {{group::outputPorts, row::normalGroup}, u"A"_s},
                                    {cell::frameInputPin, u"A0"_s},
                                    {cell::frameInputStart, u"DATOS"_s},
                                    {cell::frameInputLength, u"3"_s},
                                    {cell::frameOutputPin, u"A1"_s},
                                    {cell::frameOutputStart, u"OTROS"_s},
                                    {cell::frameOutputLength, u"DOS"_s},
                                    {cell::frameCounter, u"UNO"_s},
                                    {cell::frameSum, u"BANDERAS"_s}}
                           + changes);
    program.add(segment::fastTask(0), {call(u"NRZDEVICE"_s)});
    program.add(segment::normalTasks, task);
    return program.chip();
}

const QString nrzSum = u"DAT00_"_s, nrzCounter = u"DAT01_"_s, nrzCount = u"DAT02_"_s;

} // namespace

TEST(NrzFirmware, TalksToAPeerThatIsTwoPercentOff) {
    for (const double baud : {1176, 1224}) {
        TestChip chip = nrzChip();
        gp32::SerialLine line(chip.pin("A1"), chip.pin("A0"), baud);
        chip.run(100ms);
        line.send("XY");
        chip.run(40ms);
        EXPECT_EQ(chip.byte(nrzCounter), 0) << "silence drops a partial frame";
        line.send(wire("55 00 FF 01"));
        chip.run(100ms);
        EXPECT_EQ(chip.bytes(u"BUF00_"_s, 4), wire("55 00 FF 00"));
        EXPECT_EQ(chip.bytes(nrzSum, 2), wire("54 03"));

        chip.write(nrzCounter, {0});
        chip.write(u"BUF01_"_s, wire("AA 00 FF 81"));
        line.send("ABC");
        chip.run(3ms);
        chip.write(nrzCount, {4});
        chip.run(70ms);
        EXPECT_EQ(chip.bytes(u"BUF00_"_s, 3), "ABC") << "sending waited";
        EXPECT_EQ(line.received(), wire("AA 00 FF 81"));
        EXPECT_EQ(chip.bytes(nrzSum, 3), wire("2A 00 00"));
        EXPECT_EQ(line.errors(), 0);
    }
}

/// A small program answers within the stop bit of what it got.
TEST(NrzFirmware, APeerMayAnswerAtOnce) {
    TestChip chip = nrzChip();
    gp32::SerialLine line(chip.pin("A1"), chip.pin("A0"), 1200);
    line.onReceived = [&line](int byte) {
        if (byte == 'B')
            line.send("XYZ");
    };
    chip.run(100ms);
    chip.write(u"BUF01_"_s, "AB");
    chip.write(nrzCount, {2});
    chip.run(60ms);
    EXPECT_EQ(chip.byte(nrzCounter), 3);
    EXPECT_EQ(chip.bytes(u"BUF00_"_s, 3), "XYZ");
}

TEST(NrzFirmware, AnAnswerIsNoFrameThatHasCome) {
    const auto setWhenItCame = [](const QString &variable, int value) {
        return TestBlock{u"MKBKFNNN_"_s,
                         {u"BH LEIDO"_s, u"KE %1"_s.arg(value), u"FQ "_s + variable},
                         8,
                         u"HOE__"_s};
    };
    const TestBlock hasCome{u"EQFKBNNN_"_s, {u"FE UNO"_s, u"KE 3"_s, u"BS LEIDO"_s}, 8, u"_R___"_s};
    const TestBlock answer = setWhenItCame(u"DOS"_s, 4), takeIt = setWhenItCame(u"UNO"_s, 0);
    for (const QList<TestBlock> &task : {QList{hasCome, takeIt, answer}, {hasCome, answer}}) {
        TestChip chip = nrzChip({}, task);
        gp32::SerialLine line(chip.pin("A1"), chip.pin("A0"), 1200);
        chip.run(100ms);
        for (int frame = 0; frame < 2; ++frame) {
            line.send("ABC");
            chip.run(300ms);
            EXPECT_EQ(line.received(), QByteArray(4, 0)) << task.size() << " blocks";
        }
    }
}

TEST(NrzFirmware, EitherPinMayBeAbsent) {
    TestChip sender = nrzChip({{cell::frameInputPin, {}}});
    gp32::SerialLine listener(sender.pin("A1"), sender.pin("A0"), 1200);
    sender.run(100ms);
    sender.write(nrzCount, {200});
    sender.run(300ms);
    EXPECT_EQ(listener.received(), QByteArray(20, 0)) << "no more than the vector";

    TestChip receiver = nrzChip({{cell::frameOutputPin, {}}, {cell::frameInputLength, {}}});
    gp32::SerialLine talker(receiver.pin("A1"), receiver.pin("A0"), 1200);
    receiver.run(100ms);
    talker.setBreak(true);
    receiver.run(100ms);
    talker.setBreak(false);
    receiver.run(1ms);
    talker.send(QByteArray(25, 'A'));
    receiver.run(300ms);
    EXPECT_EQ(receiver.bytes(u"BUF00_"_s, 21), QByteArray(20, 'A') + '\0');
}
