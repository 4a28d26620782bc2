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
        Leepordefecto(firmware.bench.workbench.build);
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
        for (int pin = 0; pin < Port::mostPins; ++pin)
            if (sistema.Puertos(pin).endsWith(u"D0")) {
                sistema.Interfaz(pin, row::inputLevels, u"NIVEL"_s);
                sistema.Interfaz(pin, row::inputRises, u"SUBE"_s);
                sistema.Interfaz(pin, row::inputFalls, u"BAJA"_s);
                sistema.Interfaz(pin, row::pinNatures, u"1 ENTRA PULL"_s);
            }
        constexpr int secondRoutine = 14;
        sistema.Interfaz(secondRoutine, row::fastGroup, u"SIN_USO"_s);
        sistema.Interfaz(secondRoutine + 1, row::fastGroup, u"TESTIGO"_s);
    }

    static constexpr int tasks[] = {segment::fastTask(0), segment::normalTasks,
                                    segment::normalTasks + 1, segment::slowTasks,
                                    segment::fastTask(16)};

    static constexpr std::pair<int, QChar> groups[] = {
        {row::fastGroup, u'R'}, {row::normalGroup, u'N'}, {row::slowGroup, u'L'}};
    QStringList inputs; ///< level and edges of the pin D0, as each group has read it

    meaning::Program program(RandomDrawing &random) const {
        meaning::Program program = random.program();
        for (const int segment : tasks) {
            Drawing &task = segment == tasks[0] ? program.task : program.others[segment];
            if (segment != tasks[0])
                task = random.furtherTask();
            // Does nothing; its end is the place where the task begins or ends.
            const DrawnBlock mark{u"MVFF"_s, {u"F1"_s, u"F1"_s}};
            task.prepend(mark);
            task.append(mark);
        }
        for (const auto &[segment, blocks] : meaning::partsOf(program)) {
            random.connect(*blocks, inputs);
            for (DrawnBlock &block : *blocks)
                block.operands.replaceInStrings(u"1,CLOCK_"_s, u"2,CLOCK_"_s);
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

    bool bitOf(const RunningFirmware &running, const QString &name) {
        const QString place =
            Aliastoreal(firmware.bench.workbench.prepared.aliases, name).text; // "0,ENTND_"
        return running.chip.byte(place.section(u',', 1)) >> place[0].digitValue() & 1;
    }

    /// What a group reads of the pin D0.
    struct Reading {
        bool level = true;
        int turns = 0; ///< that began since the pin changed
    };
    /// When a turn of the group begins.
    static void expectEdges(Reading &reading, bool pin, QChar group,
                            const QHash<QString, bool> &inputs) {
        SCOPED_TRACE(group.toLatin1());
        const bool before = std::exchange(reading.level, inputs[u"NIVEL_"_s + group]);
        EXPECT_EQ(inputs[u"SUBE_"_s + group], reading.level && !before);
        EXPECT_EQ(inputs[u"BAJA_"_s + group], before && !reading.level);
        constexpr int filtered = 3; // it counts when it was read twice
        if (++reading.turns >= filtered) {
            EXPECT_EQ(reading.level, pin);
        }
    }

    void follow(meaning::Program program, RandomDrawing &random) {
        takeOutSwitchedOff(program);
        RunningFirmware running(TestChip::withProgram(firmware.code()));
        const QHash<int, Task> placed = placedTasks(program, running);
        bool pin = true;
        Reading readings[std::size(groups)];
        running.chip.pin("D0").set(pin);
        running.chip.runTo(u"LAZO_"_s);
        meaning::Machine machine =
            filled(running, random, [&](const QString &name) { return running.address(name); });
        machine.stateValues = stateValues(running, program.forms);
        for (int sequence = 0; sequence < program.forms.size();
             ++sequence) // the first state begins
            machine.sequences[std::size_t(sequence)].changed =
                hasStateFlags(program.forms[sequence]);

        constexpr int turns = 200, clock = 4; ///< 2,CLOCK_
        for (int turn = 0; turn < turns && !HasFailure(); ++turn) {
            const int &place = running.chip.registers().pc;
            ASSERT_TRUE(running.chip.runUntil([&] { return placed.contains(place); },
                                              std::chrono::milliseconds(100)));
            const Task task = placed[place];
            SCOPED_TRACE(u"turn %1: "_s.arg(turn) + ::textOf(task.blocks));
            takeSystemVariables(running, machine);
            for (const QString &input : std::as_const(inputs))
                machine.inputs[input] = bitOf(running, input);
            machine.tick = running.chip.byte(u"CLOCK_"_s) & clock;
            const qsizetype group = QList<int>{tasks[0], tasks[1], tasks[3]}.indexOf(task.segment);
            if (group >= 0)
                expectEdges(readings[group], pin, groups[group].second, machine.inputs);
            program.task = task.blocks;
            if (!interpret(program, machine))
                return;
            running.chip.runTo(task.end);
            expectSame(running, machine);
            if (random.number(0xF) == 5) {
                pin = !pin;
                running.chip.pin("D0").set(pin);
                for (Reading &reading : readings)
                    reading.turns = 0;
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
