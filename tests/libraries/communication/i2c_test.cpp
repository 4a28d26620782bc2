#include "build/remarks/finders.h"
#include "chip/parts/button.h"
#include "chip/parts/i2c_memory.h"
#include "components/called_parts.h"
#include "libraries/communication/talking_program.h"
#include "libraries/hmi/hmi_program.h"
#include "platform/numbers.h"
#include "support/image.h"
#include "tasks/sequences.h"

#include <gtest/gtest-spi.h>

namespace {

using gp32::I2cMemory;

/// The operands of the two blocks, each with its kind in front.
struct Transfer {
    QString inner = u"M 5"_s, length = u"K 20"_s, device = u"K [EEPROM_24XX]"_s;
    QString source = u"W DATOS"_s, target = u"W OTROS"_s;
};

/// ESCRIBE writes DATOS into a device on A2 and A3, and LEE reads OTROS from it.
struct BusProgram : TalkingProgram {
    explicit BusProgram(int mode, const Transfer &with = {}, const Settings &more = {})
        : TalkingProgram(Settings{{cell::softwareI2cData, u"A2"_s},
                                  {cell::softwareI2cClock, u"A3"_s},
                                  {cell::softwareI2cRead, u"LEIDO"_s},
                                  {cell::softwareI2cWrite, u"ESCRITO"_s},
                                  {cell::softwareI2cMode, decimal(mode)}}
                         + more) {
        add(segment::fastTask(0),
            blocks(u"RD"_s, u"LEE"_s, {with.inner, with.length, with.device, with.target}, u'S')
                    + blocks(u"WR"_s, u"ESCRIBE"_s,
                             {with.source, with.length, with.device, with.inner}, u'Q')
                << call(u"I2CDEVICE"_s));
    }

    static QList<TestBlock> blocks(QString code, const QString &flag, const QStringList &operands,
                                   QChar lastRole) {
        QStringList typed{u"BH "_s + flag};
        code += u'B';
        for (QString operand : operands) {
            code += operand.front();
            typed += operand.insert(1, typed.size() == operands.size() ? lastRole : u'E');
        }
        return {{code + u"N_"_s, typed, 8, u"H1B__"_s},
                {u"RSBBNNNN_"_s, {u"BH "_s + flag, u"BQ "_s + flag}, 8, u"_L___"_s}};
    }
};

const QByteArray twentyBytes = "\x80"
                               "BCDEFGHIJKLMNOPQRS\x01";
constexpr int noAnswer = 1, lineStuck = 2, foundBusy = 4;
constexpr int externalInterrupt = cell::externalInterrupt.cell;

struct BusBoard {
    explicit BusBoard(BusProgram &&program) : chip(program.chip()) {
        for (const char *line : {"A2", "A3"})
            chip.pin(line).set(gp32::Drive::PullUp);
        chip.run(100ms);
        chip.write(u"BUF00_"_s, twentyBytes);
    }
    void begin(TalkingProgram::Flag request) {
        passTurn(chip);
        setBit(chip, request, u"DAT00_"_s);
        passTurn(chip);
    }
    /// Answers the control register; the flag has come exactly when that tells of no failure.
    int finish(TalkingProgram::Flag done) {
        for (int turn = 0; turn < 500 && isSet(chip, 7, u"I2CCTL_"_s); ++turn)
            passTurn(chip);
        const int control = chip.byte(u"I2CCTL_"_s);
        EXPECT_EQ(isSet(chip, done, u"DAT00_"_s), (control & ~foundBusy) == 0);
        EXPECT_EQ(chip.byte(u"DDRA_"_s) & 0b1100, 0) << "both lines are released";
        return control;
    }
    int write() { return begin(TalkingProgram::Escribe), finish(TalkingProgram::Escrito); }
    int read() { return begin(TalkingProgram::Lee), finish(TalkingProgram::Leido); }
    QByteArray readBytes(int count = 20) const { return chip.bytes(u"BUF01_"_s, count); }

    TestChip chip;
    gp32::Pin &data = chip.pin("A2"), &clock = chip.pin("A3");
};

/// The built program on a board with the resistors of its bus.
TestChip onBus(HmiProgram &program) {
    TestChip chip = program.chip();
    for (gp32::Pin *line : chip.pins("A2,A3"))
        line->set(gp32::Drive::PullUp);
    return chip;
}

} // namespace

TEST(I2cFirmware, WritesAcrossPagesAndReadsBack) {
    const Settings sharedPort{{{group::inputPorts, row::fastGroup}, u"A"_s},
                              {{group::outputPorts, row::fastGroup}, u"A"_s},
                              {cell::sharedPorts, u"A"_s},
                              {{0, row::inputLevels}, u"BOTON"_s},
                              {{0, row::pinNatures}, u"3 E / S PULL"_s}};
    const Settings farAddress{{{0, row::flashVectors}, u"LUGAR"_s},
                              {{0, row::flashVectors + 1}, u"(803A):"_s}};
    const struct {
        int mode;
        I2cMemory::Kind kind;
        Transfer transfer;
        int address;
        Settings settings = {};
    } cases[] = {
        {0, I2cMemory::eeprom24C02, {u"M 236"_s}, 236},
        {1, I2cMemory::eeprom24C256, {u"M LUGAR"_s}, 0x3A, farAddress},
        {2, I2cMemory::eeprom24C16, {u"M 1530"_s}, 1530, sharedPort},
        {3, I2cMemory::eeprom24C256, {u"m DOS"_s, u"F UNO"_s}, 0x1234, clockOf(8'000'000)},
        {0, I2cMemory::clockChip, {.device = u"K [RTC_DSXX]"_s}, 5},
    };
    for (const auto &[mode, kind, transfer, address, settings] : cases) {
        SCOPED_TRACE(address);
        BusBoard board(BusProgram(mode, transfer, settings));
        const I2cMemory memory(board.data, board.clock, kind);
        board.chip.write(u"DAT01_"_s, {20, 0x12, 0x34});
        EXPECT_EQ(board.write(), 0);
        EXPECT_FALSE(memory.isBusy());
        EXPECT_EQ(memory.bytes, QByteArray(kind.size, '\xFF').replace(address, 20, twentyBytes));
        EXPECT_EQ(board.read(), 0);
        EXPECT_EQ(board.readBytes(), twentyBytes);
    }
}

TEST(I2cFirmware, AnotherDecoderReadsTheBus) {
    BusBoard board(BusProgram(0, {.length = u"K 2"_s, .device = u"K [RTC_DSXX]"_s}));
    const I2cMemory clockChip(board.data, board.clock, I2cMemory::clockChip);
    const LogicAnalyzer analyzer(board.chip, {u"A2"_s, u"A3"_s});
    board.write();
    board.read();
    EXPECT_EQ(analyzer.decode(u"i2c:sda=A2:scl=A3"_s, u"i2c=addr-data"_s),
              u"Start|Write|Address write: 68|ACK|Data write: 05|ACK|Data write: 80|ACK|"
              "Data write: 42|ACK|Stop|Start|Write|Address write: 68|ACK|Data write: 05|ACK|"
              "Start repeat|Read|Address read: 68|ACK|Data read: 80|ACK|Data read: 42|NACK|Stop"_s);
}

TEST(I2cFirmware, ANegatedDeviceGetsNoInnerAddress) {
    BusBoard board(BusProgram(0, {u"M [VACIO]"_s, u"F UNO"_s, u"Ñ 64"_s, u"w DOS"_s}));
    gp32::I2cExpander expander(board.data, board.clock);
    EXPECT_EQ(board.write(), 0);
    EXPECT_EQ(expander.outputs, 0xFF) << "no bytes were asked for";
    board.chip.write(u"DAT01_"_s, {1, 0, board.chip.address(u"BUF00_"_s) + 1});
    expander.pulledLow = 0x02;
    EXPECT_EQ(board.write() + board.read(), 0);
    EXPECT_EQ(expander.outputs, 'B');
    EXPECT_EQ(board.readBytes(2), wire("40 00"));
}

TEST(I2cFirmware, FailuresAreToldAndTheBusRecovers) {
    BusBoard board(BusProgram(0));
    const gp32::ChipTime start = board.chip.now();
    EXPECT_EQ(board.write(), noAnswer);
    EXPECT_GT(board.chip.now() - start, 20ms);

    I2cMemory memory(board.data, board.clock, I2cMemory::eeprom24C02);
    memory.refusesData = true;
    EXPECT_EQ(board.write(), noAnswer);
    memory.refusesData = false;
    for (gp32::Pin *line : {&board.data, &board.clock}) {
        for (const auto after : {0us, 8200us}) { // not within a pulse, which would be too short
            gp32::Button shortCircuit(*line);
            if (after == 0ms)
                shortCircuit.press();
            board.begin(TalkingProgram::Lee);
            board.chip.run(after);
            shortCircuit.press();
            EXPECT_EQ(board.finish(TalkingProgram::Leido), noAnswer + lineStuck) << "not since";
            board.chip.run(1ms);
            shortCircuit.release();
        }
    }

    board.begin(TalkingProgram::Escribe);
    board.begin(TalkingProgram::Lee);
    EXPECT_EQ(board.finish(TalkingProgram::Escrito), foundBusy);
    EXPECT_EQ(board.read(), 0);
    EXPECT_EQ(board.readBytes(), twentyBytes);
}

/// A lamp, or a heater, goes by that: it lasts while one device is asked again and again, and
/// another one answers.
TEST(I2cFirmware, ADeviceThatIsMissingIsToldUntilItAnswers) {
    HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 5,62=B1 7,62=0"_s);
    program.draw(
        u"LLBM TRUE, I2CDEVICE; RDMKKW 0, 1, [EEPROM_24XX], F; RDMKKW 0, 3, [RTC_DSXX], T"_s);
    TestChip chip = onBus(program);
    const I2cMemory clock(chip.pin("A2"), chip.pin("A3"), I2cMemory::clockChip);
    const auto isMissing = [&] { return isSet(chip, 0, u"I2CCTL_"_s); };
    chip.run(500ms);
    for (int turn = 0; turn < 50; ++turn) {
        chip.run(10ms);
        ASSERT_TRUE(isMissing()) << turn;
    }
    const I2cMemory eeprom(chip.pin("A2"), chip.pin("A3"), I2cMemory::eeprom24C02);
    chip.run(500ms);
    EXPECT_FALSE(isMissing());
}

/// A dip of the supply, or the watchdog, resets the chip alone. The memory waits for the next byte.
TEST(I2cFirmware, AResetInTheMiddleOfAWriteSpoilsNoByte) {
    BusBoard board(BusProgram(0));
    const I2cMemory memory(board.data, board.clock, I2cMemory::eeprom24C02);
    ASSERT_EQ(board.write(), 0);
    const QByteArray before = memory.bytes;
    for (int turns = 0; turns < 30; ++turns) {
        board.begin(TalkingProgram::Escribe);
        for (int turn = 0; turn < turns; ++turn)
            passTurn(board.chip);
        board.chip.reset();
        board.chip.run(50ms);
        ASSERT_EQ(board.read(), 0) << turns;
        ASSERT_EQ(memory.bytes, before) << turns;
        board.chip.write(u"BUF00_"_s, twentyBytes);
    }
}

/// A clock chip's time, or a word, travels in several turns. Longer transfers are whole by groups
/// of eight bytes, here across the pages of the memory.
TEST(I2cFirmware, TasksAndDevicesFindWholeValues) {
    for (const int length : {7, 20}) {
        SCOPED_TRACE(length);
        BusBoard board(BusProgram(0, {.length = u"K %1"_s.arg(length)}));
        I2cMemory memory(board.data, board.clock, I2cMemory::eeprom24C02);
        const auto isWhole = [length](const QByteArray &bytes) {
            for (int at = 1; at < length; ++at)
                if (bytes[at] != bytes[at - 1] && (length - at) % 8 != 0)
                    return false;
            return true;
        };
        const auto isBusy = [&board] { return isSet(board.chip, 7, u"I2CCTL_"_s); };

        memory.bytes.replace(5, length, QByteArray(length, 'A'));
        for (board.begin(TalkingProgram::Lee); isBusy(); passTurn(board.chip))
            ASSERT_TRUE(isWhole(board.readBytes(length)));
        EXPECT_EQ(board.readBytes(length + 1), QByteArray(length, 'A') + '\0');

        char value = 0;
        board.chip.write(u"BUF00_"_s, QByteArray(length, value));
        for (board.begin(TalkingProgram::Escribe); isBusy(); passTurn(board.chip))
            board.chip.write(u"BUF00_"_s, QByteArray(length, ++value));
        EXPECT_TRUE(isWhole(memory.bytes.mid(5, length)));
        EXPECT_EQ(memory.bytes[5 + length], '\xFF');
    }
}

/// Its lines read as ones from then on, which might start a pump.
TEST(I2cFirmware, ADeviceThatIsUnpluggedLeavesItsLastValue) {
    for (const QString &device : {u"K [RTC_DSXX]"_s, u"Ñ 64"_s}) {
        const bool isExpander = device.startsWith(u'Ñ');
        BusBoard board(BusProgram(0, {isExpander ? u"M [VACIO]"_s : u"M 5"_s, u"K 2"_s, device}));
        bool wasInTime = false;
        for (int moment = 0; !wasInTime; ++moment) {
            std::optional<I2cMemory> clockChip;
            std::optional<gp32::I2cExpander> expander;
            if (isExpander)
                expander.emplace(board.data, board.clock).outputs = 0x11;
            else
                clockChip.emplace(board.data, board.clock, I2cMemory::clockChip)
                    .bytes.replace(5, 2, wire("11 11"));
            board.chip.write(u"BUF01_"_s, wire("22 22"));
            board.begin(TalkingProgram::Lee);
            board.chip.run(moment * 97us);
            wasInTime = !isSet(board.chip, 7, u"I2CCTL_"_s);
            clockChip.reset();
            expander.reset();
            const int control = board.finish(TalkingProgram::Leido);
            EXPECT_EQ(board.readBytes(2), wire(control == 0 ? "11 11" : "22 22")) << moment;
            EXPECT_TRUE(control == 0 || !wasInTime);
        }
    }
}

TEST(I2cFirmware, ADeviceThatStretchesTheClockNeverHoldsTheScan) {
    BusBoard board(BusProgram(0));
    I2cMemory memory(board.data, board.clock, I2cMemory::eeprom24C02);
    memory.stretch = 3ms;
    EXPECT_EQ(board.write(), 0);
    board.begin(TalkingProgram::Lee);
    while (isSet(board.chip, 7, u"I2CCTL_"_s)) {
        ASSERT_TRUE(board.chip.runTo(u"I2CDEVICE_"_s));
        const qint64 before = board.chip.cycles();
        board.chip.runTo(u"LAZO_"_s);
        ASSERT_LT(board.chip.cycles() - before, 700);
    }
    EXPECT_EQ(board.readBytes(), twentyBytes);
}

TEST(I2cFirmware, AReadEnablesTheNextBlockOnlyWhenItStarts) {
    BusProgram program(0);
    const Transfer usual;
    QList<TestBlock> line = BusProgram::blocks(
        u"RD"_s, u"PIDE"_s, {usual.inner, usual.length, usual.device, usual.target}, u'S');
    line.insert(1, countWhile(u"[[ BIT ]]"_s, u"UNO"_s));
    line[1].level = 10;
    program.add(segment::fastTask(0), line);
    BusBoard board(std::move(program));
    const I2cMemory memory(board.data, board.clock, I2cMemory::eeprom24C02);
    board.begin(TalkingProgram::Pide);
    board.begin(TalkingProgram::Pide);
    EXPECT_EQ(board.finish(TalkingProgram::Leido), foundBusy);
    EXPECT_EQ(board.chip.byte(u"DAT01_"_s), 1);
}

TEST(I2cFirmware, AWriteLeavesTheLastBooleanToTheNextLine) {
    BusProgram program(0);
    const Transfer usual;
    const QList<TestBlock> write = BusProgram::blocks(
        u"WR"_s, u"PIDE"_s, {usual.source, usual.length, usual.device, usual.inner}, u'Q');
    program.add(segment::fastTask(0), {copyBit(u"[VERDADERO]"_s, u"[[ BIT ]]"_s), write.first(),
                                       countWhile(u"[[ BIT ]]"_s, u"UNO"_s)});
    BusBoard board(std::move(program));
    const I2cMemory memory(board.data, board.clock, I2cMemory::eeprom24C02);
    board.begin(TalkingProgram::Escribe);
    const int turns = board.chip.byte(u"DAT01_"_s);
    board.begin(TalkingProgram::Pide);
    EXPECT_TRUE(isSet(board.chip, 2, u"I2CCTL_"_s)) << "it found the bus busy";
    EXPECT_EQ(board.chip.byte(u"DAT01_"_s), turns + 2);
}

TEST(I2cFirmware, AnInterruptMayWantTheBusAtTheSameMoment) {
    BusProgram program(0, {}, routineOn(externalInterrupt));
    const Transfer saved{.inner = u"M 100"_s};
    program.add(segment::routines,
                BusProgram::blocks(u"WR"_s, u"PIDE"_s,
                                   {saved.source, saved.length, saved.device, saved.inner}, u'Q'));
    BusBoard board(std::move(program));
    I2cMemory memory(board.data, board.clock, I2cMemory::eeprom24C02);
    board.chip.pin("IRQ").set(gp32::Drive::PullUp);
    gp32::Button interrupt(board.chip.pin("IRQ"));
    const QByteArray before = memory.bytes.replace(5, 20, twentyBytes);
    const QByteArray after = QByteArray(before).replace(100, 20, twentyBytes);
    for (int place = 0, started = 0; !started; ++place) {
        memory.bytes = before;
        board.chip.write(u"BUF01_"_s, QByteArray(20, 0));
        board.chip.runTo(board.chip.address(u"LAZO_"_s) + samplerLength);
        board.chip.write(u"DAT00_"_s, {1 << TalkingProgram::Pide | 1 << TalkingProgram::Lee});
        for (int step = 0; step < place && !started; ++step) {
            board.chip.step();
            started = board.chip.registers().pc == board.chip.address(u"I2CDEVICE_"_s);
        }
        interrupt.pressFor(20us);
        board.chip.run(200ms);
        EXPECT_THAT(memory.bytes, testing::AnyOf(before, after)) << place;
    }
    EXPECT_EQ(board.readBytes(), twentyBytes);
}

TEST(I2cFirmware, BlocksThatCannotWorkAreRefused) {
    const std::pair<Transfer, QString> cases[] = {
        {{.device = u"K 161"_s}, u"DISPOSITIVO I2C"_s},
        {{.device = u"K 0"_s}, u"DISPOSITIVO I2C"_s},
        {{.inner = u"M 2048"_s}, u"2047"_s},
        {{.inner = u"M UNO"_s}, u"DIRECCION EXTERNA"_s},
        {{.length = u"K 0"_s}, u"MAYOR QUE CERO"_s},
    };
    for (const auto &[transfer, about] : cases)
        EXPECT_THAT(BusProgram(0, transfer).build().toStdString(),
                    testing::HasSubstr(about.toStdString()));

    for (const QString &inner : {u"M 5"_s, u"m DOS"_s}) {
        const Transfer toClock{.inner = inner, .device = u"K [RTC_DSXX]"_s};
        EXPECT_THAT(BusProgram(1, toClock).build().toStdString(),
                    testing::HasSubstr("NECESITA EL BUS SIMPLE"));
    }

    BusProgram uncalled(0);
    uncalled.programa.Main(Programa61::OperandValue + 1, uncalled.programa.Cantidadmain(),
                           u"OTRA"_s);
    EXPECT_EQ(uncalled.build(), u"ERROR: FALTA LLAMAR LA RUTINA I2CDEVICE"_s);
    EXPECT_EQ(BusProgram(0, {}, {{cell::softwareI2cClock, {}}}).build(),
              u"ERROR: FALTA ASIGNAR LOS PINES DEL BUS I2C"_s);
}

TEST(I2cFirmware, AShortPointerStaysInTheDirectPage) {
    const Settings longVector{{{0, row::ramVectors + 1}, u"200"_s}};
    BusProgram program(0, {}, longVector);
    program.build();
    EXPECT_NONFATAL_FAILURE(assembleProgram(program.compiler.code()),
                            "LA VARIABLE NO ESTA EN LA RAM CORTA");

    BusBoard board(BusProgram(2, {}, longVector));
    const I2cMemory memory(board.data, board.clock, I2cMemory::eeprom24C02);
    EXPECT_EQ(board.write() + board.read(), 0);
    EXPECT_EQ(board.readBytes(), twentyBytes);
}

/// While B0 is set, T goes to a memory, whoever else wants the bus, be it in another task.
TEST(I2cFirmware, WhoeverWaitsForTheBusGetsIt) {
    const QString memory = u"[EEPROM_24XX], "_s,
                  writes = u"WRBWKKM B0, T, 4, "_s + memory + u"6; "_s,
                  serves = u"LLBM TRUE, I2CDEVICE"_s;
    const auto reads = [&](const QString &code) { return code + u"0, 1, "_s + memory + u"F; "_s; };
    const QString always = reads(u"RDMKKW "_s), whenFree = u"LTFKB [I2C_CONTROL], 128, B1; "_s,
                  inTurns = whenFree + u"JPBA B1; TGBB TRUE, B3; "_s + reads(u"RDBMKKW B3, "_s)
                            + reads(u"RDCMKKW B3, "_s) + u"LPAA; "_s;
    const struct {
        QString above, below = {};
    } cases[] = {{always},
                 {always + always + always},
                 {always + always, u"; "_s + always + always},
                 {reads(u"RDBMKKW B0, "_s)},
                 {reads(u"RDCMKKW B0, "_s)},
                 {whenFree + reads(u"RDBMKKW B1, "_s)},
                 {inTurns},
                 {inTurns + always, u"; "_s + always},
                 {serves + u"; "_s, u"; "_s + inTurns}};
    for (int i = 0; i < 2 * int(std::size(cases)); ++i) {
        const auto &[above, below] = cases[i / 2];
        const int task = segment::normalTasks + i % 2;
        SCOPED_TRACE(above + QString::number(task) + below);
        HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 5,62=B2 7,62=2"_s);
        program.set(1, row::normalTasks, u"OTRA"_s);
        program.draw(above.chopped(2));
        program.draw(writes + serves + below.chopped(below.isEmpty() ? 0 : 2), task);
        TestChip chip = onBus(program);
        const I2cMemory eeprom(chip.pin("A2"), chip.pin("A3"), I2cMemory::eeprom24C02);
        chip.run(100ms);
        chip.write(program.label(u"T"_s), "HOLA");
        setBit(chip, 0, program.label(u"BITS"_s));
        chip.run(1s);
        EXPECT_EQ(eeprom.bytes.mid(6, 4), "HOLA");
    }
}

/// A wish that waits until the bus is free finds it so when it stands above those that always want
/// it, or below a single one.
TEST(I2cFirmware, AWishThatNeverFindsTheBusFreeIsTold) {
    const QString always = u"RDMKKW 0, 1, [EEPROM_24XX], F; "_s,
                  serves = u"LLBM TRUE, I2CDEVICE; "_s,
                  takesFree = u"LTFKB [I2C_CONTROL], 128, B3; RDBMKKW B3, 0, 1, "
                              "[EEPROM_24XX], F; "_s,
                  waits = u"LTFKB [I2C_CONTROL], 128, B1; ANBBB B1, B0, B1; JPBA B1; "
                          "WRWKKM T, 4, [EEPROM_24XX], 6; RSBB TRUE, B0; LPAA; "_s;
    const struct {
        QString drawn;
        bool isTold;
    } cases[] = {{serves + waits + always + always + always, false},
                 {serves + always + waits, false},
                 {serves + always + always + waits, true},
                 {always + always + serves + waits, false},
                 {serves + takesFree + waits, true},
                 {serves + waits + takesFree, false}};
    for (const auto &[drawn, isTold] : cases) {
        SCOPED_TRACE(drawn);
        HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 5,62=B2 7,62=2"_s);
        program.draw(drawn.chopped(2));
        TestChip chip = onBus(program);
        EXPECT_EQ(!findStarvedTransfer(program.bench.workbench.build).isEmpty(), isTold);
        const I2cMemory eeprom(chip.pin("A2"), chip.pin("A3"), I2cMemory::eeprom24C02);
        chip.run(300ms);
        chip.write(program.label(u"T"_s), "HOLA");
        setBit(chip, 0, program.label(u"BITS"_s));
        chip.run(500ms);
        EXPECT_EQ(eeprom.bytes.mid(6, 4) == "HOLA", !isTold);
    }
}

/// A button saves T in the turn in which it is pressed, and the chip reads it when it starts: both
/// find the bus busy when another block always wants it.
TEST(I2cFirmware, AWishOfOneTurnThatIsHardlyEverServedIsTold) {
    const QString always = u"RDMKKW 0, 2, [EEPROM_24XX], F; "_s,
                  serves = u"LLBM TRUE, I2CDEVICE; "_s,
                  edge = u"FLBBB B0, B3, B1; WRBWKKM B1, T, 4, [EEPROM_24XX], 6; "_s,
                  shows = u"JPCA B4; WRWKÑM F, 1, 64, -; LPAA; "_s,
                  restores = u"RDBMKKW [ARRANQUE], 6, 4, [EEPROM_24XX], T; "_s;
    const struct {
        QString drawn;
        bool isTold;
    } cases[] = {
        {always + serves + edge, true},
        {edge + always + serves, true},
        {serves + edge, false},
        {shows + serves + edge, true},
        {shows + serves + u"JPBA B0; WRWKKM T, 4, [EEPROM_24XX], 6; RSBB TRUE, B0; LPAA; "_s, true},
        {always + serves + u"FLBBB B0, B3, B1; JPBA B1; WRWKKM T, 4, [EEPROM_24XX], 6; LPAA; "_s,
         true},
        {always + serves + u"FLBBB B0, B3, B1; LLBM B1, RUTINA; "_s, true},
        {serves + u"FLBBB B0, B3, B1; LLBM B1, RUTINA; "_s, false},
        {always + serves
             + u"STBB B0, B1; WRBWKKM B1, T, 4, [EEPROM_24XX], 6; RSBB B2, B0; RSBB TRUE, B1; "_s,
         false}, // it is asked for until it is saved
        {always + serves + restores, true},
        {restores + always + serves, false},
        {serves + restores, false}};
    for (const auto &[drawn, isTold] : cases) {
        SCOPED_TRACE(drawn);
        HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 5,62=B2 7,62=2"_s);
        program.set(5, row::flags, u"B4"_s);
        program.draw(drawn.chopped(2));
        if (drawn.contains(u"RUTINA"))
            program.draw(u"WRWKKM T, 4, [EEPROM_24XX], 6"_s, segment::routines);
        TestChip chip = onBus(program);
        EXPECT_EQ(!findStarvedTransfer(program.bench.workbench.build).isEmpty(), isTold);
        I2cMemory eeprom(chip.pin("A2"), chip.pin("A3"), I2cMemory::eeprom24C02);
        const gp32::I2cExpander expander(chip.pin("A2"), chip.pin("A3"));
        if (drawn.contains(restores)) {
            eeprom.bytes.replace(6, 4, "HOLA");
            chip.run(300ms);
            EXPECT_EQ(chip.bytes(program.label(u"T"_s), 4) == "HOLA", !isTold);
            continue;
        }
        chip.run(300ms);
        chip.write(program.label(u"T"_s), "HOLA");
        setBit(chip, 0, program.label(u"BITS"_s));
        chip.run(500ms);
        EXPECT_EQ(eeprom.bytes.mid(6, 4) == "HOLA", !isTold);
    }
}

/// B0 asks for F to be saved, by B1, or for F and G, by B3. The end of a save clears the wishes.
TEST(I2cFirmware, AWishThatTheFlagOfAnotherSaveClearsIsTold) {
    const QString asks = u"STBB B0, B1; "_s, asksBoth = asks + u"STBB B0, B3; "_s,
                  first = u"WRBWKKM B1, F, 1, [EEPROM_24XX], 6; "_s,
                  second = u"WRBWKKM B3, G, 1, [EEPROM_24XX], 7; "_s,
                  third = u"WRBWKKM B1, G, 1, [EEPROM_24XX], 8; "_s,
                  always = u"RDMKKW 0, 1, [EEPROM_24XX], COPIA; "_s, firstEnds = u"RSBB B2, B1; "_s,
                  secondEnds = u"RSBB B2, B3; "_s;
    const struct {
        QString drawn;
        bool isLost;
    } cases[] = {{asks + first + firstEnds, false},
                 {first + firstEnds + asks, false},
                 {firstEnds + asks + first, false},
                 {asks + firstEnds + first, false},
                 {first + asks + firstEnds, false},
                 {firstEnds + first + asks, false},
                 {asks + u"JPBA B2; RSBB TRUE, B1; LEAA; "_s + first + u"LPAA; "_s, true},
                 {asksBoth + first + firstEnds + second + secondEnds, false},
                 {asksBoth + first + second + firstEnds + secondEnds, false},
                 {asksBoth + firstEnds + first + second + secondEnds, false},
                 {asksBoth + always + first + firstEnds + second + secondEnds, false},
                 {asksBoth + first + firstEnds + second + secondEnds + always, false},
                 {asksBoth + first + third + second + firstEnds + secondEnds, false},
                 {asks + first + firstEnds + third + firstEnds, true}};
    for (const auto &[drawn, isLost] : cases) {
        SCOPED_TRACE(drawn);
        HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 5,62=LEIDO 7,62=2"_s);
        program.set(5, row::flags, u"LEIDO"_s);
        program.draw(u"LLBM TRUE, I2CDEVICE; "_s + drawn + u"RSBB TRUE, B0"_s);
        TestChip chip = onBus(program);
        EXPECT_EQ(!findLostTransfer(program.bench.workbench.build).isEmpty(), isLost);
        const I2cMemory eeprom(chip.pin("A2"), chip.pin("A3"), I2cMemory::eeprom24C02);
        for (const char *values : {"ab", "cd"}) {
            chip.run(100ms);
            chip.write(program.label(u"F"_s), QByteArray(values, 1));
            chip.write(program.label(u"G"_s), QByteArray(values + 1, 1));
            setBit(chip, 0, program.label(u"BITS"_s));
            chip.run(500ms);
        }
        EXPECT_EQ(eeprom.bytes[6] == 'c' && (!drawn.contains(second) || eeprom.bytes[7] == 'd')
                      && (!drawn.contains(third) || eeprom.bytes[8] == 'd'),
                  !isLost);
    }
}

/// A machine may work from then on. But what the end has switched on, others switch off, and what
/// it counts comes once.
TEST(I2cFirmware, TheFlagOfTheOnlyTransferStays) {
    for (const QString &atEnd : {u"STBB B2, B3; ADBFKF B2, G, 1, G; "_s,
                                 u"JPBA B2; STBB TRUE, B3; ADFKF G, 1, G; LPAA; "_s}) {
        SCOPED_TRACE(atEnd);
        HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 5,62=LEIDO 7,62=2"_s);
        program.set(5, row::flags, u"B4"_s);
        program.set(6, row::flags, u"LEIDO"_s);
        program.draw(u"LLBM TRUE, I2CDEVICE; WRBWKKM [ARRANQUE], F, 1, [EEPROM_24XX], 6; "_s + atEnd
                     + u"JPBA B2; STBB B0, B4; LPAA; RSBB B0, B3"_s);
        TestChip chip = onBus(program);
        const I2cMemory eeprom(chip.pin("A2"), chip.pin("A3"), I2cMemory::eeprom24C02);
        const QString bits = program.label(u"BITS"_s);
        chip.run(200ms);
        EXPECT_EQ(chip.byte(bits) & 0b11100, 0b01100);
        setBit(chip, 0, bits);
        chip.run(100ms);
        EXPECT_EQ(chip.byte(bits) & 0b11100, 0b10100);
        EXPECT_EQ(chip.byte(program.label(u"G"_s)), 1);
    }
}

/// What works for one turn is over when the end of a transfer comes. Below another one, the flag
/// may speak of that.
TEST(I2cFirmware, ALookInTheWrongPlaceIsTold) {
    const QString saves = u"WRBWKKM B1, F, 1, [EEPROM_24XX], 6; "_s, ends = u"RSBB B2, B1; "_s,
                  savesOther = u"WRBWKKM B3, G, 1, [EEPROM_24XX], 7; "_s,
                  counts = u"ADBFKF B2, COPIA, 1, COPIA"_s;
    for (const auto &[drawn, isTold] :
         {std::pair(u"JPBA [1 SEG.]; "_s + saves + ends + u"LPAA"_s, true),
          {saves + u"JPBA [ARRANQUE]; "_s + ends + u"LPAA"_s, true},
          {u"LLBM [1 SEG.], RUTINA"_s, true},
          {saves + savesOther + ends + counts, true},
          {saves + ends + savesOther + counts, false},
          {u"JPBA B3; "_s + saves + ends + u"LPAA"_s, false},
          {u"LLBM B3, RUTINA"_s, false}}) {
        SCOPED_TRACE(drawn);
        HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 5,62=LEIDO 7,62=2"_s);
        program.set(5, row::flags, u"LEIDO"_s);
        program.draw(u"LLBM TRUE, I2CDEVICE; "_s + drawn);
        program.draw((saves + ends).chopped(2), segment::routines);
        onBus(program);
        EXPECT_EQ(!findLostTransfer(program.bench.workbench.build).isEmpty(), isTold);
    }
}

/// F is a measure, G is read from a memory. With a single reading, its flag stays.
TEST(I2cFirmware, ABlockThatWaitsInsideTheEndOfATransferIsTold) {
    const QString reads = u"RDBMKKW [ARRANQUE], 6, 1, [EEPROM_24XX], G; "_s,
                  always = u"RDMKKW 6, 1, [EEPROM_24XX], G; "_s,
                  other = u"RDMKKW 7, 1, [EEPROM_24XX], COPIA; "_s,
                  waits = u"JPBA B1; STBB [1 SEG.], B3; LPAA; "_s,
                  compares = u"JPBA B1; GTFFB F, G, B3; LPAA; "_s,
                  checks = u"JPBA B1; GTFKB G, 9, B3; LPAA; "_s;
    for (const auto &[drawn, isTold] : {std::pair(reads + waits + other, true),
                                        {reads + waits, false},
                                        {always + waits + other, true},
                                        {reads + compares + other, true},
                                        {always + compares + other, false},
                                        {reads + checks + other, false}}) {
        SCOPED_TRACE(drawn);
        HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 5,62=B1 7,62=2 0,39=F 1,39=1 2,39=255 2,40=0 "
                           "3,39=255 3,40=0"_s);
        program.draw(drawn + u"LLBM TRUE, I2CDEVICE"_s);
        onBus(program);
        EXPECT_EQ(!findShortBranch(program.bench.workbench.build).isEmpty(), isTold);
    }
}

/// A state ends with the flag of its first reading, or asks for its save in the turn in which it
/// begins, when another block may have the bus.
TEST(I2cFirmware, AStateThatMissesATransferIsTold) {
    const QString memory = u"[EEPROM_24XX], "_s, always = u"RDMKKW 0, 1, "_s + memory + u"F"_s,
                  saves = u"WRBWKKM [INICIO_MOTOR], T, 1, "_s + memory + u"6"_s;
    const struct {
        QString task, state, flag;
        bool isTold;
    } cases[] = {{u"MVFF W, F"_s, always, u"B1"_s, false},
                 {u"MVFF W, F"_s, always + u"; RDMKKW 1, 1, "_s + memory + u"G"_s, u"B1"_s, false},
                 {u"MVFF W, F"_s, saves, u"B2"_s, false},
                 {always, saves, u"B2"_s, true}};
    for (const auto &[task, state, flag, isTold] : cases) {
        SCOPED_TRACE(task + u" | "_s + state);
        HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 5,62=B1 7,62=2"_s);
        program.set({{sequenceNameCell(0), u"MOTOR"_s}});
        program.draw(u"LLBM TRUE, I2CDEVICE; "_s + task);
        program.add(segment::normalTasks, {runSequence(u"MOTOR"_s)});
        for (const int number : {0, 1})
            program.sistema.Interface(number, 0, u"E%1"_s.arg(number));
        program.draw(state, segment::firstState(0));
        program.add(segment::firstState(0), {changeStateIf(flag, u"MOTOR"_s, u"E1"_s)});
        program.draw(u"MVFF G, COPIA"_s, segment::firstState(0) + 1);
        onBus(program);
        const BuildContext &build = program.bench.workbench.build;
        EXPECT_EQ(findLostTransfer(build).size() + findStarvedTransfer(build).size(), isTold);
    }
}

/// A state saves T, or reads it, and goes on when the flag says that it is done: B2 or B1. So does
/// a task, though the next transfer may wait already.
TEST(I2cFirmware, EverybodySeesTheEndOfATransfer) {
    const QString memory = u"[EEPROM_24XX], "_s, saves = u"T, 4, "_s + memory + u"6"_s,
                  reads = u"6, 4, "_s + memory + u"T"_s, serves = u"LLBM TRUE, I2CDEVICE"_s,
                  savesOnce = u"RSBB [INICIO_MOTOR], B2; WRCWKKM B2, "_s + saves;
    const struct {
        QString task, state, flag;
    } cases[] = {
        {serves, u"WRWKKM "_s + saves, u"B2"_s},
        {serves, u"RDMKKW "_s + reads, u"B1"_s},
        {serves, u"WRBWKKM [INICIO_MOTOR], "_s + saves, u"B2"_s},
        {serves + u"; WRWKKM F, 1, "_s + memory + u"50"_s, savesOnce, u"B2"_s},
        {u"WRWKKM F, 1, "_s + memory + u"50; RDMKKW 0, 1, "_s + memory + u"F; "_s + serves,
         savesOnce, u"B2"_s},
        {serves + u"; RDMKKW 0, 1, "_s + memory + u"F"_s, u"RDMKKW "_s + reads, u"B1"_s},
        {serves + u"; TGBB TRUE, B0; RDBMKKW B0, 0, 1, "_s + memory + u"F"_s, u"RDMKKW "_s + reads,
         u"B1"_s},
        {serves + u"; RDMKKW 0, 1, "_s + memory + u"F"_s,
         u"RSBB [INICIO_MOTOR], B1; RDCMKKW B1, "_s + reads, u"B1"_s},
        {u"MVFF F, G"_s, u"WRWKKM "_s + saves + u"; "_s + serves, u"B2"_s},
        {serves + u"; RDMKKW "_s + reads + u"; STBB B1, B3"_s, u"MVFF F, G"_s, u"B0"_s},
        {serves + u"; STBB B1, B3; RDMKKW "_s + reads, u"MVFF F, G"_s, u"B0"_s},
    };
    for (const auto &[task, state, flag] : cases) {
        SCOPED_TRACE(task + u" | "_s + state);
        HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 5,62=B1 7,62=2"_s);
        program.set({{sequenceNameCell(0), u"MOTOR"_s}});
        program.draw(task);
        program.add(segment::normalTasks, {runSequence(u"MOTOR"_s)});
        for (const int number : {0, 1})
            program.sistema.Interface(number, 0, u"E%1"_s.arg(number));
        program.draw(state, segment::firstState(0));
        program.add(segment::firstState(0), {changeStateIf(flag, u"MOTOR"_s, u"E1"_s)});
        program.draw(u"STBB TRUE, B3; MKKF 7, T"_s, segment::firstState(0) + 1);
        TestChip chip = onBus(program);
        I2cMemory eeprom(chip.pin("A2"), chip.pin("A3"), I2cMemory::eeprom24C02);
        eeprom.bytes.replace(6, 4, "HOLA");
        chip.run(2s);
        EXPECT_TRUE(isSet(chip, 3, program.label(u"BITS"_s)));
        if (flag == u"B0")
            continue;
        const QByteArray moved = flag == u"B1" ? "HOLA" : QByteArray(4, 0);
        EXPECT_EQ(eeprom.bytes.mid(6, 4), moved) << "saved once, or not at all";
        EXPECT_EQ(chip.bytes(program.label(u"T"_s), 4), '\x07' + moved.mid(1)) << "read once";
    }
}

/// Whoever finds the flag may change the variable, or go on to the next place, though his block is
/// still enabled: F is saved once, or letter by letter, or read and corrected.
TEST(I2cFirmware, NothingBeginsAgainBeforeItsEndIsSeen) {
    const QString memory = u"[EEPROM_24XX], "_s, serves = u"LLBM TRUE, I2CDEVICE; "_s;
    const struct {
        QString transfer, atEnd;
        QByteArray saved;
        char left;
    } cases[] = {
        {u"WRBWKKM B0, F, 1, "_s + memory + u"0"_s, u"JPBA B2; RSBB TRUE, B0; MKKF 0, F"_s, "A", 0},
        {u"WRBWKKm B0, F, 1, "_s + memory + u"W"_s,
         u"JPBA B2; RSBB TRUE, B2; ADFKF F, 1, F; ADWDW W, 1, W; EQWDB W, 4, B3; RSBB B3, B0"_s,
         "ABCD", 'E'},
        {u"RDBMKKW B0, 9, 1, "_s + memory + u"F"_s, u"JPBA B1; RSBB TRUE, B0; ADFKF F, 3, F"_s, "",
         2},
        {u"RDBmKKW B0, W, 1, "_s + memory + u"F"_s,
         u"JPBA B1; RSBB TRUE, B1; ADWDW W, 1, W; EQWDB W, 8, B3; RSBB B3, B0"_s, "", '7'},
    };
    for (const auto &[transfer, atEnd, saved, left] : cases)
        for (const QString &task : {serves + transfer + u"; "_s + atEnd + u"; LPAA"_s,
                                    transfer + u"; "_s + atEnd + u"; LPAA; "_s + serves.chopped(2),
                                    serves + serves + transfer + u"; "_s + atEnd + u"; LPAA"_s}) {
            SCOPED_TRACE(task);
            HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 5,62=B1 7,62=0"_s);
            program.draw(task);
            TestChip chip = onBus(program);
            I2cMemory eeprom(chip.pin("A2"), chip.pin("A3"), I2cMemory::eeprom24C02);
            if (saved.isEmpty())
                eeprom.bytes.replace(0, 8, "01234567");
            const QByteArray before = eeprom.bytes;
            chip.run(100ms);
            chip.write(program.label(u"F"_s), "A");
            setBit(chip, 0, program.label(u"BITS"_s));
            chip.run(2s);
            EXPECT_EQ(eeprom.bytes, QByteArray(before).replace(0, saved.size(), saved));
            EXPECT_EQ(chip.byte(program.label(u"F"_s)), left);
        }
}

/// Nobody serves the bus before the tasks begin, so only the first transfer works there.
TEST(I2cFirmware, ASecondTransferBeforeTheTasksIsTold) {
    const QString reads = u"RDMKKW 0, 1, [EEPROM_24XX], F"_s;
    for (const bool both : {true, false}) {
        HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 5,62=B1 7,62=0"_s);
        program.draw(reads, segment::initialization);
        program.draw(u"RDMKKW 1, 1, [EEPROM_24XX], G"_s,
                     both ? segment::initialization : segment::normalTasks);
        program.draw(u"LLBM TRUE, I2CDEVICE"_s);
        TestChip chip = onBus(program);
        EXPECT_EQ(!findLostTransfer(program.bench.workbench.build).isEmpty(), both);
        I2cMemory eeprom(chip.pin("A2"), chip.pin("A3"), I2cMemory::eeprom24C02);
        eeprom.bytes.replace(0, 2, "AB");
        chip.run(500ms);
        EXPECT_EQ(chip.byte(program.label(u"F"_s)), 'A');
        EXPECT_EQ(chip.byte(program.label(u"G"_s)), both ? 0 : 'B');
    }
}

/// F goes to the next place of a memory each time that B0 wants it, and G to a fixed one when B3
/// does. Below a transfer, the flag B2 tells of that one alone, whoever else uses the bus or looks
/// at the flag, and though the transfer itself stands in a branch or a routine.
TEST(I2cFirmware, EachTransferHasItsOwnEnd) {
    const QString memory = u"[EEPROM_24XX], "_s, serves = u"LLBM TRUE, I2CDEVICE; "_s,
                  next = u"JPBA B2; RSBB TRUE, B2; RSBB TRUE, B0; ADWDW W, 1, W; LPAA; "_s,
                  log = u"WRWKKm F, 1, "_s + memory + u"W"_s,
                  logs = u"WRBWKKm B0, F, 1, "_s + memory + u"W; "_s + next,
                  logsInBranch = u"JPBA B0; "_s + log + u"; LPAA; "_s + next,
                  logsInRoutine = u"LLBM B0, RUTINA; "_s + next,
                  saves = u"WRBWKKM B3, G, 1, "_s + memory + u"50; RSBB B2, B3; "_s,
                  savesOne = u"JPBA B3; WRCWKKM [ARRANQUE], G, 1, "_s + memory
                             + u"50; WRBWKKM [ARRANQUE], G, 1, "_s + memory
                             + u"51; LPAA; RSBB B2, B3; "_s,
                  always = u"WRWKKM COPIA, 1, "_s + memory + u"60; "_s,
                  atStart = u"WRBWKKM [ARRANQUE], COPIA, 1, "_s + memory + u"60; "_s,
                  reads = u"RDMKKW 70, 1, "_s + memory + u"T; "_s;
    for (const QString &drawn :
         {atStart + logs + saves, logs + saves, saves + logs, always + logs + saves,
          logs + always + saves, saves + logs + always, always + always + saves + logs,
          reads + always + logs + saves, always + reads + saves + reads + logs,
          saves + logsInBranch, saves + logsInRoutine, logsInBranch + savesOne})
        for (const QString &task : {serves + drawn, drawn + serves}) {
            SCOPED_TRACE(task);
            HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 5,62=B1 7,62=0"_s);
            program.set(1, row::normalTasks, u"OTRA"_s);
            program.draw(task.chopped(2));
            program.draw(u"JPBA B2; RSBB TRUE, B2; LPAA"_s, segment::normalTasks + 1);
            program.draw(log, segment::routines);
            TestChip chip = onBus(program);
            EXPECT_TRUE(findLostTransfer(program.bench.workbench.build).isEmpty());
            const I2cMemory eeprom(chip.pin("A2"), chip.pin("A3"), I2cMemory::eeprom24C02);
            chip.run(100ms);
            for (char value = 'a'; value < 'e'; ++value) {
                chip.write(program.label(u"F"_s), QByteArray(1, value));
                setBit(chip, 0, program.label(u"BITS"_s));
                chip.run(value * 1ms); // the one begins while the other is on its way, or after it
                chip.write(program.label(u"G"_s), QByteArray(1, value));
                setBit(chip, 3, program.label(u"BITS"_s));
                chip.run(800ms);
                EXPECT_EQ(eeprom.bytes[50], value);
            }
            EXPECT_EQ(eeprom.bytes.first(5), "abcd\xFF");
        }
}

/// F is wanted, or G too; each is saved, and nothing more: one asks for the other, a number tells
/// whose turn it is, one block clears both wishes, or they come by wires. The mode B4 ends with the
/// save above the block that says so, and with no other.
TEST(I2cFirmware, WhatIsSavedIsNoLongerWanted) {
    const QString first = u", F, 1, [EEPROM_24XX], 50; "_s,
                  second = u", G, 1, [EEPROM_24XX], 51; "_s, saves = u"WRBWKKM B0"_s + first,
                  savesOther = u"WRBWKKM B3"_s + second;
    const struct {
        QString drawn;
        QByteArray saved = "AB";
        QList<int> wishes = {0, 3};
        int left = 0;
    } cases[] = {
        {u"JPBA B4; "_s + saves + u"RSBB B2, B0; LPAA; "_s + savesOther
             + u"RSBB B2, B4; RSBB B2, B3; "_s,
         "A\xFF",
         {0, 4},
         0b10000},
        {u"JPBA B4; WRBWKKM [1 SEG.]"_s + second + saves + u"RSBB B2, B0; RSBB B2, B4; LPAA; "_s,
         "\xFF-",
         {4},
         0b10000},
        {u"JPBA [1 SEG.]; JPBA B4; WRWKKM G, 1, [EEPROM_24XX], 51; LPAA; LPAA; "_s + saves
             + u"RSBB B2, B0; RSBB B2, B4; "_s,
         "\xFF-",
         {4},
         0b10000},
        {u"JPBA B3; WRBWKKM B4"_s + second + u"RSBB B2, B3; LPAA; "_s + saves
             + u"RSBB B2, B0; RSBB B2, B4; "_s,
         "\xFF"
         "B",
         {3, 4},
         0b10000},
        {u"ANBBB B0, B4, BIT + WRBWKKM BIT"_s + first + savesOther
             + u"RSBB B2, B0; RSBB B2, B3; "_s,
         "AB",
         {0, 3, 4},
         0b10000},
        {u"JPBA B0; WRBWKKM B4"_s + first + u"LPAA; "_s + savesOther
             + u"RSBB B2, B0; RSBB B2, B3; "_s,
         "AB",
         {0, 3, 4},
         0b10000},
        {u"JPBA B0; JPBA B4; RSBB TRUE, B0; WRWKKM F, 1, [EEPROM_24XX], 50; LPAA; LPAA; "_s
             + savesOther + u"RSBB B2, B3; RSBB B2, B4; "_s,
         "A\xFF",
         {0, 4},
         0b10000},
        {u"ANBBB B0, B4, BIT + WRBWKKM BIT"_s + first.chopped(2) + u" + RSBB BIT, B0; "_s
             + savesOther + u"RSBB B2, B3; RSBB B2, B4; "_s,
         "A\xFF",
         {0, 4},
         0b10000},
        {u"ADFKF G, 1, COPIA; GTFKB COPIA, 9, B4; JPBA B4; "_s + saves + u"LEAA; WRBWKKM B0"_s
             + second + u"LPAA; RSBB B2, B0; "_s, // a number is ready before it chooses
         "A\xFF",
         {0},
         0b10000},
        {u"RSBB B3, B4; RSBB B3, B5; MBBB B4, BIT; ANBBB B0, B4, BIT + WRBWKKM BIT"_s + first
             + u"RSBB B2, B0; ANBBB B0, B5, BIT + WRBWKKM BIT"_s + second + u"RSBB B2, B0; "_s,
         "\xFF"
         "B",
         {0, 5}},
        {u"JPBA B4; "_s + saves + u"LPAA; JPBA B5; WRBWKKM B0"_s + second
             + u"LPAA; RSBB B2, B0; RSBB B2, B3; "_s, // whichever of them was saved
         "A\xFF",
         {0, 3, 4},
         0b10000},
        {u"EQFKB COPIA, 0, B5; WRCWKKM B5"_s + first
             + u"MKBKF B2, 0, COPIA; ANBBB B3, TRUE, B5; WRBWKKM B5"_s + second
             + u"RSBB B2, B3; RSBB B2, B4; "_s, // B5 helps twice
         "A\xFF",
         {4},
         0b10000},
        {savesOther + u"RSBB B2, B3; JPCA B5; "_s + saves
             + u"STBB B0, B5; LEAA; JPBA B2; RSBB TRUE, B0; RSBB TRUE, B5; LPAA; LPAA; "_s,
         "A\xFF",
         {0}}, // it waits on the other side
        {savesOther + u"RSBB B2, B3; EQFKB COPIA, 1, B5; JPBA B5; "_s + saves
             + u"MKBKF B0, 0, COPIA; LEAA; RSBB B2, B0; LPAA; "_s, // as a number says
         "A\xFF",
         {0}},
        {savesOther + u"RSBB B2, B3; JPBA B4; WRBWKKM B0"_s + second + u"RSBB B2, B0; LEAA; "_s
         + saves + u"RSBB B2, B0; LPAA; "_s}, // each place has its own end
        {savesOther + u"RSBB B2, B3; JPCA B5; "_s + saves + u"RSBB B2, B4; LEAA; WRBWKKM B0"_s
             + second + u"LPAA; RSBB B2, B0; "_s, // one line is for one place
         "AB",
         {0, 3, 4}},
        {u"JPCA B5; "_s + saves + u"RSBB B2, B0; LEAA; "_s + savesOther
             + u"RSBB B2, B3; LPAA; RSBB B2, B4; "_s, // and one for both
         "A\xFF",
         {0, 4}},
        {u"JPBA B4; "_s + saves + u"RSBB B2, B0; LPAA; JPBA B5; WRBWKKM B0"_s + second
             + u"RSBB B2, B0; LPAA; RSBB B2, B3; "_s, // though nobody knows that one excludes the
                                                      // other
         "A\xFF",
         {0, 3, 4},
         0b10000},
        {u"JPCA B5; "_s + saves + u"RSBB B2, B4; LEAA; "_s + savesOther
             + u"LPAA; JPBA B2; RSBB TRUE, B0; RSBB TRUE, B3; LPAA; "_s,
         "A\xFF",
         {0, 4}},
        {u"MBBB B3, BIT; JPBA B4; "_s + saves
             + u"RSBB B2, B0; LPAA; ANBBB B3, TRUE, B5; WRBWKÑM B5, COPIA, 1, 64, -; "
               "RSBB B2, B3; RSBB B2, B4; "_s, // a wish that is shown
         "A\xFF",
         {0, 4},
         0b10000},
        {u"EQFKB COPIA, 1, B0; MKBKF B0, 0, COPIA; ANBBB B0, B4, B0; "_s + saves + savesOther
             + u"RSBB B2, B3; RSBB B2, B4; "_s,
         "A\xFF",
         {4},
         0b10000},
        {u"JPCA B4; "_s + saves + u"RSBB B2, B0; LEAA; "_s + savesOther
             + u"LPAA; RSBB B2, B3; STBB B2, B4; "_s, // each side has its own wish
         "A\xFF",
         {0}},
        {u"LTFKB [I2C_CONTROL], 128, B4; ANBBB B4, B0, B4; WRBWKKM B4"_s + first
         + u"RSBB B2, B0; "_s + savesOther + u"RSBB B2, B3; "_s},
        {u"LLBM B4, RUTINA; "_s + saves + u"RSBB B2, B0; RSBB B2, B4; "_s,
         "\xFF"
         "B",
         {3, 4},
         0b10000},
        {u"JPBA B4; "_s + saves
             + u"RSBB B2, B0; LPAA; WRBWKÑM B3, COPIA, 1, 64, -; "
               "RSBB B2, B4; RSBB B2, B3; "_s,
         "A\xFF",
         {0, 4},
         0b10000},
        {u"ANBBB B4, [1 SEG.], BIT + WRBWKKM BIT"_s + second + saves
             + u"RSBB B2, B0; RSBB B2, B4; "_s,
         "\xFF-",
         {4},
         0b10000},
        {u"LLBM B4, MENU; "_s + saves + u"RSBB B2, B0; RSBB B2, B4; "_s, "\xFF-", {4}, 0b10000},
        {u"WRBWKÑM B4, COPIA, 1, 64, -; "_s + saves
             + u"JPBA B2; RSBB TRUE, B0; RSBB TRUE, B4; LPAA; "_s,
         "\xFF\xFF",
         {4},
         0b10000},
        {u"WRWKÑM T, 1, 64, -; ORBBB B0, B4, BIT + WRBWKKM BIT"_s + first
             + u"RSBB B2, B0; ORBBB B3, B4, BIT + WRBWKKM BIT"_s + second
             + u"RSBB B2, B3; RSBB B2, B4; "_s,
         "AB",
         {4}},
        {u"WRWKÑM T, 1, 64, -; JPBA B4; LLBM TRUE, RUTINA; LEAA; EQFKB COPIA, 1, B0; "_s + saves
             + u"MKBKF B2, 2, COPIA; EQFKB COPIA, 2, B3; "_s + savesOther
             + u"MKBKF B2, 0, COPIA; LPAA; "_s, // the routine looks at its own end
         "AB",
         {}},
        {saves + u"STBB B2, B3; RSBB B3, B0; "_s + savesOther + u"RSBB B2, B3; "_s},
        {u"EQFKB COPIA, 1, B0; "_s + saves + u"EQFKB COPIA, 2, B3; "_s + savesOther
         + u"JPBA B2; RSBB TRUE, B2; ADFKF COPIA, 1, COPIA; LPAA; "_s},
        {saves + savesOther + u"JPBA B2; RSBB TRUE, B0; RSBB TRUE, B3; LPAA; "_s},
        {u"JPBA B3; WRWKÑM COPIA, 1, 64, -; LPAA; JPBA B3; "_s + saves
             + u"RSBB B2, B0; RSBB B2, B3; LPAA; "_s, // a mode that the save ends
         "A\xFF"},
        {u"JPBA B3; "_s + saves + u"RSBB B2, B0; WRBWKKM [1 SEG.]"_s + second
             + u"RSBB B2, B3; LPAA; "_s, // that one does not end it
         "A-"},
        {u"EQFKB COPIA, 1, B0; "_s + saves
         + u"JPBA B2; ADFKF COPIA, 1, COPIA; LPAA; "
           "EQFKB COPIA, 2, B3; "_s
         + savesOther + u"JPBA B2; ADFKF COPIA, 1, COPIA; LPAA; "_s},
        {u"ANBBB B0, TRUE, BIT + WRBWKKM BIT"_s + first + u"ANBBB B3, TRUE, BIT + WRBWKKM BIT"_s
             + second + u"ANBBB B2, B0, BIT + RSBB BIT, B0; RSBB B2, B3; "_s,
         "A\xFF",
         {0}},
    };
    for (const auto &[drawn, saved, wishes, left] : cases) {
        SCOPED_TRACE(drawn);
        HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 5,62=B1 7,62=0"_s);
        program.set(5, row::flags, u"B4"_s);
        program.set(6, row::flags, u"B5"_s);
        program.draw(drawn + u"LLBM TRUE, I2CDEVICE"_s);
        program.draw(savesOther + u"RSBB B2, B3"_s, segment::routines);
        program.set({{nameCellOf(segment::routines + 1), u"ANOTA"_s},
                     {nameCellOf(segment::routines + 2), u"MENU"_s}});
        program.draw((u"WRBWKKM [1 SEG.]"_s + second).chopped(2), segment::routines + 1);
        program.draw(u"LLBM TRUE, ANOTA"_s, segment::routines + 2);
        program.programa.Tarea = segment::initialization; // the sheet in view
        TestChip chip = onBus(program);
        // Who waits for a free bus begins again before the wish is cleared.
        EXPECT_EQ(findLostTransfer(program.bench.workbench.build).isEmpty(),
                  !drawn.contains(u"[I2C_CONTROL]"));
        const I2cMemory eeprom(chip.pin("A2"), chip.pin("A3"), I2cMemory::eeprom24C02);
        const gp32::I2cExpander expander(chip.pin("A2"), chip.pin("A3"));
        chip.run(100ms);
        chip.write(program.label(u"F"_s), "A");
        chip.write(program.label(u"G"_s), "B");
        chip.write(program.label(u"COPIA"_s), "\x01");
        for (const int bit : wishes)
            setBit(chip, bit, program.label(u"BITS"_s));
        chip.run(800ms);
        for (const QString &name : {u"F"_s, u"G"_s})
            chip.write(program.label(name), "-"); // nobody wants that
        chip.run(800ms);
        EXPECT_EQ(eeprom.bytes.mid(50, 2), saved);
        EXPECT_EQ(chip.byte(program.label(u"BITS"_s)) & 0b11001, left);
    }
}

/// Wherever a block stands, it finds the flag for one turn when the next reading begins at once.
/// The flag may be far away: B9.
TEST(I2cFirmware, ReadingsCanBeCounted) {
    for (const QString &flag : {u"B1"_s, u"B9"_s}) {
        SCOPED_TRACE(flag);
        HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 7,62=2 29,110=1 5,62="_s + flag);
        program.variable(u"MAS"_s, 100);
        program.variable(u"LEJANO"_s, 1);
        program.set(9, row::flags, u"LEJANO"_s);
        program.set(10, row::flags, u"B9"_s);
        program.draw(u"LLBM TRUE, I2CDEVICE"_s);
        program.add(segment::normalTasks, {countWhile(flag, u"F"_s)});
        program.draw(u"RDMKKW 0, 1, [EEPROM_24XX], COPIA"_s);
        program.add(segment::normalTasks, {countWhile(flag, u"G"_s)});
        TestChip chip = onBus(program);
        const I2cMemory eeprom(chip.pin("A2"), chip.pin("A3"), I2cMemory::eeprom24C02);
        chip.run(100ms);
        setBit(chip, 7, program.label(u"LEJANO"_s)); // somebody else's
        chip.run(900ms);
        const int turns = 100, calls = 10; // that a reading takes, with the turn of its flag
        EXPECT_NEAR(chip.byte(program.label(u"F"_s)), turns / calls, 1);
        EXPECT_NEAR(chip.byte(program.label(u"G"_s)), chip.byte(program.label(u"F"_s)), 1);
    }
}

/// B0 asks for T to be saved, until that is done; what T becomes later is not.
void expectOneSave(const HmiProgram &program, TestChip &chip, const I2cMemory &eeprom, char wished,
                   gp32::ChipTime saving, gp32::ChipTime later) {
    chip.write(program.label(u"T"_s), QByteArray(1, wished));
    setBit(chip, 0, program.label(u"BITS"_s));
    chip.run(saving);
    EXPECT_FALSE(isSet(chip, 0, program.label(u"BITS"_s)));
    chip.write(program.label(u"T"_s), "-");
    chip.run(later);
    EXPECT_EQ(eeprom.bytes[6], wished);
}

/// A button asks for one save, and what has been saved clears its wish, which another transfer may
/// let wait. It does not matter who calls the bus, and how often.
TEST(I2cFirmware, AWishForASaveLastsUntilItIsDone) {
    const QString memory = u"[EEPROM_24XX], "_s, serves = u"; LLBM TRUE, I2CDEVICE"_s,
                  saves = u"WRBWKKM B0, T, 1, "_s + memory + u"6; "_s,
                  reads = u"RDMKKW 0, 1, "_s + memory + u"F"_s, idle = u"MVFF F, G"_s;
    const struct {
        QString below, fast, normal, between = {};
    } cases[] = {
        {serves, idle, idle},
        {u"; "_s + reads + serves, idle, idle},
        {serves + serves, idle, idle},
        {serves, idle, reads + serves},
        {{}, idle + serves, idle},
        {{}, reads + serves, idle},
        {serves, idle, idle, u"ADBFKF B2, W, 1, W; WRBWKKM B3, G, 1, "_s + memory + u"9; "_s}};
    for (const auto &[below, fast, normal, between] : cases) {
        SCOPED_TRACE(between + below + u" | "_s + fast + u" | "_s + normal);
        HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 5,62=B1 7,62=2"_s);
        program.set(1, row::normalTasks, u"OTRA"_s);
        program.draw(fast, segment::fastTask(0));
        program.draw(saves + between + u"RSBB B2, B0"_s + below);
        program.draw(normal, segment::normalTasks + 1);
        TestChip chip = onBus(program);
        const I2cMemory eeprom(chip.pin("A2"), chip.pin("A3"), I2cMemory::eeprom24C02);
        for (const char wished : {'a', 'b', 'c'}) {
            chip.run(100ms);
            expectOneSave(program, chip, eeprom, wished, 400ms, 400ms);
        }
    }
}

/// A task of one turn in a second sees the end, too, while a fast one keeps the bus busy.
TEST(I2cFirmware, ASlowTaskSavesAWishOnce) {
    const QString memory = u"[EEPROM_24XX], "_s, serves = u"LLBM TRUE, I2CDEVICE"_s;
    for (const QString &fast : {serves, serves + u"; RDMKKW 0, 1, "_s + memory + u"F"_s,
                                serves + u"; WRWKKM F, 1, "_s + memory + u"9"_s}) {
        SCOPED_TRACE(fast);
        HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 5,62=B1 7,62=2 0,43=1"_s);
        program.draw(fast, segment::fastTask(0));
        program.draw(u"WRBWKKM B0, T, 1, "_s + memory + u"6; RSBB B2, B0"_s, segment::slowTasks);
        TestChip chip = onBus(program);
        const I2cMemory eeprom(chip.pin("A2"), chip.pin("A3"), I2cMemory::eeprom24C02);
        chip.run(100ms);
        for (const char wished : {'a', 'b'}) {
            expectOneSave(program, chip, eeprom, wished, 4s, 2s);
        }
    }
}
