#pragma once

#include "libraries/firmware.h"
#include "libraries/random/random_drawing.h"

/// Builds random programs, and holds the chip against what the interpreter makes of their blocks.
/// ZVD_PROGRAMS=10000 in the environment asks for more of them, ZVD_SEED for others.
class RandomFirmware : public testing::TestWithParam<Firmware::Variables> {
protected:
    RandomFirmware();

    /// Seeds of this run: from the first one up to the second.
    static std::pair<int, int> seeds(int usualCount);
    RandomDrawing randomOf(int seed) const {
        return RandomDrawing(unsigned(2 * seed + int(GetParam())));
    }
    static QString textOf(meaning::Program program);

    /// Until nothing is refused any more: a refused block gets plain operands, or a line of its
    /// own, as a user would give it.
    bool build(meaning::Program &program, RandomDrawing &random);
    /// What is behind a block on its line moves up.
    static void takeOutSwitchedOff(meaning::Program &program);

    /// Gives the variables the same values on the chip and in the interpreter. `placeOf` tells
    /// where one stands: the task has others than the interrupt.
    static meaning::Machine filled(RunningFirmware &running, RandomDrawing &random,
                                   const std::function<int(const QString &)> &placeOf);
    /// What the registers of the sequences hold in each state, apart from their flags.
    static QList<int> stateValues(const RunningFirmware &running, const meaning::Program &program);
    /// What all blocks share, and the system has.
    static void takeSystemVariables(RunningFirmware &running, meaning::Machine &machine);
    /// False: the program has left what the interpreter knows.
    bool interpret(const meaning::Program &program, meaning::Machine &machine);
    static void expectSame(const RunningFirmware &running, const meaning::Machine &machine,
                           const char *whose = "");

    Firmware firmware{GetParam()};
    int refusals = 0, undefined = 0;

private:
    std::optional<BuildFailure> refusal();
};
