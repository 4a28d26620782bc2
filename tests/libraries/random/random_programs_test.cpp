#include "libraries/random/random_firmware.h"

#include <gmock/gmock.h>
#include <iostream>

// Programs that nobody has thought of do on the chip what an interpreter makes of their blocks.
// Every second one is interrupted at any moment by other blocks, which have variables of their own.

namespace {

constexpr int scans = 8;

class RandomPrograms : public RandomFirmware {
protected:
    /// Runs the task once while interrupts come.
    bool scanDisturbed(RunningFirmware &running, const meaning::Program &interrupt,
                       meaning::Machine &machine, RandomDrawing &random) {
        constexpr int most = 12;
        const int end = running.address(u"FIN_"_s);
        running.setTick(machine.tick);
        for (int count = 0; count < most; ++count) {
            for (int steps = random.number(0xFF); steps >= 0; --steps) {
                running.chip.step();
                if (running.chip.registers().pc == end)
                    return true;
            }
            running.interrupt();
            takeSystemVariables(running, machine);
            if (!interpret(interrupt, machine))
                return false;
        }
        return running.chip.runTo(end);
    }

    void compare(meaning::Program program, RandomDrawing &random) {
        takeOutSwitchedOff(program);
        meaning::Program interrupt{.task = program.interrupt, .routine = {}};
        interrupt.module = program.module;
        RunningFirmware running(firmware);
        meaning::Machine machine =
            filled(running, random, [&](const QString &name) { return running.address(name); });
        meaning::Machine other = filled(running, random, [&](const QString &name) {
            return running.address(Firmware::forInterrupt(name));
        });
        machine.stateValues = stateValues(running, program);
        running.chip.write(u"REGA_"_s, {random.number(0xFF)});
        running.chip.write(u"FLAG1_"_s, {random.number(0xFF)});
        takeSystemVariables(running, machine);
        const int stack = running.chip.registers().sp;
        for (int scan = 0; scan < scans && !HasFailure(); ++scan) {
            SCOPED_TRACE(u"scan %1"_s.arg(scan));
            machine.tick = other.tick = random.number(1);
            // Nothing may depend on what another task has left.
            gp32::Registers &registers = running.chip.registers();
            for (int *value : {&registers.a, &registers.h, &registers.x})
                *value = random.number(0xFF);
            running.chip.write(u"FLAG0_"_s, {random.number(1)});
            if (!interpret(program, machine))
                return;
            if (program.interrupt.isEmpty())
                running.scan(machine.tick);
            else if (!scanDisturbed(running, interrupt, other, random))
                return;
            expectSame(running, machine, " of the task");
            takeSystemVariables(running, other);
            expectSame(running, other, " of the interrupt");
            EXPECT_EQ(registers.sp, stack);
        }
    }
};

INSTANTIATE_TEST_SUITE_P(Variables, RandomPrograms, bothKindsOfMemory(), nameOfMemory);

} // namespace

TEST_P(RandomPrograms, DoWhatTheirBlocksSay) {
    const auto [first, end] = seeds(36);
    qsizetype blocks = 0;
    for (int seed = first; seed < end && !HasFailure(); ++seed) {
        RandomDrawing random = randomOf(seed);
        meaning::Program program = random.program();
        if (seed % 2 == 0)
            program.module = random.module();
        for (int part = 0; part < 3 && seed % 2; ++part) // they call no routine of the task's
            program.interrupt +=
                RandomDrawing(unsigned(random.number(0xFFFF))).program(true).routine;
        SCOPED_TRACE(u"seed %1"_s.arg(seed));
        if (!build(program, random))
            return;
        SCOPED_TRACE(textOf(program));
        compare(program, random);
        for (const auto &[segment, part] : meaning::partsOf(program))
            blocks += part->size();
    }
    std::cout << blocks << " blocks, " << refusals << " refused; " << undefined
              << " programs ended early\n";
    EXPECT_LT(refusals, blocks / 3) << "a build that refuses everything is never wrong";
    EXPECT_LT(undefined, (end - first) / 4);
}
