#include "libraries/random/random_firmware.h"

#include "model/program/segments.h"

#include <gmock/gmock.h>

namespace {

static bool mend(meaning::Program &program, qsizetype at, const QString &why,
                 RandomDrawing &random) {
    if (why.contains(u"ELIJA EL FORMATO")) {
        program.forms.replace(u'C', u'S');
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

} // namespace

RandomFirmware::RandomFirmware() {
    firmware.sistema.Interfaz(group::sequences + 1, row::fastGroup, u"CICLO"_s);
    firmware.sistema.set(stateCallsOf(1), u"1"_s);
    firmware.sistema.set(cell::stateEndPrefix, u"FINAL"_s);
    int constant = 0;
    for (const auto &[name, value] : meaning::constants().asKeyValueRange()) {
        firmware.sistema.Interfaz(constant, row::constants, name.sliced(1).chopped(1));
        firmware.sistema.Interfaz(constant++, row::constants + 1, QString::number(value));
    }
    for (int state = 0; state < 3; ++state)
        firmware.sistema.Interface(state, 1, u"E%1"_s.arg(3 + state));
}

std::pair<int, int> RandomFirmware::seeds(int usualCount) {
    const int first = qEnvironmentVariableIntValue("ZVD_SEED");
    return {first, first + std::max(qEnvironmentVariableIntValue("ZVD_PROGRAMS"), usualCount)};
}

QString RandomFirmware::textOf(meaning::Program program) {
    QStringList parts;
    for (const auto &[segment, blocks] : meaning::partsOf(program))
        parts += QString::number(segment) + u": "_s + ::textOf(*blocks);
    return program.forms + u" | "_s + parts.join(u" | ");
}

/// What the build has against the program. The assembler may only object to what lies far: an
/// array, which some instructions do not reach, or a state.
std::optional<BuildFailure> RandomFirmware::refusal() {
    std::optional<BuildFailure> failure = firmware.failure();
    const QString why = failure ? failure->message : QString();
    EXPECT_TRUE(!failure || why.startsWith(u"ERROR") || why.contains(u"FUERA DE LA RAM")
                || why.contains(u"QUEDA LEJOS"))
        << why;
    return failure;
}

bool RandomFirmware::build(meaning::Program &program, RandomDrawing &random) {
    for (;; ++refusals) {
        firmware.clear();
        firmware.sistema.set(cell::stateForms,
                             u"%1,%2,I,I,I,I,I,I,"_s.arg(program.forms[0], program.forms[1]));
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

void RandomFirmware::takeOutSwitchedOff(meaning::Program &program) {
    for (const auto &[segment, blocks] : meaning::partsOf(program))
        for (qsizetype at = blocks->size() - 1; at >= 0; --at)
            if ((*blocks)[at].switchedOff) {
                if (at + 1 < blocks->size() && (*blocks)[at].level == level::first)
                    (*blocks)[at + 1].level = level::first;
                blocks->removeAt(at);
            }
}

meaning::Machine RandomFirmware::filled(RunningFirmware &running, RandomDrawing &random,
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
    const int table = machine.addresses[meaning::tableName] = placeOf(u"TABLA01_"_s);
    for (int i = 0; i < meaning::tableLength; ++i)
        machine.memory[table + i] = running.chip.byte(table + i);
    machine.addresses[meaning::remainderName] = placeOf(u"REGA_"_s);
    machine.addresses[u"FLAG1_"_s] = placeOf(u"FLAG1_"_s);
    for (const auto &[name, part] : meaning::parts().asKeyValueRange())
        machine.addresses[name] = placeOf(part.first) + part.second;
    for (const auto &[name, label] : meaning::temporaries().asKeyValueRange())
        machine.addresses[name] = placeOf(label);
    return machine;
}

QList<int> RandomFirmware::stateValues(const RunningFirmware &running,
                                       const meaning::Program &program) {
    QList<int> values;
    for (int sequence = 0; sequence < program.forms.size(); ++sequence)
        for (int state = 0; state < 3; ++state) {
            const int counting = program.isLinked ? 0 : sequence;
            const int segment = segment::firstState(sequence) + state;
            const auto code = [&] {
                return running.address(u"EST%1_"_s.arg(segment, 3, 10, QChar(u'0')))
                       - running.address(u"ROMES%1_"_s.arg(counting));
            };
            values += program.forms[sequence] == u'I' ? state + 3 * (sequence - counting) : code();
        }
    return values;
}

void RandomFirmware::takeSystemVariables(RunningFirmware &running, meaning::Machine &machine) {
    for (const QString &name :
         QStringList{u"REGA_"_s, u"FLAG1_"_s} + meaning::temporaries().values())
        machine.memory[running.address(name)] = running.chip.byte(name);
}

bool RandomFirmware::interpret(const meaning::Program &program, meaning::Machine &machine) {
    try {
        meaning::scan(program, machine);
        return true;
    } catch (meaning::Undefined) {
        ++undefined;
    } catch (meaning::NoResult) {
        ADD_FAILURE() << "A block reads a result that none has made.";
    }
    return false;
}

void RandomFirmware::expectSame(const RunningFirmware &running, const meaning::Machine &machine,
                                const char *whose) {
    for (const auto &[address, value] : machine.memory.asKeyValueRange())
        EXPECT_EQ(running.chip.byte(address), value)
            << machine.addresses.key(address, machine.addresses.key(address - 1)) << whose;
}
