#include "chip/parts/cable.h"
#include "chip/tests/small_program.h"
#include "platform/whole_file.h"
#include "support/image.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QProcess>
#include <QSerialPort>
#include <QTemporaryDir>

namespace {

/// A host that sends a byte, and waits until the monitor has said all it has to say.
struct MonitorHost {
    explicit MonitorHost(TestChip &target)
        : chip(target), line(chip.pin("A0"), 9600, gp32::SerialLine::Echo::Dropped) {
        chip.strapForMonitor();
    }
    /// What came behind the echoes.
    QByteArray say(const char *hexadecimal) {
        const QByteArray bytes = QByteArray::fromHex(hexadecimal);
        for (const char byte : bytes) {
            line.send({1, byte});
            chip.run(8ms);
        }
        const QByteArray heard = line.received();
        EXPECT_EQ(heard.left(bytes.size()), bytes);
        return heard.mid(bytes.size()).toHex(' ');
    }
    TestChip &chip;
    gp32::SerialLine line;
};

constexpr auto blankCode = "FF FF FF FF FF FF FF FF";
constexpr double monitorCrystal = 9'830'400;

bool pumpUntil(const std::function<bool()> &done) {
    const QDeadlineTimer deadline(20s);
    while (!done() && !deadline.hasExpired())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    return done();
}

} // namespace

TEST(ChipMonitor, ReadsWritesAndRunsCodeInABlankChip) {
    TestChip chip;
    MonitorHost host(chip);
    chip.pin("IRQ").set(false); // with the slow crystal, this starts the PLL
    chip.run(50ms);
    EXPECT_EQ(host.say(blankCode), "00");
    EXPECT_EQ(host.line.breaks(), 1);
    EXPECT_TRUE(host.say("4A 00 40").toInt(nullptr, 16) & 0x40);

    for (const char *command : {"49 01 00 6E", "19 77", "19 90", "19 83"}) // MOV #$77,$90; SWI
        EXPECT_EQ(host.say(command), "");
    EXPECT_EQ(host.say("4A 01 00"), "6e");
    EXPECT_EQ(host.say("1A"), "77 90");
    EXPECT_EQ(host.say("0C"), "00 fa");
    host.say("49 00 FE 01");
    host.say("19 00");
    EXPECT_EQ(host.say("28"), "00") << "the break with which it comes back";
    EXPECT_EQ(host.say("4A 00 90"), "77");

    host.line.send(QByteArray::fromHex("4A 00 90"));
    chip.run(20ms);
    EXPECT_FALSE(host.line.received().contains('\x77')) << "sent without waiting for the echoes";
}

TEST(ChipMonitor, KeepsABurnedChipLockedUntilTheNextPowerOn) {
    TestChip chip = chipRunning(u"NOP"_s);
    chip.setCrystal(monitorCrystal);
    MonitorHost host(chip);
    chip.run(1ms);
    EXPECT_FALSE(chip.isInMonitor());

    const auto switchOffAndOn = [&] {
        chip.powerOff();
        chip.powerOn();
        chip.run(1ms);
    };
    chip.setTestVoltage(true);
    switchOffAndOn();
    host.say(blankCode);
    EXPECT_FALSE(host.say("4A 00 40").toInt(nullptr, 16) & 0x40);
    EXPECT_EQ(host.say("4A 80 00"), "ad");
    switchOffAndOn();
    host.say(chip.bytes(0xFFF6, 8).toHex());
    EXPECT_EQ(host.say("4A 80 00"), "9d");

    chip.setTestVoltage(false); // the watchdog wakes up
    chip.expect(gp32::Fault::Watchdog);
    chip.run(60ms);
    EXPECT_FALSE(chip.isInMonitor());
}

#ifdef Q_OS_LINUX

TEST(ChipCable, CarriesBytesSpeedBreakAndTheSupply) {
    TestChip chip = chipRunning(u"MOV #1,$1E|MOV #$40,$13|MOV #$2C,$14|MOV #1,$19|CLI"_s,
                                u"LDA $16|LDA $18|INCA|STA $18"_s);
    chip.setCrystal(monitorCrystal);
    gp32::SerialLine line(chip.pin("E0"), chip.pin("E1"));
    gp32::Cable cable(chip, line);
    cable.switchSupplyByModemLines();
    QSerialPort port(cable.device());
    port.setBaudRate(19200);
    ASSERT_TRUE(port.open(QIODevice::ReadWrite));

    port.write("abc");
    ASSERT_TRUE(pumpUntil([&] { return port.bytesAvailable() == 3; }));
    EXPECT_EQ(port.readAll(), "bcd");
    port.setBreakEnabled(true);
    ASSERT_TRUE(pumpUntil([&] { return port.bytesAvailable() == 1; }));
    EXPECT_EQ(port.readAll(), "\x01");

    port.setDataTerminalReady(false);
    ASSERT_TRUE(pumpUntil([&] { return chip.circuit().supply() == 0; }));
    chip.strapForMonitor();
    port.setRequestToSend(false);
    port.setDataTerminalReady(true);
    EXPECT_TRUE(pumpUntil([&] { return chip.isInMonitor(); }));
}

TEST(ChipByHand, KeepsItsFlashAndObeysTypedLines) {
    const QTemporaryDir folder;
    const QString image = folder.filePath(u"copy.Sx"_s), flash = folder.filePath(u"chip.bin"_s);
    ASSERT_TRUE(writeFile(image, assembleProgram(u"\tORG $8000\n\tMOV #1,$0F\n\tCLR $01\n"
                                                 "\tMOV #1,$05\nL_: LDA $03\n\tCOMA\n\tSTA $01\n"
                                                 "\tBRA L_\n\tORG $FFFE\n\tDC.W $8000\n"_s)
                                     .records));
    const auto answer = [](const QStringList &options, const char *typed, const char *awaited) {
        QProcess gp32;
        gp32.start(QStringLiteral(ZVD_GP32), options);
        gp32.write(typed);
        QByteArray output;
        while (!output.contains(awaited) && gp32.waitForReadyRead())
            output += gp32.readAll();
        gp32.terminate();
        EXPECT_TRUE(gp32.waitForFinished() && gp32.exitStatus() == QProcess::NormalExit);
        return output;
    };
    EXPECT_TRUE(answer({u"--flash"_s, flash, u"--image"_s, image, u"--serial"_s, u"E0,E1"_s},
                       "F0=1\n", "no pin")
                    .startsWith("ZVD_PORTS=\"1=/dev/"));
    const QByteArray output =
        answer({u"--flash"_s, flash, u"--watch"_s, u"B0"_s}, "show 8000 3\nD0=0\n", "B0=1");
    EXPECT_TRUE(output.contains("8000: 6E 01 0F\n") && output.contains(" s B0=1")) << output.data();
}

#endif
