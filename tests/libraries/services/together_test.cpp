#include "ahc08/assembler.h"
#include "build/assembler/assembler_run.h"
#include "build/resources/converter_channel.h"
#include "chip/parts/i2c_memory.h"
#include "chip/parts/spi_peers.h"
#include "libraries/communication/talking_program.h"
#include "libraries/hmi/hmi_program.h"
#include "platform/codepage.h"
#include "workbench/build_failure.h"

// Services that work alone, in one program.

namespace {

const QString i2cCells = u"4,61=A2 4,62=A3 5,61=B1 5,62=B2 7,62=2 "_s;

/// While B0 is set, four bytes of T go to a memory on the I2C bus.
void storeOnBus(HmiProgram &program) {
    program.add(segment::fastTask(0),
                {{u"WRBWKKMN_"_s,
                  {u"BH B0"_s, u"WE T"_s, u"KE 4"_s, u"KE [EEPROM_24XX]"_s, u"MQ 6"_s},
                  8,
                  u"H1B__"_s},
                 call(u"I2CDEVICE"_s)});
}

gp32::I2cMemory memoryOn(TestChip &chip) {
    for (gp32::Pin *line : chip.pins("A2,A3"))
        line->set(gp32::Drive::PullUp);
    return {chip.pin("A2"), chip.pin("A3"), gp32::I2cMemory::eeprom24C02};
}

/// RUTINA interrupts so often that it comes at every place of a turn.
constexpr int interruptRate = 2903;
const Settings busyInterrupt = timerAt(2, decimal(interruptRate))
                               + fastTaskOn(2, 0, u"09:0010:000847:002903"_s)
                               + Settings{{{9, row::interruptVectors}, u"RUTINA"_s}};

/// An NRZ line that receives T on A4 and sends F bytes of LEJOS on A5. It counts in G.
const Settings nrzLine{{cell::frameInputPin, u"A4"_s},       {cell::frameInputStart, u"T"_s},
                       {cell::frameInputLength, u"3"_s},     {cell::frameOutputPin, u"A5"_s},
                       {cell::frameOutputStart, u"LEJOS"_s}, {cell::frameOutputLength, u"F"_s},
                       {cell::frameCounter, u"G"_s},         {cell::frameSum, u"COPIA"_s}};

/// What the user reads of a program that the compile or the assembler refuses.
QString refusalOf(HmiProgram &program) {
    if (const QString text = program.build(); text.startsWith(u"ERROR"))
        return text;
    const QString code = program.compiler.code();
    const std::string source = toCodePage(code).toStdString();
    for (const auto &[line, text] : ahc08::assemble(source).problems)
        return failureAt({int(line) + 1, fromCodePage(QByteArray::fromStdString(text)),
                          code.split(lineEnd)[qsizetype(line)]},
                         code, program.programa, program.bench.workbench.prepared.aliases)
            .message;
    return {};
}

/// Behind the bootloader, with the short watchdog and with variables beyond the direct page.
void runNearlyEveryService(const QString &cells, const QString &blocks) {
    HmiProgram program(wired::lcd + wired::matrix + i2cCells
                           + u"0,60=8 16,59=0 10,41= 10,42=1 27,56=5 29,110=1 "_s + cells,
                       {u"V(###)"_s});
    program.bench.workbench.build.options.bootloader = true;
    program.variable(u"MAS_RELLENO"_s, 16);
    program.set(serialPortAs(7, row::normalGroup) + flashService + arrayOf(u"FIJO"_s, u"4:----"_s)
                + timerAt(2, u"600"_s, u"4"_s) + channelAs(2, 0, Channel::Pwm)
                + Settings{{cell::serialControlPin, u"A1"_s},
                           {{group::communication, row::normalGroup}, u"S"_s},
                           {cell::spiTransmitLength, u"4"_s},
                           {cell::serialReceiveLength, u"4"_s},
                           {cell::serialTransmitLength, u"4"_s},
                           {{group::converter, row::normalGroup}, u"1"_s},
                           {{12, row::keypad}, program.variable(u"TECLA"_s)},
                           {{group::tracing, row::fastGroup}, u"1"_s},
                           {cell::tracePin, u"A0"_s},
                           {cell::firstTraced, program.variable(u"VOLTIOS"_s, 2)},
                           {cell::lastTraced, u"VOLTIOS"_s}});
    ConverterChannel{u"VOLTIOS"_s, {}, u"2"_s, u"2"_s, u"255"_s, u"0"_s, u"500"_s, u"0"_s}.write(
        2, [&](int entry, int column, const QString &text) {
            program.set(entry, row::converter + column, text);
        });
    storeOnBus(program);
    program.draw(u"RSBB B0, B0"_s, segment::fastTask(0));
    program.draw(u"VSWO VOLTIOS, [VISUAL_0]; WRBFKM B1, T, 4, FIJO; RSBB B1, B1"_s + blocks);

    TestChip chip = program.chip();
    ASSERT_GT(chip.address(program.label(u"TECLA"_s)), 0xFF);
    chip.write(0xFB00, {0x5A, 0xC3}); // the bootloader has a whole program
    const gp32::Lcd lcd = wired::lcdOn(chip, 2, 4);
    gp32::Keys keys = wired::matrixOn(chip);
    const gp32::I2cMemory memory = memoryOn(chip);
    gp32::SpiSlave chain(chip.pin("D3"), chip.pin("D2"), chip.pin("D1"));
    gp32::SerialLine peer(chip.pin("E0"), chip.pin("E1"), 9600);
    gp32::Pin unused(chip.circuit(), u"unused"_s);
    gp32::SerialLine tracer(chip.pin("A0"), unused, 1000);
    chip.run(500ms);
    chip.write(u"T2CH0H_"_s, {1, 0});

    for (const auto &[volts, text] : {std::pair(4, QByteArray("HOLA")), {3, "OTRA"}}) {
        chip.pin("B2").setVolts(volts);
        keys.press(volts);
        for (const QString &place : {program.label(u"T"_s), u"SPTXF_"_s, u"TXBUF_"_s})
            chip.write(place, text);
        chip.write(u"TXCNT_"_s, {4});
        setBit(chip, 0, program.label(u"BITS"_s));
        setBit(chip, 0, u"SCIFLG_"_s, false);
        peer.send(text);
        const gp32::Probe wave(chip.pin("D6"));
        chip.run(30ms);
        setBit(chip, 1, u"SCIFLG_"_s);
        chip.run(600ms);
        keys.release(volts);

        EXPECT_EQ(lcd.text(), u"V%1|    "_s.arg(100 * volts));
        EXPECT_EQ(chip.byte(program.label(u"TECLA"_s)), volts);
        EXPECT_EQ(chip.bytes(u"RXBUF_"_s, chip.byte(u"RXCNT_"_s)), text);
        EXPECT_EQ(peer.received(), text);
        EXPECT_TRUE(chain.received.contains(text));
        EXPECT_EQ(memory.bytes.mid(6, 4), text);
        EXPECT_EQ(chip.bytes(program.label(u"FIJO"_s), 4), text);
        EXPECT_NEAR(wave.duty(), 0.25, 0.01);
        EXPECT_TRUE(tracer.received().contains(chip.bytes(program.label(u"VOLTIOS"_s), 2)));
    }
    EXPECT_EQ(chip.flash().erases(), 2);
}

} // namespace

TEST(Together, NearlyEveryServiceWorksBesideTheOthersAndAfterAnErase) {
    runNearlyEveryService({}, {});
}

TEST(Together, ServicesKeepTheirPinsInAPortThatIsWrittenAsAWhole) {
    runNearlyEveryService(u"6,41=AB"_s, u"; ADFKF F, 37, F; MVFF F, [SALEA]; MVFF F, [SALEB]"_s);
}

/// The line of the service rests high.
TEST(Together, AnyBlockMayWriteAPortAsAWhole) {
    const struct {
        QString blocks;
        int segment = segment::normalTasks;
        QString assembly = {};
    } cases[] = {
        {u"MKKF 3, [SALEA]"_s},
        {u"MKKF 3, [SALEA]"_s, segment::preconfiguration},
        {u"MKKF 3, [SALEA]"_s, segment::fastTask(0)},
        {u"OLFKF [SALEA], 3, [SALEA]; ALFKF [SALEA], 3, [SALEA]"_s},
        {u"MKKF 3, W; CHFF [SALEA], W"_s},
        {u"LLBM TRUE, LUCES"_s, segment::normalTasks, u"LUCES:\tMOV\t#3,[<:[SAL_A]>]\r\n\tRTS"_s},
    };
    for (const auto &[blocks, segment, assembly] : cases) {
        SCOPED_TRACE(blocks.toStdString());
        HmiProgram program(u"6,42=A 0,20=LUZ 1,20=OTRA"_s);
        program.sistema.set(cell::outputPrefix, u"SAL"_s);
        program.set(nrzLine);
        program.programa.Rutinas = assembly;
        program.add(segment::normalTasks, {call(u"NRZDEVICE"_s)});
        program.draw(blocks, segment);
        TestChip chip = program.chip();
        chip.pin("A4").set(true);
        chip.run(100ms);
        EXPECT_TRUE(chip.pin("A0").level() && chip.pin("A1").level());
        EXPECT_FALSE(chip.runUntil([&] { return !chip.pin("A5").level(); }, 100ms));
    }
}

/// A running light is shifted, counted or compared there.
TEST(Together, TheByteOfAPortHasNoPinsOfTheServices) {
    const Settings request{{cell::serialControlPin, u"A1"_s},
                           {cell::serialTransmitLength, u"4"_s},
                           {cell::serialRate, u"1200"_s}};
    const struct {
        QString port, pin, cells, blocks = {};
        Settings settings = {};
    } cases[] = {
        {u"[SALEB]"_s, u"B0"_s, wired::digits + u"6,42=BD "_s},
        {u"[SALEB]"_s, u"B0"_s, wired::digits + u"6,42=BD "_s, u"; MKKF 0, [SALEB]"_s},
        {u"[SALEA]"_s, u"A5"_s, u"6,42=A "_s, u"; MKKF 4, F"_s, nrzLine},
        {u"[SALEA]"_s, u"A1"_s, u"6,42=A "_s, u"; MKKF 2, [CONT_TX]; STBB TRUE, [BANDERA_TX]"_s,
         serialPortAs(7, row::normalGroup) + request},
        {u"[SALEA]"_s,
         u"A0"_s,
         u"6,42=A "_s,
         {},
         {{{group::tracing, row::fastGroup}, u"1"_s},
          {cell::tracePin, u"A0"_s},
          {cell::firstTraced, u"W"_s},
          {cell::lastTraced, u"W"_s}}},
    };
    for (const auto &[port, pin, cells, blocks, settings] : cases) {
        SCOPED_TRACE((port + blocks).toStdString());
        HmiProgram program(cells + u"7,20=LUZ 15,20=OTRA"_s, {u"1234"_s});
        program.set(settings);
        if (settings.contains(nrzLine.first()))
            program.add(segment::normalTasks, {call(u"NRZDEVICE"_s)});
        program.draw(u"OLFFF %1, W, W"_s.arg(port) + blocks);
        TestChip chip = program.chip();
        chip.pin("A4").set(true);
        const gp32::Probe line(chip.pin(pin));
        chip.run(500ms);
        EXPECT_GT(line.edges().size(), 2U);
        EXPECT_EQ(chip.byte(program.label(u"W"_s)), 0);
    }
}

TEST(Together, AnInterruptMayWriteThePortOfTheI2cBus) {
    HmiProgram program(i2cCells + u"0,20=LUZ"_s);
    program.set(busyInterrupt);
    storeOnBus(program);
    program.draw(u"TGBB TRUE, LUZ"_s, segment::routines);
    TestChip chip = program.chip();
    const gp32::I2cMemory memory = memoryOn(chip); // which bears no line that is driven high
    chip.run(100ms);
    chip.write(program.label(u"T"_s), "HOLA");
    setBit(chip, 0, program.label(u"BITS"_s));
    chip.run(1s);
    EXPECT_EQ(memory.bytes.mid(6, 4), "HOLA");
}

TEST(Together, AnInterruptMayWriteThePortThatLcdAndKeypadShare) {
    HmiProgram program(wired::lcd + wired::matrix + u"0,59=8 25,44=B 11,20=LUZ"_s, {u"ABCDEFGH"_s});
    program.set(busyInterrupt);
    program.draw(u"TGBB TRUE, LUZ"_s, segment::routines);
    TestChip chip = program.chip();
    gp32::Lcd lcd = wired::lcdOn(chip, 1, 8);
    chip.run(200ms);
    EXPECT_FALSE(chip.runUntil([&] { return lcd.text() != u"ABCDEFGH"; }, 300ms)) << lcd.text();
}

TEST(Together, AnInterruptMaySendOnAPortWithNegatedOutputs) {
    for (const QString &blocks : {u"TGBB TRUE, LUZ"_s, u"XLFKF [SALEA], 255, [SALEA]"_s}) {
        HmiProgram program(u"6,41=A 0,20=LUZ"_s);
        program.set(busyInterrupt + nrzLine + Settings{{{pinCell::a0, row::pinCodes}, u"1"_s}});
        program.draw(blocks, segment::fastTask(0));
        program.add(segment::routines, {call(u"NRZDEVICE"_s)});
        TestChip chip = program.chip();
        chip.pin("A4").set(true);
        chip.run(100ms);
        chip.write(program.label(u"LEJOS"_s), "UUUU");
        const gp32::Probe line(chip.pin("A5"));
        for (int frame = 0; frame < 40; ++frame) {
            chip.write(program.label(u"F"_s), {4});
            chip.run(50ms);
        }
        EXPECT_EQ(line.edges().size(), 40 * 4 * 10) << blocks;
    }
}

TEST(Together, AnInterruptKeepsItsFlagBeyondTheDirectPage) {
    HmiProgram program(u"29,110=1 0,23=200:~ANTES"_s);
    program.set(busyInterrupt);
    program.draw(u"STBB TRUE, B0"_s, segment::fastTask(0));
    program.draw(u"ADBFKF B1, F, 1, F; ADCFKF B1, G, 1, G; TGBB TRUE, B1"_s, segment::routines);
    TestChip chip = program.chip();
    chip.run(500ms);
    chip.runTo(u"LAZO_"_s);
    EXPECT_NEAR(chip.byte(program.label(u"G"_s)), chip.byte(program.label(u"F"_s)), 1);
}

TEST(Together, HalfAnNrzFrameDoesNotOutliveAWarmStart) {
    HmiProgram program(u"9,56=4P"_s);
    program.set(nrzLine);
    program.add(segment::fastTask(0), {call(u"NRZDEVICE"_s)});
    TestChip chip = program.chip();
    gp32::SerialLine line(chip.pin("A5"), chip.pin("A4"), 1000 / 3.0);
    chip.run(100ms);
    line.send("X");
    chip.run(35ms);
    chip.reset();
    chip.run(200ms);
    line.send("ABC");
    chip.run(200ms);
    EXPECT_EQ(chip.bytes(program.label(u"T"_s), 3), "ABC");
}

TEST(Together, WhatCannotWorkIsRefusedInTheUsersWords) {
    const QString array = u"0,49=FIJO 0,50=2:OK "_s, crowded = u"0,23=200:~ANTES "_s;
    const struct {
        QString cells, blocks;
        const char *refusal; ///< what the answer begins with; empty: it builds
    } cases[] = {
        {u"0,84=447"_s, u"MVFF F, G"_s, "Las variables no caben en la memoria RAM"},
        {wired::matrix + u"3,55=190"_s, u"MVFF F, G"_s, "Los periféricos, puertos y procesos no"},
        {crowded, u"STBB TRUE, B0"_s, "BITS QUEDA FUERA DE LA RAM DIRECTA"},
        {crowded + i2cCells, u"LLBM TRUE, I2CDEVICE"_s, "BITS QUEDA FUERA DE LA RAM DIRECTA"},
        {array, u"MKKF FIJO, G"_s, "LA DIRECCION DE FIJO NO CABE EN UN BYTE"},
        {array, u"MVFF G, FIJO"_s, "ERROR: ESTE DISPOSITIVO NO PUEDE ESCRIBIR EN LA FLASH"},
        {array, u"MQKKW 0, 2, FIJO"_s, "ERROR: ESTE DISPOSITIVO NO PUEDE ESCRIBIR EN LA FLASH"},
        {array + u"29,110=1"_s, u"CHFF FIJO, G"_s,
         "ERROR: ESTE DISPOSITIVO NO PUEDE ESCRIBIR EN LA FLASH"},
        {i2cCells + u"4,61=E1 27,56=5"_s, u"LLBM TRUE, I2CDEVICE"_s,
         "ERROR: LOS PINES E0 Y E1 SON DEL BOOTLOADER"},
        {wired::lcd + u"0,59=8"_s, u"MVWW [FORMATO_0], W; EQWWB W, [FORMATO_0], B0"_s, ""},
        {u"%1,42=1"_s.arg(group::flash), u"MKKF LV[__BUFFER_FLASH__], G"_s, ""},
    };
    for (const auto &[cells, blocks, refusal] : cases) {
        HmiProgram program(cells, {u"HOLA"_s});
        program.draw(blocks);
        const std::string said = refusalOf(program).toStdString();
        EXPECT_TRUE(*refusal ? said.starts_with(refusal) : said.empty()) << blocks << ": " << said;
    }
}
