#include "chip/parts/button.h"
#include "chip/parts/i2c_memory.h"
#include "libraries/communication/talking_program.h"
#include "samples/test_board.h"
#include "support/dialog_driver.h"
#include "target/programmer/bootloader_burner.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/programmer_search.h"
#include "target/programmer/test_target.h"

#include <QCoreApplication>

// The whole road: from a sample or a dialog, through the image, to the pins.

namespace {

TestChip chipWithOpenProgram(Workbench &workbench) {
    EXPECT_FALSE(Generarcodhex(workbench)) << workbench.servicios.Mensaje();
    TestChip chip(readFile(workbench.folders.path(u"X.Sx"_s)).value_or(QByteArray()));
    chip.setNames(addressesIn(workbench.folders));
    return chip;
}

TestChip chipWithSample(const QString &name) {
    TestWorkbench bench;
    openSample(bench, name);
    return chipWithOpenProgram(bench.workbench);
}

void pressButton(TestChip &chip, int times) {
    gp32::Button button(chip.pin("D0"));
    for (int press = 0; press < times; ++press) {
        button.pressFor(50ms);
        chip.run(100ms);
    }
}

/// What a Modbus master that others wrote prints, without its blanks.
QString mbpoll(SerialBoard &board, const QString &options, const QString &value = {}) {
    const gp32::Cable cable(board.chip, board.line);
    QProcess master;
    master.setProcessChannelMode(QProcess::MergedChannels);
    master.start(u"mbpoll"_s,
                 u"-m rtu -b 9600 -P none -0 -1 -q %1 %2 %3"_s.arg(options, cable.device(), value)
                     .split(u' ', Qt::SkipEmptyParts));
    while (master.state() != QProcess::NotRunning)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    return QString::fromUtf8(master.readAll()).simplified().remove(u' ');
}

MATCHER_P(Says, text, "") {
    return arg.contains(QLatin1String(text));
}

} // namespace

TEST(CommunicationSamples, TheGrapherGetsItsValuesAndSetsTheStep) {
    SerialBoard board(chipWithSample(u"08_Graficador"_s));
    pressButton(board.chip, 3);
    const auto rise = [&board] {
        board.hear(wire("03"));
        const QByteArray frame = board.line.received();
        EXPECT_EQ(frame.mid(2), wire("03"));
        const int before = board.chip.word(u"DAT00_"_s);
        board.chip.run(100ms);
        return board.chip.word(u"DAT00_"_s) - before;
    };
    EXPECT_EQ(rise(), 1000);
    board.hear(wire("81 07"));
    EXPECT_EQ(rise(), 70);
    board.hear(wire("81 01 00"));
    board.hear("k");
    EXPECT_EQ(rise(), 2560);
}

TEST(CommunicationSamples, AModbusMasterReadsAndWritesTheSlave) {
    SerialBoard board(chipWithSample(u"10_Esclavo_Modbus"_s));
    board.chip.run(500ms);
    const gp32::I2cMemory memory(board.chip.pin("A2"), board.chip.pin("A3"),
                                 gp32::I2cMemory::eeprom24C02);
    EXPECT_THAT(mbpoll(board, u"-a 17 -o 5 -r 1"_s, u"500"_s), Says("Written1"));
    board.chip.run(500ms);
    EXPECT_EQ(memory.bytes.first(2), wire("01 F4"));

    board.chip.powerOff();
    board.chip.run(100ms);
    board.chip.powerOn();
    board.chip.run(500ms);
    pressButton(board.chip, 7);
    board.line.received();
    EXPECT_THAT(mbpoll(board, u"-a 17 -o 5 -r 0 -c 2"_s), Says("[0]:7[1]:500"));
    EXPECT_THAT(mbpoll(board, u"-a 17 -o 5 -r 1"_s), Says("[1]:500"));
    EXPECT_THAT(mbpoll(board, u"-a 17 -o 5 -r 1 -c 2"_s), Says("Illegaldataaddress"));
    EXPECT_THAT(mbpoll(board, u"-a 17 -o 5 -t 0"_s), Says("Illegalfunction"));
    EXPECT_THAT(mbpoll(board, u"-a 18 -o 0.3"_s), Says("timedout"));
    EXPECT_FALSE(board.chip.pin("B0").level());
}

TEST(CommunicationSamples, AModbusSlaveSharesItsLine) {
    SerialBoard board(chipWithSample(u"10_Esclavo_Modbus"_s));
    board.chip.run(500ms);
    const QByteArray read = wire("11 03 00 01 00 01 D7 5A"), foreign = wire("12 03 02 00 07 7C 45");
    const auto answers = [&](const QByteArray &request) {
        board.line.received();
        board.hear(request);
        board.chip.run(100ms);
        return board.line.received();
    };
    const auto pauseAfterForeign = [&](std::chrono::microseconds pause) {
        board.line.send(foreign);
        board.chip.run(std::chrono::microseconds(1042 * foreign.size()) + pause);
    };
    const QByteArray reply = answers(read);
    EXPECT_EQ(reply.first(3), wire("11 03 02"));
    for (int phase = 0; phase < 10; ++phase) { // of the group's turn
        pauseAfterForeign(5ms);
        EXPECT_EQ(answers(read), reply) << phase;
        board.chip.run(1ms);
    }
    EXPECT_EQ(answers(wire("00 06 00 01 00 42 59 EA")), "");
    EXPECT_EQ(answers(read).mid(3, 2), wire("00 42")) << "it was for all stations";
}

TEST(CommunicationSamples, TheDialogAloneGivesAWorkingSerialPort) {
    DialogDriver user;
    user.open("SERIALSC1");
    user.prompts.reply(QStringList{u"Grupo de 100 Hertz (Normal)"_s});
    user.press("Velocidad de Barrido");
    user.choose("Modo de Operación", "Recibe y Transmite");
    user.accept();
    SerialBoard board(chipWithOpenProgram(user.workbench));
    board.hear("HOLA");
    EXPECT_EQ(board.takeFrame(), "HOLA");
    EXPECT_EQ(board.say("ADIOS"), "ADIOS");

    // A break lends the port to the PC, and then it is the program's again.
    board.line.setBreak(true);
    board.chip.run(20ms);
    board.line.setBreak(false);
    board.chip.run(2ms);
    board.hear(wire("22 FF"));
    EXPECT_EQ(board.line.received().left(1), wire("53"));
    board.chip.run(200ms);
    board.hear(wire("22 FF"));
    EXPECT_EQ(board.takeFrame(), wire("22 FF"));
}

TEST(CommunicationSamples, TheDialogAloneGivesAWorkingBus) {
    DialogDriver user;
    openSample(user.bench, u"10_Esclavo_Modbus"_s);
    user.open("BUSIICSOFT");
    user.choose("Modo de Operación", "Desactivado");
    user.apply();
    user.choose("Bandera de Lectura", "RD_I2C_FINAL");
    user.choose("Bandera de Escritura", "WR_I2C_FINAL");
    user.choose("Modo de Operación", "RAM Extendida / Bus Extendido");
    user.choose("Puerto de Datos - Pin SDA", "PORTC0_C0");
    user.choose("Puerto de Reloj - Pin SCL", "PORTB7_B7");
    user.accept();
    TestChip chip = chipWithOpenProgram(user.workbench);
    for (const char *line : {"C0", "B7"})
        chip.pin(line).set(gp32::Drive::PullUp);
    chip.run(1s);
    EXPECT_TRUE(chip.pin("B0").level()) << "the lamp says that the memory is missing";

    gp32::I2cMemory memory(chip.pin("C0"), chip.pin("B7"), gp32::I2cMemory::eeprom24C256);
    memory.bytes.replace(0, 2, wire("12 34"));
    chip.reset();
    chip.run(1s);
    EXPECT_EQ(chip.word(u"DAT01_"_s), 0x1234);
    EXPECT_FALSE(chip.pin("B0").level());
}

TEST(CommunicationSamples, AProgramWithTheSerialPortIsStillUpdated) {
    TestWorkbench bench;
    openSample(bench, u"08_Graficador"_s);
    TestTarget target(bench.workbench, Road::Direct);
    target.set(cell::breakTime, {});
    target.installBootloader();
    for (const QString &rate : {u"1200"_s, u"38400"_s, u"300"_s}) {
        target.set(cell::serialRate, rate);
        const Image image = target.build();
        EXPECT_EQ(Quemarflash(target.link, image, BurnPages::Changed).text, burnText::burned);
        EXPECT_TRUE(target.holds(image));
        target.chip.run(500ms);
    }

    ASSERT_TRUE(
        Abrirprograma(bench.workbench, bench.workbench.folders.path(u"Zvd/01_Parpadeo.Zvd"_s)));
    forgetPort(target.link);
    bench.prompts.reply(Prompts::Answer::Yes); // to replace another project's program
    EXPECT_EQ(Quemarflash(target.link, target.build(), BurnPages::All).text, burnText::burned);
}
