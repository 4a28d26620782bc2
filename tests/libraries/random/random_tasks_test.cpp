#include "build/resources/chip_defaults.h"
#include "build/resources/ports.h"
#include "build/resources/state_machines.h"
#include "libraries/random/random_firmware.h"
#include "model/program/segments.h"

#include <iostream>

// Random tasks of all groups run in a whole program, with the chip's own template. They share their
// variables, their routine and two sequences; each runs alone, and has to do what its blocks say.

namespace {

class RandomTasks : public RandomFirmware {
protected:
    RandomTasks() {
        Sistema61 &sistema = firmware.sistema;
        EXPECT_TRUE(firmware.bench.workbench.libraries.loadChip(u"ZVP32SYS"_s));
        sistema.set(cell::sampler, u"4 TIM1=VARIABLE=>TIMVARH_"_s);
        sistema.Interfaz(group::frequency, row::normalGroup, u"250"_s);
        sistema.Interfaz(group::frequency, row::slowGroup, u"62"_s);
        sistema.Interfaz(group::timing, row::normalGroup, u"2 PULSOS DESDE CADA 1/10 SEG."_s);
        const QString unified = sistema[cell::unifiedMemory];
        Leepordefecto(firmware.bench.workbench.build);
        sistema.set(cell::unifiedMemory, unified);
        sistema.set(cell::secondClockPeriod, u"5"_s); // slower than the slow group
        sistema.set(cell::firstFastTask, u"PRIMERA"_s);
        sistema.set(cell::firstLateFastTask, u"ULTIMA"_s);
        sistema.Interfaz(0, row::normalTasks, u"NORMAL"_s);
        sistema.Interfaz(1, row::normalTasks, u"OTRA"_s);
        sistema.Interfaz(0, row::slowTasks, u"LENTA"_s);
        sistema.set(cell::filteredNormalPorts, u"D"_s);
        for (const auto &[group, letter] : groups) {
            sistema.Interfaz(group::inputPorts, group, u"D"_s);
            for (const QString &name : {u"NIVEL"_s, u"SUBE"_s, u"BAJA"_s})
                inputs += name + u'_' + letter;
        }
        sistema.Interfaz(group::outputPorts, row::normalGroup, u"B"_s);
        for (int pin = 0; pin < Port::mostPins; ++pin)
            if (sistema.Puertos(pin).endsWith(u"B0")) {
                sistema.Interfaz(pin, row::outputs, meaning::lampName);
                sistema.Interfaz(pin, row::pinNatures, u"4 SALIDA"_s);
                lampPin = pin;
            } else if (sistema.Puertos(pin).endsWith(u"D0")) {
                sistema.Interfaz(pin, row::inputLevels, u"NIVEL"_s);
                sistema.Interfaz(pin, row::inputRises, u"SUBE"_s);
                sistema.Interfaz(pin, row::inputFalls, u"BAJA"_s);
                sistema.Interfaz(pin, row::pinNatures, u"1 ENTRA PULL"_s);
                inputPin = pin;
            }
        for (int i = 0; i < meaning::tableLength; ++i)
            sistema.Interfaz(user_table::firstValue + i, row::romTables, QString::number(80 * i));
        sistema.Interfaz(user_table::width, row::romTables, u"8 Bits"_s);
        constexpr int secondRoutine = 14;
        sistema.Interfaz(secondRoutine, row::fastGroup, u"SIN_USO"_s);
        sistema.Interfaz(secondRoutine + 1, row::fastGroup, u"TESTIGO"_s);
    }

    static constexpr int tasks[] = {segment::fastTask(0), segment::normalTasks,
                                    segment::normalTasks + 1, segment::slowTasks,
                                    segment::fastTask(16)};

    static constexpr std::pair<int, QChar> groups[] = {
        {row::fastGroup, u'R'}, {row::normalGroup, u'N'}, {row::slowGroup, u'L'}};
    static constexpr int firstTasks[] = {segment::fastTask(0), segment::normalTasks,
                                         segment::slowTasks};
    QStringList inputs; ///< level and edges of the pin D0, as each group has read it
    int lampPin = 0, inputPin = 0;
    bool lampIsNegated = false, inputIsNegated = false;

    /// The two sequences may be the parts of one, as those are of more than 32 states.
    QStringList nameSequences(meaning::Program &program, bool linked) {
        program.isLinked = linked;
        const QStringList names = linked ? QStringList{u"PROCESO_SEC_1"_s, u"PROCESO_SEC_2"_s}
                                         : QStringList{u"PROCESO"_s, u"CICLO"_s};
        for (int sequence = 0; sequence < names.size(); ++sequence)
            firmware.sistema.Interfaz(group::sequences + sequence, row::fastGroup, names[sequence]);
        return names;
    }

    void negatePins(RandomDrawing &random) {
        lampIsNegated = random.number(1);
        inputIsNegated = random.number(1);
        firmware.sistema.Interfaz(lampPin, row::pinCodes,
                                  QString::number(lampIsNegated ? NegatesOutput : 0));
        firmware.sistema.Interfaz(inputPin, row::pinCodes,
                                  QString::number(inputIsNegated ? NegatesInput : 0));
    }

    meaning::Program program(RandomDrawing &random) {
        negatePins(random);
        meaning::Program program = random.program();
        program.module = random.module();
        for (const int segment : tasks) {
            Drawing &task = segment == tasks[0] ? program.task : program.others[segment];
            if (segment != tasks[0])
                task = random.furtherTask();
            // Does nothing; its end is the place where the task begins or ends.
            const DrawnBlock mark{u"MVFF"_s, {u"F1"_s, u"F1"_s}};
            task.prepend(mark);
            task.append(mark);
        }
        const QStringList sequences =
            nameSequences(program, program.forms[0] == program.forms[1] && random.number(1));
        if (program.isLinked) // by its first part alone
            program.task.removeIf([](const DrawnBlock &block) {
                return block.code == u"SEMA" && block.operands[0] == u"[CICLO]";
            });
        for (const auto &[segment, blocks] : meaning::partsOf(program)) {
            random.connect(*blocks, inputs);
            for (DrawnBlock &block : *blocks)
                block.operands.replaceInStrings(u"1,CLOCK_"_s, u"2,CLOCK_"_s)
                    .replaceInStrings(u"B8"_s, meaning::lampName)
                    .replaceInStrings(u"PROCESO]"_s, sequences[0] + u']')
                    .replaceInStrings(u"CICLO]"_s, sequences[1] + u']');
        }
        // Nobody calls this one. It keeps the variables that the interpreter looks at.
        program.others[segment::routines + 2] =
            drawingOf(u"MVFF [REG_A_INTERNO], F1; MVFF [REGTMP0], F1; MVFF [CONTLOC0], F1; "
                      "MBBB [SOBREFLUJO], B1; NDBKTFB B1, 1, 2,CLOCK_, F1, B1"_s);
        return program;
    }

    struct Task {
        int segment, end;
        Drawing blocks;
    };
    /// By the addresses where they start.
    QHash<int, Task> placedTasks(const meaning::Program &program, const RunningFirmware &running) {
        const auto endOf = [&](Programa61::SegmentField field, int segment) {
            const int row = firmware.programa.Mapa(field, segment);
            return running.address(u"LI%1_"_s.arg(10 * row + 9, 5, 10, QChar(u'0')));
        };
        QHash<int, Task> placed;
        for (const int segment : tasks)
            placed[endOf(Programa61::FirstRow, segment)] = {
                segment, endOf(Programa61::LastRow, segment),
                segment == tasks[0] ? program.task : program.others[segment]};
        return placed;
    }

    /// The byte and the bit that a pin has for the blocks.
    std::pair<int, int> placeOf(const RunningFirmware &running, const QString &name) {
        const QString place =
            Aliastoreal(firmware.bench.workbench.prepared.aliases, name).text; // "0,ENTND_"
        return {running.address(place.section(u',', 1)), place[0].digitValue()};
    }

    meaning::Machine machineAtStart(RunningFirmware &running, const meaning::Program &program,
                                    RandomDrawing &random) {
        meaning::Machine machine =
            filled(running, random, [&](const QString &name) { return running.address(name); });
        machine.stateValues = stateValues(running, program);
        for (const int sequence : {0, 1}) // its first state begins
            machine.sequences[std::size_t(sequence)].changed =
                hasStateFlags(program.forms[sequence]);
        const int lamps = placeOf(running, meaning::lampName).first;
        machine.addresses[meaning::lampName] = lamps;
        machine.memory[lamps] = running.chip.byte(lamps);
        return machine;
    }

    void readSystem(RunningFirmware &running, meaning::Machine &machine) {
        takeSystemVariables(running, machine);
        for (const QString &input : std::as_const(inputs)) {
            const auto [address, bit] = placeOf(running, input);
            machine.inputs[input] = running.chip.byte(address) >> bit & 1;
        }
        constexpr int secondClock = 4;
        machine.tick = running.chip.byte(u"CLOCK_"_s) & secondClock;
    }

    /// What a group has seen of the pins. The turns are those that began since one changed.
    struct Seen {
        bool level = true;
        int inputTurns = 0, lampTurns = 0;
    };
    /// A turn of the group begins. Levels count when they were read twice.
    void expectPins(TestChip &chip, const meaning::Machine &machine, QChar group,
                    Seen &seen) const {
        constexpr int enough = 3;
        const auto input = [&](const QString &name) { return machine.inputs[name + u'_' + group]; };
        const bool before = std::exchange(seen.level, input(u"NIVEL"_s));
        EXPECT_EQ(input(u"SUBE"_s), seen.level && !before) << group.toLatin1();
        EXPECT_EQ(input(u"BAJA"_s), before && !seen.level) << group.toLatin1();
        if (++seen.inputTurns >= enough) {
            EXPECT_EQ(seen.level, chip.pin("D0").level() != inputIsNegated) << group.toLatin1();
        }
        if (++seen.lampTurns >= enough && group == u'N') {
            const int lamps = machine.memory[machine.addresses[meaning::lampName]];
            EXPECT_EQ(chip.pin("B0").level() != lampIsNegated, lamps & 1) << "the lamp";
        }
    }

    void follow(meaning::Program program, RandomDrawing &random) {
        takeOutSwitchedOff(program);
        RunningFirmware running(TestChip::withProgram(firmware.code()));
        TestChip &chip = running.chip;
        const QHash<int, Task> placed = placedTasks(program, running);
        chip.pin("D0").set(!inputIsNegated);
        chip.runTo(u"LAZO_"_s);
        meaning::Machine machine = machineAtStart(running, program, random);
        std::array<Seen, std::size(groups)> seen;

        constexpr int runs = 200;
        for (int run = 0; run < runs && !HasFailure(); ++run) {
            ASSERT_TRUE(chip.runUntil([&] { return placed.contains(chip.registers().pc); },
                                      std::chrono::milliseconds(100)));
            const Task task = placed[chip.registers().pc];
            SCOPED_TRACE(u"run %1: "_s.arg(run) + ::textOf(task.blocks));
            readSystem(running, machine);
            for (std::size_t group = 0; group < std::size(groups); ++group)
                if (task.segment == firstTasks[group])
                    expectPins(chip, machine, groups[group].second, seen[group]);

            const int lamps = machine.memory[machine.addresses[meaning::lampName]];
            program.task = task.blocks;
            if (!interpret(program, machine))
                return;
            chip.runTo(task.end);
            expectSame(running, machine);

            const bool lampChanges = lamps != machine.memory[machine.addresses[meaning::lampName]];
            const bool inputChanges = random.number(0xF) == 5;
            if (inputChanges)
                chip.pin("D0").set(!chip.pin("D0").level());
            for (Seen &group : seen) {
                group.lampTurns *= !lampChanges;
                group.inputTurns *= !inputChanges;
            }
        }
    }
};

INSTANTIATE_TEST_SUITE_P(Variables, RandomTasks, bothKindsOfMemory(), nameOfMemory);

} // namespace

TEST_P(RandomTasks, ShareTheirVariables) {
    const auto [first, end] = seeds(4);
    for (int seed = first; seed < end && !HasFailure(); ++seed) {
        RandomDrawing random = randomOf(seed);
        meaning::Program drawn = program(random);
        SCOPED_TRACE(u"seed %1"_s.arg(seed));
        if (!build(drawn, random))
            return;
        SCOPED_TRACE(textOf(drawn));
        follow(drawn, random);
    }
    std::cout << refusals << " refused; " << undefined << " programs ended early\n";
}
