#include "platform/serial_port.h"
#include "support/printers.h"
#include "support/pseudo_terminal.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QDir>
#include <QSet>

#include <cerrno>
#include <cstring>
#include <gtest/gtest.h>

#ifdef Q_OS_LINUX // the only system on which tests can play a device

namespace {

/// Polls as the program does, without an event loop unless the condition runs one.
template<typename Condition>
bool becomesTrue(Condition condition) {
    const QDeadlineTimer deadline(30'000);
    while (!condition())
        if (deadline.hasExpired())
            return false;
    return true;
}

QByteArray everyByte() {
    QByteArray bytes;
    for (int byte = 0; byte < 256; ++byte)
        bytes += char(byte);
    return bytes;
}

/// The program's port 3 with a device behind it.
struct SerialPortTest : testing::Test {
    SerialPortTest() {
        ports.setDevice(3, device->device());
        EXPECT_EQ(port.setNumber(3), u"");
    }

    SerialPorts ports;
    std::unique_ptr<PseudoTerminal> device = std::make_unique<PseudoTerminal>();
    SerialPort port{ports};
};

TEST(SerialPorts, EachNumberHasItsOwnDeviceAndTheFirstEightAreWhatPeoplePlugIn) {
    const SerialPorts ports;
    QSet<QString> devices, searched;
    for (int number = 1; number <= SerialPorts::count; ++number) {
        devices += ports.device(number);
        if (number <= 8)
            searched += ports.device(number);
    }
    EXPECT_EQ(devices.size(), SerialPorts::count);
    EXPECT_FALSE(devices.contains(QString()));
    for (const QString &name : {u"/dev/ttyS0"_s, u"/dev/ttyUSB0"_s, u"/dev/ttyACM0"_s})
        EXPECT_TRUE(searched.contains(name)) << name;
    EXPECT_EQ(ports.device(0), u"");
    EXPECT_EQ(ports.device(33), u"");
}

TEST_F(SerialPortTest, PassesEveryByteBothWaysWithoutAnEventLoop) {
    ASSERT_EQ(port.open(), u"");
    device->send(everyByte());
    EXPECT_TRUE(becomesTrue([&] { return port.bytesWaiting() == 256; }));
    EXPECT_EQ(port.takeAll(), everyByte());
    EXPECT_EQ(port.bytesWaiting(), 0);

    EXPECT_EQ(port.send(everyByte()), u"");
    QByteArray received;
    EXPECT_TRUE(becomesTrue([&] { return (received += device->received()).size() == 256; }));
    EXPECT_EQ(received, everyByte());
}

TEST_F(SerialPortTest, KeepsUpWithADeviceThatAnswersWhileTheEventLoopRuns) {
    device->answer([](const QByteArray &received) { return received + '!'; });
    ASSERT_EQ(port.open(), u"");
    for (const QByteArray command : {"\x11\x13", "\x03\r\n"}) {
        ASSERT_EQ(port.send(command), u"");
        EXPECT_TRUE(becomesTrue([&] {
            QCoreApplication::processEvents();
            return port.bytesWaiting() > command.size();
        }));
        EXPECT_EQ(port.takeAll(), command + '!');
    }
}

TEST_F(SerialPortTest, SendsMoreThanTheLineTakesAtOnceWhileSomebodyAsksForBytes) {
    const QByteArray much = everyByte().repeated(2000);
    ASSERT_EQ(port.open(), u"");
    ASSERT_EQ(port.send(much), u"");
    QByteArray received;
    EXPECT_TRUE(becomesTrue([&] {
        port.bytesWaiting();
        return (received += device->received()).size() >= much.size();
    }));
    EXPECT_TRUE(received == much);
}

TEST_F(SerialPortTest, PurgeDropsWhatWaitsAndNothingElse) {
    ASSERT_EQ(port.open(), u"");
    device->send(everyByte().repeated(40));
    EXPECT_TRUE(becomesTrue([&] { return port.bytesWaiting() == 40 * 256; }));
    port.purge();
    EXPECT_EQ(port.bytesWaiting(), 0);
    device->send("new");
    EXPECT_TRUE(becomesTrue([&] { return port.bytesWaiting() == 3; }));
    EXPECT_EQ(port.takeAll(), "new");
}

TEST_F(SerialPortTest, TakesSettingsBeforeAndAfterItIsOpened) {
    const struct {
        QString settings, line;
    } cases[] = {{u"9600,n,8,2"_s, u"9600,n,8,2"_s},   {u"19200,N,8,1"_s, u"19200,n,8,1"_s},
                 {u"150,E,7,1"_s, u"150,e,7,1"_s},     {u"128000,o,6,2"_s, u"128000,o,6,2"_s},
                 {u"7812,m,5,1.5"_s, u"7812,m,5,2"_s}, {u"115200,S,8,1"_s, u"115200,s,8,1"_s}};
    for (const auto &c : cases) {
        ASSERT_EQ(port.setSettings(c.settings), u"") << c.settings;
        ASSERT_EQ(port.open(), u"");
        EXPECT_EQ(device->settings(), c.line);
        port.close();
    }
    ASSERT_EQ(port.open(), u"");
    for (const auto &c : cases) {
        EXPECT_EQ(port.setSettings(c.settings), u"") << c.settings;
        EXPECT_EQ(device->settings(), c.line);
        EXPECT_EQ(port.settings(), c.settings);
    }
}

TEST_F(SerialPortTest, RefusedSettingsLeaveTheOldOnes) {
    ASSERT_EQ(port.setSettings(u"4800,e,7,2"_s), u"");
    ASSERT_EQ(port.open(), u"");
    for (const QString &settings :
         {u""_s, u"9600"_s, u"9600,n,8"_s, u"9600,n,8,1,"_s, u"0,n,8,1"_s, u"-9600,n,8,1"_s,
          u"fast,n,8,1"_s, u"9600,x,8,1"_s, u"9600,,8,1"_s, u"9600,n,4,1"_s, u"9600,n,9,1"_s,
          u"9600,n,8,3"_s}) {
        EXPECT_NE(port.setSettings(settings), u"") << settings;
        EXPECT_EQ(port.settings(), u"4800,e,7,2"_s) << settings;
        EXPECT_EQ(device->settings(), u"4800,e,7,2"_s) << settings;
    }
}

TEST_F(SerialPortTest, ADeviceOfFewAbilitiesIsUsedAsFarAsTheyGo) {
    const PseudoTerminal bare(PseudoTerminal::Kind::Bare);
    ports.setDevice(3, bare.device());
    port.setDtr(true);
    ASSERT_EQ(port.setSettings(u"4800,n,8,2"_s), u"");
    ASSERT_EQ(port.open(), u"");
    EXPECT_NE(port.setSettings(u"9600,e,8,1"_s), u"");
    EXPECT_EQ(port.settings(), u"4800,n,8,2"_s);
    EXPECT_EQ(bare.settings(), u"4800,n,8,2"_s);
    port.setRts(true);
    EXPECT_EQ(port.send("x"), u"");
}

TEST_F(SerialPortTest, ModemLinesHoldFromBeforeTheOpening) {
    for (const bool on : {false, true, false}) {
        port.setDtr(on);
        port.setRts(!on);
        ASSERT_EQ(port.open(), u"");
        EXPECT_EQ(device->dtr(), on);
        EXPECT_EQ(device->rts(), !on);
        port.setDtr(!on);
        port.setRts(on);
        EXPECT_EQ(device->dtr(), !on);
        EXPECT_EQ(device->rts(), on);
        port.close();
    }
}

TEST_F(SerialPortTest, BreaksTheLineAsLongAsAsked) {
    ASSERT_EQ(port.open(), u"");
    port.setBreak(true);
    EXPECT_TRUE(device->breaking());
    port.setBreak(false);
    EXPECT_FALSE(device->breaking());
}

TEST_F(SerialPortTest, ARefusedNumberLeavesTheOldOne) {
    ports.setDevice(5, {});
    for (const int number : {-1, 0, 5, 33})
        EXPECT_NE(port.setNumber(number), u"") << number;
    ASSERT_EQ(port.open(), u"");
    EXPECT_NE(port.setNumber(4), u"");
    EXPECT_EQ(port.number(), 3);
}

TEST_F(SerialPortTest, APortThatIsMissingOrTakenIsRefusedInTheSystemsWords) {
    SerialPort other(ports);
    ASSERT_EQ(other.setNumber(3), u"");
    ASSERT_EQ(other.open(), u"");
    EXPECT_NE(port.open(), u"");
    EXPECT_FALSE(port.isOpen());
    EXPECT_NE(port.send("x"), u"");
    other.close();
    EXPECT_EQ(port.open(), u"");
    port.close();

    ports.setDevice(3, u"/dev/no such device"_s);
    EXPECT_EQ(port.open(), QString::fromLocal8Bit(strerror(ENOENT)));
    EXPECT_FALSE(port.isOpen());
}

TEST_F(SerialPortTest, AsksForLowLatencyAndLeavesTheDriverAsItWas) {
    for (const bool before : {false, true}) {
        device->setLowLatency(before);
        ASSERT_EQ(port.open(), u"");
        EXPECT_TRUE(device->lowLatency());
        port.close();
        EXPECT_EQ(device->lowLatency(), before);
    }
}

TEST_F(SerialPortTest, ADeviceThatIsPulledOutEndsTheConnectionAndCanComeBack) {
    ASSERT_EQ(port.open(), u"");
    device->send("last words");
    ASSERT_TRUE(becomesTrue([&] { return port.bytesWaiting() == 10; }));
    device.reset();
    EXPECT_FALSE(port.isOpen());
    EXPECT_NE(port.send("x"), u"");
    EXPECT_EQ(port.takeAll(), "last words");
    port.purge();

    device = std::make_unique<PseudoTerminal>();
    ports.setDevice(3, device->device());
    ASSERT_EQ(port.open(), u"");
    EXPECT_EQ(port.send("x"), u"");
    EXPECT_TRUE(becomesTrue([&] { return device->received() == "x"; }));
}

TEST_F(SerialPortTest, ADeviceThatIsPulledOutIsLetGoThoughNobodyAsks) {
    const auto holdsDevice = [name = device->systemName()] {
        const QDir descriptors(u"/proc/self/fd"_s);
        for (const QString &entry : descriptors.entryList(QDir::Files | QDir::System))
            if (QFile::symLinkTarget(descriptors.filePath(entry)).section(u' ', 0, 0) == name)
                return true;
        return false;
    };
    ASSERT_EQ(port.open(), u"");
    ASSERT_TRUE(holdsDevice());
    device.reset();
    EXPECT_TRUE(becomesTrue([&] {
        QCoreApplication::processEvents();
        return !holdsDevice();
    }));
}

} // namespace

#endif
