#include "build/resources/chip_defaults.h"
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
        constexpr int secondRoutine = 14;
        sistema.Interfaz(secondRoutine, row::fastGroup, u"SIN_USO"_s);
        sistema.Interfaz(secondRoutine + 1, row::fastGroup, u"TESTIGO"_s);
    }

    static constexpr int tasks[] = {segment::fastTask(0), segment::normalTasks,
                                    segment::normalTasks + 1, segment::slowTasks,
                                    segment::fastTask(16)};

    static meaning::Program program(RandomDrawing &random) {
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
        // Nobody calls this one. It keeps the variables that the interpreter looks at.
        program.others[segment::routines + 2] =
            drawingOf(u"MVFF [REG_A_INTERNO], F1; MVFF [REGTMP0], F1; MVFF [CONTLOC0], F1; "
                      "MBBB [SOBREFLUJO], B1; NDBKTFB B1, 1, 1,CLOCK_, F1, B1"_s);
        for (const auto &[segment, blocks] : meaning::partsOf(program))
            for (DrawnBlock &block : *blocks)
                block.operands.replaceInStrings(u"1,CLOCK_"_s, u"2,CLOCK_"_s);
        return program;
    }

    struct Task {
        int end;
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
                endOf(Programa61::LastRow, segment),
                segment == tasks[0] ? program.task : program.others[segment]};
        return placed;
    }

    void follow(meaning::Program program, RandomDrawing &random) {
        takeOutSwitchedOff(program);
        RunningFirmware running(TestChip::withProgram(firmware.code()));
        const QHash<int, Task> placed = placedTasks(program, running);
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
            machine.tick = running.chip.byte(u"CLOCK_"_s) & clock;
            program.task = task.blocks;
            if (!interpret(program, machine))
                return;
            running.chip.runTo(task.end);
            expectSame(running, machine);
        }
    }
};

INSTANTIATE_TEST_SUITE_P(Variables, RandomTasks, bothKindsOfMemory(), nameOfMemory);

} // namespace

TEST_P(RandomTasks, ShareTheirVariables) {
    const auto [first, end] = seeds(6);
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
