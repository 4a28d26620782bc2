#include "ahc08/output.h"
#include "libraries/services/service_program.h"
#include "model/configuration/chip_timers.h"
#include "model/program/segments.h"
#include "platform/codepage.h"

#include <gtest/gtest.h>

// What the chip library puts around the scan groups.

TEST(ProgramFrame, StartsTheChipInOrder) {
    ChipProgram program;
    program.set({{{group::outputPorts, row::fastGroup}, u"A"_s},
                 {{0, row::outputs}, u"RELE"_s},
                 {{1, row::outputs}, u"LUZ"_s},
                 {{0, row::pinNatures}, u"4 SALIDA"_s},
                 {{3, row::pinNatures}, u"1 ENTRA PULL"_s},
                 {cell::startDelay, u"20"_s}});
    program.variable(u"PASOS"_s);
    program.add(segment::initialization, appendStep(u"PASOS"_s, 0));
    program.add(segment::preconfiguration, appendStep(u"PASOS"_s, 1)
                                               << copyBit(u"[ARRANQUE]"_s, u"RELE"_s));
    program.add(segment::postconfiguration, appendStep(u"PASOS"_s, 2));
    program.add(segment::coldStart, appendStep(u"PASOS"_s, 3));

    TestChip chip = program.chip();
    chip.runTo(u"RETARDO_"_s);
    EXPECT_EQ(chip.busFrequency(), 2'457'600);
    const gp32::ChipTime locked = chip.now();
    chip.runTo(u"LAZO_"_s);
    EXPECT_NEAR(gp32::inSeconds(chip.now() - locked), 0.022, 0.002); // with the clearing of RAM
    EXPECT_EQ(chip.registers().sp, 0x23F);
    EXPECT_EQ(chip.pin("A0").drive(), gp32::Drive::High);
    EXPECT_EQ(chip.pin("A1").drive(), gp32::Drive::Low);
    EXPECT_EQ(chip.pin("A3").drive(), gp32::Drive::PullUp);
    EXPECT_EQ(chip.byte(u"DAT00_"_s), 0b01'10'11'00);
    // The flag is for the first turn of the tasks.
    chip.runTo(u"CICLON_"_s);
    EXPECT_TRUE(chip.byte(u"FLAG0_"_s) & 0x40);
    chip.runTo(u"CICLON_"_s);
    EXPECT_FALSE(chip.byte(u"FLAG0_"_s) & 0x40);
}

/// A slow task comes many turns later, and finds the flag all the same, once.
TEST(ProgramFrame, TellsEachTaskOfTheStart) {
    ChipProgram program;
    program.set({{{group::frequency, row::slowGroup}, u"10"_s},
                 {{0, row::slowTasks}, u"PRIMERA"_s},
                 {{1, row::slowTasks}, u"SEGUNDA"_s}});
    const int tasks[] = {segment::normalTasks, segment::slowTasks, segment::slowTasks + 1};
    for (const int task : tasks) {
        const QString name = u"VECES%1"_s.arg(task);
        program.variable(name);
        program.add(task, {countWhile(u"[ARRANQUE]"_s, name)});
    }
    TestChip chip = program.chip();
    chip.run(1s);
    EXPECT_EQ(chip.bytes(u"DAT00_"_s, std::size(tasks)), QByteArray(std::size(tasks), 1));
}

/// At the pace of the crystal alone it would take most of a second to clear the memory.
TEST(ProgramFrame, HasItsClockAndPullUpsBeforeItClearsMemory) {
    ChipProgram program;
    program.set({{{3, row::pinNatures}, u"1 ENTRA PULL"_s}});
    Simulator simulator = program.start();
    const int afterReset = simulator.byte(u"PCTL_"_s);
    for (int step = 0; step < 10 && simulator.byte(u"PCTL_"_s) == afterReset; ++step)
        simulator.run(1);
    EXPECT_EQ(simulator.byte(u"PCTL_"_s), 0); // a PLL that is on ignores its new range
    simulator.runTo(u"LIMPIA_"_s);
    constexpr int on = 0x20, selected = 0x10, range = 1;
    EXPECT_EQ(simulator.byte(u"PCTL_"_s), on | selected | range);
    EXPECT_EQ(simulator.byte(u"PUEA_"_s), 8);
}

/// Someone named an output on the pin of an erased button, whose pull-up is still there.
TEST(ProgramFrame, SwitchesNoOutputOnBeforeItIsOne) {
    ChipProgram program;
    program.set({{{group::outputPorts, row::fastGroup}, u"A"_s}, {cell::startDelay, u"20"_s}});
    const QString asItIs = u"0"_s, negated = u"1"_s, atOne = u"4"_s, negatedAtOne = u"5"_s;
    const struct {
        const char *name;
        QString code;
        gp32::Drive waiting, working;
    } outputs[] = {{"A0", asItIs, gp32::Drive::Open, gp32::Drive::Low},
                   {"A1", negated, gp32::Drive::PullUp, gp32::Drive::High},
                   {"A2", atOne, gp32::Drive::PullUp, gp32::Drive::High},
                   {"A3", negatedAtOne, gp32::Drive::Open, gp32::Drive::Low}};
    for (int pin = 0; pin < int(std::size(outputs)); ++pin)
        program.set({{{pin, row::outputs}, u"RELE%1"_s.arg(pin)},
                     {{pin, row::pinNatures}, u"3 E / S PULL"_s},
                     {{pin, row::pinCodes}, outputs[pin].code}});
    TestChip chip = program.chip();
    chip.runTo(u"ESPERADO_"_s);
    for (const auto &output : outputs)
        EXPECT_EQ(chip.pin(output.name).drive(), output.waiting) << output.name;
    chip.runTo(u"LAZO_"_s);
    for (const auto &output : outputs)
        EXPECT_EQ(chip.pin(output.name).drive(), output.working) << output.name;
    EXPECT_EQ(chip.byte(u"PUEA_"_s), 15);
}

TEST(ProgramFrame, NeedsNoPllWhenTheOscillatorIsFast) {
    for (const QString &crystal : {u"9830400"_s, u"3579545"_s}) {
        ChipProgram program;
        program.set({{cell::crystal, crystal}, {cell::oscillator, crystal}});
        EXPECT_EQ(program.run().byte(u"PCTL_"_s), 0x20) << crystal;
    }
}

/// It counts the clock's cycles, and the start takes some of them.
TEST(ProgramFrame, ServesTheShortWatchdogBeforeTheFirstPeriodEnds) {
    const Settings delay{{cell::startDelay, u"20"_s}};
    const Settings converter{{{group::converter, row::normalGroup}, u"1"_s},
                             {{0, row::converter}, u"LECTURA"_s},
                             {{1, row::converter}, u"4"_s},
                             {{1, row::converter + 1}, u"0 NO_SIGNADO DE 8 BITS"_s},
                             {{2, row::converter}, u"200"_s},
                             {{2, row::converter + 1}, u"50"_s},
                             {{3, row::converter}, u"100"_s},
                             {{3, row::converter + 1}, u"0"_s}};
    for (const Settings &start : {Settings(), delay, converter})
        for (const auto &[crystal, isServed] :
             {std::pair(u"7000000"_s, true), {u"8000000"_s, false}}) {
            ChipProgram program;
            program.variable(u"LECTURA"_s);
            program.set(start
                        + Settings{{cell::crystal, crystal},
                                   {cell::oscillator, crystal},
                                   {cell::sampler, u"4 TIM1=VARIABLE=>TIMVARH_"_s},
                                   {cell::configRegister1, u"10000000"_s}});
            if (isServed)
                program.chip().run(100ms);
            else
                EXPECT_TRUE(program.build().contains(u"PERRO GUARDIAN"_s));
        }
}

TEST(ProgramFrame, TheWatchdogWaitsForWhateverPacesTheTasks) {
    const auto timeBase = [](const QString &hertz) {
        return Settings{{cell::sampler, u"11 MODULO TBM =>"_s},
                        {timerCell(timer::timeBase, 1), hertz},
                        {cell::configRegister1, u"10000000"_s}};
    };
    const auto busDelay = [](const QString &cycles) {
        return Settings{{cell::sampler, u"9 RETARDO BUS=>"_s + cycles},
                        {cell::crystal, u"8000000"_s},
                        {cell::oscillator, u"8000000"_s},
                        {cell::configRegister1, u"00000000"_s}};
    };
    for (const Settings &served : {timeBase(u"16"_s), busDelay(u"50000"_s)}) {
        ChipProgram program;
        program.set(served);
        program.chip().run(1s);
    }
    for (const Settings &late : {timeBase(u"4"_s), busDelay(u"150000"_s)}) {
        ChipProgram program;
        program.set(late);
        EXPECT_TRUE(program.build().contains(u"PERRO GUARDIAN"_s));
    }
}

TEST(ProgramFrame, CallsRoutinesModulesAndTheUsersAssembly) {
    ChipProgram program;
    program.set(
        {{{group::routines, row::normalGroup}, u"CONTAR"_s}, {{0, row::modules}, u"ANN:SUMAR"_s}});
    program.variable(u"CUENTA"_s);
    program.variable(u"SUMA"_s);
    program.variable(u"MIA"_s);
    program.programa.Rutinas = u"'"_s + QString(100, u'*')
                               + u"\r\nMIRUTINA:\t\t\r\n\t\tINC\t[<:MIA>]\r\n\t\tRTS\r\n'"_s
                               + QString(100, u'*');
    program.add(segment::fastTask(0), {call(u"CONTAR"_s), call(u"SUMAR"_s), call(u"MIRUTINA"_s)});
    program.add(segment::routines + 10, {increment(u"CUENTA"_s)});
    program.add(segment::module(0), {increment(u"SUMA"_s)});
    Simulator simulator = program.run();
    simulator.runTo(u"LAZO_"_s);
    simulator.runTo(u"LAZO_"_s);
    for (const QString &label : {u"DAT00_"_s, u"DAT01_"_s, u"DAT02_"_s})
        EXPECT_EQ(simulator.byte(label), 2) << label;
}

TEST(ProgramFrame, TheUsersAssemblyReadsTheFreeCellsOfTheSpecialPage) {
    ChipProgram program;
    program.variable(u"MIA"_s);
    program.set({{{8, row::special}, u"77"_s}, {{8, row::special + 1}, u"MIA"_s}});
    program.programa.Rutinas =
        u"'"_s + QString(100, u'*')
        + u"\r\nMIRUTINA:\r\n\t\tLDA\t#[<$0861>]\r\n\t\tSTA\t[<@0862>]\r\n\t\tRTS\r\n"_s;
    program.add(segment::fastTask(0), {call(u"MIRUTINA"_s)});
    Simulator simulator = program.run();
    simulator.runTo(u"LAZO_"_s);
    EXPECT_EQ(simulator.byte(u"DAT00_"_s), 77);
}

TEST(ProgramFrame, LetsInterruptsComeAnywhere) {
    const struct {
        int cell, vector;
        QString source; ///< register of the timer, whose highest bit asks for the interrupt
    } cases[] = {{2, 0xFFFA, {}},
                 {5, 0xFFF4, u"T1SC1_"_s},
                 {6, 0xFFF2, u"T1SC_"_s},
                 {9, 0xFFEC, u"T2SC_"_s},
                 {17, 0xFFDC, {}}};
    for (const auto &[cell, vector, source] : cases) {
        ChipProgram program;
        program.set({{{cell, row::interruptVectors}, u"ATENDER"_s},
                     {{group::routines, row::fastGroup}, u"ATENDER"_s},
                     {{timer::frequency, row::timers}, u"1"_s},
                     {{timer::use1, row::timers}, u"2"_s},
                     {{timer::frequency, row::timers + 1}, u"1"_s},
                     {{timer::timeBase, row::timers}, u"1"_s}});
        program.variable(u"VECES"_s);
        program.add(segment::routines,
                    {countWhile(u"[BITTMPA]"_s, u"VECES"_s), increment(u"[REGTMP0]"_s),
                     increment(u"[REG_D_INTERNO]"_s), copyBit(u"[BITTMPB]"_s, u"[BITTMPA]"_s)});

        Simulator simulator = program.run();
        constexpr int masked = 8;
        EXPECT_FALSE(simulator.flags & masked);
        simulator.run(7);
        simulator.write(u"FLAG0_"_s, {2, 0xFF});
        simulator.write(u"ACUM0_"_s, {1, 2, 3, 4, 5, 6, 7, 8});
        const Simulator before = simulator;
        if (!source.isEmpty())
            simulator.write(source, {0x80});
        interrupt(simulator, vector);
        simulator.runTo(before.pc);

        EXPECT_EQ(simulator.byte(u"DAT00_"_s), 1);
        EXPECT_TRUE(source.isEmpty() || simulator.byte(source) == 0);
        EXPECT_EQ(simulator.word(u"FLAG0_"_s), 0x2FF);
        for (int i = 0; i < 8; ++i)
            EXPECT_EQ(simulator.byte(simulator.address(u"ACUM0_"_s) + i), i + 1);
        EXPECT_EQ(std::tie(simulator.a, simulator.h, simulator.x, simulator.sp, simulator.flags),
                  std::tie(before.a, before.h, before.x, before.sp, before.flags));
    }
}

TEST(ProgramFrame, RepeatsFastTasksOfATimer) {
    constexpr int firstChannel = 249; // among the options
    ChipProgram program;
    program.set({{{4, row::interruptVectors}, u"RAPIDO"_s},
                 {{group::routines, row::fastGroup}, u"RAPIDO"_s},
                 {{timer::frequency, row::timers}, u"1"_s},
                 {{timer::prescaler, row::timers}, u"8"_s},
                 {{19, row::timers}, u"0"_s},
                 {{20, row::timers}, u"2"_s}});
    program.sistema.Params(firstChannel, u"04:0080:000100:003072"_s);
    program.variable(u"VECES"_s);
    program.add(segment::routines, {increment(u"VECES"_s)});
    program.set({{{timer::frequency, row::timers + 1}, u"SYS"_s}});
    TestChip chip = program.chip();
    for (int time = 1; time <= 3; ++time) {
        chip.runTo(u"FININT_"_s);
        EXPECT_EQ(chip.byte(u"DAT00_"_s), time);
        EXPECT_EQ(chip.word(u"T1CH0H_"_s), (time + 1) * 100);
        EXPECT_EQ(chip.byte(u"T1SC0_"_s), 0x50);
    }
}

TEST(ProgramFrame, SendsTracedVariablesBitByBit) {
    ChipProgram program;
    program.variable(u"UNA"_s);
    program.variable(u"DOS"_s, 2);
    program.variable(u"TRES"_s);
    program.set({{{group::tracing, row::fastGroup}, u"1"_s},
                 {{group::outputPorts, row::normalGroup}, u"B"_s},
                 {{9, row::outputs}, u"LUZ"_s},
                 {cell::tracePin, u"B3"_s},
                 {cell::firstTraced, u"DOS"_s},
                 {cell::lastTraced, u"TRES"_s}});
    Simulator simulator = program.run();
    simulator.write(u"DAT01_"_s, {0x12, 0x80, 0xFF});
    QString line;
    for (int turn = 0; turn < 46; ++turn) {
        simulator.runTo(u"LAZO_"_s);
        line += simulator.byte(u"PORTB_"_s) & 8 ? u'1' : u'0';
    }
    const QString frame = u"0010010001"
                          "0000000011"
                          "0111111111"_s
                          + QString(12, u'1');
    EXPECT_EQ(line, frame + u"0010"_s);
}

TEST(ProgramFrame, KeepsTablesAndVectors) {
    ChipProgram program;
    program.set({{{0, row::romTables}, u"CURVA"_s},
                 {{1, row::romTables}, u"10"_s},
                 {{2, row::romTables}, u"200"_s},
                 {{34, row::romTables}, u"8 Bits"_s},
                 {{0, row::romTables + 1}, u"LARGA"_s},
                 {{1, row::romTables + 1}, u"1000"_s},
                 {{0, row::flashVectors}, u"FIJOS"_s},
                 {{0, row::flashVectors + 1}, u"3:\\01\\02"_s},
                 {{0, row::ramVectors}, u"BUFFER"_s},
                 {{0, row::ramVectors + 1}, u"200"_s},
                 {{1, row::ramVectors}, u"OTRO"_s},
                 {{1, row::ramVectors + 1}, u"10"_s}});
    Simulator simulator = program.start();
    EXPECT_EQ(simulator.word(u"TABLA01_"_s), 0x0AC8);
    EXPECT_EQ(simulator.word(u"TABLA02_"_s), 1000);
    EXPECT_EQ(simulator.word(u"DATME00_"_s), 0x0102);
    EXPECT_EQ(simulator.byte(simulator.address(u"DATME00_"_s) + 2), 0xFF);
    EXPECT_EQ(simulator.address(u"BUF01_"_s) - simulator.address(u"BUF00_"_s), 200);
    constexpr int ofPll = 0xFFF8; // a part of the monitor's password
    for (int vector = 0xFFDC; vector < 0xFFFE; vector += 2)
        EXPECT_EQ(simulator.word(vector),
                  vector == ofPll ? program.sistema[cell::encryptedVector].mid(1).toInt(nullptr, 16)
                                  : simulator.address(u"NOTINT_"_s));
    EXPECT_EQ(simulator.word(0xFFFE), 0x8000);
}

TEST(ProgramFrame, RefusesWhatItCannotServe) {
    const struct {
        Settings settings;
        QString about;
    } cases[] = {
        {{{{group::keypad, row::normalGroup}, u"1"_s}}, u"TECLADO"_s},
        {{{{group::display, row::normalGroup}, u"1"_s},
          {cell::firstDisplayFormat, u"##"_s},
          {{0, row::display}, u"16"_s}},
         u"DISPLAY"_s},
        {{{{timer::frequency, row::timers + 1}, u"10"_s}}, u"FRECUENCIA BASE"_s},
        {{{cell::sampler, u"1 SOBREFLUJO TIM"_s},
          {{6, row::interruptVectors}, u"ATENDER"_s},
          {routineName(0), u"ATENDER"_s}},
         u"SOBREFLUJO"_s},
        {{{cell::sampler, u"3 COMPARA TIM2=>1=>1"_s},
          {{timer::frequency, row::timers + 1}, u"50"_s}},
         u"OTRA FRECUENCIA"_s},
        {{{cell::sampler, u"11 MODULO TBM =>1024"_s}}, u"FRECUENCIA DEL MODULO TBM"_s},
        {{{cell::sampler, u"11 MODULO TBM =>1024"_s},
          {{timer::timeBase, row::timers}, u"1024"_s},
          {{17, row::interruptVectors}, u"ATENDER"_s},
          {routineName(0), u"ATENDER"_s}},
         u"RUTINA DE INTERRUPCION"_s},
        {{{cell::sampler, u"1 SOBREFLUJO TIM"_s},
          {cell::configRegister1, u"10000000"_s},
          {cell::crystal, u"9830400"_s}},
         u"GUARDIAN"_s},
    };
    for (const auto &[settings, about] : cases) {
        ChipProgram program;
        program.set(settings);
        const QString result = program.build();
        EXPECT_TRUE(result.startsWith(u"ERROR: ") && result.contains(about))
            << about << ": " << result;
    }
}

/// Variables outlive a reset as long as they had supply.
TEST(ProgramFrame, KeepsVariablesThroughAReset) {
    constexpr int powerOn = 0x80, lowVoltage = 0x02, pin = 0x40;
    const struct {
        QString detection;
        int cause; ///< of the second start
        bool marksLost, cold;
    } cases[] = {{{}, pin, false, true},
                 {u"8"_s, pin, false, false},
                 {u"8"_s, pin, true, true},
                 {u"8"_s, powerOn, false, false},
                 {u"8P"_s, powerOn, false, true},
                 {u"8P"_s, pin, false, false},
                 {u"8LP"_s, lowVoltage, false, true},
                 {u"P"_s, pin, false, false},
                 {u"L"_s, lowVoltage, false, true},
                 {u"L"_s, powerOn, false, true}};
    for (const auto &[detection, cause, marksLost, cold] : cases) {
        ChipProgram program;
        program.set({{cell::integrityBytes, detection}});
        program.variable(u"VALOR"_s);
        program.variable(u"FRIOS"_s);
        program.add(segment::coldStart, {countWhile(u"[ARRAN_FRIO]"_s, u"FRIOS"_s)});
        Simulator simulator = program.start();
        simulator.write(u"RESETS_"_s, {powerOn});
        simulator.runTo(u"LAZO_"_s);
        EXPECT_EQ(simulator.word(u"DAT00_"_s), 1) << detection;
        simulator.write(u"DAT00_"_s, {77, 5});
        if (marksLost)
            simulator.write(simulator.address(u"INTEGRAS_"_s) + 3, {0});

        simulator.write(u"RESETS_"_s, {cause});
        simulator.pc = simulator.address(u"INICIO_"_s);
        simulator.runTo(u"LAZO_"_s);
        EXPECT_EQ(simulator.sp, 0x23F);
        EXPECT_EQ(simulator.byte(u"DAT00_"_s), cold ? 0 : 77) << detection << " after " << cause;
        EXPECT_EQ(simulator.byte(u"DAT01_"_s), cold ? 1 : 5);
        EXPECT_EQ(bool(simulator.byte(u"FLAG0_"_s) & 0x80), cold);
    }
}

TEST(ProgramFrame, ReachesVariablesBeyondTheDirectPage) {
    ChipProgram program;
    program.set({{cell::unifiedMemory, u"1"_s}});
    program.variable(u"LARGA"_s, 200);
    program.variable(u"LEJOS"_s);
    program.add(segment::fastTask(0),
                {increment(u"LEJOS"_s), countWhile(u"[1/100 SEG.]"_s, u"LEJOS"_s)});
    Simulator simulator = program.run();
    EXPECT_GT(simulator.address(u"DAT01_"_s), 0xFF);
    simulator.runTo(u"LAZO_"_s);
    simulator.runTo(u"LAZO_"_s);
    EXPECT_EQ(simulator.byte(u"DAT01_"_s), 3);
}

TEST(ProgramFrame, IsSmallWhenAProgramIsNew) {
    ChipProgram program;
    TestChip chip = program.chip();
    constexpr int turns = 10; // of the fast group, in one of the normal
    constexpr int wait = 17;  // bytes that wait for the timer
    qint64 longest = 0, all = 0;
    for (int turn = 0; turn < turns; ++turn) {
        chip.runTo(chip.address(u"LAZO_"_s) + wait);
        const qint64 before = chip.cycles();
        chip.runTo(u"LAZO_"_s);
        longest = std::max(longest, chip.cycles() - before);
        all += chip.cycles() - before;
    }
    // Of 512 bytes of memory, 32 kilobytes of flash and 2458 cycles in a turn.
    EXPECT_LE(chip.address(u"FINRAM_"_s) - chip.address(u"INIRAM_"_s), 5);
    EXPECT_LE(chip.address(u"FINROM_"_s) - chip.address(u"INICIO_"_s), 121);
    EXPECT_LE(longest, 60);
    EXPECT_LE(all / turns, 46);
}

TEST(ProgramFrame, SaysWhenMemoryIsFull) {
    ChipProgram program;
    program.set({{{0, row::ramVectors}, u"BUFFER"_s}, {{0, row::ramVectors + 1}, u"447"_s}});
    EXPECT_EQ(program.build(), u"Compilacion Exitosa");
    const std::string source = toCodePage(program.compiler.code()).toStdString();
    EXPECT_THAT(ahc08::problemReport(ahc08::assemble(source)),
                testing::HasSubstr("Las variables no caben en la memoria RAM"));
}
