#include "libraries/communication/talking_program.h"
#include "libraries/hmi/hmi_program.h"
#include "platform/numbers.h"

#include <random>

namespace {

const Settings asAscii{{cell::serialMode, u"0"_s}}, withFlow{{cell::serialMode, u"3"_s}};
const Settings hexadecimalWithFlow{{cell::serialMode, u"1"_s}};
const Settings withLrc{{cell::serialCheck, u"0"_s}};
const Settings withCrc{{cell::serialCheck, u"1010000000000001"_s}};
const Settings ends{{cell::serialFinalCharacter, u"13 {ASCII}"_s}};
const Settings station17{{cell::serialIdentity, u"17"_s}}, duplex{{cell::serialDuplex, u"1"_s}};
const Settings colonChanges{{cell::serialModeCharacter, u"58 {ASCII}"_s}};
const Settings shortBuffers{{cell::serialReceiveLength, u"4"_s},
                            {cell::serialTransmitLength, u"4"_s}};
const Settings evenParity{{cell::serialParityFlag, u"PARIDAD"_s}, {cell::serialParity, u"1"_s}};

Settings ordersAs(int allowed) {
    return serialPortAs(3) + station17 + frameTables(u"00,05,01,04,06"_s) + shortBuffers
           + Settings{{cell::serialCommands, decimal(allowed)}};
}

/// The port hears what it sends.
struct TwoWireBus : gp32::Part {
    explicit TwoWireBus(TestChip &chip) : Part(chip.circuit()), heard(chip.pin("E1")) {
        watch(chip.pin("E0"));
    }
    void pinChanged(gp32::Pin &sent) override {
        drive(heard, sent.level() ? gp32::Drive::PullUp : gp32::Drive::Low);
    }
    gp32::Pin &heard;
};

} // namespace

TEST(SerialPortFirmware, FramesTravelAsTheSettingsSay) {
    const Settings free = serialPortAs(7), table = serialPortAs(3);
    const Settings slowGroup{{{group::frequency, row::slowGroup}, u"20"_s}};
    const auto limits = [](int smallest, int largest) {
        return Settings{{cell::serialSmallest, decimal(smallest)},
                        {cell::serialLargest, decimal(largest)}};
    };
    const struct {
        Settings settings;
        const char *heard, *data, *said = nullptr; ///< the last: as it was heard
    } cases[] = {
        {free, "00 11 13 FF", "00 11 13 FF"},
        {serialPortAs(7, row::normalGroup), "'HOLA", "'HOLA"},
        {serialPortAs(7, row::slowGroup) + slowGroup, "'HOLA", "'HOLA"},
        {free + Settings{{cell::serialSharedBuffer, u"1"_s}}, "'HOLA", "'HOLA"},
        {free + shortBuffers + withLrc, "01 02 03 04 F6", "01 02 03 04"},
        {free + station17 + withCrc, "11 03 00 00 00 02 C6 9B", "03 00 00 00 02"},
        {free + station17, "00 'A", "'A", "11 'A"},
        {free + limits(48, 57), "'/0a9:", "'09", "'09"},
        {free + frameTables(u"FF,06"_s), "'HOLA", "'HOLA"},
        {free + ends, "'A", "'A", "'A 0D"},
        {free + ends + withLrc, "01 02 FD 0D", "01 02"},
        {free + ends + withLrc, "0D F3 0D", "0D"},
        {free + ends + withLrc + shortBuffers, "01 02 03 04 F6 0D", "01 02 03 04"},
        {free + ends + withLrc + shortBuffers, "01 02 03 04 F6", "01 02 03 04",
         "01 02 03 04 F6 0D"},
        {free + ends + withLrc, "F3 0D", "F3", "F3 0D 0D"},
        {free + ends + withCrc, "11 03 00 00 00 02 C6 9B", "11 03 00 00 00 02",
         "11 03 00 00 00 02 C6 9B 0D"},
        {free + ends + withCrc + station17, "11 03 00 00 00 02 C6 9B 0D", "03 00 00 00 02"},
        {free + ends + asAscii + withLrc + colonChanges, "01 02 FD 0D", "01 02"},
        {free + ends + asAscii + withLrc + colonChanges, "':0102FD 0D", "01 02"},
        {free + asAscii, "0A '0aF9 0D 0A", "0A F9", "'0AF9"},
        {free + asAscii + withLrc + limits(48, 70), "'0102FD 0D 0A", "01 02", "'0102FD"},
        {free + station17 + limits(0, 126), "11 'A FF", "'A", "11 'A"},
        {free + asAscii + withLrc + colonChanges, "':0102FD 0D 0A", "01 02", "':0102FD"},
        {free + asAscii + withLrc + colonChanges, "01 02 FD", "01 02"},
        {free + asAscii + colonChanges + shortBuffers, "':41424344 0D 0A", "'ABCD", "':41424344"},
        {table + station17 + asAscii + frameTables(u"58,00,06,07,13,10"_s), "':11AB44 0D 0A", "AB"},
        {table + asAscii + colonChanges + frameTables(u"06,07,13"_s), "0D F3", "0D"},
        {table + frameTables(u"02,06,07"_s), "11 05 EA", "05"},
        {table + frameTables(u"65,DOS,07,66"_s), "41 12 34 79 42", ""},
    };
    for (const auto &[settings, heard, data, said] : cases) {
        SCOPED_TRACE(heard);
        SerialBoard board(settings);
        for (int round = 0; round < 2; ++round) {
            board.hear(wire(heard));
            board.chip.run(150ms);
            EXPECT_EQ(board.takeFrame(), wire(data));
            EXPECT_EQ(board.say(wire(data)), wire(said ? said : heard));
            EXPECT_FALSE(board.takeLoss());
        }
    }
}

TEST(SerialPortFirmware, WhatOnePortSendsItsTwinReceivesInAnyMixOfSettings) {
    const QList<Settings> choices[] = {
        {{}, asAscii, asAscii + colonChanges, withFlow, {{cell::serialMode, u"1"_s}}},
        {{}, withLrc, withCrc, ends + withLrc, ends + withCrc},
        {{}, station17},
        {{}, duplex, {{cell::serialSharedBuffer, u"1"_s}}},
        {{}, {{cell::serialControlPin, u"B3"_s}}, {{cell::serialRateRegister, u"UNO"_s}}},
        {{}, {{cell::onlineProgramming, u"5"_s}}},
        {{}, evenParity},
        {{}, frameTables(u"36,DOS,06,07"_s), frameTables(u"04,06,05"_s)},
    };
    std::mt19937 random(1);
    int served = 0;
    for (int mix = 0; mix < 40; ++mix) {
        SCOPED_TRACE(mix);
        Settings settings;
        for (const QList<Settings> &choice : choices)
            settings += choice[random() % choice.size()];
        const bool hasTables = std::ranges::any_of(
            settings, [](const auto &setting) { return setting.first.row == row::serialReceive; });
        const auto portThat = [&](int works) {
            return settings + serialPortAs(works + (random() % 2 ? 3 - works : 0) + !hasTables * 4);
        };
        if (TalkingProgram(portThat(1)).build().contains(u"XON / XOFF"))
            continue;
        SerialBoard sender(portThat(2)), receiver(portThat(1));
        if (settings.contains(evenParity.first()))
            sender.line.format.parity = receiver.line.format.parity =
                gp32::SerialLine::Parity::Even;
        if (settings.contains(frameTables(u"04"_s).first()))
            sender.chip.write(u"CNCOMTX_"_s, {4});
        receiver.hear(sender.say("HOLA"));
        EXPECT_EQ(receiver.takeFrame(), "HOLA");
        ++served;
    }
    EXPECT_GT(served, 25);
}

TEST(SerialPortFirmware, KeepsUpInBothDirectionsAtItsHighestRates) {
    for (const auto &[baud, more] : {std::pair(38400, withLrc + asAscii), {19200, withCrc}}) {
        SerialBoard board(serialPortAs(7, row::normalGroup) + duplex + more
                              + Settings{{cell::serialRate, decimal(baud)},
                                         {cell::serialReceiveLength, u"127"_s},
                                         {cell::serialTransmitLength, u"127"_s}},
                          baud);
        const QByteArray data = wire("FF 00 55 A7").repeated(32).first(127);
        const QByteArray frame = board.say(data);
        board.startSending(data);
        board.hear(frame);
        EXPECT_EQ(board.takeFrame(), data);
        EXPECT_EQ(board.line.received(), frame);
        EXPECT_FALSE(board.takeLoss());
    }
}

TEST(SerialPortFirmware, AnotherDecoderReadsEachFormat) {
    using Parity = gp32::SerialLine::Parity;
    const Settings odd{{cell::serialParityFlag, u"PARIDAD"_s}};
    const struct {
        int bits;
        Settings settings;
        Parity parity;
        const char *name, *decoded;
    } cases[] = {{7, evenParity, Parity::Even, "even", "41|43"},
                 {8, odd, Parity::Odd, "odd", "41|43"},
                 {9, {}, Parity::None, "none", "141|143"}};
    for (const auto &[bits, settings, parity, name, decoded] : cases) {
        SerialBoard board(serialPortAs(7) + settings
                          + Settings{{cell::serialDataBits, decimal(bits)}});
        board.line.format = {9600, parity, bits};
        board.hear("AC");
        EXPECT_EQ(board.takeFrame(), "AC");
        setBit(board.chip, 6, u"SCC3_"_s);
        const LogicAnalyzer analyzer(board.chip, {u"E0"_s});
        board.say("AC");
        EXPECT_EQ(
            analyzer.decode(u"uart:rx=E0:baudrate=9600:data_bits=%1:parity=%2"_s.arg(bits).arg(
                                QLatin1String(name)),
                            u"uart=rx-data:rx-parity-err:rx-warnings"_s),
            QLatin1String(decoded));
    }
}

TEST(SerialPortFirmware, ABadFrameChangesNothingAndTheNextOneIsTaken) {
    const Settings counted = frameTables(u"36,00,UNO,04,06,07"_s), open = frameTables(u"UNO,06"_s);
    const char *const good = "24 11 07 01 09 BA";
    const struct {
        Settings settings;
        const char *bad, *good;
        bool isLoss = true;
    } cases[] = {
        {counted, "24 11 08 01 09 BA", good},             // its check
        {counted, "25 11 08 01 09 B8", good},             // its first item
        {counted, "24 11 08 02 09", good},                // cut short
        {counted, "24 11 08 05 01 01 01 01 01 B9", good}, // too long
        {counted, "24 12 08 01 09 B8", good, false},      // for another station
        {open, "08 01 02 03 04 05 06 07 08 09", "07 09"},
        {open + asAscii, "'08091", "'0709"},
        {asAscii + colonChanges + frameTables(u"36,UNO,06"_s), "':$084G$0841", "':$0709"},
    };
    for (const auto &[settings, bad, next, isLoss] : cases) {
        SCOPED_TRACE(bad);
        SerialBoard board(serialPortAs(3) + station17 + shortBuffers + settings);
        board.hear(wire(bad));
        EXPECT_FALSE(board.hasFrame());
        EXPECT_EQ(board.takeLoss(), isLoss);
        EXPECT_EQ(board.chip.byte(u"DAT01_"_s), 0);
        EXPECT_EQ(board.chip.bytes(u"TXBUF_"_s, 4), QByteArray(4, 0));
        board.hear(wire(next));
        EXPECT_EQ(board.takeFrame(), wire("09"));
        EXPECT_EQ(board.chip.byte(u"DAT01_"_s), 7);
    }

    SerialBoard noisy(serialPortAs(7) + withCrc);
    noisy.hear(wire("FF FF"));
    EXPECT_FALSE(noisy.hasFrame()) << "two sparks are no frame without data";

    SerialBoard board(serialPortAs(1) + station17 + counted);
    board.hear(wire("55 24 24 11 07 01 09 BA"));
    EXPECT_EQ(board.takeFrame(), wire("09")) << "a literal begins a frame without silence";
}

/// A master need not be silent for longer than three and a half characters, and a frame may pause
/// for one and a half, which two turns of the fast group cannot tell apart at 19200 baud.
TEST(SerialPortFirmware, AStationHearsItsFrameRightBehindThoseOfOthers) {
    for (const auto &[baud, pause] : {std::pair(9600, 1.5), {19200, 0}}) {
        SerialBoard board(serialPortAs(5, row::normalGroup) + station17 + withCrc
                              + Settings{{cell::serialRate, decimal(baud)}},
                          baud);
        const auto pass = [&, baud = baud](const char *bytes, double silentCharacters) {
            board.line.send(wire(bytes));
            ASSERT_TRUE(board.chip.runUntil([&] { return !board.line.isSending(); }, 1s));
            board.chip.run(gp32::fromSeconds(10 * silentCharacters / baud));
        };
        for (int phase = 0; phase < 40; ++phase) {
            pass("12 03 04", pause);
            pass("11 03 11 03 1C 90", 3.5);
            board.hear(wire("11 03 00 00 00 02 C6 9B"));
            EXPECT_EQ(board.takeFrame(), wire("03 00 00 00 02")) << baud << ' ' << phase;
            board.chip.run(phase * 27us);
        }
        EXPECT_FALSE(board.takeLoss());
    }
}

TEST(SerialPortFirmware, AFrameStaysUntilItIsReleased) {
    SerialBoard board(serialPortAs(5) + shortBuffers);
    board.hear("ABCDEF");
    board.hear("GH");
    EXPECT_TRUE(board.takeLoss());
    EXPECT_EQ(board.takeFrame(), "ABCD");
    board.hear("I");
    EXPECT_EQ(board.takeFrame(), "I");
}

/// Blocks compare texts up to a 0, and an order to stop must not end like the one before it.
TEST(SerialPortFirmware, ATextEndsWithWhatArrived) {
    const Settings sixBytes{{cell::serialReceiveLength, u"6"_s}};
    const struct {
        Settings settings;
        const char *older, *newer;
    } cases[] = {{serialPortAs(7), "'MARCHA", "'STOP"},
                 {serialPortAs(7) + withFlow, "'MARCHA", "'STOP"},
                 {serialPortAs(7) + asAscii, "'4D4152434841", "'53544F50"},
                 {serialPortAs(7) + withLrc, "'MARCHA 54", "'STOP BA"},
                 {serialPortAs(3) + frameTables(u"04,06"_s), "06 'MARCHA", "04 'STOP"}};
    for (const auto &[settings, older, newer] : cases) {
        SCOPED_TRACE(newer);
        SerialBoard board(settings + sixBytes);
        const int behind = board.chip.address(u"RXBUF_"_s) + 6;
        board.chip.write(behind, {0x55});
        board.hear(wire(older));
        EXPECT_EQ(board.takeFrame(), "MARCHA");
        EXPECT_EQ(board.chip.byte(behind), 0x55) << "a full buffer has no room for it";
        board.hear(wire(newer));
        EXPECT_EQ(board.takeFrame(), "STOP");
        EXPECT_EQ(board.chip.bytes(u"RXBUF_"_s, 6), wire("'STOP 00 'A"));
    }
}

/// The tasks fill the buffer between the end of a frame and the turn that would have told them.
TEST(SerialPortFirmware, InASharedBufferNoMessageOfItsOwnPassesForAFrame) {
    SerialBoard board(serialPortAs(7, row::normalGroup)
                      + Settings{{cell::serialSharedBuffer, u"1"_s}});
    const auto isComplete = [&] { return isSet(board.chip, 2, u"SCRFLG_"_s); };
    int clashes = 0;
    for (int phase = 0; phase < 20; ++phase) {
        board.chip.run(phase * 700us);
        board.line.send("ORDEN");
        ASSERT_TRUE(board.chip.runUntil(isComplete, 50ms));
        ASSERT_TRUE(board.chip.runTo(u"SCIDESPACHA_"_s));
        if (isComplete()) {
            board.startSending("MENSAJE");
            board.chip.run(50ms);
            EXPECT_EQ(board.line.received(), "MENSAJE");
            EXPECT_EQ(board.takeFrame(), "none");
            EXPECT_TRUE(board.takeLoss());
            ++clashes;
        }
        board.takeFrame();
    }
    EXPECT_GT(clashes, 1);
}

TEST(SerialPortFirmware, ASilenceShorterThanACharacterTearsNoFrame) {
    SerialBoard board(
        serialPortAs(5)
            + Settings{{cell::serialRate, u"2400"_s}, {cell::serialRestoreCycles, u"1"_s}},
        2400);
    const QByteArray text = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
    for (int phase = 0; phase < 20; ++phase) {
        board.hear(text);
        EXPECT_EQ(board.takeFrame(), text);
        board.chip.run(phase * 53us);
    }
}

TEST(SerialPortFirmware, TheTasksSeeAParityErrorForOneTurn) {
    TalkingProgram program(serialPortAs(5, row::normalGroup) + evenParity);
    program.add(segment::normalTasks, {countWhile(u"[PARIDAD]"_s, u"UNO"_s)});
    SerialBoard board(program.chip());
    board.line.format.parity = gp32::SerialLine::Parity::Odd;
    board.hear("A");
    board.chip.run(50ms);
    EXPECT_THAT(board.chip.byte(u"DAT01_"_s), testing::AnyOf(1, 2));
    EXPECT_TRUE(board.takeLoss());
    board.line.format.parity = gp32::SerialLine::Parity::Even;
    board.hear("B");
    EXPECT_EQ(board.takeFrame(), "B");
}

TEST(SerialPortFirmware, BytesLostWhileInterruptsAreMaskedSpoilTheirFrame) {
    SerialBoard board(serialPortAs(5, row::normalGroup));
    board.chip.write(u"SCC2_"_s, {0x04});
    board.line.send("ABCD");
    board.chip.run(3ms);
    board.chip.write(u"SCC2_"_s, {0x24});
    board.hear({});
    EXPECT_FALSE(board.hasFrame());
    EXPECT_TRUE(board.takeLoss());
}

TEST(SerialPortFirmware, XoffHoldsOnlyTheFrame) {
    TalkingProgram program(serialPortAs(7) + withFlow
                           + Settings{{cell::serialReceiveLength, u"8"_s}});
    program.add(segment::fastTask(0), {callIf(u"PIDE"_s, u"[RUTINA_XON]"_s)});
    SerialBoard board(program.chip());
    board.startSending("0123456789");
    board.chip.run(3ms);
    board.hear(wire("13"));
    board.chip.run(1s);
    EXPECT_LT(board.line.available(), 7);
    EXPECT_TRUE(board.isSending());
    board.hear(wire("11"));
    EXPECT_EQ(board.line.received(), "0123456789");
    EXPECT_FALSE(board.isSending() || board.hasFrame());

    board.line.send("ABCDEFG");
    board.chip.run(8ms);
    EXPECT_EQ(board.line.received(), "") << "a frame that fits is not stopped";
    board.line.send("H");
    board.chip.run(3ms);
    EXPECT_EQ(board.line.received(), wire("13")) << "the buffer is full";
    board.hear({});
    EXPECT_TRUE(board.hasFrame());
    setBit(board.chip, TalkingProgram::Pide, u"DAT00_"_s);
    board.chip.run(5ms);
    EXPECT_EQ(board.line.received(), wire("11"));
    EXPECT_EQ(board.chip.byte(u"RXCNT_"_s), 0);
}

/// A computer goes on for a while after an XOFF.
TEST(SerialPortFirmware, WhatComesBehindAFullBufferWaitsForItsTurn) {
    constexpr int buffer = 8;
    const QByteArray text = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
    for (const QString &shared : {u"0"_s, u"1"_s}) {
        SerialBoard board(serialPortAs(7) + withFlow
                          + Settings{{cell::serialReceiveLength, decimal(buffer)},
                                     {cell::serialSharedBuffer, shared}});
        for (const int length : {buffer, buffer + 1, 3 * buffer, buffer + 20}) {
            SCOPED_TRACE(length);
            board.hear(text.first(length));
            EXPECT_EQ(board.line.received(), wire("13"));
            for (int at = 0; at < length; at += buffer) {
                EXPECT_EQ(board.takeFrame(),
                          text.first(length).sliced(at).first(std::min(buffer, length - at)));
                EXPECT_EQ(board.say("RECIBIDO"), "RECIBIDO");
                board.chip.run(5ms);
            }
            EXPECT_EQ(board.line.received(), wire("11"));
            EXPECT_FALSE(board.hasFrame() || board.takeLoss());
        }
        board.hear(text);
        EXPECT_TRUE(board.takeLoss());
    }
}

TEST(SerialPortFirmware, APauseMayComeBetweenTheTwoDigitsOfAByte) {
    SerialBoard board(serialPortAs(7) + hexadecimalWithFlow
                      + Settings{{cell::serialReceiveLength, u"4"_s}});
    board.hear("41424344454");
    EXPECT_EQ(board.takeFrame(), "ABCD");
    board.chip.run(5ms);
    EXPECT_EQ(board.takeFrame(), "E");
    board.chip.run(50ms);
    board.hear("647\r");
    EXPECT_EQ(board.takeFrame(), "FG") << "4 was waiting for its 6";
    EXPECT_FALSE(board.takeLoss());
    board.hear("41424344454");
    EXPECT_EQ(board.takeFrame(), "ABCD");
    board.chip.run(5ms);
    EXPECT_EQ(board.takeFrame(), "E");
    board.hear("\r4142\r");
    EXPECT_EQ(board.takeFrame(), "AB") << "nothing is left of a frame that ended with half a byte";
    EXPECT_TRUE(board.takeLoss());
}

/// The peer learns too late that the buffer is taken, and its third frame comes right behind the
/// XON.
TEST(SerialPortFirmware, TheNextFramesArriveApartThoughTheBufferIsTaken) {
    for (const int group : {row::fastGroup, row::normalGroup})
        for (const QString &shared : {u"0"_s, u"1"_s})
            for (const auto &[settings, first, second, third] :
                 {std::tuple(withFlow, "AB", "CDE", "FG"),
                  std::tuple(hexadecimalWithFlow, "4142\r", "434445\r", "4647\r")}) {
                SCOPED_TRACE(first);
                SerialBoard board(serialPortAs(7, group) + settings
                                  + Settings{{cell::serialSharedBuffer, shared}});
                board.hear(first);
                board.hear(second);
                EXPECT_EQ(board.takeFrame(), "AB");
                board.line.received();
                EXPECT_GE(board.say("BIEN").size(), 4) << "the answer waits for no frame";
                board.chip.run(20ms);
                EXPECT_EQ(board.takeFrame(), "CDE");
                ASSERT_TRUE(board.chip.runUntil([&] { return board.line.available() > 0; }, 20ms));
                board.hear(third);
                EXPECT_EQ(board.takeFrame(), "FG");
                EXPECT_FALSE(board.takeLoss());
            }
}

TEST(SerialPortFirmware, AFrameThatAnXoffStoppedGoesOnBehindTheXon) {
    for (const int buffer : {4, 32}) {
        SerialBoard board(serialPortAs(7) + withFlow
                          + Settings{{cell::serialReceiveLength, decimal(buffer)}});
        board.hear("AB");
        board.hear("CDEFGHIJ");
        EXPECT_EQ(board.line.received(), wire("13 11 13"));
        EXPECT_EQ(board.takeFrame(), "AB");
        if (buffer == 4) {
            board.chip.run(20ms);
            EXPECT_EQ(board.takeFrame(), "CDEF");
            board.chip.run(20ms);
            EXPECT_EQ(board.takeFrame(), "GHIJ");
        }
        board.chip.run(10ms);
        EXPECT_EQ(board.line.received(), wire("11"));
        board.hear("KL");
        EXPECT_EQ(board.takeFrame(), buffer == 4 ? "KL" : "CDEFGHIJKL");
        EXPECT_FALSE(board.takeLoss());
    }
}

/// No silence parts them. A program that works on the first one has the second one, too, with an
/// XOFF.
TEST(SerialPortFirmware, HexadecimalLinesMayFollowEachOther) {
    for (const Settings &settings :
         {asAscii + colonChanges, asAscii + colonChanges + withLrc, asAscii, hexadecimalWithFlow,
          hexadecimalWithFlow + colonChanges}) {
        SerialBoard board(serialPortAs(7) + settings);
        const QByteArray lines =
            settings.contains(withLrc.first()) ? ":41427D\r\n:434479\r\n" : ":4142\r\n:4344\r\n";
        board.line.send(lines);
        ASSERT_TRUE(board.chip.runUntil([&] { return board.hasFrame(); }, 50ms));
        EXPECT_EQ(board.takeFrame(), "AB");
        board.hear({});
        board.chip.run(50ms);
        EXPECT_EQ(board.takeFrame(), "CD");
        EXPECT_FALSE(board.takeLoss());

        board.hear(lines);
        EXPECT_EQ(board.takeFrame(), "AB");
        board.chip.run(5ms);
        const bool waits = settings.contains(hexadecimalWithFlow.first());
        EXPECT_EQ(board.takeFrame(), waits ? "CD" : "none");
        EXPECT_EQ(board.takeLoss(), !waits);
    }

    for (const int baud : {2400, 9600})
        for (const bool isFree : {true, false}) {
            SCOPED_TRACE(baud + isFree);
            SerialBoard board(serialPortAs(7) + asAscii + colonChanges
                                  + Settings{{cell::serialRate, decimal(baud)}},
                              baud);
            board.line.send(":4142\r\n:434445464748\r\n");
            ASSERT_TRUE(board.chip.runUntil([&] { return board.hasFrame(); }, 100ms));
            if (!isFree)
                board.chip.run(gp32::fromSeconds(60.0 / baud));
            board.startSending("AB");
            EXPECT_EQ(board.takeFrame(), "AB");
            board.hear({});
            board.chip.run(50ms);
            EXPECT_EQ(board.line.received(), ":4142") << "the answer waits for the end of the line";
            EXPECT_EQ(board.takeFrame(), isFree ? "CDEFGH" : "none");
        }
}

/// It loses its beginning while others wait, and its end comes behind the XON.
TEST(SerialPortFirmware, NoRestOfAFrameThatAnXoffStoppedPassesForAFrame) {
    const struct {
        Settings settings;
        const char *first, *rest, *next, *taken;
    } cases[] = {
        {withFlow, "CD", "EF", "GH", "GH"},
        {hexadecimalWithFlow, "434", "445\r4748\r", "", "GH"},
        {hexadecimalWithFlow, "4344", "4546", "4748", "GH"},
    };
    for (const auto &[settings, first, rest, next, taken] : cases) {
        SCOPED_TRACE(rest);
        SerialBoard board(serialPortAs(7) + settings);
        for (int frame = 0; frame < 2; ++frame)
            board.hear(settings == withFlow ? "AB" : "4142\r");
        board.hear(first);
        EXPECT_EQ(board.takeFrame(), "AB");
        board.chip.run(5ms);
        EXPECT_EQ(board.takeFrame(), "AB");
        board.line.received();
        ASSERT_TRUE(board.chip.runUntil([&] { return board.line.available() == 1; }, 5ms));
        board.chip.run(5ms);
        board.hear(rest);
        board.hear(next);
        EXPECT_EQ(board.takeFrame(), taken);
        EXPECT_TRUE(board.takeLoss());
    }

    SerialBoard board(serialPortAs(7) + hexadecimalWithFlow);
    board.startSending("AB");
    board.hear("4142434445\r4647\r");
    EXPECT_EQ(board.takeFrame(), "FG") << "the first one began during the answer";
    EXPECT_TRUE(board.takeLoss());

    SerialBoard both(serialPortAs(7) + hexadecimalWithFlow + colonChanges);
    both.hear(":4142\r");
    both.hear(":4344454647484");
    EXPECT_EQ(both.takeFrame(), "AB");
    both.chip.run(5ms);
    both.hear("94A\r");
    EXPECT_EQ(both.takeFrame(), "CDEFGHIJ") << "it is still hexadecimal behind the pause";
    EXPECT_FALSE(both.takeLoss());
    both.line.received();
    EXPECT_EQ(both.say("K"), ":4B");

    SerialBoard small(serialPortAs(7) + hexadecimalWithFlow + colonChanges + shortBuffers);
    small.hear(":4142434445\r");
    EXPECT_FALSE(small.hasFrame()) << "the rest of a longer frame would pass for a binary one";
    EXPECT_TRUE(small.takeLoss());
    small.hear(":41424344\r");
    EXPECT_EQ(small.takeFrame(), "ABCD");
}

TEST(SerialPortFirmware, AnXoffDoesNotCutTheNextFrameInTwo) {
    SerialBoard board(serialPortAs(7) + hexadecimalWithFlow);
    board.line.send("4142\r434");
    ASSERT_TRUE(board.chip.runUntil([&] { return board.hasFrame(); }, 50ms));
    EXPECT_EQ(board.takeFrame(), "AB");
    board.chip.run(5ms);
    EXPECT_EQ(board.line.received(), wire("13 11"));
    board.hear("445\r");
    EXPECT_EQ(board.takeFrame(), "CDE");
    EXPECT_FALSE(board.takeLoss());
}

/// A port that does one thing at a time would miss what a peer says during its answer.
TEST(SerialPortFirmware, ThePeerGoesOnWhenTheAnswerIsOut) {
    SerialBoard board(serialPortAs(7) + withFlow);
    board.hear("PREGUNTA");
    EXPECT_EQ(board.line.received(), wire("13"));
    EXPECT_EQ(board.takeFrame(), "PREGUNTA");
    board.startSending("RESPUESTA");
    board.hear({});
    EXPECT_EQ(board.line.received(), wire("'RESPUESTA 11"));
}

/// The peer is a port like this one, which has a frame waiting, too.
TEST(SerialPortFirmware, TwoThatStopEachOtherDoNotWaitForEachOther) {
    SerialBoard board(serialPortAs(7) + withFlow);
    board.hear("UNA");
    board.hear(wire("13"));
    board.startSending("OTRA");
    EXPECT_EQ(board.takeFrame(), "UNA");
    board.chip.run(20ms);
    EXPECT_EQ(board.line.received(), wire("13 11"));
    board.hear("DOS");
    EXPECT_EQ(board.takeFrame(), "DOS");
    board.hear(wire("11"));
    EXPECT_THAT(board.line.received(), testing::HasSubstr("OTRA"));
    EXPECT_FALSE(board.takeLoss());
}

/// The peer has gone before his XON.
TEST(SerialPortFirmware, APauseEndsByItself) {
    SerialBoard board(serialPortAs(7) + withFlow);
    for (int pause = 0; pause < 3; ++pause) {
        board.hear(wire("13"));
        if (pause == 2) // as when it comes before the port's first turn
            board.chip.write(u"SCTPAUSA_"_s, {0, 0});
        board.startSending("AB");
        board.chip.run(9s);
        EXPECT_EQ(board.line.received(), "");
        board.chip.run(2s);
        EXPECT_EQ(board.line.received(), "AB");
        EXPECT_FALSE(board.isSending());
    }
}

TEST(SerialPortFirmware, FlowControlRunsInBothDirectionsOfAOneWayPort) {
    SerialBoard receiver(serialPortAs(5) + withFlow);
    receiver.hear("A");
    EXPECT_EQ(receiver.takeFrame(), "A");
    receiver.chip.run(5ms);
    EXPECT_EQ(receiver.line.received(), wire("13 11"));

    SerialBoard sender(serialPortAs(6) + withFlow);
    sender.hear(wire("13"));
    sender.startSending("A");
    sender.chip.run(50ms);
    setBit(sender.chip, 1, u"SCIFLG_"_s, false);
    sender.hear(wire("11"));
    EXPECT_EQ(sender.say("B"), "B") << "the first frame was withdrawn";
}

TEST(SerialPortFirmware, TheControlPinCoversTheFrameAndItsEchoIsNotHeard) {
    constexpr int b0 = pinCell::b0;
    SerialBoard board(serialPortAs(7)
                      + Settings{{cell::serialControlPin, u"B3"_s},
                                 {{group::outputPorts, row::fastGroup}, u"B"_s},
                                 {{b0, row::outputs}, u"LUZ"_s},
                                 {{b0, row::pinCodes}, u"1 (0 / P / N)"_s}});
    const gp32::Probe control(board.chip.pin("B3")), sent(board.chip.pin("E0"));
    board.line.send("PREGUNTA");
    board.chip.run(2ms);
    board.startSending(wire("00 00"));
    ASSERT_TRUE(board.chip.runUntil([&] { return !sent.level(); }, 50ms));
    EXPECT_EQ(board.takeFrame(), "PREGUNTA") << "it waited for the frame's end";
    board.hear(wire("00 00"));

    ASSERT_EQ(control.edges().size(), 2u);
    EXPECT_LT(control.edges()[0].time, sent.edges().front().time);
    const double behindLastEdge =
        gp32::inSeconds(control.edges()[1].time - sent.edges().back().time);
    EXPECT_NEAR(behindLastEdge * 9600, 1.25, 0.25);
    EXPECT_FALSE(board.hasFrame() || board.takeLoss());
}

/// The length of this frame tells its end before the peer lets the line go.
TEST(SerialPortFirmware, TheControlPinWaitsForTheLastBitOfTheQuestion) {
    for (const int baud : {300, 600, 1200, 2400, 9600}) {
        SerialBoard board(
            serialPortAs(3) + frameTables(u"04,06"_s)
                + Settings{{cell::serialRate, decimal(baud)}, {cell::serialControlPin, u"B3"_s}},
            baud);
        board.line.send(wire("02 'AB"));
        ASSERT_TRUE(board.chip.runUntil([&] { return board.hasFrame(); }, 1s));
        board.chip.write(u"CNCOMTX_"_s, {1});
        board.startSending("A");
        const gp32::Probe control(board.chip.pin("B3"));
        ASSERT_TRUE(board.chip.runUntil([&] { return control.level(); }, 50ms));
        EXPECT_FALSE(board.line.isSending()) << baud;
    }
}

/// Four wires: what the port receives is no answer to what it sends.
TEST(SerialPortFirmware, AFrameThatArrivesLeavesTheSilenceBetweenThoseThatGoOut) {
    constexpr double baud = 300, silence = 35 / baud;
    SerialBoard board(
        serialPortAs(7) + duplex
            + Settings{{cell::serialRate, decimal(int(baud))}, {cell::serialControlPin, u"B3"_s}},
        baud);
    board.line.send("A");
    board.say("BCDE");
    const gp32::ChipTime end = board.chip.now();
    board.startSending("F");
    const gp32::Probe sent(board.chip.pin("E0"));
    board.hear({});
    EXPECT_EQ(board.takeFrame(), "A");
    ASSERT_FALSE(sent.edges().empty());
    EXPECT_GT(gp32::inSeconds(sent.edges().front().time - end), silence);
}

/// A small program answers within the stop bit of what it got. This one repeats each byte.
TEST(SerialPortFirmware, AnAnswerMayComeAtOnceButNotTooEarly) {
    for (const int baud : {300, 9600, 38400}) {
        SerialBoard board(serialPortAs(7) + Settings{{cell::serialRate, decimal(baud)}}, baud);
        board.line.onReceived = [&](int byte) {
            board.line.send({1, char(byte)});
            if (byte == '?')
                board.line.send("BIEN");
        };
        for (const auto &[question, answer] :
             {std::pair("C", "C"), {"ABC", "none"}, {"AB?", "BIEN"}}) {
            board.say(question);
            board.hear({});
            EXPECT_EQ(board.takeFrame(), answer) << baud;
            EXPECT_FALSE(board.takeLoss());
        }
    }
}

TEST(SerialPortFirmware, AFrameThatBeginsWhileThePortSendsArrivesWholeOrIsLost) {
    const struct {
        Settings settings;
        const char *said, *frame, *data = "150";
        bool looksLikeEcho = false;
    } cases[] = {{serialPortAs(7), "ESTADO=1 C", "150"},
                 {serialPortAs(7, row::normalGroup), "ESTADO=1 C", "150"},
                 {serialPortAs(7) + asAscii, "ESTADO=1 C", "313530\r"},
                 {serialPortAs(7) + withFlow, "ESTADO=1 C", "150"},
                 {serialPortAs(7), "1\r", "150"},
                 {serialPortAs(7) + withLrc, "ESTADO=1 C", "150j", "150"},
                 {serialPortAs(7), "V150", "V150", "V150", true},
                 {serialPortAs(7) + asAscii, "150", "313530", "150", true}};
    for (const auto &[settings, said, frame, data, looksLikeEcho] : cases) {
        SerialBoard board(settings);
        int whole = 0;
        for (int phase = 0; phase < 50; ++phase) {
            SCOPED_TRACE(testing::Message() << said << ' ' << phase);
            board.startSending(said);
            board.chip.run(phase * 487us);
            board.hear(frame);
            const QByteArray taken = board.takeFrame();
            whole += taken == data;
            EXPECT_TRUE(taken == data || taken == "none") << taken.toStdString();
            EXPECT_TRUE(board.takeLoss() == (taken == "none") || looksLikeEcho);
            board.hear(frame);
            EXPECT_EQ(board.takeFrame(), data);
        }
        EXPECT_GT(whole, 5);
    }
}

TEST(SerialPortFirmware, AProgramThatStartsInTheMiddleOfAFrameWaitsForTheNextOne) {
    const QByteArray weight = "PESO=0012.50 kg";
    for (const Settings &settings :
         {serialPortAs(7), serialPortAs(5, row::normalGroup), serialPortAs(7) + withFlow}) {
        SerialBoard board(settings);
        std::map<QByteArray, int> first;
        for (int phase = 0; phase < 60; ++phase) {
            board.chip.reset();
            board.chip.run(phase * 970us);
            board.hear(weight);
            ++first[board.takeFrame()];
            board.hear(weight);
            EXPECT_EQ(board.takeFrame(), weight) << phase;
        }
        EXPECT_THAT(first, testing::ElementsAre(testing::Pair(weight, testing::Gt(10)),
                                                testing::Pair("none", testing::Gt(10))));
    }
}

TEST(SerialPortFirmware, AnAnswerArrivesThoughTheLineBringsTheQuestionBack) {
    for (const Settings &settings :
         {Settings(), evenParity + Settings{{cell::serialDataBits, u"7"_s}}}) {
        TestChip chip = TalkingProgram(serialPortAs(7) + settings).chip();
        const TwoWireBus bus(chip);
        gp32::SerialLine peer(chip.pin("E1"), 9600, gp32::SerialLine::Echo::Dropped);
        if (!settings.isEmpty())
            peer.format = {9600, gp32::SerialLine::Parity::Even, 7};
        peer.onReceived = [&](int byte) {
            if (byte == 'A')
                peer.send("BIEN");
        };
        chip.run(200ms);
        for (const QByteArray &question : {"A"_ba, "PREGUNTA"_ba}) {
            chip.write(u"TXBUF_"_s, question);
            chip.write(u"TXCNT_"_s, {int(question.size())});
            setBit(chip, 1, u"SCIFLG_"_s);
            chip.run(50ms);
            EXPECT_TRUE(isSet(chip, 0, u"SCIFLG_"_s));
            EXPECT_EQ(chip.bytes(u"RXBUF_"_s, chip.byte(u"RXCNT_"_s)), "BIEN");
            EXPECT_FALSE(isSet(chip, 6, u"FLAG1_"_s));
            setBit(chip, 0, u"SCIFLG_"_s, false);
        }
    }

    SerialBoard board(serialPortAs(7)); // whose line nobody drives meanwhile
    board.startSending("PREGUNTA");
    board.chip.run(3ms);
    board.line.setBreak(true);
    ASSERT_TRUE(board.chip.runUntil([&] { return board.line.available() == 8; }, 20ms));
    board.line.setBreak(false);
    board.hear("BIEN");
    EXPECT_EQ(board.takeFrame(), "BIEN");
    EXPECT_FALSE(board.takeLoss());
}

/// Within one turn of the group that serves the port.
TEST(SerialPortFirmware, AMasterMayAskAgainAsSoonAsHeHasAnAnswer) {
    for (const int sharedBuffer : {0, 1}) {
        HmiProgram program(u"7,42=7 3,35=38400 11,35=%1"_s.arg(sharedBuffer));
        program.draw(u"JPBA [BANDERA_RX]; MVFF [CONT_RX], [CONT_TX]; STBB TRUE, [BANDERA_TX]; "
                     "RSBB TRUE, [BANDERA_RX]; LPAA"_s);
        SerialBoard board(program.chip(), 38400);
        for (int question = 0; question < 10; ++question) {
            board.line.send("?");
            EXPECT_TRUE(board.chip.runUntil([&] { return board.line.available() > 0; }, 100ms));
            board.line.received();
        }
        EXPECT_FALSE(board.takeLoss());
    }
}

/// They take it for the rest of the answer of another one unless they have noticed its end.
TEST(SerialPortFirmware, AMasterAsksOnceTheOtherStationsHaveNoticedTheEndOfTheAnswer) {
    for (const auto &[baud, group, chosen] : {std::tuple(1200, row::fastGroup, 0),
                                              {1200, row::normalGroup, 0},
                                              {19200, row::fastGroup, 0},
                                              {9600, row::fastGroup, 12}}) {
        SCOPED_TRACE(baud * group);
        HmiProgram program(u"7,%1=3 3,35=%2 19,35=%3 29,35=DESTINO"_s.arg(group).arg(baud).arg(
            chosen > 0 ? decimal(chosen) : QString()));
        program.variable(u"DESTINO"_s);
        program.set(frameTables(u"00,04,06"_s));
        program.draw(
            u"JPBA [BANDERA_RX]; STBB TRUE, [BANDERA_TX]; RSBB TRUE, [BANDERA_RX]; LPAA"_s);
        SerialBoard board(program.chip(), baud);
        const double silence = chosen > 0 ? chosen / 1000.0 : 35.0 / baud;
        for (int answer = 0; answer < 10; ++answer) {
            board.line.send(wire("00 01 'A"));
            ASSERT_TRUE(board.chip.runUntil([&] { return !board.line.isSending(); }, 1s));
            const gp32::ChipTime end = board.chip.now();
            const gp32::Probe sent(board.chip.pin("E0"));
            ASSERT_TRUE(board.chip.runUntil([&] { return !sent.level(); }, 1s));
            EXPECT_GT(gp32::inSeconds(board.chip.now() - end), silence);
            board.chip.run(100ms);
        }
    }
}

/// Only a silence ends a frame for a peer like this one.
TEST(SerialPortFirmware, FramesThatFollowEachOtherArriveApart) {
    for (const auto &[baud, chosenTurns] : {std::pair(9600, 0), {2400, 0}, {9600, 3}})
        for (const int group : {row::fastGroup, row::normalGroup}) {
            SCOPED_TRACE(baud * group + chosenTurns);
            const int turnsInSecond = group == row::fastGroup ? 1000 : 100;
            HmiProgram program(u"7,%1=7 3,35=%2 19,35=%3"_s.arg(group).arg(baud).arg(
                chosenTurns > 0 ? decimal(chosenTurns) : QString()));
            program.draw(u"JPCA [BANDERA_TX]; MKKF 6, [CONT_TX]; STBB TRUE, [BANDERA_TX]; LPAA"_s);
            SerialBoard board(program.chip(), baud);
            int characters = 0, frames = 0;
            gp32::ChipTime last = board.chip.now();
            board.line.onReceived = [&](int) {
                const gp32::ChipTime apart = board.chip.now() - last;
                const double silence = gp32::inSeconds(apart) - 10.0 / baud;
                // A peer of this kind frees its buffer in the next turn of its tasks.
                const int turns = chosenTurns + (group == row::normalGroup);
                frames += silence * baud > 10 * 3.5 && silence * turnsInSecond > turns;
                last += apart;
                ++characters;
            };
            board.chip.run(550ms);
            EXPECT_GT(frames, 7);
            EXPECT_NEAR(characters, 6 * frames, 6);
        }
}

/// A peer like this one has no place for the next frame until its tasks have read the last one.
TEST(SerialPortFirmware, AnXoffBehindAFrameIsInTimeForTheNextOne) {
    for (const int baud : {2400, 9600, 38400}) {
        SCOPED_TRACE(baud);
        SerialBoard board(serialPortAs(6) + withFlow + Settings{{cell::serialRate, decimal(baud)}},
                          baud);
        const auto noticed = gp32::fromSeconds(std::ceil(35'000.0 / baud) / 1000) + 1ms;
        board.startSending("PRIMERA");
        for (int frame = 0; frame < 20; ++frame) {
            ASSERT_TRUE(board.chip.runUntil([&] { return board.line.available() == 7; }, 1s));
            const gp32::ChipTime answer = board.chip.now() + noticed;
            ASSERT_TRUE(board.chip.runUntil([&] { return !board.isSending(); }, 1s));
            board.startSending("SEGUNDA");
            board.chip.run(answer - board.chip.now());
            board.line.send(wire("'OK 13"));
            board.chip.run(100ms);
            EXPECT_EQ(board.line.received().size(), 7);
            board.line.send(wire("11"));
        }
    }
}

/// The peer has a frame for each XON, and so an XOFF and an XON follow each other without end.
TEST(SerialPortFirmware, XonAndXoffKeepNoFrameWaiting) {
    HmiProgram program(u"7,42=7 9,35=1 15,35=3 3,35=19200"_s);
    program.draw(u"JPCA [BANDERA_TX]; MKKF 4, [CONT_TX]; STBB TRUE, [BANDERA_TX]; LPAA; "
                 "RSBB TRUE, [BANDERA_RX]"_s);
    SerialBoard board(program.chip(), 19200);
    int sent = 0;
    board.line.onReceived = [&](int byte) {
        if (byte == 17)
            board.line.send("HOLA");
        sent += byte == 0;
    };
    board.line.send("HOLA");
    board.chip.run(1s);
    EXPECT_GT(sent, 100);

    SerialBoard receiver(serialPortAs(5) + withFlow);
    receiver.line.send("UNA");
    receiver.chip.run(6ms);
    receiver.line.send(wire("11"));
    receiver.chip.run(3ms);
    EXPECT_TRUE(receiver.hasFrame()) << "an XON is no part of it";
}

TEST(SerialPortFirmware, SendingEndsWhenItsFlagGoesOrItsCountIsTooLarge) {
    SerialBoard board(serialPortAs(6));
    board.startSending("0123456789");
    board.chip.run(3ms);
    setBit(board.chip, 1, u"SCIFLG_"_s, false);
    board.chip.run(20ms);
    EXPECT_LT(board.line.received().size(), 6);
    EXPECT_EQ(board.say(QByteArray(33, 0)), "");
    EXPECT_TRUE(board.takeLoss());
    EXPECT_EQ(board.say("A"), "A");
}

TEST(SerialPortFirmware, VariablesChooseRateAndStation) {
    SerialBoard board(
        serialPortAs(7) + station17
        + Settings{{cell::serialRateRegister, u"UNO"_s}, {cell::serialIdentityRegister, u"DOS"_s}});
    EXPECT_EQ(board.say("A"), wire("11 'A"));
    board.chip.write(u"DAT01_"_s, {35, 5});
    board.line.format.baud = 1200;
    EXPECT_EQ(board.say("A"), wire("05 'A"));
    board.hear(wire("05 'LENTO"));
    EXPECT_EQ(board.takeFrame(), "LENTO");

    SerialBoard master(serialPortAs(7) + station17
                       + Settings{{cell::serialPolledStation, u"UNO"_s}});
    master.chip.write(u"DAT01_"_s, {9});
    EXPECT_EQ(master.say("A"), wire("09 'A"));
    master.hear(wire("11 'B"));
    master.hear(wire("09 'C"));
    EXPECT_EQ(master.takeFrame(), "C");
}

TEST(SerialPortFirmware, OrdersReachTheVariablesAndNothingElse) {
    const struct {
        int allowed;
        const char *order, *answer, *variables = "01 02 03 04";
    } cases[] = {
        {3, "11 03 01 03", "11 03 01 03 02 03 04"},
        {3, "11 03 01 04", "11 83 01 00"},
        {3, "11 03 FF 02", "11 83 FF 00"},
        {3, "11 10 02 02 0A 0B", "11 10 02 00", "01 02 0A 0B"},
        {3, "11 10 03 02 0A 0B", "11 90 03 00"},
        {3, "11 10 00 05 0A 0B 0C 0D 0E", "11 90 00 00"},
        {3, "00 10 00 01 0A", "", "0A 02 03 04"},
        {1, "11 10 00 01 0A", "11 90 00 00"},
        {2, "11 03 00 01", "11 83 00 00"},
    };
    for (const auto &[allowed, order, answer, variables] : cases) {
        SCOPED_TRACE(order);
        SerialBoard board(ordersAs(allowed));
        board.chip.write(u"DAT00_"_s, {1, 2, 3, 4});
        board.hear(wire(order));
        EXPECT_EQ(board.line.received(), wire(answer));
        EXPECT_EQ(board.chip.bytes(u"DAT00_"_s, 4), wire(variables));
        EXPECT_FALSE(board.hasFrame());
    }

    SerialBoard board(ordersAs(3));
    board.hear(wire("11 07 09 01 'A"));
    EXPECT_EQ(board.takeFrame(), "A") << "other functions are the program's";
    EXPECT_EQ(board.chip.byte(u"FNCOMRX_"_s), 7);
}

TEST(SerialPortFirmware, AnInterruptFindsAndChangesWholeWords) {
    const Settings field = serialPortAs(3) + frameTables(u"65,DOS,07"_s);
    const struct {
        Settings settings;
        const char *heard, *answer = "";
    } cases[] = {{field, "41 01 FE C0"},
                 {field, "", "41"},
                 {ordersAs(3), "11 10 02 02 01 FE"},
                 {ordersAs(3), "11 03 02 02", "11 03 02 02"}};
    const auto isWhole = [](const QByteArray &word) { return char(word[0] ^ word[1]) == '\xFF'; };
    for (const auto &[settings, heard, answer] : cases) {
        SCOPED_TRACE(heard);
        TalkingProgram program(settings + routineOn(1));
        program.add(segment::routines, {increment(u"UNO"_s)});
        SerialBoard board(program.chip());
        const int word = board.chip.address(u"DAT02_"_s);
        const bool isRead = *answer;
        board.chip.write(word, {0x00, 0xFF});
        board.line.send(wire(heard));
        if (!*heard)
            board.startSending({});
        int torn = 0;
        for (const gp32::ChipTime end = board.chip.now() + 40ms; board.chip.now() < end;) {
            board.chip.step();
            if (board.chip.registers().flags & gp32::Registers::Masked)
                continue;
            torn += !isWhole(board.chip.bytes(word, 2));
            if (const int next = board.chip.byte(word) + 1; isRead)
                board.chip.write(word, {next & 0xFF, ~next & 0xFF});
        }
        EXPECT_EQ(torn, 0);
        const QByteArray before = wire(answer), said = board.line.received();
        if (isRead) {
            ASSERT_TRUE(said.startsWith(before) && said.size() >= before.size() + 2);
            EXPECT_TRUE(isWhole(said.mid(before.size(), 2))) << said.toHex(' ').toStdString();
        } else {
            EXPECT_EQ(board.chip.word(word), 0x01FE);
        }
    }
}

TEST(SerialPortFirmware, ABreakInterruptsAPeerThatNeverPausesOnlyBriefly) {
    for (const int baud : {2400, 4800, 9600, 19200}) {
        SCOPED_TRACE(baud);
        SerialBoard board(
            serialPortAs(5)
                + Settings{{cell::serialRate, decimal(baud)}, {cell::onlineProgramming, u"5"_s}},
            baud);
        board.line.setBreak(true);
        board.chip.run(40ms);
        board.line.setBreak(false);
        for (int frame = 0; frame < 30; ++frame) {
            board.takeFrame();
            board.hear(QByteArray(8, 0));
        }
        EXPECT_EQ(board.takeFrame(), QByteArray(8, 0));
    }
}

TEST(SerialPortFirmware, AMillionRandomBytesNeitherStallItNorLeaveItsBuffer) {
    TalkingProgram program(ordersAs(1) + duplex + Settings{{cell::serialRate, u"38400"_s}});
    SerialBoard board(program.chip(), 38400);
    std::mt19937 random(1);
    const QByteArray likely = wire("11 11 00 03 10 01 02 04");
    for (int burst = 0; burst < 10'000; ++burst) {
        QByteArray bytes(100, 0);
        for (char &byte : bytes)
            byte = random() % 2 ? char(random()) : likely[random() % 8];
        board.line.send(bytes);
        board.chip.run(26050us + 1ms * (random() % 4));
        board.takeFrame();
    }
    board.hear({});
    board.takeFrame();
    board.line.received();
    EXPECT_EQ(board.chip.resets(), 0);
    EXPECT_EQ(board.chip.bytes(u"BUF00_"_s, 40), QByteArray(40, 0));
    board.hear(wire("11 03 00 04"));
    EXPECT_EQ(board.line.received(), wire("11 03 00 04 00 00 00 00"));
}

TEST(SerialPortFirmware, BlocksReachBuffersBeyondTheDirectPage) {
    TalkingProgram program(
        serialPortAs(7)
        + Settings{{cell::unifiedMemory, u"1"_s}, {cell::serialSharedBuffer, u"1"_s}});
    for (int filler = 0; filler < 28; ++filler)
        program.variable(u"RELLENO%1"_s.arg(filler), 8);
    program.add(segment::fastTask(0), {setByte(u"[BUFFER_TX]"_s, 'Z')});
    SerialBoard board(program.chip());
    board.hear("ABC");
    EXPECT_GT(board.chip.address(u"RXBUF_"_s), 0xFF);
    EXPECT_EQ(board.takeFrame(), "ZBC");
}
