#include "chip/parts/spi_peers.h"
#include "libraries/communication/talking_program.h"
#include "platform/numbers.h"

namespace {

const Settings spiOn{{{group::communication, row::fastGroup}, u"S"_s}};
const Settings spiOnRequest{{cell::spiControlFlag, u"PIDE"_s}};
const Settings spiAddress7{{cell::spiAddress, u"7"_s}};

Settings spiBuffers(int received, int sent) {
    return spiOn
           + Settings{{cell::spiReceiveLength, decimal(received)},
                      {cell::spiTransmitLength, decimal(sent)}};
}

void requestFrame(TestChip &chip) {
    setBit(chip, TalkingProgram::Pide, u"DAT00_"_s);
}
bool isFrameRequested(const TestChip &chip) {
    return isSet(chip, TalkingProgram::Pide, u"DAT00_"_s);
}

struct SpiSlaveBoard {
    explicit SpiSlaveBoard(const Settings &settings)
        : chip(TalkingProgram(settings + Settings{{cell::spiMaster, u"0"_s}}).chip()) {
        chip.run(100ms);
        chip.write(u"SPTXF_"_s, wire("A1 A2"));
    }
    QByteArray exchange(const char *bytes) {
        chip.run(5ms);
        master.exchange(wire(bytes));
        chip.run(5ms);
        return master.received;
    }

    TestChip chip;
    gp32::SpiMaster master{chip.pin("D3"), chip.pin("D1"), chip.pin("D2"), chip.pin("D0")};
};

} // namespace

TEST(SpiFirmware, WithTheDefaultsTheProgramHasTheRegistersOfAMaster) {
    TestChip chip = TalkingProgram(spiOn).chip();
    gp32::SpiSlave peer(chip.pin("D3"), chip.pin("D2"), chip.pin("D1"));
    chip.run(100ms);
    peer.toSend = wire("3C");
    chip.write(u"SPDR_"_s, {0xA5});
    chip.run(1ms);
    EXPECT_EQ(peer.received, wire("A5"));
    EXPECT_EQ(chip.byte(u"SPDR_"_s), 0x3C);
}

TEST(SpiFirmware, WiredOrOutputsOnlyPullDown) {
    for (const bool wiredOr : {false, true}) {
        TestChip chip =
            TalkingProgram(spiOn + Settings{{cell::spiWiredOr, decimal(int(wiredOr))}}).chip();
        for (const char *pin : {"D2", "D3"})
            chip.pin(pin).set(gp32::Drive::PullUp);
        gp32::SpiSlave peer(chip.pin("D3"), chip.pin("D2"), chip.pin("D1"));
        chip.run(100ms);
        chip.write(u"SPDR_"_s, {0xA5});
        chip.run(1ms);
        EXPECT_EQ(peer.received, wire("A5"));
        for (const char *pin : {"D2", "D3"})
            EXPECT_EQ(chip.pin(pin).drive(), wiredOr ? gp32::Drive::PullUp : gp32::Drive::High);
    }
}

TEST(SpiFirmware, ThePreconfigurationChangesPolarityAndPhase) {
    TalkingProgram program(spiBuffers(0, 2) + spiOnRequest);
    for (const Cell name : {Cell{6, row::synchronousPort}, Cell{7, row::synchronousPort}})
        program.add(segment::preconfiguration,
                    {copyBit(u"LEE"_s, u'[' + program.sistema[name] + u']')});
    TestChip chip = program.chip();
    chip.pin("D1").set(gp32::Drive::PullUp);
    chip.run(100ms);
    EXPECT_EQ(chip.pin("D3").drive(), gp32::Drive::Low);
    const LogicAnalyzer analyzer(chip, {u"D3"_s, u"D2"_s});
    chip.write(u"SPTXF_"_s, wire("81 5A"));
    requestFrame(chip);
    chip.run(20ms);
    EXPECT_EQ(analyzer.decode(u"spi:clk=D3:mosi=D2:cpol=0:cpha=0"_s, u"spi=mosi-data"_s), u"81|5A");
}

TEST(SpiFirmware, AMasterMovesOneFrameForEachRequest) {
    for (const int rate : {2, 8, 32, 128}) {
        SCOPED_TRACE(rate);
        TestChip chip = TalkingProgram(spiBuffers(5, 3) + spiOnRequest + spiAddress7
                                       + Settings{{cell::spiRate, decimal(rate)}})
                            .chip();
        gp32::SpiSlave peer(chip.pin("D3"), chip.pin("D2"), chip.pin("D1"));
        chip.run(100ms);
        const LogicAnalyzer analyzer(chip, {u"D3"_s, u"D2"_s});
        chip.write(u"SPTXF_"_s, wire("81 02 03"));
        peer.toSend = wire("EE 11 12 13 14 15");
        passTurn(chip);
        requestFrame(chip);
        passTurn(chip);
        chip.run(500us);
        EXPECT_EQ(peer.received, "") << "the turn in which a select pin goes out";
        chip.run(20ms);
        EXPECT_FALSE(isFrameRequested(chip));
        EXPECT_EQ(peer.received, wire("07 81 02 03 FF FF"));
        EXPECT_EQ(chip.bytes(u"SPRXF_"_s, 6), wire("11 12 13 14 15 81"));
        if (rate == 8) {
            EXPECT_EQ(analyzer.decode(u"spi:clk=D3:mosi=D2:cpol=1:cpha=1"_s, u"spi=mosi-data"_s),
                      u"07|81|02|03|FF|FF");
        }
    }
}

TEST(SpiFirmware, AMasterExchangesWholeFramesWithItsTasks) {
    for (const auto &[rate, address] : {std::pair(2, spiAddress7), {8, {}}, {128, {}}}) {
        SCOPED_TRACE(rate);
        TestChip chip =
            TalkingProgram(spiBuffers(5, 5) + address + Settings{{cell::spiRate, decimal(rate)}})
                .chip();
        gp32::SpiSlave peer(chip.pin("D3"), chip.pin("D2"), chip.pin("D1"));
        const int addressBytes = int(address.size());
        for (char frame = 1; frame < 100; ++frame)
            peer.toSend += QByteArray(addressBytes, 0) + QByteArray(5, frame);
        const auto isWhole = [](const QByteArray &data) { return data.count(data[0]) == 5; };
        for (char turn = 0; turn < 100; ++turn) {
            passTurn(chip);
            EXPECT_TRUE(isWhole(chip.bytes(u"SPRXF_"_s, 5)));
            chip.write(u"SPTXF_"_s, QByteArray(5, turn));
        }
        EXPECT_GT(chip.byte(u"SPRXF_"_s), 10);
        for (int frame = 1; frame < 10; ++frame)
            EXPECT_TRUE(isWhole(peer.received.mid(frame * (5 + addressBytes) + addressBytes, 5)));
    }
}

TEST(SpiFirmware, FramesFollowEachOtherAndOutliveAModuleThatIsOff) {
    for (const QString &rate : {u"8"_s, u"128"_s}) {
        TestChip chip =
            TalkingProgram(spiBuffers(0, 1)
                           + Settings{{cell::spiRate, rate}, {cell::spiRestoreCycles, u"48"_s}})
                .chip();
        gp32::SpiSlave peer(chip.pin("D3"), chip.pin("D2"), chip.pin("D1"));
        chip.run(100ms);
        setBit(chip, 1, u"SPCR_"_s, false);
        chip.run(1s);
        setBit(chip, 1, u"SPCR_"_s);
        peer.received.clear();
        chip.run(1s);
        EXPECT_THAT(peer.received.size(), testing::AnyOf(20, 21));
    }
}

TEST(SpiFirmware, ASlaveTakesOnlyWholeFramesWithItsAddress) {
    SpiSlaveBoard board(spiBuffers(3, 2) + spiOnRequest + spiAddress7);
    EXPECT_EQ(board.exchange("07 01 01 01"), wire("FF FF FF FF")) << "nobody asked";
    requestFrame(board.chip);
    EXPECT_EQ(board.exchange("08 02 07 02"), wire("FF FF FF FF"));
    EXPECT_EQ(board.chip.bytes(u"SPRXF_"_s, 3), wire("00 00 00"));
    board.exchange("07 03");
    EXPECT_TRUE(isFrameRequested(board.chip));
    EXPECT_EQ(board.exchange("07 04 05 06 07 09"), wire("FF A1 A2 FF FF FF"));
    EXPECT_EQ(board.chip.bytes(u"SPRXF_"_s, 4), wire("04 05 06 A1"));
    EXPECT_FALSE(isFrameRequested(board.chip));
}

TEST(SpiFirmware, ASlaveWithoutAddressAnswersFromItsFirstByte) {
    SpiSlaveBoard asked(spiBuffers(1, 2) + spiOnRequest);
    requestFrame(asked.chip);
    EXPECT_EQ(asked.exchange("01 02"), wire("A1 A2"));
    EXPECT_EQ(asked.exchange("03 04"), wire("FF FF"));
    EXPECT_EQ(asked.chip.bytes(u"SPRXF_"_s, 2), wire("01 A1"));

    SpiSlaveBoard always(spiBuffers(2, 2));
    always.exchange("01");
    EXPECT_EQ(always.exchange("02 03 04 05"), wire("A1 A2 A1 A2"));
    EXPECT_EQ(always.chip.bytes(u"SPRXF_"_s, 2), wire("04 05"));
}

TEST(SpiFirmware, TheEmulatorShiftsSoManyBitsOnAPortThatTheTasksWrite) {
    TestChip chip = TalkingProgram(spiOn
                                   + Settings{{{group::outputPorts, row::normalGroup}, u"B"_s},
                                              {cell::spiShiftRegister, u"UNO"_s},
                                              {cell::spiClockPin, u"B0"_s},
                                              {cell::spiInputPin, u"B1"_s},
                                              {cell::spiOutputPin, u"B2"_s}})
                        .chip();
    gp32::SpiSlave peer(chip.pin("B0"), chip.pin("B2"), chip.pin("B1"));
    peer.toSend = wire("C5 3A");
    chip.run(100ms);
    chip.write(u"DAT01_"_s, {0x96});
    for (const auto &[bits, variable] : {std::pair(3, 0xB6), {5, 0xC5}, {200, 0x3A}}) {
        chip.write(u"SPBITS_"_s, {bits});
        chip.run(20ms);
        EXPECT_EQ(chip.byte(u"DAT01_"_s), variable);
        EXPECT_EQ(chip.byte(u"SPBITS_"_s), 0);
    }
    EXPECT_EQ(peer.received, wire("96 C5"));
}
