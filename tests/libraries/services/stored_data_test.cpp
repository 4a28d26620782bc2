#include "build/remarks/finders.h"
#include "libraries/hmi/hmi_program.h"

#include <algorithm>
#include <random>

namespace {

constexpr int dataStart = 0x8000, pageLength = 128, dataLength = 4 * pageLength;
constexpr int erasedFlag = 2, writtenFlag = 1; ///< in FLAG1_
enum Order { Erase = 1, Write = 2, Backup = 4 };

/// Erases, writes and saves in the turn after the test has asked for it. Its arrays take one page,
/// two and one, and an address in another memory among them takes none.
struct StoringProgram : ServiceProgram {
    explicit StoringProgram(const Settings &settings = {}, int orders = Erase | Write)
        : ServiceProgram(arrayOf(u"UNO"_s, u"3:abc"_s) + arrayOf(u"LUGAR"_s, u"(0000):"_s, 1)
                         + arrayOf(u"DOS"_s, u"200:de"_s, 2) + arrayOf(u"TRES"_s, u"0:f::g"_s, 3)
                         + (orders & Write ? flashService : Settings()) + settings) {
        set({{{0, row::flags}, variable(u"ORDENES"_s)},
             {{1, row::flags}, u"BORRAR"_s},
             {{2, row::flags}, u"GRABAR"_s},
             {{3, row::flags}, u"GUARDAR"_s}});
        variable(u"LARGO"_s);
        variable(u"DESTINO"_s, 2);
        variable(u"ORIGEN"_s, 2);
        QList<TestBlock> blocks;
        if (orders & Write) {
            set({{{0, row::ramVectors}, u"DATOS"_s}, {{0, row::ramVectors + 1}, u"160"_s}});
            blocks << flashBlock(u"BORRAR"_s, {}, u"F LARGO"_s, u"m DESTINO"_s)
                   << flashBlock(u"GRABAR"_s, u"f ORIGEN"_s, u"F LARGO"_s, u"m DESTINO"_s);
        }
        if (orders & Backup)
            blocks << callIf(u"GUARDAR"_s, u"[RUTINA_BACKUP]"_s);
        add(segment::fastTask(0), blocks << setByte(u"ORDENES"_s, 0));
    }
};

void order(TestChip &chip, int orders, int address, const QByteArray &bytes) {
    const int source = chip.address(u"BUF00_"_s);
    chip.runTo(u"LAZO_"_s);
    chip.write(source, bytes);
    chip.write(u"DAT00_"_s, {orders, int(bytes.size()), address >> 8, address & 0xFF, source >> 8,
                             source & 0xFF});
}

/// Answers the flags.
int carryOut(TestChip &chip, int orders, int address, const QByteArray &bytes) {
    order(chip, orders, address, bytes);
    while (passTurn(chip) && chip.byte(u"CNFLS_"_s) != 0) {
    }
    return chip.byte(u"FLAG1_"_s)
           & ((orders & Erase ? erasedFlag : 0) | (orders & Write ? writtenFlag : 0));
}

/// Of the program's three.
int arrayAt(int offset) {
    constexpr int ends[] = {pageLength, 3 * pageLength, dataLength};
    return int(std::ranges::upper_bound(ends, offset) - std::begin(ends));
}

void restart(TestChip &chip) {
    chip.powerOff();
    chip.powerOn();
    chip.runTo(u"LAZO_"_s);
}

} // namespace

TEST(StoredData, EveryArrayBeginsOnAPageBeforeTheProgram) {
    StoringProgram program;
    const TestChip chip = program.chip();
    EXPECT_EQ(chip.bytes(dataStart, 3) + chip.bytes(dataStart + pageLength, 2)
                  + chip.bytes(dataStart + 3 * pageLength, 4),
              "abcdef::g");
    EXPECT_EQ(chip.address(u"INICIO_"_s), dataStart + dataLength);

    StoringProgram reserved({{cell::initialDataLength, u"1024"_s}}, 0);
    EXPECT_EQ(reserved.chip().address(u"INICIO_"_s), dataStart + 1024);
}

TEST(StoredData, FollowsAnySeriesOfErasesAndWrites) {
    for (const int bus : {1'000'000, 2'457'600, 8'200'000}) {
        SCOPED_TRACE(bus);
        StoringProgram program(clockOf(bus)
                               + Settings{{cell::flashWriteCycles, bus % 3 ? u"64"_s : u"0"_s},
                                          {cell::unifiedMemory, bus > 8e6 ? u"1"_s : u"0"_s}});
        TestChip chip = program.chip();
        QByteArray expected = chip.flash().contents();
        std::mt19937 random;
        const auto below = [&random](int limit) { return int(random() % unsigned(limit)); };
        for (int step = 0; step < 150; ++step) {
            const int orders = QList<int>{Erase, Write, Write, Write, Erase | Write}[below(5)];
            const int offset = below(dataLength + 40) - 20, length = below(step % 2 ? 161 : 6);
            QByteArray bytes;
            while (bytes.size() < length)
                bytes += char(below(4) ? below(256) : 0xFF);

            int flags = 0;
            const auto fits = [&](int count) {
                const int last = offset + std::max(count, 1) - 1;
                return offset >= 0 && last < dataLength && arrayAt(offset) == arrayAt(last);
            };
            if (const int count = std::max(length, 1); (orders & Erase) && fits(count)) {
                for (int page = offset / pageLength; page <= (offset + count - 1) / pageLength;
                     ++page)
                    expected.replace(page * pageLength, pageLength, QByteArray(pageLength, '\xFF'));
                flags |= erasedFlag;
            }
            if ((orders & Write) && fits(length))
                expected.replace(offset, length, bytes);
            if (orders & Write) // a length of 0 leaves even the flag alone
                flags |=
                    length == 0 ? chip.byte(u"FLAG1_"_s) & writtenFlag : fits(length) * writtenFlag;

            ASSERT_EQ(carryOut(chip, orders, dataStart + offset, bytes), flags) << step;
            ASSERT_TRUE(chip.flash().contents() == expected) << step;
        }
    }
}

TEST(StoredData, WearsTheFlashNoMoreThanItMust) {
    StoringProgram program(clockOf(1'000'000) + Settings{{cell::flashWriteCycles, u"1"_s}});
    TestChip chip = program.chip();
    const gp32::Flash &flash = chip.flash();
    constexpr int blankPage = dataStart + 2 * pageLength;
    EXPECT_EQ(carryOut(chip, Write, dataStart, "abc"), writtenFlag);
    EXPECT_EQ(carryOut(chip, Erase, blankPage, {}), erasedFlag);
    EXPECT_EQ(flash.operations(), 0);

    // A byte a turn, and still not too much high voltage for a row.
    order(chip, Write, blankPage, QByteArray(pageLength, 'x'));
    chip.runTo(u"CICLON_"_s, 2s, 11);
    EXPECT_NEAR(flash.operations(), 10, 1);
    EXPECT_EQ(chip.byte(u"CNFLS_"_s), pageLength - flash.operations());
    chip.run(2s);
    EXPECT_EQ(flash.operations(), pageLength);

    order(chip, Write, dataStart, "aBc");
    chip.runTo(u"CICLON_"_s, 2s, 4); // it waits four turns
    EXPECT_EQ(flash.erases(), 0);
    chip.runTo(u"CICLON_"_s, 2s, 3);
    EXPECT_EQ(flash.erases(), 1);
    EXPECT_EQ(flash.operations(), pageLength + 1 + 3);
}

TEST(StoredData, TellsNoEndWhenTheFlashDoesNotTakeIt) {
    StoringProgram program({{cell::flashLock, u"1"_s}});
    TestChip chip = program.chip();
    EXPECT_EQ(chip.byte(0xFF7E), dataLength / pageLength) << "all behind the data is locked";
    EXPECT_EQ(carryOut(chip, Write, dataStart + dataLength - 1, "z"), writtenFlag);

    chip.write(0xFF7E, {1});
    chip.expect(gp32::Fault::FlashProtected);
    EXPECT_EQ(carryOut(chip, Write, dataStart + pageLength + 2, "z"), 0);
    EXPECT_EQ(carryOut(chip, Erase, dataStart + pageLength, {}), 0);
}

TEST(StoredData, ACutSpoilsNothingButWhatWasInWork) {
    StoringProgram program;
    TestChip chip = program.chip();
    const QByteArray before = chip.flash().contents();
    const struct {
        int offset, operations;
        int spoiled, count; ///< what may be anything afterwards
    } cases[] = {{pageLength + 1, 1 + 5, pageLength, pageLength},
                 {pageLength + 2, 4, pageLength + 2, 4}};
    for (const auto &[offset, operations, spoiled, count] : cases)
        for (int operation = 1; operation <= operations; ++operation) {
            chip.flash().setContents(before);
            chip.flash().cutSupplyAt(operation);
            order(chip, Write, dataStart + offset, "1234");
            chip.run(100ms);
            ASSERT_EQ(chip.circuit().supply(), 0);
            restart(chip);
            EXPECT_TRUE(chip.flash().contents().remove(spoiled, count)
                        == QByteArray(before).remove(spoiled, count));
            EXPECT_EQ(carryOut(chip, Write, dataStart + offset, "1234"), writtenFlag);
            EXPECT_EQ(chip.bytes(dataStart + offset, 4), "1234");
        }
}

namespace {

void save(TestChip &chip, const QByteArray &value) {
    chip.runTo(u"LAZO_"_s);
    chip.write(u"DAT04_"_s, value);
    chip.write(u"DAT00_"_s, {Backup});
    chip.run(40ms);
}

} // namespace

TEST(Backup, BringsBackTheLastCompleteOneWhereverTheSupplyGoes) {
    StoringProgram program({}, Backup);
    program.variable(u"VALOR"_s, 3);
    TestChip chip = program.chip();
    const auto valueAfterRestart = [&] {
        chip.powerOff();
        chip.powerOn();
        chip.runTo(u"LAZO_"_s);
        chip.write(u"DAT00_"_s, {0}); // the order was saved too
        return chip.bytes(u"DAT04_"_s, 3);
    };
    EXPECT_EQ(valueAfterRestart(), QByteArray(3, 0));
    save(chip, "uno");
    save(chip, "dos");
    EXPECT_EQ(chip.flash().erases(), 0);

    // A third call erases, and programs nine bytes of variables, the count and the sum.
    for (int operation = 1; operation <= 1 + 9 + 3; ++operation) {
        save(chip, "dos");
        save(chip, "dos");
        chip.flash().cutSupplyAt(operation);
        save(chip, "fin");
        ASSERT_EQ(chip.circuit().supply(), 0) << operation;
        // The erase at the start is cut too.
        chip.flash().cutSupplyAt(1);
        chip.powerOn();
        chip.run(100ms);
        ASSERT_EQ(chip.circuit().supply(), 0) << operation;
        EXPECT_EQ(valueAfterRestart(), "dos") << operation;
    }
    for (int call = 0; call < 130; ++call) { // until the count has gone round
        const QByteArray value = QByteArray::number(100 + call);
        save(chip, value);
        ASSERT_EQ(valueAfterRestart(), value);
    }
}

/// A new version finds the backup of the one that the chip had in the field.
TEST(Backup, IsLoadedOnlyIntoTheVariablesThatItWasMadeOf) {
    struct Version {
        QString variable = u"VALOR"_s, flag = u"MANUAL"_s;
        void (*saver)(ChipProgram &) = nullptr; ///< in the place of the task that saves
    };
    const auto chipWith = [](const Version &version, const QByteArray &backup) {
        StoringProgram program({}, version.saver ? 0 : Backup);
        program.variable(version.variable, 3);
        if (version.saver)
            version.saver(program);
        program.set(4, row::flags, version.flag);
        TestChip chip = program.chip();
        chip.flash().setContents(chip.flash().contents().replace(0, backup.size(), backup));
        chip.runTo(u"LAZO_"_s);
        return chip;
    };
    TestChip old = chipWith({}, {});
    save(old, "uno");
    save(old, "dos");
    const QByteArray backup = old.flash().contents().first(2 * pageLength);
    static constexpr auto idleRoutines = [](ChipProgram &program) {
        program.set({{routineName(0), u"GUARDA"_s}, {routineName(1), u"TODO"_s}});
        program.add(segment::routines, {call(u"[RUTINA_BACKUP]"_s)});
        program.add(segment::routines + 1, {call(u"GUARDA"_s)});
        program.programa.Rutinas = u"; GUARDAR TODOS"_s; // which names neither
    };
    const auto routinesOfSetting = [](ChipProgram &program) {
        idleRoutines(program);
        program.set({{cell::keyRoutine, u"TODO"_s}});
    };
    const auto idleState = [](ChipProgram &program) {
        program.set({{sequenceNameCell(0), u"MOTOR"_s}});
        program.sistema.Interface(0, 0, u"QUIETO"_s);
        program.add(segment::firstState(0), {call(u"[RUTINA_BACKUP]"_s)});
    };
    for (const Version &version : {Version(), Version{.saver = routinesOfSetting}})
        EXPECT_EQ(chipWith(version, backup).bytes(u"DAT04_"_s, 3), "dos");
    for (const Version &version : {Version{.variable = u"OTRA"_s}, Version{.flag = u"MARCHA"_s},
                                   Version{.saver = idleRoutines}, Version{.saver = idleState}}) {
        TestChip chip = chipWith(version, backup);
        EXPECT_EQ(chip.bytes(u"DAT04_"_s, 3), QByteArray(3, 0));
        EXPECT_EQ(chip.flash().contents().first(2 * pageLength), QByteArray(2 * pageLength, '\xFF'))
            << "nor does it wait for the return of the old version";
    }
}

/// With a page of arrays more or less, one area lies where the other one was.
TEST(Backup, IsNotLoadedWhereTheOtherAreaWas) {
    const auto chipWith = [](int arrays, const QByteArray &shared) {
        StoringProgram program({{cell::initialDataLength, decimal(arrays)}}, Backup);
        program.variable(u"VALOR"_s, 3);
        TestChip chip = program.chip();
        chip.flash().setContents(
            chip.flash().contents().replace(dataLength + pageLength, shared.size(), shared));
        chip.runTo(u"LAZO_"_s);
        return chip;
    };
    for (const auto &[before, now] : {std::pair(dataLength, dataLength + pageLength),
                                      std::pair(dataLength + pageLength, dataLength)}) {
        TestChip old = chipWith(before, {});
        save(old, "uno");
        save(old, "dos");
        const QByteArray shared = old.flash().contents().mid(dataLength + pageLength, pageLength);
        EXPECT_EQ(chipWith(before, shared).bytes(u"DAT04_"_s, 3), before < now ? "uno" : "dos");
        EXPECT_EQ(chipWith(now, shared).bytes(u"DAT04_"_s, 3), QByteArray(3, 0));
    }
}

TEST(Backup, RunsInAnInterruptBesideAWriteAndIsNotLoadedAtAWarmStart) {
    StoringProgram program(
        routineOn(2) + Settings{{cell::integrityBytes, u"4P"_s}, {cell::flashWriteCycles, u"1"_s}});
    program.set(0, row::ramVectors + 1, u"8"_s);
    for (int variable = 0; variable < 26; ++variable) // more than a page
        program.variable(u"VALOR%1"_s.arg(variable), 5);
    program.add(segment::routines, {call(u"[RUTINA_BACKUP]"_s)});
    TestChip chip = program.chip();
    const QByteArray value = QByteArray("0123456789").repeated(13);
    order(chip, Write, dataStart + 4, "a medias");
    chip.write(u"DAT04_"_s, value);
    chip.run(30ms);
    EXPECT_NE(chip.byte(u"CNFLS_"_s), 0);
    chip.pin("IRQ").set(false);
    chip.run(200ms);
    chip.pin("IRQ").set(gp32::Drive::Open);
    EXPECT_EQ(chip.bytes(dataStart + 4, 8), "a medias");

    chip.write(u"DAT04_"_s, "nuevo");
    chip.reset();
    chip.runTo(u"LAZO_"_s);
    EXPECT_EQ(chip.bytes(u"DAT04_"_s, 5), "nuevo");
    restart(chip);
    EXPECT_EQ(chip.bytes(u"DAT04_"_s, 130), value);
}

/// What seldom changes may be written in each turn, which does nothing then.
TEST(StoredData, ATaskThatWearsTheFlashIsTold) {
    const QString seconds = u"ANBBB B0, [1 SEG.], BIT + ADBFKF BIT, G, 1, G; "_s;
    const QString edge = u"FLBBB %1, B1, BIT + LLBM BIT, [RUTINA_BACKUP]"_s;
    const QString serves = u"LLBM TRUE, I2CDEVICE; "_s;
    const QString minutes = u"RTBFKB [1 SEG.], COPIA, 60, BIT + ADBFKF BIT, G, 1, G; "_s;
    for (const auto &[blocks, wears] :
         {std::pair(u"LLBM TRUE, [RUTINA_BACKUP]"_s, true),
          {u"LLBM B0, [RUTINA_BACKUP]"_s, false},
          {u"JPBA B0; LLBM TRUE, [RUTINA_BACKUP]; LPAA"_s, false},
          {u"WRFKM F, 1, MEMORIA"_s, true},
          {u"WRBFKM B0, F, 1, MEMORIA"_s, false},
          {u"WRFKm F, 1, W"_s, false},
          {u"WRFKM G, 1, MEMORIA"_s, false},
          {u"WRFKM G, 1, MEMORIA; WRFKM T, 1, MEMORIA"_s, true},
          {u"CLKM 1, MEMORIA; WRFKM G, 1, MEMORIA"_s, true},
          {u"CLBKM B0, 1, MEMORIA; WRFKM G, 1, MEMORIA"_s, false},
          {u"LLBM [1 SEG.], [RUTINA_BACKUP]"_s, true},
          {u"LLBM [PULSO_0.8SEG], [RUTINA_BACKUP]"_s, true},
          {u"LLCM [PULSO_0.8SEG], [RUTINA_BACKUP]"_s, true},
          {u"LLBM [TICK_0.8SEG], [RUTINA_BACKUP]"_s, true},
          {u"MBBB [PULSO_0.8SEG], B1; LLBM B1, [RUTINA_BACKUP]"_s, true},
          {edge.arg(u"[PULSO_0.8SEG]"_s), true},
          {edge.arg(u"B0"_s), false},
          {u"JPBA [PULSO_0.8SEG]; LLBM TRUE, [RUTINA_BACKUP]; LPAA"_s, true},
          {u"WRBFKM [1 SEG.], G, 1, MEMORIA"_s, false},
          {seconds + u"WRBFKM [1 SEG.], G, 1, MEMORIA"_s, true},
          {seconds + u"WRFKM G, 1, MEMORIA"_s, true},
          {minutes + u"WRFKM G, 1, MEMORIA"_s, false},
          {seconds + u"WRBFKM B0, G, 1, MEMORIA"_s, false},
          {serves + u"JPBA [1 SEG.]; WRWKKM F, 1, [EEPROM_24XX], LUGAR; LPAA"_s, true},
          {serves + u"JPBA [1 SEG.]; WRWKKM F, 1, [RTC_DSXX], LUGAR; LPAA"_s, false}}) {
        HmiProgram program(
            u"11,42=1 3,56=256 0,49=MEMORIA 0,50=1: 5,42=1 0,39=F 1,39=1 2,39=255 "
            "2,40=0 3,39=255 3,40=0 1,49=LUGAR 1,50=(0010): 4,61=A2 4,62=A3 5,61=B1 5,62=B1 7,62=0"_s);
        program.draw(blocks);
        ASSERT_EQ(program.build(), u"Compilacion Exitosa") << blocks;
        EXPECT_EQ(!findWornFlash(program.bench.workbench.build).isEmpty(), wears) << blocks;
    }
}

/// It is saved anew until the state goes on, which does not wait for that when a time has to pass.
TEST(StoredData, AStateThatOutlastsItsSaveIsTold) {
    for (const auto &[change, wears] :
         {std::pair(u"CEBMM B1, [MOTOR], E1"_s, false),
          {u"NDBKTFB B1, 1, 1/10 SEG., G, BIT + CEBMM BIT, [MOTOR], E1"_s, true},
          {u"SDBKTFB [INICIO_MOTOR], 5, 1/10 SEG., G, BIT + CEBMM BIT, [MOTOR], E1"_s, true}}) {
        HmiProgram program(u"4,61=A2 4,62=A3 5,61=B1 5,62=B1 7,62=0"_s);
        program.set({{sequenceNameCell(0), u"MOTOR"_s}});
        for (const int number : {0, 1})
            program.sistema.Interface(number, 0, u"E%1"_s.arg(number));
        program.draw(u"LLBM TRUE, I2CDEVICE"_s);
        program.add(segment::normalTasks, {runSequence(u"MOTOR"_s)});
        program.draw(u"WRWKKM F, 1, [EEPROM_24XX], 6; "_s + change, segment::firstState(0));
        ASSERT_EQ(program.build(), u"Compilacion Exitosa") << change;
        EXPECT_EQ(!findWornFlash(program.bench.workbench.build).isEmpty(), wears) << change;
    }
}
