#include "libraries/firmware.h"
#include "libraries/random/random_drawing.h"
#include "model/program/segments.h"

#include <gmock/gmock.h>
#include <iostream>

// Programs that nobody has thought of do on the chip what an interpreter makes of their blocks.
// Every second one is interrupted at any moment by other blocks, which have variables of their own.
// ZVD_PROGRAMS=10000 in the environment asks for more of them, ZVD_SEED for others.

namespace {

constexpr int scans = 3;

class RandomPrograms : public testing::TestWithParam<Firmware::Variables> {
protected:
    /// What the build has against the program. The assembler may only object to what lies far: an
    /// array, which some instructions do not reach, or a state.
    std::optional<BuildFailure> refusal() {
        std::optional<BuildFailure> failure = firmware.failure();
        const QString why = failure ? failure->message : QString();
        EXPECT_TRUE(!failure || why.startsWith(u"ERROR") || why.contains(u"FUERA DE LA RAM")
                    || why.contains(u"QUEDA LEJOS"))
            << why;
        return failure;
    }

    /// A refused block gets plain operands, or a line of its own, as a user would give it.
    static bool mend(meaning::Program &program, qsizetype at, const QString &why,
                     RandomDrawing &random) {
        if (why.contains(u"ELIJA EL FORMATO")) {
            program.form = u'S';
            return true;
        }
        Drawing *faulty = nullptr;
        for (const auto &[segment, blocks] : meaning::partsOf(program)) {
            faulty = blocks;
            if (at < blocks->size())
                break;
            at -= blocks->size();
        }
        if (!why.contains(u"LA COMBINACION DE DISPOSITIVOS"))
            return random.makePlain((*faulty)[at]);
        for (const int places = (*faulty)[at].level - level::first;
             at < faulty->size() && (*faulty)[at].level > level::first; ++at)
            (*faulty)[at].level -= places;
        return true;
    }

    static QString textOf(meaning::Program program) {
        QStringList parts;
        for (const auto &[segment, blocks] : meaning::partsOf(program))
            parts += QString::number(segment) + u": "_s + ::textOf(*blocks);
        return program.form + u" | "_s + parts.join(u" | ");
    }

    bool build(meaning::Program &program, RandomDrawing &random) {
        for (;; ++refusals) {
            firmware.clear();
            firmware.sistema.set(cell::stateForms, program.form + u",I,I,I,I,I,I,I,"_s);
            for (const auto &[segment, blocks] : meaning::partsOf(program))
                if (blocks != &program.interrupt)
                    firmware.draw(*blocks, segment);
            if (!program.interrupt.isEmpty()) {
                Drawing own = program.interrupt;
                for (DrawnBlock &block : own)
                    for (QString &operand : block.operands)
                        operand = Firmware::forInterrupt(operand);
                firmware.serveInterrupt(own);
            }
            const std::optional<BuildFailure> failure = refusal();
            if (!failure)
                return true;
            const qsizetype at = failure->where - 1;
            if (at < 0 || HasFailure() || !mend(program, at, failure->message, random)) {
                ADD_FAILURE() << failure->message << " in " << textOf(program);
                return false;
            }
        }
    }

    /// Gives the variables the same values on the chip and in the interpreter. `placeOf` tells
    /// where one stands: the task has others than the interrupt.
    static meaning::Machine filled(RunningFirmware &running, RandomDrawing &random,
                                   const std::function<int(const QString &)> &placeOf) {
        meaning::Machine machine;
        const auto define = [&](const QString &name, int bytes, auto value) {
            const int address = machine.addresses[name] = placeOf(name);
            for (int i = 0; i < bytes; ++i)
                running.chip.write(address + i, {machine.memory[address + i] = value(i)});
        };
        const auto any = [&](int) { return random.number(0xFF); };
        const auto small = [&](int) { return random.number(3); };
        for (const QString &name : u"FLAGS F1 F2 F3 F4 F5 W1 W2 W3 W4"_s.split(u' '))
            define(name, name.startsWith(u'W') ? 2 : 1, any);
        define(u"F6"_s, 1, small);
        for (const auto &[pointer, array] : {std::pair(u"W5"_s, u"A1"_s), {u"W6"_s, u"A2"_s}}) {
            define(array, 8, [&](int i) { return i == 7 ? 0 : small(i); });
            const int address = placeOf(array);
            define(pointer, 2, [&](int i) { return i == 0 ? address >> 8 : address & 0xFF; });
        }
        define(u"L1"_s, 4, small);
        for (int i = 0; i < 4; ++i)
            machine.addresses[u"{{:L1:} + !%1}"_s.arg(i)] = placeOf(u"L1"_s) + i;
        define(u"L2"_s, 2, [&](int i) { return random.number(1) ? any(i) : small(i); });
        define(u"X1"_s, 2, any);
        define(u"X2"_s, 8, small);
        machine.addresses[meaning::remainderName] = placeOf(u"REGA_"_s);
        machine.addresses[u"FLAG1_"_s] = placeOf(u"FLAG1_"_s);
        for (const auto &[name, part] : meaning::parts().asKeyValueRange())
            machine.addresses[name] = placeOf(part.first) + part.second;
        for (const auto &[name, label] : meaning::temporaries().asKeyValueRange())
            machine.addresses[name] = placeOf(label);
        return machine;
    }

    /// What the register of the sequence holds in a state, apart from its flags.
    static int stateValue(const RunningFirmware &running, int state, QChar form) {
        return form == u'I' ? state
                            : running.address(u"EST%1_"_s.arg(segment::firstState(0) + state, 3, 10,
                                                              QChar(u'0')))
                                  - running.address(u"ROMES0_"_s);
    }

    /// What the blocks of the task and of the interrupt share.
    static void takeSystemVariables(RunningFirmware &running, meaning::Machine &machine) {
        for (const QString &name :
             QStringList{u"REGA_"_s, u"FLAG1_"_s} + meaning::temporaries().values())
            machine.memory[running.address(name)] = running.chip.byte(name);
    }

    /// Runs the task once while interrupts come.
    static void scanDisturbed(RunningFirmware &running, const meaning::Program &interrupt,
                              meaning::Machine &machine, RandomDrawing &random) {
        constexpr int most = 12;
        const int end = running.address(u"FIN_"_s);
        running.setTick(machine.tick);
        for (int count = 0; count < most; ++count) {
            for (int steps = random.number(0xFF); steps >= 0; --steps) {
                running.chip.step();
                if (running.chip.registers().pc == end)
                    return;
            }
            running.interrupt();
            takeSystemVariables(running, machine);
            meaning::scan(interrupt, machine);
        }
        running.chip.runTo(end);
    }

    static void expectSame(const RunningFirmware &running, const meaning::Machine &machine,
                           const char *whose) {
        for (const auto &[address, value] : machine.memory.asKeyValueRange())
            EXPECT_EQ(running.chip.byte(address), value)
                << machine.addresses.key(address, machine.addresses.key(address - 1)) << whose;
    }

    /// What is behind one on its line moves up.
    static void takeOutSwitchedOff(meaning::Program &program) {
        for (const auto &[segment, blocks] : meaning::partsOf(program))
            for (qsizetype at = blocks->size() - 1; at >= 0; --at)
                if ((*blocks)[at].switchedOff) {
                    if (at + 1 < blocks->size() && (*blocks)[at].level == level::first)
                        (*blocks)[at + 1].level = level::first;
                    blocks->removeAt(at);
                }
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
        for (int state = 0; state < program.states.size(); ++state)
            machine.sequence.registerValues += stateValue(running, state, program.form);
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
            try {
                meaning::scan(program, machine);
                if (program.interrupt.isEmpty())
                    running.scan(machine.tick);
                else
                    scanDisturbed(running, interrupt, other, random);
            } catch (meaning::Undefined) {
                ++undefined;
                return;
            } catch (meaning::NoResult) {
                FAIL() << "A block reads a result that none has made.";
            }
            expectSame(running, machine, " of the task");
            takeSystemVariables(running, other);
            expectSame(running, other, " of the interrupt");
            EXPECT_EQ(registers.sp, stack);
        }
    }

    Firmware firmware{GetParam()};
    int refusals = 0, undefined = 0;
};

INSTANTIATE_TEST_SUITE_P(Variables, RandomPrograms, bothKindsOfMemory(), nameOfMemory);

} // namespace

TEST_P(RandomPrograms, DoWhatTheirBlocksSay) {
    const int count = std::max(qEnvironmentVariableIntValue("ZVD_PROGRAMS"), 60);
    const int first = qEnvironmentVariableIntValue("ZVD_SEED");
    qsizetype blocks = 0;
    for (int seed = first; seed < first + count && !HasFailure(); ++seed) {
        RandomDrawing random(unsigned(2 * seed + int(GetParam())));
        meaning::Program program = random.program();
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
    EXPECT_LT(undefined, count / 4);
}
